import type { TillCheckoutResult } from '../../../../main/services/sales/records.ts';
import { timeOrderedUuid } from '../../../../shared/timeOrderedUuid.ts';
import { wasRefused } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { errorCode, errorMessage } from '../../../core/refusals.ts';
import type { PricedSale } from '../sale/pricing.ts';
import { lineWithoutSerials, lineWithoutVariant, selectLine } from '../sale/sale.ts';
import { quickMethod, type TillTender } from '../sale/tenders.ts';
import { askForPrice, refuseBelowMinimum } from './cart.ts';
import { endIfSold, endSold, finish } from './finish.ts';
import { agreesToEndLayby, callOffLayby, followLostHold } from './held.ts';
import { loadPrices } from './prices.ts';
import { finishScans } from './queue.ts';
import { checkRegister, loadShift, withApproval } from './register.ts';
import { checkoutRequest } from './requests.ts';
import {
  answerTo,
  ask,
  changeSale,
  closeSheet,
  openSheet,
  type PaymentDecision,
  reportFailure,
  run,
  type Till,
  warn,
} from './till.ts';
import { billWorkAgain } from './work.ts';

function canPay(till: Till): boolean {
  const { sale, priced, busy } = till.getState();
  if (busy || !checkRegister(till) || sale.lines.length === 0) return false;
  const undecided = lineWithoutVariant(sale);
  if (undecided) {
    changeSale(till, (now) => selectLine(now, undecided.key));
    openSheet(till, { kind: 'line' });
    warn(till, undecided.name, currentT().t('pos.options.choose'));
    return false;
  }
  const unnumbered = till.host.app().moduleOn('serials') && lineWithoutSerials(sale);
  if (unnumbered) {
    openSheet(till, { kind: 'lineSerials', lineKey: unnumbered.key });
    return false;
  }
  if (askForPrice(till)) return false;
  if (priced.belowMinimum) {
    refuseBelowMinimum(till, priced.belowMinimum);
    return false;
  }
  if (!sale.held || priced.paidEarlier <= priced.totals.total) return true;
  // Change comes only out of cash, so checkout would refuse.
  const why = currentT().t('pos.till.layby.overpaid', { total: money(priced.totals.total) });
  void callOffLayby(till, sale.held, why);
  return false;
}

export async function openPay(till: Till): Promise<void> {
  if (!(await finishScans(till)) || !canPay(till)) return;
  await run(till, currentT().t('pos.till.checkout.failed'), async () => {
    if (!(await endIfSold(till, [])) && (await agreesToEndLayby(till))) openSheet(till, { kind: 'pay' });
  });
}

/** Payment with one key. It still passes through the confirmation. */
export async function payNow(till: Till, kind: 'cash' | 'card', amount?: number): Promise<void> {
  if (!(await finishScans(till)) || !canPay(till)) return;
  const { sale, priced, tenders } = till.getState();
  const method = quickMethod(till.host.app().payment_methods ?? [], kind);
  const { due } = priced;
  // A scan that was still on its way may have raised what is due above the key's amount.
  if (sale.held?.paid || tenders.length > 0 || !method || (amount ?? due) < due) return openPay(till);
  await complete(till, due > 0 ? [{ method, amount: amount ?? due }] : []);
}

export function complete(till: Till, tenders: readonly TillTender[]): Promise<void> {
  const { t } = currentT();
  return run(till, t('pos.till.checkout.failed'), async () => {
    if (till.getState().sale.lines.length === 0) return;
    if (till.saleFields?.validate() === false) {
      openSheet(till, { kind: 'pay' });
      return warn(till, t('pos.till.checkout.details_first'), t('pos.till.checkout.details_first_body'));
    }
    if (await endIfSold(till, tenders)) return;
    if (!(await totalStillHolds(till, till.getState().priced))) return;
    const { due } = till.getState().priced;
    await followLostHold(till);
    // It was laid by, and its deposit counts.
    if (till.getState().priced.due !== due) return openSheet(till, { kind: 'pay' });
    changeSale(till, (sale) => ({ ...sale, idempotencyKey: sale.idempotencyKey ?? timeOrderedUuid() }));
    // What the cashier confirms is what is sent, whatever happens to the store while they look at it.
    const { sale, priced } = till.getState();
    const request = { ...checkoutRequest(sale, priced, tenders), custom_fields: till.saleFields?.payload() };
    const trial = await tryCheckout(till, request);
    if (!trial) return;
    if (trial.paid) return endSold(till, trial.paid);
    // Scanned or tapped meanwhile, an item belongs to this cart. After the payment it would go into the next customer's.
    if (till.queue.length > 0) return openSheet(till, { kind: 'pay' });
    const decision = await confirmPayment(till, tenders);
    const closeConfirmation = () => till.setState({ confirmation: null });
    if (!decision) return closeConfirmation();

    // An approval lasts for minutes only, so a long look at the confirmation may ask for another.
    const result = await withApproval(
      till,
      t('pos.till.checkout.approval'),
      (authorized_by = trial.approver) =>
        charge(till, { ...request, authorized_by }, priced).catch((failure) => {
          // What follows may ask a supervisor, who types into a dialog of its own.
          closeConfirmation();
          throw failure;
        }),
    ).catch((failure) => handleFailure(till, failure));
    closeConfirmation();
    if (!result) return;
    const printed = decision.print && !(result.kind === 'sale' && result.training);
    finish(till, { result, customer: sale.customer, printed, tenders, earlier: null });
  });
}

