import { roundMoney } from '../money.ts';
import { clamp } from '../rounding.ts';
import type { Intake, ReturnMode } from './stages.ts';

export type LaundrySettings = {
  /** Of the items' subtotal. */
  express_surcharge_percent: number;
  express_hours: number;
  pickup_fee: number;
  delivery_fee: number;
  /** Added to the unit price of a starched item. */
  starch_price: number;
};

export const STARCH_LEVELS = ['none', 'light', 'medium', 'heavy'] as const;
export type Starch = (typeof STARCH_LEVELS)[number];
export const FINISHES = ['hanger', 'folded'] as const;
export type Finish = (typeof FINISHES)[number];

export function isStarched({ starch }: { starch?: string | null }): boolean {
  return Boolean(starch) && starch !== 'none';
}

export function starchCharge(item: { starch?: string | null }, settings: LaundrySettings): number {
  return isStarched(item) ? settings.starch_price : 0;
}

export function lineTotal({ unit_price, quantity }: { unit_price: number; quantity: number }): number {
  return roundMoney(unit_price * quantity);
}

export type TicketTerms = {
  intake: Intake;
  return_mode: ReturnMode;
  express: boolean;
  /** None means the usual fee, 0 no fee. */
  pickup_fee?: number | null;
  delivery_fee?: number | null;
  discount?: number;
};

export type TicketTotals = Record<
  'subtotal' | 'express_fee' | 'pickup_fee' | 'delivery_fee' | 'discount' | 'total',
  number
>;

/**
 * What a ticket comes to. `stored` is the ticket that is being edited: the express fee that its customer agreed to
 * stands while the items come to the same, whatever the percentage is by now.
 */
export function ticketTotals(
  items: readonly { unit_price: number; quantity: number }[],
  terms: TicketTerms,
  settings: LaundrySettings,
  stored?: { subtotal: number; express: number; express_fee: number },
): TicketTotals {
  const subtotal = items.reduce((sum, item) => sum + lineTotal(item), 0);
  const surcharge =
    stored?.express && stored.subtotal === subtotal
      ? stored.express_fee
      : roundMoney((subtotal * settings.express_surcharge_percent) / 100);
  const express_fee = terms.express ? surcharge : 0;
  const pickup_fee = terms.intake === 'pickup' ? (terms.pickup_fee ?? settings.pickup_fee) : 0;
  const delivery_fee = terms.return_mode === 'delivery' ? (terms.delivery_fee ?? settings.delivery_fee) : 0;
  const gross = subtotal + express_fee + pickup_fee + delivery_fee;
  const discount = clamp(terms.discount ?? 0, 0, gross);
  return { subtotal, express_fee, pickup_fee, delivery_fee, discount, total: gross - discount };
}

/** What is still to be paid of the deposit that was asked for. */
export function depositDue(ticket: {
  deposit_requested: number;
  deposit: number;
  balance_due: number;
}): number {
  return Math.max(0, Math.min(ticket.deposit_requested - ticket.deposit, ticket.balance_due));
}
