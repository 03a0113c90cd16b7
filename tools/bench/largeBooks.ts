/*
 * Fills a new shop with 100,000 products and a million stock movements by SQL that counts upwards.
 * Every added value follows from the counter, the ids or a fixed start date, so nothing in these
 * rows depends on chance or the clock. Indexes are dropped first and built again after the last
 * insert, all in one transaction. The caller gets the shop open and has to close it.
 */
import type { NodeSqliteDriver } from '../../main/db/driver.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';

export const PRODUCTS = 100_000;
export const MOVEMENTS = 1_000_000;

/** The books of a shop that has sold for years: two warehouses, with a million movements between them. */
export function openLargeShop(): Shop {
  const shop = openShop();
  fill(shop.db, shop.warehouseId);
  return shop;
}

function fill(db: NodeSqliteDriver, warehouseId: number): void {
  const start = '2024-01-01';
  // Built at the end, indexes take half the time.
  const indexes = db
    .prepare<{ name: string; sql: string }>(
      `SELECT name, sql FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL
       AND tbl_name IN ('products', 'stock_movements', 'inventory_levels')`,
    )
    .all();
  db.transaction(() => {
    // Indexes without SQL were not selected: SQLite makes those itself for UNIQUE and PRIMARY KEY,
    // and refuses to drop them.
    for (const { name } of indexes) db.exec(`DROP INDEX ${name}`);
    // 7919 shares no factor with 100,000, so `i * 7919 % 100000` meets each product once in
    // 100,000 steps, and each gets ten movements. Every tenth movement goes to the back store,
    // which must have the id right after the first warehouse. Movement 20, for example, is a
    // purchase there of 60, from 100 to 160, dated 20 minutes after the start. Levels are worked
    // out from the ids, 0 to 89, and not added up from the movements.
    db.exec(`
      WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 40)
      INSERT INTO categories (name, uuid, created_at, updated_at) SELECT 'Shelf ' || i, 'category-' || i, '${start}', '${start}' FROM n;

      INSERT INTO warehouses (code, name, branch_id, purpose, uuid, created_at, updated_at)
      SELECT 'BACK', 'Back store', branch_id, 'store', 'back-store', '${start}', '${start}' FROM warehouses WHERE id = ${warehouseId};

      WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < ${PRODUCTS})
      INSERT INTO products (name, sku, barcode, search_text, category_id, cost_price, selling_price, reorder_level,
        track_stock, uuid, created_at, updated_at)
      SELECT word.name || ' ' || (i * 7919 % ${PRODUCTS}), printf('SKU-%06d', i), 5000000000000 + i * 17,
        lower(word.name) || ' ' || (i * 7919 % ${PRODUCTS}) || printf(' sku-%06d ', i) || (5000000000000 + i * 17),
        (SELECT MIN(id) FROM categories) + i % 40, 100 + i % 900, 150 + i % 1400, i % 3 * 5,
        i % 50 > 0, 'product-' || i, '${start}', '${start}'
      FROM n JOIN (SELECT key, value AS name FROM json_each(
        '["Rice","Beans","Palm oil","Soap","Batteries","Notebook","Lamp","Milk","Sugar","Tomato paste","Candles"]'
      )) word ON word.key = i % 11;

      WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < ${MOVEMENTS})
      INSERT INTO stock_movements (product_id, warehouse_id, movement_type, quantity, before_quantity, after_quantity,
        unit_cost, reference_type, reference_id, note, user_id, created_at, uuid, sync_status)
      SELECT (SELECT MIN(id) FROM products) + i * 7919 % ${PRODUCTS}, ${warehouseId} + (i % 10 = 0),
        CASE i % 20 WHEN 0 THEN 'purchase' WHEN 1 THEN 'adjustment' ELSE 'sale' END,
        CASE i % 20 WHEN 0 THEN 60 ELSE -(1 + i % 3) END, 100, 100 + CASE i % 20 WHEN 0 THEN 60 ELSE -(1 + i % 3) END,
        100 + i % 900, CASE i % 20 WHEN 0 THEN 'goods_receipt' WHEN 1 THEN 'adjustment' ELSE 'sale' END, i,
        printf('DOC-%07d', i / 4), 1 + i % 3, strftime('%Y-%m-%dT%H:%M:%fZ', '${start}', (i * 60) || ' seconds'),
        'movement-' || i, 'synced'
      FROM n;

      INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at)
      SELECT p.id, w.id, (p.id * 31 + w.id * 7) % 90, '${start}' FROM products p JOIN warehouses w;
    `);
    // A duplicate in a column with a unique index shows only here, when the index is built, and
    // not at its insert.
    for (const { sql } of indexes) db.exec(sql);
  });
  // Moves the whole fill out of the write-ahead log and empties that, so that later reads need not
  // go through it. It has to stand after the transaction, as SQLite cannot checkpoint inside one.
  db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
}
