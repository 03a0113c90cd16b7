import type { QuoteCart } from '../../../../main/services/quotes/records.ts';
import type { TradeBill, TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import { linesGross } from '../../../../shared/sales/cart.ts';
import {
  TRADE_WORK_KINDS,
  TRADE_WORK_MODULES,
  TRADE_WORK_PARTS,
  type TradeSource,
  type TradeWorkPart,
  tradeSourceKey,
} from '../../../../shared/tradeWork/tradeWork.ts';
import type { AppState } from '../../../core/app.ts';
import { wasRefused } from '../../../core/calls.ts';
import { dotted, money } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { errorMessage, isPosError } from '../../../core/refusals.ts';
import * as sales from '../sale/sale.ts';
import { refuse, removeLine } from './cart.ts';
import { parkCart } from './held.ts';
import { changeSaleOncePriced, completeCustomer } from './prices.ts';
import { checkRegister } from './register.ts';
import { ask, changeSale, closeSheet, openSheet, reportFailure, run, type Till, warn } from './till.ts';

/** Trade work and quotes: carts that were made elsewhere. */

/** `amount` is for a deposit, and `owed` what the cashier saw as owed on the work when choosing it. */
export type WorkRequest = TradeSource & { amount?: number; owed?: number };

export function offersWork({ moduleOn, can }: Pick<AppState, 'moduleOn' | 'can'>): boolean {
  return can('sale.create') && TRADE_WORK_MODULES.some(moduleOn);
}

/** The part that is charged without a question: all that is left to pay. */
export function onlyPart({ parts: [part, another], overpaid }: TradeWorkItem): TradeWorkPart | null {
  return part && !another && part !== 'deposit' && !overpaid ? part : null;
}

/** "REP-000012 · Deposit", and whose it is where somebody else pays for it. */
export function workLabel(
  { ref, source, customer_id, customer_name }: TradeBill,
  payer?: Pick<sales.SaleCustomer, 'id'> | null,
): string {
  const { t, tk } = currentT();
  const label = t('pos.work.chip', { ref, part: tk(`pos.work.part.${source.part}`, undefined, source.part) });
  return dotted(label, payer && payer.id !== customer_id && customer_name);
}

/** Reads an address made by `chargeAtTillPath`. */
export function workInAddress(address: URLSearchParams): WorkRequest | null {
  const [kindText, idText, partText] = (address.get('work') ?? '').split(':');
  const kind = TRADE_WORK_KINDS.find((known) => known === kindText);
  const part = TRADE_WORK_PARTS.find((known) => known === partText);
  const id = Number(idText);
  if (!kind || !part || !Number.isInteger(id) || id <= 0) return null;
  return { kind, id, part, amount: Number(address.get('amount')) || undefined };
}

/**
 * Work from a link is loaded even while the register is closed. Only at the till does the cashier add it to the goods in
 * the cart. What lies there already may have changed on its own page since.
 */
export async function loadWork(till: Till, work: WorkRequest, { fromLink = false } = {}): Promise<void> {
  if (!fromLink && !checkRegister(till)) return;
  const { sale } = till.getState();
  const inCart = sales.billedWork(sale, work);
  const refusal = sales.workRefusal(sale, work);
  if (refusal && !inCart && !fromLink) return refuse(till, refusal);
  const { t } = currentT();
  await run(till, t('pos.work.load_failed'), async () => {
    if (fromLink && !inCart && !(await makeRoom(till))) return;
    const request = { ...work, amount: work.amount ?? (inCart && linesGross(inCart.lines)) };
    const bill = await currentBill(till, request).catch((failure) => askForDeposit(till, work, failure));
    if (!bill) return;
    if (refusal && JSON.stringify(bill) === JSON.stringify(inCart)) return refuse(till, refusal);
    await putIntoCart(till, bill);
    const { sheet } = till.getState();
    if (sheet?.kind === 'work') {
      const billed = bill.lines.find(({ product_id }) => product_id === sheet.insteadOf);
      if (billed) changeSale(till, (sale) => sales.takeOff(sale, billed));
      closeSheet(till);
    }
    till.host.playCue('scan');
    till.host.notify({
      title: t('pos.work.added', { ref: bill.ref }),
      body: workLabel(bill),
      level: 'success',
    });
    await warnOfDeposit(till, bill);
    const { can, training } = till.host.app();
    // Whoever comes from the order has been offered to send them, and nobody cooks for practice.
    if (fromLink || training || !can('restaurant.use')) warnOfUnsent(till, bill);
    else await offerToSend(till, bill);
  });
}

/** A cart that its cashier left comes back when the till opens, and is another customer's. False when it stays. */
async function makeRoom(till: Till): Promise<boolean> {
  if (till.getState().sale.lines.length === 0) return true;
  const isEmpty = await parkCart(till, { leavesWork: true });
  if (isEmpty) closeSheet(till);
  return isEmpty;
}

/** The deposit for a booking is taken as a lay-by, of which its bill knows nothing: the client would pay that part twice. */
async function warnOfDeposit(till: Till, { source, customer_id, customer_name }: TradeBill): Promise<void> {
  if (source.kind !== 'appointment' || !customer_id || till.getState().sale.held?.layby) return;
  const waiting = await till.host.call('sales.heldList').catch(() => []);
  const layby = waiting.find((held) => held.layby && held.paid > 0 && held.customer_id === customer_id);
  if (!layby) return;
  const paid = { name: customer_name ?? '', amount: money(layby.paid) };
  warn(till, layby.reference, currentT().t('pos.till.booked.deposit', paid));
}

/** The kitchen makes nothing that it never got, although the guests have paid for it. */
function warnOfUnsent(till: Till, { ref, unsent }: TradeBill): void {
  if (unsent) warn(till, ref, currentT().t('restaurant.bill.unsent', { count: unsent }));
}

async function offerToSend(till: Till, { ref, source, unsent: count }: TradeBill): Promise<void> {
  const { t } = currentT();
  const wanted =
    count &&
    (await ask(till, {
      title: ref,
      message: t('restaurant.bill.unsent', { count }),
      confirmLabel: t('restaurant.order.send_to_kitchen', { count }),
      cancelLabel: t('common.charge_at_till'),
      tone: 'primary',
    }));
  if (!wanted) return;
  try {
    const { documents } = await till.host.call('restaurant.sendToKitchen', { order_id: source.id });
    till.host.previewSlips(documents);
  } catch (failure) {
    reportFailure(till, t('restaurant.toast.send_failed'), failure);
  }
}

/** Once the deposit that was asked for is paid, a further one has no amount yet: the cashier types it. */
async function askForDeposit(till: Till, { kind, id, part }: WorkRequest, failure: unknown): Promise<null> {
  if (!isPosError(failure) || failure.key !== 'errors.trade.deposit_amount_required') throw failure;
  // Open work is found by its number, which only a bill tells.
  const { ref } = await till.host.call('tradeWork.bill', { kind, id, part, amount: 1 });
  const open = await till.host.call('tradeWork.open', { kinds: [kind], search: ref });
  const found = open.find((item) => item.id === id && item.parts.includes('deposit'));
  if (!found) throw failure;
  openSheet(till, { kind: 'work', found });
  return null;
}

async function currentBill(till: Till, { kind, id, part, amount, owed }: WorkRequest): Promise<TradeBill> {
  const bill = await till.host.call('tradeWork.bill', {
    kind,
    id,
    part,
    ...(part === 'deposit' && { amount }),
  });
  return owed === undefined ? bill : { ...bill, max_amount: owed };
}

async function putIntoCart(till: Till, bill: TradeBill): Promise<void> {
  const customer = await completeCustomer(till, bill);
  await changeSaleOncePriced(till, (sale) => sales.loadWork(sale, bill, customer));
}

export async function billWorkAgain(till: Till): Promise<void> {
  const { work, held, quote } = till.getState().sale;
  if (quote) await quoteIntoCart(till, await till.host.call('invoices.toCart', { id: quote.id }));
  for (const { bill } of work) {
    const now = await currentBill(till, { ...bill.source, amount: linesGross(bill.lines) });
    await putIntoCart(till, now);
    warnOfUnsent(till, now);
  }
  if (!held?.layby) return;
  const { paid } = await till.host.call('sales.resumeHeld', { id: held.id });
  changeSale(till, (sale) => ({ ...sale, held: { ...held, paid } }));
}

/** Somebody else may have taken the payment while the cart was left: a waiter brings the bill, and a cashier charges it. */
export async function dropSettledWork(till: Till): Promise<void> {
  for (const { bill } of till.getState().sale.work) {
    const request = { ...bill.source, amount: linesGross(bill.lines) };
    const failure = await currentBill(till, request).then(
      () => null,
      (failure: unknown) => failure,
    );
    const line = till
      .getState()
      .sale.lines.find(({ source }) => tradeSourceKey(source) === tradeSourceKey(bill.source));
    if (!failure || !wasRefused(failure) || !line) continue;
    removeLine(till, line.key);
    till.host.notify({ title: bill.ref, body: errorMessage(failure), level: 'info' });
  }
}

async function quoteIntoCart(till: Till, quote: QuoteCart): Promise<void> {
  const customer = await completeCustomer(till, quote);
  await changeSaleOncePriced(till, (sale) => sales.loadQuote(sale, quote, customer));
}

export function loadQuote(till: Till, id: number): Promise<void> {
  const { t } = currentT();
  return run(till, t('pos.till.quote.load_failed'), async () => {
    const quote = await till.host.call('invoices.toCart', { id });
    const { quote: left } = till.getState().sale;
    if (left?.id === id && left.total === quote.quoted_total) return;
    if (left?.id !== id && !(await makeRoom(till))) return;
    await quoteIntoCart(till, quote);
    till.host.notify({ title: t('pos.till.quote.loaded', { number: quote.invoice_no }), level: 'success' });
  });
}
