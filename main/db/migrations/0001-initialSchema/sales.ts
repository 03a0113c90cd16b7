/*
 * Holds the SQL for cash shifts, drawer movements, sales, returns and parked carts. Sales, returns
 * and movements name a shift, which is how the cash of one drawer can be added up. A sale is a
 * head whose items and payments are deleted with it. A return is a head of its own that points at
 * the sale without a cascade, so it blocks the deletion of that sale while foreign keys are
 * enforced. Items hold their own name, price, cost and tax, so a later change to the product
 * leaves past sales alone.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * cash_shifts spells out its uuid, sync_status and branch_id, so a change to SYNC doesn't reach
 * it; the created_at that the sales index needs does come from SYNC. discount_amount already
 * contains own_discount: 100 by hand and a 40 share of the order discount store 100 and 140, so
 * adding the two counts 100 twice. For a total of 1000 paid with 1200, change_due is 200,
 * paid_total 1000 and balance_due 0. An empty line_cost means quantity x cost_price, so 3 at 250
 * cost 750. refund_method_id has no foreign key, which lets an unknown id be stored.
 */
export const SALES = `
-- A cashier's shift at the drawer.
CREATE TABLE cash_shifts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL,
  opened_at TEXT NOT NULL,
  opening_float INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'open', -- open, closed
  note TEXT,
  closed_at TEXT, -- empty while open
  expected_cash INTEGER,
  actual_cash INTEGER,
  difference INTEGER,
  closed_by INTEGER,
  authorized_by INTEGER, -- who approved a large difference
  uuid TEXT NOT NULL UNIQUE,
  sync_status TEXT NOT NULL DEFAULT 'pending',
  branch_id INTEGER
);
CREATE INDEX idx_cash_shifts_user ON cash_shifts (user_id, status);

-- Cash into and out of a drawer, other than for sales.
CREATE TABLE cash_movements (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  shift_id INTEGER NOT NULL REFERENCES cash_shifts(id),
  user_id INTEGER REFERENCES users(id),
  kind TEXT NOT NULL, -- float, cash_in, cash_out, expense, petty_cash, refund
  amount INTEGER NOT NULL, -- above 0; the kind gives the direction
  reason TEXT,
  reference_type TEXT,
  reference_id INTEGER,
  created_at TEXT NOT NULL,
  entered_at TEXT, -- when somebody entered what was moved by hand, such as an expense
  expense_id INTEGER -- the expense that it was entered as
);
CREATE INDEX idx_cash_movements_shift ON cash_movements (shift_id);

CREATE TABLE sales (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  receipt_no TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'completed', -- completed, partially_refunded, refunded, voided
  customer_id INTEGER REFERENCES customers(id),
  user_id INTEGER,
  shift_id INTEGER REFERENCES cash_shifts(id),
  warehouse_id INTEGER REFERENCES warehouses(id),
  subtotal INTEGER NOT NULL DEFAULT 0,
  discount_total INTEGER NOT NULL DEFAULT 0,
  tax_total INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  paid_total INTEGER NOT NULL DEFAULT 0, -- less change; later payments on account added
  change_due INTEGER NOT NULL DEFAULT 0,
  balance_due INTEGER NOT NULL DEFAULT 0, -- still owed; 0 once voided
  cost_total INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  source TEXT DEFAULT 'pos', -- pos, online, or the trade the work came from
  source_ref_id INTEGER,
  held_no TEXT, -- the number of the parked cart or lay-by, which stays on its own computer
  idempotency_key TEXT UNIQUE,
  sale_date TEXT NOT NULL,
  voided_at TEXT,
  void_reason TEXT,
  voided_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_sales_created ON sales (created_at);

CREATE TABLE sale_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  sale_id INTEGER NOT NULL REFERENCES sales(id) ON DELETE CASCADE,
  product_id INTEGER REFERENCES products(id), -- empty for delivery charges and the like
  variant_id INTEGER,
  batch_id INTEGER,
  name TEXT NOT NULL,
  sku TEXT,
  quantity REAL NOT NULL,
  unit_price INTEGER NOT NULL DEFAULT 0,
  cost_price INTEGER NOT NULL DEFAULT 0,
  line_cost INTEGER, -- where that is not quantity x cost_price, rounded
  own_discount INTEGER NOT NULL DEFAULT 0, -- by hand, comp or promotion
  discount_amount INTEGER NOT NULL DEFAULT 0, -- that and its share of the order discount
  tax_rate REAL NOT NULL DEFAULT 0,
  tax_amount INTEGER NOT NULL DEFAULT 0,
  line_total INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  modifiers_json TEXT, -- the chosen options, a JSON array
  returned_quantity REAL NOT NULL DEFAULT 0
);
CREATE INDEX idx_sale_items_sale ON sale_items (sale_id);
CREATE INDEX idx_sale_items_product ON sale_items (product_id);

CREATE TABLE sale_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  sale_id INTEGER NOT NULL REFERENCES sales(id) ON DELETE CASCADE,
  payment_method_id INTEGER NOT NULL REFERENCES payment_methods(id),
  amount INTEGER NOT NULL,
  reference TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_sale_payments_sale ON sale_payments (sale_id);

CREATE TABLE sale_returns (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  return_no TEXT NOT NULL UNIQUE,
  sale_id INTEGER NOT NULL REFERENCES sales(id),
  user_id INTEGER,
  shift_id INTEGER REFERENCES cash_shifts(id),
  reason TEXT,
  refund_total INTEGER NOT NULL DEFAULT 0,
  refund_method_id INTEGER, -- an unknown id counts as cash
  restock INTEGER NOT NULL DEFAULT 1,
  points_taken INTEGER NOT NULL DEFAULT 0, -- that the returned goods had earned
  points_given INTEGER NOT NULL DEFAULT 0, -- that had paid for them
  store_refund INTEGER, -- the refund of an online store that it stands for; 0 where older returns don't say
  never_delivered INTEGER, -- 1 where the goods were given up before they were delivered; null where nobody was asked
  ${SYNC}
);

CREATE TABLE sale_return_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  return_id INTEGER NOT NULL REFERENCES sale_returns(id) ON DELETE CASCADE,
  sale_item_id INTEGER NOT NULL,
  product_id INTEGER REFERENCES products(id),
  quantity REAL NOT NULL,
  amount INTEGER NOT NULL,
  tax_amount INTEGER -- in the amount; older returns don't say
);

-- Carts put aside, and lay-bys.
CREATE TABLE held_sales (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  reference TEXT NOT NULL, -- typed, or the next number; repeats are allowed
  customer_id INTEGER REFERENCES customers(id),
  user_id INTEGER REFERENCES users(id),
  cart_json TEXT NOT NULL,
  total INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  order_type TEXT,
  sale_id INTEGER -- that it was rung up as
);
`;
