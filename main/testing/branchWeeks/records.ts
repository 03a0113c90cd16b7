import type { Code } from '../branches.ts';

/** Something that happened on one computer, and what it adds to each figure once a computer has heard of it. */
export type Happened = { on: number; text: string; adds: Record<string, number> };
export type SoldLine = {
  name: string;
  quantity: number;
  back: { event: Happened; quantity: number }[];
  total: number;
  tax: number;
};
export type Sold = {
  uuid: string;
  branch: Code;
  day: string;
  lines: SoldLine[];
  total: number;
  customer: string | null;
  /** Everything that was done to it. Whoever hasn't heard of all of it leaves it alone. */
  history: Happened[];
  card: Card | null;
  paidByCard: number;
  earned: number;
  used: number;
  /** What each return took of the points earned, and gave back of those used. */
  pointsBack: { event: Happened; taken: number; given: number }[];
  adds: Record<string, number>;
  over?: Happened;
};
export type Card = { uuid: string; code: string; kind: 'gift' | 'voucher'; history: Happened[] };
export type Preorder = {
  uuid: string;
  branch: Code;
  name: string;
  quantity: number;
  total: number;
  paid: number;
  customer: string;
  history: Happened[];
  state: string;
};
export type Promotion = {
  uuid: string;
  name: string;
  percent: number;
  coupon: string | null;
  most: number;
  history: Happened[];
  ended: Happened | null;
};
/** What a customer paid on account. */
export type Paid = { uuid: string; customer: string; amount: number; method: string; history: Happened[] };
export type Expense = { uuid: string; branch: Code; day: string; amount: number; history: Happened[] };

export const best = (offers: Promotion[]) =>
  offers.reduce<Promotion | null>((most, one) => (one.percent > (most?.percent ?? 0) ? one : most), null);

export const RATE = 10;
/** The percentage that stays with the house when a pre-order is cancelled. */
export const KEPT = 30;
export const OFFERS: Record<string, { tax: 'none' | 'on top' | 'within'; price: number; cost: number }> = {
  Rice: { tax: 'none', price: 1000, cost: 600 },
  Soap: { tax: 'on top', price: 500, cost: 150 },
  Oil: { tax: 'within', price: 2200, cost: 1100 },
};
export const NAMES = Object.keys(OFFERS);
