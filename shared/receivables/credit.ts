import { addDays, daysBetween } from '../days.ts';
import { roundHalfUp } from '../rounding.ts';
import type { ReminderRules } from './paymentReminders.ts';

/** Sales that leave a balance on a customer's account. */
export type CreditSettings = {
  allow: boolean;
  /** Days until a credit sale is due, for customers without terms of their own. */
  default_terms_days: number;
  reminders: ReminderRules;
};

export const DEFAULT_CREDIT_SETTINGS: CreditSettings = {
  allow: true,
  default_terms_days: 30,
  reminders: {
    enabled: false,
    channels: ['email'],
    days_before: 3,
    on_due: true,
    every_days_after: 7,
    max_count: 3,
    quiet_start: '20:00',
    quiet_end: '08:00',
    email_subject: '',
    email_body: '',
    sms_body: '',
  },
};

/** What the shop owes the customer. It pays for goods without anybody selling on credit. */
export function creditOnAccount({ account_balance = 0 }: { account_balance?: number }): number {
  return Math.max(0, -account_balance);
}

export type PaymentState = 'paid' | 'overdue' | 'part_paid' | 'unpaid';

export function paymentStatus(
  sale: { status: string; balance_due: number; paid_total: number; due_date?: string | null },
  today: string,
): PaymentState {
  if (sale.status === 'voided' || sale.balance_due <= 0) return 'paid';
  if (sale.due_date && sale.due_date.slice(0, 10) < today) return 'overdue';
  return sale.paid_total > 0 ? 'part_paid' : 'unpaid';
}

/** The day on which a credit sale is due; terms of 0 days count as given. */
export function dueDateFor(
  saleDate: string,
  customerTerms: number | null | undefined,
  defaultTerms: number | null | undefined,
): string {
  return addDays(saleDate, Math.max(roundHalfUp(customerTerms ?? defaultTerms ?? 0) || 0, 0));
}

export type OpenSale = { id: number; balance_due: number; sale_date: string };

export type Allocation = { id: number; amount: number };

type Payable = Pick<OpenSale, 'id' | 'balance_due'> & { source: string | null; carrier_collects: boolean };

/**
 * Spreads a payment over the open sales, oldest first, after those that the payer named. A website's orders come last, since the website
 * may still get the money for them, and after these what a carrier collects.
 */
export function allocatePayment(
  open: readonly Payable[],
  amount: number,
  chosen: readonly number[] = [],
): { allocations: Allocation[]; remaining: number } {
  const rank = ({ source, carrier_collects }: Payable) =>
    Number(source === 'woocommerce') + Number(carrier_collects);
  const order = [
    ...chosen.flatMap((id) => open.filter((sale) => sale.id === id)),
    ...open.filter(({ id }) => !chosen.includes(id)).toSorted((one, other) => rank(one) - rank(other)),
  ];
  const allocations: Allocation[] = [];
  let remaining = Math.max(roundHalfUp(amount), 0);
  for (const sale of order) {
    if (remaining === 0) break;
    if (sale.balance_due <= 0) continue;
    const paid = Math.min(remaining, sale.balance_due);
    allocations.push({ id: sale.id, amount: paid });
    remaining -= paid;
  }
  return { allocations, remaining };
}

export const DEBT_BUCKETS = ['b0_30', 'b31_60', 'b61_90', 'b90_plus'] as const;
export type DebtBucket = (typeof DEBT_BUCKETS)[number];

function debtBucket(days: number): DebtBucket {
  if (days <= 30) return 'b0_30';
  if (days <= 60) return 'b31_60';
  return days <= 90 ? 'b61_90' : 'b90_plus';
}

/**
 * A customer's balance by age, counted from the sale day, or from the day on which an earlier debt was taken over. What
 * nothing explains counts as new.
 */
export function ageBalances(
  open: readonly Pick<OpenSale, 'balance_due' | 'sale_date'>[],
  accountBalance: number,
  today: string,
  before = { owed: 0, since: today },
): Record<DebtBucket, number> {
  const buckets = { b0_30: 0, b31_60: 0, b61_90: 0, b90_plus: 0 };
  let explained = 0;
  for (const sale of open) {
    if (sale.balance_due <= 0) continue;
    buckets[debtBucket(daysBetween(sale.sale_date, today))] += sale.balance_due;
    explained += sale.balance_due;
  }
  const unexplained = Math.max(accountBalance - explained, 0);
  const earlier = Math.min(unexplained, before.owed);
  buckets[debtBucket(daysBetween(before.since, today))] += earlier;
  buckets.b0_30 += unexplained - earlier;
  return buckets;
}

/** The earliest due date among these sales. */
export function oldestDue(open: readonly { due_date: string | null }[]): string | null {
  return open.flatMap((sale) => sale.due_date || []).sort()[0] ?? null;
}