/**
 * Checkout looks whether the prices still hold, so the till need not ask for them before each payment. Where fresh ones
 * come to the same total all the same, checkout has the final say. Null when the cashier has to look again.
 */
async function charge(
  till: Till,
  request: ReturnType<typeof checkoutRequest>,
  shown: PricedSale,
): Promise<TillCheckoutResult | null> {
  try {
    return await till.host.call('sales.checkout', { ...request, shown_total: shown.totals.total });
  } catch (failure) {
    if (errorCode(failure) !== 'prices_changed') throw failure;
    return (await totalStillHolds(till, shown)) ? till.host.call('sales.checkout', request) : null;
  }
}

/** A price, a tax or a promotion may have changed since the cashier saw the total. */
async function totalStillHolds(till: Till, shown: PricedSale): Promise<boolean> {
  await loadPrices(till);
  const { total } = till.getState().priced.totals;
  if (total === shown.totals.total) return true;
  const { t } = currentT();
  openSheet(till, { kind: 'pay' });
  warn(
    till,
    t('pos.till.checkout.total_changed', { total: money(total) }),
    t('pos.till.checkout.check_again'),
  );
  return false;
}

/**
 * What checkout would refuse is said before the customer pays: goods may be sold out or off sale by now. A supervisor
 * who is needed approves here too. Null when the cart can't be sold.
 */
async function tryCheckout(
  till: Till,
  request: ReturnType<typeof checkoutRequest>,
): Promise<{ approver?: number; paid?: TillCheckoutResult | null } | null> {
  const { t } = currentT();
  if (till.host.app().training) return {};
  try {
    return await withApproval(till, t('pos.till.checkout.approval'), async (approver) => {
      // An approval is good for one request, and that is the payment.
      if (approver) return { approver };
      const { paid } = await till.host.call('sales.tryCheckout', request);
      return { paid };
    });
  } catch (failure) {
    // A main till of an earlier version only learns of the cart with the payment.
    if (errorCode(failure) === 'unknown_channel') return {};
    if (wasRefused(failure)) await handleFailure(till, failure);
    else reportFailure(till, t('pos.till.checkout.failed'), failure);
    return null;
  }
}

/** The dialog stays until the sale is made or refused, and then gives way to what comes next. The caller closes it. */
function confirmPayment(till: Till, tenders: readonly TillTender[]): Promise<PaymentDecision | null> {
  const { sale, priced } = till.getState();
  const { settings, can, training } = till.host.app();
  const summary = {
    total: priced.totals.total,
    prepaid: priced.paidEarlier,
    tenders,
    customer: sale.customer?.name ?? null,
    printByDefault: settings?.receipt.auto_print ?? false,
    canPrint: can('sale.print') && !training,
  };
  const { promise, resolve } = Promise.withResolvers<PaymentDecision | null>();
  till.setState({ confirmation: { summary, decide: resolve } });
  return answerTo(till, promise);
}

/** The cart always stays. */
async function handleFailure(till: Till, failure: unknown): Promise<null> {
  const { t } = currentT();
  if (errorCode(failure) === 'work_changed') {
    await offerWorkReload(till, errorMessage(failure));
  } else if (!wasRefused(failure)) {
    changeSale(till, (sale) => ({ ...sale, unanswered: true }));
    const body = `${errorMessage(failure)}\n${t('pos.till.checkout.no_answer_body')}`;
    till.host.notify({ title: t('pos.till.checkout.no_answer'), body, level: 'error' });
  } else {
    if (till.saleFields?.takeError(failure)) openSheet(till, { kind: 'pay' });
    reportFailure(till, t('pos.till.checkout.failed'), failure);
    if (errorCode(failure) === 'no_shift') {
      // The pay button then offers to open the register.
      closeSheet(till);
      await loadShift(till);
    }
  }
  return null;
}

async function offerWorkReload(till: Till, reason: string): Promise<void> {
  const { t } = currentT();
  const title = t('pos.work.changed_title');
  till.host.notify({ title, body: reason, level: 'warning' });
  const message = `${reason}\n${t('pos.work.changed_message')}`;
  if (!(await ask(till, { title, message, confirmLabel: t('pos.work.reload'), tone: 'primary' }))) return;
  closeSheet(till);
  await billWorkAgain(till).catch((failure) => reportFailure(till, t('pos.work.load_failed'), failure));
}
