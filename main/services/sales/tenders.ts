import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid } from '../../errors.ts';

/** What sales and deposits both do with the money that was handed over. */

export type PaymentMethod = Tables['payment_methods'];

export type Tender = {
  payment_method_id: number;
  /** Undefined when the id names no method. */
  method: PaymentMethod | undefined;
  /** In the business currency, before change. */
  amount: number;
  reference?: string | null;
  /** These three are set for foreign cash only. */
  currency?: string;
  foreign_amount?: number;
  exchange_rate?: number;
};

/** Every method by its id, including those that are switched off or deleted. */
export function paymentMethods({ db }: ServiceContext): ReadonlyMap<number, PaymentMethod> {
  return db.remember(paymentMethods, () => {
    const methods = db.prepare<PaymentMethod>('SELECT * FROM payment_methods').all();
    return new Map(methods.map((method) => [method.id, method]));
  });
}

export function isAvailable(method: PaymentMethod | undefined): method is PaymentMethod {
  return method !== undefined && method.is_active === 1 && !method.deleted_at;
}

export function isCardKind(kind: string | undefined): kind is 'gift' | 'voucher' {
  return kind === 'gift' || kind === 'voucher';
}

export function sumOf(items: readonly { amount: number }[]): number {
  return items.reduce((sum, { amount }) => sum + amount, 0);
}

export function cashIn(tenders: readonly Tender[]): number {
  return sumOf(tenders.filter(({ method }) => method?.kind === 'cash'));
}

/** The cash among stored payments, which are already net of change. */
export function cashPaid(
  ctx: ServiceContext,
  payments: readonly { payment_method_id: number; amount: number }[],
): number {
  const methods = paymentMethods(ctx);
  return sumOf(payments.filter((payment) => methods.get(payment.payment_method_id)?.kind === 'cash'));
}

export function assertChangeFromCash(tenders: readonly Tender[], change: number): void {
  if (change > cashIn(tenders)) throw invalid(msg('errors.sales.overpayment_only_allowed_cash_payments'));
}

/**
 * What the shop keeps of each tender. Change is given in the shop's own money, so it comes off own notes first, in the order
 * they were taken: foreign ones stay in the drawer, and have to stand in the shift's report.
 */
export function netOfChange<T extends Tender>(tenders: readonly T[], change: number): T[] {
  let left = change;
  const given = new Map<T, number>();
  const cash = tenders.filter(({ method }) => method?.kind === 'cash');
  for (const tender of cash.toSorted((a, b) => Number(!!a.currency) - Number(!!b.currency))) {
    given.set(tender, Math.min(left, tender.amount));
    left -= given.get(tender)!;
  }
  return tenders.map((tender) => ({ ...tender, amount: tender.amount - (given.get(tender) ?? 0) }));
}
