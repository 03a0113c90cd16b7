/*
 * Holds the SQL for goods sold as finished styles: collections, stock placed with partner shops,
 * customers' preorders and lookbook entries. The fashionDesign migration runs it after the client
 * records, which add the collection_id that ties a product to a collection. That column has no
 * foreign key, so removing a collection does not touch or get stopped by its products.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * A consignment line counts what left and what became of it: 10 sent, 4 sold and 1 returned leave
 * 5 with the partner. partner_name is required even when the partner is also a customer. The
 * preorder index finds the preorders of one status for one product, for instance those still
 * 'waiting'. batch_id on a preorder is unchecked by the database, unlike sale_id and gift_card_id.
 */
export const READY_TO_WEAR = `
-- A collection of styles; a style is a product whose collection_id names it.
CREATE TABLE collections (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  season TEXT,
  launch_date TEXT,
  markdowns TEXT, -- JSON list of markdown steps, each with starts_on and percent
  is_active INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);

-- Stock sent to a partner shop to sell on the house's behalf.
CREATE TABLE consignments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  consignment_no TEXT NOT NULL UNIQUE,
  partner_customer_id INTEGER REFERENCES customers(id), -- the partner, when it is a customer
  partner_name TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'open',
  sent_at TEXT NOT NULL,
  notes TEXT,
  ${SYNC}
);

CREATE TABLE consignment_lines (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  consignment_id INTEGER NOT NULL REFERENCES consignments(id) ON DELETE CASCADE,
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  qty_sent REAL NOT NULL,
  qty_sold REAL NOT NULL DEFAULT 0,
  qty_returned REAL NOT NULL DEFAULT 0,
  unit_price INTEGER NOT NULL DEFAULT 0,
  serials_json TEXT -- the numbers of the pieces that were sent
);

-- A client's order for a style not yet in stock.
CREATE TABLE preorders (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  preorder_no TEXT NOT NULL UNIQUE,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  product_id INTEGER NOT NULL REFERENCES products(id),
  variant_id INTEGER,
  quantity REAL NOT NULL DEFAULT 1,
  unit_price INTEGER NOT NULL DEFAULT 0,
  total INTEGER NOT NULL DEFAULT 0,
  paid INTEGER NOT NULL DEFAULT 0,
  status TEXT NOT NULL DEFAULT 'waiting',
  due_date TEXT,
  batch_id INTEGER,
  sale_id INTEGER REFERENCES sales(id),
  ready_at TEXT,
  collected_at TEXT,
  cancelled_at TEXT,
  gift_card_id INTEGER REFERENCES gift_cards(id), -- holds the store credit
  notes TEXT,
  user_id INTEGER,
  ${SYNC}
);
CREATE INDEX idx_preorders_status ON preorders (status, product_id);

CREATE TABLE lookbook_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  title TEXT NOT NULL,
  garment_type TEXT,
  description TEXT,
  image_path TEXT,
  price_from INTEGER NOT NULL DEFAULT 0,
  is_public INTEGER NOT NULL DEFAULT 1,
  ${SYNC}
);
`;
