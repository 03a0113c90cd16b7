import type { TillCheckoutResult } from '../../../../main/services/sales/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { wasRefused } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import type { PricedSale } from '../sale/pricing.ts';
import type { Sale } from '../sale/sale.ts';
import { sumOfTenders, type TillTender } from '../sale/tenders.ts';
import { startNextSale } from './prices.ts';
import { printReceipt } from './printing.ts';
import { checkoutRequest } from './requests.ts';
import { type CartMismatch, changeSale, type DoneSale, openSheet, type Till, warn } from './till.ts';

/** How a cart ends that was paid, now or by an earlier attempt whose answer got lost. */

export function totalOf(result: TillCheckoutResult): number {
  return result.kind === 'sale' ? result.sale.total : result.deposit.total;
}

/**
 * Asks what became of a checkout that got no answer, before anybody looks for another payment: the gift card is empty by
 * then, and a happy hour may be over.
 */
export async function endIfSold(till: Till, tenders: readonly TillTender[]): Promise<boolean> {
  const { sale, priced } = till.getState();
  if (!sale.unanswered) return false;
  const request = { ...checkoutRequest(sale, priced, tenders), unanswered: true };
  const { paid, given_up } = await till.host.call('sales.tryCheckout', request).catch((failure) => {
    if (wasRefused(failure)) return { paid: null, given_up: false };
    throw failure;
  });
  if (paid) endSold(till, paid);
  else if (given_up) changeSale(till, withNewKey);
  return paid !== null;
}

/** Ends a cart whose first attempt was saved, before the customer pays again, perhaps with something else. */
export function endSold(till: Till, paid: TillCheckoutResult): void {
  if (isUndone(paid)) beginAnew(till, paid);
  else finishEarlier(till, paid);
}

function finishEarlier(till: Till, result: TillCheckoutResult): void {
  const { sale, priced } = till.getState();
  const { settings, can } = till.host.app();
  const printed = Boolean(settings?.receipt.auto_print && can('sale.print'));
  const earlier = { mismatch: mismatch(priced, result) };
  finish(till, { result, customer: sale.customer, printed, tenders: [], earlier });
}

const withNewKey = (sale: Sale): Sale => ({ ...sale, idempotencyKey: null, unanswered: false });

function isUndone(result: TillCheckoutResult): boolean {
  const { status } = result.kind === 'sale' ? result.sale : result.deposit;
  return status === 'voided' || status === 'refunded';
}

/** Only the cashier knows whether the customer has gone, or wants the goods after all. */
function beginAnew(till: Till, { receipt_no: receipt }: TillCheckoutResult): void {
  const { t } = currentT();
  changeSale(till, withNewKey);
  // The customer has the part payments back with the rest.
  till.setState({ tenders: [] });
  warn(till, t('pos.till.checkout.undone', { receipt }), t('pos.till.checkout.undone_body'));
}

/** What was sold is the first attempt's cart, whatever it holds by now. */
function mismatch({ lines, totals }: PricedSale, result: TillCheckoutResult): CartMismatch | null {
  const itemOf = (line: { product_id: number | null; variant_id?: number | null }) =>
    `${line.product_id}/${line.variant_id ?? ''}`;
  const sold = new Map<string, number>();
  for (const item of result.kind === 'sale' ? result.items : lines) {
    sold.set(itemOf(item), (sold.get(itemOf(item)) ?? 0) + item.quantity);
  }
  const notCharged = lines.flatMap((line) => {
    const left = tidyQuantity((sold.get(itemOf(line)) ?? 0) - line.quantity);
    sold.set(itemOf(line), Math.max(0, left));
    return left < 0 ? `${number(-left)} × ${line.name}` : [];
  });
  const differs = notCharged.length > 0 || totalOf(result) !== totals.total;
  return differs ? { cartTotal: totals.total, notCharged } : null;
}

export function finish(till: Till, done: DoneSale): void {
  const { host } = till;
  const { result, tenders, earlier } = done;
  host.playCue('transaction');
  const paid = sumOfTenders(tenders.filter(({ method }) => method.kind !== 'credit'));
  host
    .call('display.push', {
      state: 'paid',
      total: totalOf(result),
      paid: earlier ? undefined : paid,
      change: result.change_due,
      practice: Boolean(host.app().training),
    })
    .catch(() => {});
  if (done.printed) void printReceipt(till, result);
  const opensDrawer = tenders.some(({ method }) => method.opens_drawer);
  if (opensDrawer && host.app().settings?.pos.open_drawer_on_cash) host.playCue('drawer');
  openSheet(till, { kind: 'done', done });
  startNextSale(till);
}
