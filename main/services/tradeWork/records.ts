import type { CartLine } from '../../../shared/sales/cart.ts';
import type { TradeSource, TradeWorkKind, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { PromotionRecord } from '../catalogue/promotions/records.ts';

export interface TradeWorkAnswers {
  'tradeWork.open': TradeWorkItem[];
  'tradeWork.bill': TradeBill;
}

/** A ticket, job, order or membership that waits for money. */
export type TradeWorkItem = {
  kind: TradeWorkKind;
  id: number;
  /** The work's document number. */
  ref: string;
  title: string;
  customer_id: number | null;
  customer_name: string | null;
  phone: string | null;
  status: string;
  /** What the first of `parts` would take. */
  amount_due: number;
  /** What can be paid now, the default first. Empty for work that is listed only as a reminder. */
  parts: TradeWorkPart[];
  /** What its deposit is more than it costs. That is given back before the rest is charged. */
  overpaid?: number;
  /** When the work is due or expected. */
  at: string | null;
  /** The service that was booked, or the goods that were ordered ahead. */
  product_id?: number | null;
  variant_id?: number | null;
  quantity?: number;
};

/** One part of a piece of work as cart lines. */
export type TradeBill = {
  source: TradeSource;
  ref: string;
  title: string;
  customer_id: number | null;
  customer_name: string | null;
  lines: CartLine[];
  /** Those that the lines name in their `offers`. */
  promotions?: PromotionRecord[];
  /** The discount agreed on the work. It comes off these lines alone. */
  prior_discount: number;
  /** Deposits already paid. They join the sale as a payment. */
  deposit_credit: number;
  due: number;
  /** What is still owed on the work once this part is paid. */
  owing_after: number;
  /** For a deposit: the most that may be taken. */
  max_amount?: number;
  /** "Takeaway", or another of the trade's. */
  order_type?: string;
  /** Dishes of which the kitchen hasn't heard. It won't once the bill is paid. */
  unsent?: number;
};

/** A row of a laundry ticket's or a repair job's history. */
export type StatusChange<Status extends string = string> = {
  id: number;
  from_status: Status | null;
  to_status: Status;
  note: string | null;
  user_id: number | null;
  user_name: string | null;
  created_at: string;
};
