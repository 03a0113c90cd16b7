/*
 * Finds out what a scanned code or a search text stands for and acts on it: goods go into the
 * cart, a receipt opens its page, trade work is loaded or offered in a sheet. Both entry points
 * queue their lookup through resolveCode, which tries the kinds one after another and runs the
 * caller's fallback if none fits. Whatever touches the cart or a sheet first waits until an open
 * sheet no longer holds items back.
 */
import type { BarcodeMatch } from '../../../../main/services/catalogue/records.ts';
import { mayBePrintedAs } from '../../../../shared/business/numbering.ts';
import { normaliseSerial } from '../../../../shared/inventory/serials.ts';
import { number } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { otherReceipts } from '../../../features/receivables/index.ts';
import type { Item } from '../sale/lines.ts';
import { pickProduct } from './cart.ts';
import { enqueue, sheetHoldsItems, untilItemsAreTaken } from './queue.ts';
import { checkRegister } from './register.ts';
import { noteQuantityTried, openSheet, reportFailure, type Till, warn } from './till.ts';
import { loadWork, offersWork, onlyPart } from './work.ts';

/** A code from the scanner. */
export function scan(till: Till, code: string): Promise<void> {
  const { t } = currentT();
  if (till.asking) {
    // Kept for later, it could end up in the next customer's sale.
    warn(till, t('pos.till.scan.not_added'), t('pos.till.scan.answer_first', { code }));
    return Promise.resolve();
  }
  // The code has to wait for the open sheet, so the cashier is told. The register is checked
  // before that message, and once more in resolveCode when the lookup runs.
  if (sheetHoldsItems(till.getState())) {
    if (!checkRegister(till)) return Promise.resolve();
    till.host.notify({ title: t('pos.till.scan.waiting', { code }), level: 'info' });
  }
  return resolveCode(till, code, async () => notFound(till, code));
}

/** Enter in the search box: a code, or words that fit exactly one product. `onSeveral` is for words that fit more. */
export function enterSearch(till: Till, onSeveral: () => void): Promise<void> {
  const typed = till.search.getState();
  const text = typed.trim();
  if (!text) return Promise.resolve();
  // Cleared at once, so that a second Enter adds nothing.
  till.search.setState('');
  return resolveCode(till, text, async () => {
    // Two results are enough to decide: one product is added, two mean that the words fit several,
    // none is reported as not found.
    const [product, another] = await till.host.call('products.search', { q: text, for_sale: true, limit: 2 });
    if (product && !another) return add(till, { product });
    // The text comes back only into an empty box, so anything typed during the lookup is kept.
    till.search.setState((now) => now || typed);
    return product ? onSeveral() : notFound(till, text);
  });
}

function resolveCode(till: Till, code: string, otherwise: () => Promise<unknown>): Promise<void> {
  return enqueue(till, async () => {
    if (!checkRegister(till)) return;
    try {
      // True means that the code was recognised, not that something was added, and ends the
      // search. Products come first, and a failed product lookup stops here, whereas failed
      // lookups of serials, receipts and open work count as no match.
      for (const attempt of [asProduct, asSerial, asReceipt, asWork]) if (await attempt(till, code)) return;
      await otherwise();
    } catch (failure) {
      // Whoever scans on while the main till is away for seconds must know what is missing in the sale.
      reportFailure(till, currentT().t('common.product_picker.not_added', { code }), failure);
    }
  });
}

function notFound(till: Till, code: string): void {
  noteQuantityTried(till);
  const { t } = currentT();
  warn(till, t('pos.till.scan.not_found'), t('pos.till.scan.not_found_body', { code }));
}

/** The cashier may have opened a sheet while the code was looked up. */
async function add(till: Till, item: Item): Promise<boolean> {
  await untilItemsAreTaken(till);
  // Nothing may have been added even though the product was found, and then there is no sound.
  const added = pickProduct(till, item);
  if (added) till.host.playCue('scan');
  return added;
}

async function asProduct(till: Till, code: string): Promise<boolean> {
  const match = await till.host.call('products.byBarcode', { barcode: code, for_sale: true });
  if (!match) return false;
  const weight = match.scale?.weight;
  // The call to add must stay first in this condition, or goods without a weight would never reach
  // the cart.
  if ((await add(till, scannedItem(match, code))) && weight) {
    const title = currentT().t('pos.till.scan.weighed', { name: match.product.name, weight: number(weight) });
    // One for each of several packs would cover the products that are tapped next.
    till.host.notify({ title, level: 'info', topic: 'weighed' });
  }
  return true;
}

function scannedItem({ product, variant, pack_quantity, scale }: BarcodeMatch, code: string): Item {
  const scannedCode = scale?.kind === 'price' && scale.price ? code : undefined;
  // A weight of 0.35 gives the quantity 0.35, a pack of 6 gives 6, and a code with neither gives
  // 1. A weight or pack quantity of 0 is passed over too.
  return { product, variant, quantity: scale?.weight || pack_quantity || 1, scannedCode };
}

async function asSerial(till: Till, code: string): Promise<boolean> {
  const { app, call } = till.host;
  if (!app().moduleOn('serials')) return false;
  const serial = normaliseSerial(code);
  const units = await call('serials.lookup', { serial: code }).catch(() => []);
  // The lookup gets the code as scanned, but the unit must match its normalised form exactly and
  // be in stock.
  const unit = units.find((found) => found.status === 'in_stock' && found.serial === serial);
  if (!unit) return false;
  const { product, variants } = await call('products.options', {
    product_id: unit.product_id,
    for_sale: true,
  });
  const variant = variants.find(({ id }) => id === unit.variant_id);
  await add(till, { product, variant, serials: [serial] });
  return true;
}

async function asReceipt(till: Till, code: string): Promise<boolean> {
  const { host } = till;
  const { t } = currentT();
  const sale = await host.call('sales.byReceiptNo', { code }).catch(() => null);
  if (!sale) return false;
  // Leaving would also lose the scans that wait behind this one.
  const inUse = till.getState().sale.lines.length > 0 || till.queue.length > 1;
  host.playCue('scan');
  host.notify({
    title: t('pos.till.scan.receipt', { number: sale.receipt_no }),
    body: t(inUse ? 'pos.till.scan.receipt_busy' : 'pos.till.scan.receipt_opened'),
    level: 'info',
  });
  // The receipt counts as recognised even when the till stays open, or the code would be tried as
  // work next.
  if (inUse) return true;
  host.navigate(`/sales/${sale.id}`);
  const others = otherReceipts(sale, host.navigate);
  if (others) host.notify(others);
  return true;
}

async function asWork(till: Till, code: string): Promise<boolean> {
  if (!offersWork(till.host.app())) return false;
  const open = await till.host.call('tradeWork.open', { search: code, limit: 5 }).catch(() => []);
  const [found, twin] = open.filter(({ ref }) => mayBePrintedAs(ref, code));
  if (!found) return false;
  // Opening a sheet replaces the one that is open, so this waits before either outcome below.
  await untilItemsAreTaken(till);
  // Work is taken without a question only if it is the sole candidate and its reference equals the
  // code apart from case: "rep-000012" passes for "REP-000012". Otherwise the sheet opens with the
  // code as its search.
  if (twin || found.ref.toUpperCase() !== code.toUpperCase()) {
    openSheet(till, { kind: 'work', found: null, search: code });
    return true;
  }
  // Several parts, a deposit or overpaid work give null here, and the cashier chooses in the
  // sheet.
  const part = onlyPart(found);
  if (part) await loadWork(till, { kind: found.kind, id: found.id, part });
  else openSheet(till, { kind: 'work', found });
  return true;
}
