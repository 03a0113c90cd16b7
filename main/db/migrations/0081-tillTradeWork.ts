/*
 * Lets sale lines point to the work they bill, and creates the tables for deposit receipts and
 * dispensing orders. Deposits that were recorded on the work itself are then turned into receipts.
 * Each entry of TAKEN_BEFORE has a query that returns its trade's deposits in the shape of
 * Deposit, and writeReceipts makes one receipt with one line from each row. These receipts get no
 * row in deposit_receipt_payments, so their total cannot be found by adding up payments.
 */
import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';
import { now, uuid } from '../time.ts';
import { SYNC } from './syncColumns.ts';

/** The till bills the work of the trades and takes deposits on it. */
export const tillTradeWork: Migration = {
  id: 81,
  name: 'till_trade_work',
  up(db) {
    // The tables must exist before writeReceipts prepares its inserts.
    db.exec(SCHEMA);
    // Read once, so that all receipts made here share the same updated_at.
    const moment = now();
    for (const work of TAKEN_BEFORE) writeReceipts(db, work, moment);
  },
};

/**
 * The columns that the queries in TAKEN_BEFORE share through their aliases; a query for another
 * trade has to return the same names.
 */
type Deposit = {
  id: number;
  uuid: string;
  customer_id: number;
  /**
   * May be NULL in the source; the atelier query has no user to offer and returns 0.
   */
  user_id: number | null;
  /**
   * The work's own number, from which the receipt number is built.
   */
  ref: string;
  /**
   * What was taken in all, above 0 by each query's filter. Several deposit and part payments on
   * one atelier order are summed, so 200 and 300 become a single receipt of 500.
   */
  amount: number;
  /**
   * Total less deposit, or balance_due for atelier orders. It goes below 0 when more was paid than
   * the total.
   */
  owing: number;
  /**
   * When the work was received or created, which stands in for the day of the payment.
   */
  taken_at: string;
};

/** Where deposits were written down before there were receipts for them. */
const TAKEN_BEFORE = [
  {
    kind: 'laundry_ticket',
    title: 'Laundry deposit',
    sql: `SELECT id, uuid, customer_id, user_id, ticket_no AS ref, deposit AS amount, total - deposit AS owing,
      received_at AS taken_at FROM laundry_tickets WHERE deleted_at IS NULL AND deposit > 0 ORDER BY id`,
  },
  {
    kind: 'repair_job',
    title: 'Repair deposit',
    sql: `SELECT id, uuid, customer_id, user_id, job_no AS ref, deposit AS amount, total - deposit AS owing,
      received_at AS taken_at FROM repair_jobs WHERE deleted_at IS NULL AND deposit > 0 ORDER BY id`,
  },
  {
    kind: 'atelier_order',
    title: 'Order deposit',
    sql: `SELECT atelier_orders.id, uuid, customer_id, 0 AS user_id, order_no AS ref, SUM(amount) AS amount,
      balance_due AS owing, atelier_orders.created_at AS taken_at
      FROM atelier_orders JOIN atelier_payments ON order_id = atelier_orders.id AND kind IN ('deposit', 'part')
      WHERE deleted_at IS NULL GROUP BY atelier_orders.id HAVING SUM(amount) > 0 ORDER BY atelier_orders.id`,
  },
  {
    kind: 'preorder',
    title: 'Pre-order deposit',
    sql: `SELECT id, uuid, customer_id, user_id, preorder_no AS ref, paid AS amount, total - paid AS owing,
      created_at AS taken_at FROM preorders WHERE deleted_at IS NULL AND paid > 0 ORDER BY id`,
  },
];

/**
 * Turns each deposit of one trade into a receipt and its line. A ticket L-12 with a total of 2000
 * and a deposit of 500 becomes receipt L-12-DEP over 500, with a line that leaves 1500 owing.
 */
function writeReceipts(db: NodeSqliteDriver, work: (typeof TAKEN_BEFORE)[number], moment: string): void {
  // The fixed values mark the row as legacy and as already synced. created_at takes the date of
  // the work, updated_at the moment of the migration.
  const receipt = db.prepare(`
    INSERT INTO deposit_receipts
      (receipt_no, customer_id, user_id, total, note, legacy, uuid, created_at, updated_at, sync_status)
    VALUES (?, ?, ?, ?, 'Taken before deposits were taken at the till', 1, ?, ?, ?, 'synced')
  `);
  const line = db.prepare(`
    INSERT INTO deposit_receipt_lines (receipt_id, source_kind, source_id, source_uuid, ref, title, amount, owing_after)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?)
  `);
  for (const taken of db.prepare<Deposit>(work.sql).all()) {
    // The number is looked up just before each insert, so it takes account of the receipts written
    // so far, those of earlier trades included. The returned row id links the line to its receipt.
    const { lastInsertRowid: id } = receipt.run(
      freeNumber(db, `${taken.ref}-DEP`),
      taken.customer_id,
      taken.user_id ?? 0,
      taken.amount,
      uuid(),
      taken.taken_at,
      moment,
    );
    // An overpaid job counts as settled: a deposit of 600 on a total of 500 gives -100 and is
    // stored as 0.
    line.run(
      id,
      work.kind,
      taken.id,
      taken.uuid,
      taken.ref,
      work.title,
      taken.amount,
      Math.max(0, taken.owing),
    );
  }
}

