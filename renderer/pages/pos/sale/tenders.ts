import type { BootstrapPayload } from '../../../../main/services/app/records.ts';
import type { CardCheck } from '../../../../main/services/giftCards/records.ts';
import type { CardKind } from '../../../../shared/giftCards/giftCards.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { OtherCurrency } from '../../../../shared/settings/currencies.ts';
import { isMoneyMethod, isPaidEarlier } from '../../../../shared/settings/paymentMethods.ts';

/** The arithmetic of taking payment. Amounts are in minor units. */

export type PaymentMethod = BootstrapPayload['payment_methods'][number];

export type TillTender = {
  method: PaymentMethod;
  amount: number;
  /** The code of a gift card or voucher. */
  reference?: string;
  /** The gift card or voucher as it was checked. Its money is taken only with the checkout. */
  card?: { kind: CardKind; balance: number };
  currency?: string;
  foreign_amount?: number;
};

export const needsCode = (method?: PaymentMethod) => method?.kind === 'gift' || method?.kind === 'voucher';

/** Money for which nobody types an amount. */
export const paysAllDue = (method?: PaymentMethod) =>
  method !== undefined && method.kind !== 'cash' && method.kind !== 'credit' && !needsCode(method);

export function sumOfTenders(tenders: readonly TillTender[]): number {
  return tenders.reduce((sum, tender) => sum + tender.amount, 0);
}

/** The cart may have changed since: a card pays what it can of what is owed now, and gives no change. */
export function withCardsFor(owed: number, tenders: readonly TillTender[]): TillTender[] {
  let left = owed - sumOfTenders(tenders.filter(({ card }) => !card));
  return tenders.flatMap((tender) => {
    if (!tender.card) return tender;
    const amount = Math.min(tender.card.balance, left);
    if (amount <= 0) return [];
    left -= amount;
    return { ...tender, amount };
  });
}

/** What is left on a card that pays a part of this sale already. A voucher is spent in one go. */
export function afterTenders(check: CardCheck, tenders: readonly TillTender[]): CardCheck {
  const taken = sumOfTenders(tenders.filter(({ reference }) => reference === check.card.code));
  if (taken === 0) return check;
  const balance = check.card.kind === 'voucher' ? 0 : check.card.balance - taken;
  return { card: { ...check.card, balance }, applicable: Math.min(check.applicable, balance), forfeit: 0 };
}

export function usableMethods(methods: readonly PaymentMethod[], deposit = false): PaymentMethod[] {
  return methods.filter(
    (method) => method.is_active && !isPaidEarlier(method) && (!deposit || isMoneyMethod(method)),
  );
}

/** The method behind a one-step key. */
export function quickMethod(
  methods: readonly PaymentMethod[],
  kind: 'cash' | 'card',
): PaymentMethod | undefined {
  const first = (...kinds: string[]) => usableMethods(methods).find((method) => kinds.includes(method.kind));
  return kind === 'cash' ? first('cash') : (first('card') ?? first('bank', 'mobile'));
}

function roundUpTo(value: number, step: number): number {
  return Math.ceil(value / step) * step;
}

const ROUND_STEPS = [500, 1000, 2000, 5000];

/** The three smallest round amounts above what is due. */
export function quickCashAbove(due: number, configured: readonly number[]): number[] {
  const amounts = new Set([...configured, ...ROUND_STEPS.map((step) => roundUpTo(due, step))]);
  return [...amounts]
    .filter((amount) => amount > due)
    .sort((a, b) => a - b)
    .slice(0, 3);
}

export type PaymentEntry = {
  total: number;
  /** Taken earlier on a lay-by, or as deposits on work. */
  prepaid: number;
  tenders: readonly TillTender[];
  method: PaymentMethod | undefined;
  /** On the pad, in the currency that is handed over. */
  typed: number;
  currency: OtherCurrency | null;
  /** The gift card or voucher, once its code was checked. */
  card: { kind: CardKind; code: string; applicable: number; balance: number } | null;
  creditAllowed: boolean;
  /** What a payment card or transfer leaves to the customer's credit. */
  fromCredit: number;
};

export type PaymentFigures = ReturnType<typeof paymentFigures>;

export function paymentFigures(entry: PaymentEntry) {
  const { total, tenders, method, creditAllowed } = entry;
  const paid = entry.prepaid + sumOfTenders(tenders);
  const due = Math.max(0, total - paid);
  const tender = method && tenderNow(entry, method, due);
  const applied = tender?.amount ?? 0;
  const shortfall = Math.max(0, total - paid - applied);
  const creditBlocked = method?.kind === 'credit' && !creditAllowed;
  const paysInParts = method?.kind === 'cash' || needsCode(method);
  const nothingYet = due > 0 && applied <= 0;
  return {
    paid,
    due,
    applied,
    shortfall,
    // Also when it comes from cash that was added as a part payment.
    change: Math.max(0, paid + (due > 0 ? applied : 0) - total),
    creditBlocked,
    canAddPart: paysInParts && due > 0 && applied > 0,
    canComplete: Boolean(method) && !creditBlocked && !nothingYet && (shortfall === 0 || creditAllowed),
    /** With the one being entered. */
    allTenders: tender && due > 0 && applied > 0 ? [...tenders, tender] : tenders,
  };
}

/** How much of another currency covers what is due. Rounded down, it would leave the sale short. */
export function dueIn({ rate }: OtherCurrency, due: number): number {
  return Math.ceil(tidyQuantity(due / rate));
}

function tenderNow(
  { typed, currency, card, fromCredit }: PaymentEntry,
  method: PaymentMethod,
  due: number,
): TillTender {
  if (needsCode(method)) {
    if (!card) return { method, amount: 0 };
    // Either kind of card is taken under either method.
    const { code: reference, kind, balance, applicable } = card;
    return { method, amount: Math.min(applicable, due), reference, card: { kind, balance } };
  }
  if (method.kind !== 'cash') return { method, amount: due - fromCredit };
  if (!currency) return { method, amount: typed };
  return {
    method,
    amount: roundMoney(typed * currency.rate),
    currency: currency.code,
    foreign_amount: typed,
  };
}
