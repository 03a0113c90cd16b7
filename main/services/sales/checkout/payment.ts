import { msg } from '../../../../shared/i18n/descriptor.ts';
import { computeChange, LARGEST_AMOUNT, roundMoney } from '../../../../shared/money.ts';
import { creditOnAccount } from '../../../../shared/receivables/credit.ts';
import { DEPOSIT_METHOD_CODE, LAYBY_METHOD_CODE } from '../../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import { assertWithinCreditLimit } from '../../customers/balance.ts';
import { workUuid } from '../../tradeWork/providers.ts';
import { type PreparedTrade, workChanged } from '../../tradeWork/till.ts';
import type { Layby } from '../layby.ts';
import { assertChangeFromCash, paymentMethods, sumOf, type Tender } from '../tenders.ts';
import type { CheckoutInput, CheckoutRequest } from './request.ts';

/** `paidEarlier` marks the tenders that checkout adds itself. A deposit names the work that it was paid on. */
export type SaleTender = Tender & { paidEarlier?: true; source_uuid?: string | null };

export type Payment = {
  /** In the business currency and before change, the money taken earlier first. */
  tenders: SaleTender[];
  paid: number;
  change: number;
  /** What stays on the customer's account. */
  balance: number;
};

/** Works out what is paid, what is left on account and what is handed back, and refuses what may not be. */
export function settlePayment(
  request: CheckoutRequest,
  total: number,
  earlier: readonly SaleTender[],
): Payment {
  const handedOver = request.input.payments
    .filter(({ amount, foreign_amount }) => amount > 0 || (foreign_amount ?? 0) > 0)
    .map((sent) => inBusinessCurrency(request, sent));
  // "On account" pays nothing at the till: what it would pay stays as the balance.
  const tenders = [...earlier, ...handedOver.filter(({ method }) => method?.kind !== 'credit')];
  const { paid, change, balance } = computeChange(total, tenders);
  if (paid > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));
  if (balance > 0) assertCreditAllowed(request, balance);
  assertChangeFromCash(tenders, change);
  return { tenders, paid, change, balance };
}

/** Foreign cash is converted at the shop's rate, whatever the till made of it. */
function inBusinessCurrency(
  { ctx, settings }: CheckoutRequest,
  sent: CheckoutInput['payments'][number],
): Tender {
  const { payment_method_id, reference, currency } = sent;
  const method = paymentMethods(ctx).get(payment_method_id);
  const tender = { payment_method_id, method, reference };
  if (!currency || (currency === settings.currency && !sent.foreign_amount)) {
    return { ...tender, amount: roundMoney(sent.amount) };
  }

  // The shop's own currency has no rate, whatever an old list says.
  const taken =
    currency !== settings.currency &&
    settings.currencies.enabled &&
    settings.currencies.list.find(({ code }) => code === currency);
  if (!taken) throw invalid(msg('errors.sales.currency_not_currency_shop_takes', { currency }));
  if (method?.kind !== 'cash') throw invalid(msg('errors.sales.only_cash_taken_another_currency'));
  const foreign_amount = roundMoney(sent.foreign_amount ?? 0);
  if (foreign_amount <= 0)
    throw invalid(msg('errors.sales.enter_how_much_currency_handed_over', { currency }));
  const amount = roundMoney(foreign_amount * taken.rate);
  return { ...tender, amount, currency, foreign_amount, exchange_rate: taken.rate };
}

/** The lay-by's money, and the deposits on the work that is sold. */
export function paidEarlier(
  ctx: ServiceContext,
  { bills }: PreparedTrade,
  layby: Layby | null,
): SaleTender[] {
  const tender = (wanted: string, amount: number, reference: string): SaleTender => {
    const method = [...paymentMethods(ctx).values()].find(({ code }) => code === wanted);
    // Without the method the customer would be charged again for what they have already paid.
    if (!method) throw invalid(msg('errors.sales.selected_payment_method_not_available'));
    return { payment_method_id: method.id, method, amount, reference, paidEarlier: true };
  };
  const onWork = bills.filter(({ bill }) => bill.deposit_credit > 0);
  return [
    ...(layby && layby.paid > 0 ? [tender(LAYBY_METHOD_CODE, layby.paid, layby.reference)] : []),
    ...onWork.map(({ source, bill }) => ({
      ...tender(DEPOSIT_METHOD_CODE, bill.deposit_credit, bill.ref),
      source_uuid: workUuid(ctx, source.kind, source.id),
    })),
  ];
}

/**
 * While the cart was open, another till may have taken or given back a deposit, or named the customer of the work, who has
 * other prices. The customer would then be asked for a sum that they don't owe.
 */
export function assertOwedAsShown(
  { input, registered }: CheckoutRequest,
  { bills }: PreparedTrade,
  layby: Layby | null,
  earlier: readonly SaleTender[],
): void {
  if (input.paid_earlier === undefined) return;
  const isNamed = Boolean(input.customer_id) || !registered;
  if (isNamed && input.paid_earlier === sumOf(earlier)) return;
  throw workChanged([...(layby ? [layby.reference] : []), ...bills.map(({ bill }) => bill.ref)].join(', '));
}

function assertCreditAllowed(
  { ctx, settings, registered, requireRight }: CheckoutRequest,
  balance: number,
): void {
  if (registered && balance <= creditOnAccount(registered)) return;
  if (!settings.credit.allow) throw invalid(msg('errors.receivables.credit_not_allowed'));
  requireRight('sale.credit', 'Selling on credit');
  if (!registered) throw invalid(msg('errors.sales.credit_sales_require_registered_customer'));
  assertWithinCreditLimit(ctx, registered, balance);
}