/** Two trades may number their work alike. */
function freeNumber(db: NodeSqliteDriver, wanted: string): string {
  const holder = db.prepare('SELECT 1 FROM deposit_receipts WHERE receipt_no = ?');
  let number = wanted;
  // Counts up from 2 until no receipt holds the number: if A-7-DEP is taken, A-7-DEP-2 is tried,
  // then A-7-DEP-3. Without this the UNIQUE receipt_no would stop the migration.
  for (let n = 2; holder.get(number); n++) number = `${wanted}-${n}`;
  return number;
}

/**
 * user_id is required but has no foreign key, which is what lets a legacy receipt carry 0.
 * idempotency_key is unique, yet any number of receipts may leave it NULL, as the legacy ones do.
 * The index on source_kind and source_id is not unique, because the same work may appear on
 * several sale lines, such as a deposit and later the balance.
 */
const SCHEMA = `
ALTER TABLE sale_items ADD COLUMN source_kind TEXT; -- laundry_ticket, repair_job, atelier_order, preorder, appointment, restaurant_order, dispense, gym_membership
ALTER TABLE sale_items ADD COLUMN source_id INTEGER;
ALTER TABLE sale_items ADD COLUMN source_part TEXT; -- full, charge, deposit, balance
ALTER TABLE sale_items ADD COLUMN source_uuid TEXT;
ALTER TABLE sale_items ADD COLUMN staff_user_id INTEGER; -- who the line is credited to
CREATE INDEX idx_sale_items_source ON sale_items (source_kind, source_id);

-- Money taken at the till ahead of the hand-over; it is no sale yet.
CREATE TABLE deposit_receipts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  receipt_no TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'completed', -- completed or voided
  customer_id INTEGER REFERENCES customers(id),
  user_id INTEGER NOT NULL, -- who took the money; 0 when a legacy receipt does not know
  shift_id INTEGER,
  total INTEGER NOT NULL DEFAULT 0,
  change_due INTEGER NOT NULL DEFAULT 0,
  note TEXT,
  legacy INTEGER NOT NULL DEFAULT 0, -- made from older records when deposits moved to the till
  idempotency_key TEXT UNIQUE,
  voided_at TEXT,
  void_reason TEXT,
  voided_by INTEGER,
  ${SYNC}
);
CREATE INDEX idx_deposit_receipts_shift ON deposit_receipts (shift_id);

CREATE TABLE deposit_receipt_lines (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  receipt_id INTEGER NOT NULL REFERENCES deposit_receipts(id) ON DELETE CASCADE,
  source_kind TEXT NOT NULL, -- kind of the work the deposit is for, as in sale_items
  source_id INTEGER NOT NULL,
  source_uuid TEXT,
  ref TEXT NOT NULL,
  title TEXT NOT NULL,
  amount INTEGER NOT NULL,
  owing_after INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX idx_deposit_lines_source ON deposit_receipt_lines (source_kind, source_id);

CREATE TABLE deposit_receipt_payments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  receipt_id INTEGER NOT NULL REFERENCES deposit_receipts(id) ON DELETE CASCADE,
  payment_method_id INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  reference TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_deposit_lines_receipt ON deposit_receipt_lines (receipt_id);
CREATE INDEX idx_deposit_payments_receipt ON deposit_receipt_payments (receipt_id);

-- A prescription that is prepared at the counter and paid at the till.
CREATE TABLE dispense_orders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_no TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL DEFAULT 'awaiting_payment', -- awaiting_payment, paid
  customer_id INTEGER REFERENCES customers(id),
  patient_name TEXT,
  prescriber TEXT,
  prescription_no TEXT,
  note TEXT,
  items_json TEXT NOT NULL,
  total INTEGER NOT NULL DEFAULT 0,
  sale_id INTEGER REFERENCES sales(id),
  user_id INTEGER,
  cancelled_at TEXT,
  ${SYNC}
);
CREATE INDEX idx_dispense_orders_status ON dispense_orders (status);

ALTER TABLE laundry_tickets ADD COLUMN deposit_requested INTEGER NOT NULL DEFAULT 0;
ALTER TABLE repair_jobs ADD COLUMN deposit_requested INTEGER NOT NULL DEFAULT 0;
ALTER TABLE preorders ADD COLUMN deposit_requested INTEGER NOT NULL DEFAULT 0;
ALTER TABLE atelier_orders ADD COLUMN handover_address TEXT;
ALTER TABLE atelier_orders ADD COLUMN handover_rider TEXT;
ALTER TABLE atelier_orders ADD COLUMN handover_fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE atelier_orders ADD COLUMN waive_storage_fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE atelier_orders ADD COLUMN handover_fields TEXT; -- JSON: answers to the delivery's custom fields
ALTER TABLE appointments ADD COLUMN product_id INTEGER REFERENCES products(id);
ALTER TABLE appointments ADD COLUMN price INTEGER NOT NULL DEFAULT 0;
ALTER TABLE appointments ADD COLUMN sale_id INTEGER REFERENCES sales(id);
ALTER TABLE dispense_records ADD COLUMN voided_at TEXT;
ALTER TABLE dispense_records ADD COLUMN dispense_order_id INTEGER; -- one sale may pay for several orders
`;
