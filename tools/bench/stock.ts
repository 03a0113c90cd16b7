import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync, type StatementSync } from 'node:sqlite';

import { type NodeSqliteDriver, openDatabase } from '../../main/db/driver.ts';
import { now } from '../../main/db/time.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { adjustStock } from '../../main/services/inventory/adjustments.ts';
import { listLevels } from '../../main/services/inventory/levels.ts';
import { listMovements } from '../../main/services/inventory/movementList.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { medianTime, timed } from './median.ts';
import { benchProducts } from './products.ts';
import { Recorder } from './recorder.ts';

const PAGE = 25;
/** What is on hand of every product has to be added up first. */
const BY_STOCK = 100;
/** A text may stand anywhere in the notes of all million movements. */
const SEARCHED = 150;

const PRODUCTS = 100_000;
const MOVEMENTS = 1_000_000;

/** What the till and the pages of goods ask, and the writing of stock: with 100,000 products and a million movements. */
export async function benchStock(): Promise<BenchRow[]> {
  const shop = openLargeShop({ products: PRODUCTS, sales: MOVEMENTS / 4 });
  try {
    varyStock(shop);
    return [...benchProducts(shop, PRODUCTS), ...benchLists(shop), ...benchAdjustment(shop)];
  } finally {
    shop.close();
  }
}

/** A second warehouse, deliveries between the sales, and products that run low or are not kept in stock. */
function varyStock({ db, warehouseId }: Shop): void {
  db.exec(`
    INSERT INTO warehouses (code, name, branch_id, uuid, created_at, updated_at)
    SELECT 'BACK', 'Back store', branch_id, 'back-store', created_at, updated_at FROM warehouses WHERE id = ${warehouseId};
    INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at)
    SELECT product_id, (SELECT MAX(id) FROM warehouses), product_id * 7 % 40, updated_at FROM inventory_levels;
    UPDATE products SET reorder_level = id % 3 * 20, track_stock = id % 50 > 0;
    UPDATE stock_movements SET movement_type = 'purchase', quantity = 20, warehouse_id = (SELECT MAX(id) FROM warehouses)
    WHERE id % 10 = 0;
  `);
  db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
}

function benchLists(shop: Shop): BenchRow[] {
  const ctx = shop.ctx();
  const middle = (rows: number) => Math.round(rows / 100);
  const levels = (name: string, query: ChannelInput<'inventory.levels'>, limit = PAGE) =>
    timed(`stock levels, ${name}`, limit, () => listLevels(ctx, query));
  const movements = (name: string, query: ChannelInput<'inventory.movements'>, limit = PAGE) =>
    timed(`stock movements, ${name}`, limit, () => listMovements(ctx, query));
  const from = addDays(now(), -21);
  return [
    levels('first page', {}),
    levels('middle page', { page: middle(PRODUCTS) }),
    levels('last page', { page: PRODUCTS / 50 - 40 }),
    levels('one warehouse', { warehouseId: shop.warehouseId }),
    levels('one category', { categoryId: 1, page: 20 }),
    levels('searched', { search: 'duct 12' }),
    levels('middle page by name', { sort: 'name', page: middle(PRODUCTS) }),
    levels('middle page by category', { sort: 'category_name', page: middle(PRODUCTS) }),
    levels('middle page by reorder level', { sort: 'reorder_level', page: middle(PRODUCTS) }),
    levels('first page by stock', { sort: 'quantity' }, BY_STOCK),
    levels('middle page by stock', { sort: 'quantity', page: middle(PRODUCTS) }, BY_STOCK),
    levels('low ones', { lowOnly: true }, BY_STOCK),
    levels('those out of stock', { outOnly: true }, BY_STOCK),
    movements('first page', {}),
    movements('middle page', { page: middle(MOVEMENTS) }),
    movements('last page', { page: MOVEMENTS / 50 }),
    movements('one product', { productId: 5 }),
    timed('stock movements, one warehouse, first page after a change', PAGE, () => {
      shop.db.exec('UPDATE stock_movements SET note = note WHERE id = 1');
      listMovements(ctx, { warehouseId: shop.warehouseId });
    }),
    movements('one warehouse, middle page', { warehouseId: shop.warehouseId, page: middle(MOVEMENTS * 0.9) }),
    movements('one type, middle page', { type: 'sale', page: middle(MOVEMENTS * 0.9) }),
    movements('one person, middle page', { userId: 2, page: middle(MOVEMENTS / 3) }),
    movements('three weeks', { from }),
    movements('a year of sales', { from: addDays(now(), -365), type: 'sale' }),
    movements('searched', { search: 'INV-0200' }, SEARCHED),
    movements('middle page by day', { sort: 'created_at', page: middle(MOVEMENTS) }),
    movements('middle page by type', { sort: 'movement_type', page: middle(MOVEMENTS) }),
    movements('middle page by quantity', { sort: 'quantity', page: middle(MOVEMENTS) }),
    movements('middle page by note', { sort: 'note', page: middle(MOVEMENTS) }),
    movements('first page by product', { sort: 'product_name' }),
    movements('sales by product', { sort: 'product_name', type: 'sale' }),
  ];
}

const ADJUSTMENTS = 300;

/**
 * Against the same statements, prepared beforehand and run straight on SQLite, each on a copy of the same books.
 * Nothing waits for the disk: that would be most of both, and hide what the program adds.
 */
function benchAdjustment(shop: Shop): BenchRow[] {
  shop.db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  const copy = (name: string) => {
    const path = join(shop.folder, name);
    copyFileSync(shop.db.path, path);
    return path;
  };
  const ctx = shop.ctx();
  const adjust = (db: NodeSqliteDriver, i: number) =>
    adjustStock(
      { ...ctx, db },
      { product_id: 1 + i * 37, quantity: 1 + (i % 5), reason: 'adjustment', note: 'Shelf' },
    );

  const recorded = copy('recorded.sqlite');
  const recorder = new Recorder(recorded, new DatabaseSync(recorded));
  const steps = Array.from({ length: ADJUSTMENTS }, (_, i) => {
    recorder.steps.length = 0;
    adjust(recorder, i);
    return [...recorder.steps];
  });
  recorder.close();

  const db = openDatabase(copy('built.sqlite'));
  db.exec('PRAGMA synchronous = OFF');
  const built = medianTime(ADJUSTMENTS, (i) => adjust(db, i));
  db.close();

  const connection = new DatabaseSync(copy('bare.sqlite'));
  connection.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF; PRAGMA temp_store = MEMORY');
  const prepared = new Map<string, StatementSync>();
  for (const { sql } of steps.flat()) prepared.set(sql, prepared.get(sql) ?? connection.prepare(sql));
  const bare = medianTime(ADJUSTMENTS, (i) => {
    for (const { sql, params = [] } of steps[i] ?? []) prepared.get(sql)?.all(...params);
  });
  connection.close();
  return [
    { name: 'stock adjustment, the disk aside', value: built, unit: 'ms' },
    { name: 'stock adjustment, against its bare statements', value: built / bare, unit: 'times', limit: 3 },
  ];
}
