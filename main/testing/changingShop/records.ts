import type { ModuleKey } from '../../../shared/business/modules.ts';

export type Article = {
  name: string;
  id: number;
  price: number;
  /** What members of the customer group pay. */
  groupPrice: number;
  rate: string | null;
  inclusive: boolean;
  /** Per cent that a promotion takes off. */
  offer: number;
  /** One size of the product, with a price and a shelf of its own. */
  variant?: number;
  weighed?: boolean;
  /** What one set takes from the shelves. */
  parts?: Record<string, number>;
};
/** `back` is how much of it has come back. */
export type SoldLine = {
  name: string;
  quantity: number;
  total: number;
  tax: number;
  back: number;
  paidBack: number;
  taxBack: number;
};
export type Parked = {
  id: number;
  as: string;
  customer: number | null;
  cart: { name: string; quantity: number }[];
};
export type Sold = {
  day: string;
  id: number;
  receipt: string;
  as: string;
  cash: number;
  credit: number;
  customer: number | null;
  points: number;
  card: Card | null;
  spent: number;
  lines: SoldLine[];
  /** A payment on account may have gone to it, after which it can't be voided. */
  settled: boolean;
};
/** What a customer paid on account, or what was paid to the supplier. */
export type Paid = { id: number; customer: number; amount: number; cash: number };
export type Cheque = { id: number; customer: number; amount: number };
export type Delivery = {
  order: number;
  item: number;
  product: number;
  name: string;
  quantity: number;
  cost: number;
  tax: number;
};
export type Layby = { id: number; name: string; quantity: number; total: number; paid: number };
export type Card = { id: number; code: string; balance: number };
export type Order = {
  id: number;
  name: string;
  quantity: number;
  cost: number;
  by: string;
  state: 'draft' | 'waiting' | 'approved';
  level: string;
};
export type Job = { id: number; labour: number; deposit: number };

/** What a restored backup takes back. */
export type Books = {
  articles: Record<string, Article>;
  rates: Record<string, number>;
  shelves: Record<string, number>;
  drawers: Record<string, number>;
  owed: Record<string, number>;
  paid: Paid[];
  cheques: Cheque[];
  /** What the supplier is owed. */
  bills: number;
  paidToSupplier: Paid[];
  deliveries: Delivery[];
  sales: Sold[];
  parked: Parked[];
  laybys: Layby[];
  jobs: Job[];
  cards: Card[];
  orders: Order[];
  points: Record<string, number>;
  modules: Record<string, boolean>;
  inclusive: boolean;
  tax: number;
  takings: number;
  /** What the end of each day has to show, such as "2026-01-31 net". */
  days: Record<string, number>;
};
/** Restored backups leave people as they are, and who approves. */
export type Person = { username: string; id: number; roles: string[]; works: boolean };

export const TOGGLED = [
  'layby',
  'repair',
  'loyalty',
  'promotions',
  'accounting',
  'suppliers',
  'cheques',
  'inventory',
  'serials',
] as const satisfies readonly ModuleKey[];
