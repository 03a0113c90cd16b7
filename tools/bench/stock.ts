/*
 * Times the stock levels, the reorder list and the stock movements of the large shop, and compares
 * a batch of adjustments with the bare writes they need. Each list answer is checked against SQL
 * written by hand. The adjustments come last because they change the stock, and their total is
 * checked at the end. All groups share one shop, which is closed even when one of them fails.
 */
import { deepStrictEqual, strictEqual } from 'node:assert';

import { now } from '../../main/db/time.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { adjustStock } from '../../main/services/inventory/adjustments.ts';
import type { LevelRow, MovementRow } from '../../main/services/inventory/records.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { addDays } from '../../shared/days.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, compareWithFloor, openFloorConnection, timeRead } from './measure.ts';

/**
 * Also the main thread's limit for the reads that are allowed more time in total.
 */
const PAGE = 25;
/** The stock of every product has to be added up first. */
const BY_STOCK = 100;
/** The worker counts a million rows for each page, while the main thread is held to `PAGE`. */
const MOVEMENTS = 100;
/** Every movement is read: the text may be anywhere in their notes, and no index is in the order of the levels. */
const EVERY_ONE = 150;

/** The lists of the inventory page, and writing an adjustment. */
export async function benchStock(): Promise<BenchRow[]> {
  const shop = await openLargeShop();
  try {
    return [
      ...(await benchLevels(shop)),
      ...(await benchLowStock(shop)),
      ...(await benchMovements(shop)),
      ...(await benchAdjustment(shop)),
    ];
  } finally {
    shop.close();
  }
}

/**
 * `TOTAL` gives 0 where `SUM` would give NULL, so a product without any level counts as out of
 * stock and sorts among the zeros.
 */
const STOCK = '(SELECT TOTAL(quantity) FROM inventory_levels l WHERE product_id = p.id)';
/**
 * Ends inside the WHERE, so that callers can append further conditions with AND.
 */
const STOCKED = 'FROM products p WHERE deleted_at IS NULL AND track_stock';

async function benchLevels(shop: Shop): Promise<BenchRow[]> {
  const { warehouseId } = shop;
  // Near the middle of the 1,960 pages that the case of the last page counts on.
  const page = 1000;
  const here = `(SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id AND warehouse_id = ${warehouseId})`;
  const category = '(SELECT name FROM categories WHERE id = category_id)';
  // Ids are unique, so this order has no ties and the check can compare the rows themselves.
  const newest = (condition: string) => `SELECT id ${STOCKED} AND ${condition} ORDER BY id DESC`;
  // Selects the sorted value instead of the id: many products share a category or a reorder level,
  // and the order among equals may differ between the program and this query. `ORDER BY 1` means
  // that first column.
  const sorted = (by: string) => `SELECT ${by} ${STOCKED} ORDER BY 1 COLLATE NOCASE`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'inventory.levels'>, keyof LevelRow, string, number?][] = [
    ['first page', {}, 'product_id', newest('TRUE')],
    ['middle page', { page }, 'product_id', newest('TRUE')],
    ['last page', { page: 1960 }, 'product_id', newest('TRUE')],
    ['one warehouse', { warehouseId }, 'quantity', `SELECT ${here} ${STOCKED} ORDER BY id DESC`],
    ['one category', { categoryId: 1, page: 20 }, 'product_id', newest('category_id = 1')],
    ['searched', { search: 'duct 12' }, 'product_id', newest(`name LIKE '%duct 12%'`)],
    ['middle page by name', { sort: 'name', page }, 'name', sorted('name')],
    ['middle page by category', { sort: 'category_name', page }, 'category_name', sorted(category)],
    ['middle page by reorder level', { sort: 'reorder_level', page }, 'reorder_level', sorted('reorder_level')],
    ['first page by stock', { sort: 'quantity' }, 'quantity', sorted(STOCK), BY_STOCK],
    ['middle page by stock', { sort: 'quantity', page }, 'quantity', sorted(STOCK), BY_STOCK],
    ['low ones', { lowOnly: true }, 'product_id', newest(`reorder_level > 0 AND ${STOCK} <= reorder_level`), BY_STOCK],
    ['those out of stock', { outOnly: true }, 'product_id', newest(`${STOCK} <= 0`), BY_STOCK],
  ];
  const rows: BenchRow[] = [];
  // Cases without a limit of their own get `PAGE`. Those with more, such as 100 for sorting by
  // stock, are also given 25 for the main thread, so the longer time must be spent off it.
  for (const [name, query, column, sql, limit = PAGE] of cases) {
    const timed = await timeRead(shop, {
      name: `stock levels, ${name}`,
      limit,
      mainThreadLimit: limit > PAGE ? PAGE : undefined,
      read: () => shop.call('inventory.levels', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}

function benchLowStock(shop: Shop): Promise<BenchRow[]> {
  // Sorted by how much of the reorder level is left: 3 of 10 gives 0.3 and comes before 4 of 8.
  // `TOTAL` returns a floating-point number, so the division keeps its fraction, and
  // `reorder_level > 0` keeps zero out of the divisor. Equal shares go by id, which makes the
  // order exact.
  const emptiest = shop.db.prepare<{ id: number }>(
    `SELECT id ${STOCKED} AND is_active AND reorder_level > 0 AND ${STOCK} <= reorder_level
     ORDER BY ${STOCK} / reorder_level, id LIMIT 50`,
  );
  const ids = (products: { id: number }[]) => products.map(({ id }) => id);
  return timeRead(shop, {
    name: 'products to reorder',
    limit: BY_STOCK,
    mainThreadLimit: PAGE,
    read: () => shop.call('inventory.lowStock', {}),
    // The order counts here, not just which products are listed.
    check: (answer) => deepStrictEqual(ids(answer), ids(emptiest.all())),
  });
}

async function benchMovements(shop: Shop): Promise<BenchRow[]> {
  const { warehouseId } = shop;
  const page = 11_000;
  // Asked for first, since the last page follows from it: at 50 a page, 120 movements would end on
  // page 3.
  const { total } = await shop.call('inventory.movements', {});
  const [weeks, year] = [addDays(now(), -21), addDays(now(), -365)];
  const product = '(SELECT name FROM products WHERE id = product_id)';
  const newest = (condition: string) => `SELECT id FROM stock_movements WHERE ${condition} ORDER BY id DESC`;
  // As with the levels, this gives the sorted values and not the ids, because thousands of
  // movements share a type or a product. The condition narrows the rows in the same way as the
  // query's filter.
  const sorted = (by: string, condition = 'TRUE') =>
    `SELECT ${by} FROM stock_movements WHERE ${condition} ORDER BY 1 COLLATE NOCASE`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'inventory.movements'>, keyof MovementRow, string][] = [
    ['first page', {}, 'id', newest('TRUE')],
    ['middle page', { page }, 'id', newest('TRUE')],
    ['last page', { page: Math.ceil(total / 50) }, 'id', newest('TRUE')],
    ['one product', { productId: 5 }, 'id', newest('product_id = 5')],
    ['one warehouse', { warehouseId }, 'id', newest(`warehouse_id = ${warehouseId}`)],
    ['one warehouse, middle page', { warehouseId, page }, 'id', newest(`warehouse_id = ${warehouseId}`)],
    ['one type, middle page', { type: 'sale', page }, 'id', newest(`movement_type = 'sale'`)],
    ['one person, middle page', { userId: 2, page: 4000 }, 'id', newest('user_id = 2')],
    ['three weeks', { from: weeks }, 'id', newest(`created_at >= '${weeks}'`)],
    ['a year of sales', { from: year, type: 'sale' }, 'id', newest(`created_at >= '${year}' AND movement_type = 'sale'`)],
    ['searched', { search: 'SALE-0200' }, 'id', newest(`note LIKE '%SALE-0200%'`)],
    ['middle page by day', { sort: 'created_at', page }, 'created_at', sorted('created_at')],
    ['middle page by type', { sort: 'movement_type', page }, 'movement_type', sorted('movement_type')],
    ['middle page by quantity', { sort: 'quantity', page }, 'quantity', sorted('quantity')],
    ['first page by stock before', { sort: 'before_quantity' }, 'before_quantity', sorted('before_quantity')],
    ['middle page by note', { sort: 'note', page }, 'note', sorted('note')],
    ['first page by product', { sort: 'product_name' }, 'product_name', sorted(product)],
    ['sales by product', { sort: 'product_name', type: 'sale' }, 'product_name', sorted(product, `movement_type = 'sale'`)],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, column, sql] of cases) {
    const timed = await timeRead(shop, {
      name: `stock movements, ${name}`,
      limit: query.search || query.sort === 'before_quantity' ? EVERY_ONE : MOVEMENTS,
      mainThreadLimit: PAGE,
      read: () => shop.call('inventory.movements', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}

const ADJUSTMENTS = 100;
const ROUNDS = 7;

/**
 * Neither side waits for the disk, which would be most of both and hide what the program adds. Each batch is one transaction,
 * since a transaction of the program also waits for a millisecond of its own.
 */
async function benchAdjustment(shop: Shop): Promise<BenchRow[]> {
  shop.db.exec('PRAGMA synchronous = OFF');
  // The program's side runs on the shop's own connection, the floor on a second one to the same
  // database, so both add to the same stock.
  const ctx = shop.ctx();
  const connection = openFloorConnection(shop);
  const owed = floorWrites(connection);
  const insertMovement = owed.syncedInsert('stock_movements');
  const readProduct = connection.prepare('SELECT cost_price FROM products WHERE id = ?');
  const addToLevel = connection.prepare(
    `INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at) VALUES (?, ?, 50, ?)
     ON CONFLICT DO UPDATE SET quantity = quantity + 50, updated_at = excluded.updated_at RETURNING quantity`,
  );
  // Does by hand what one adjustment has to leave behind: the new level, the movement, the journal
  // entry and the audit row, with a number taken from the series.
  const floor = (product_id: number) => {
    // A savepoint can be opened inside the transaction of the batch; releasing it commits nothing
    // until the batch itself commits.
    connection.exec('SAVEPOINT adjustment');
    const unit_cost = Number(readProduct.get(product_id)!.cost_price);
    // The upsert returns the level after the change, so the one before is `after - 50` without
    // another read. A product with no level yet is inserted at 50 and so had 0 before.
    const after = Number(addToLevel.get(product_id, shop.warehouseId, now())!.quantity);
    const ref = `ADJ-${owed.nextNumber('adjustment')}`;
    insertMovement({
      product_id,
      warehouse_id: shop.warehouseId,
      movement_type: 'adjustment',
      quantity: 50,
      before_quantity: after - 50,
      after_quantity: after,
      unit_cost,
      reference_type: 'adjustment',
      note: `${ref} — Shelf`,
      user_id: 1,
    });
    // The same value goes on both journal lines, so the entry balances: 50 pieces at a cost of 300
    // put 15,000 on each.
    const value = 50 * unit_cost;
    owed.post({ memo: `Stock correction ${ref}`, reference_type: 'stock_value', reference_id: null }, [
      ['1200', value, 0],
      ['5100', 0, value],
    ]);
    owed.audit('inventory.adjusted', 'product', product_id, { quantity: 50, reason: 'adjustment', ref });
    connection.exec('RELEASE adjustment');
  };
  const ours = (product_id: number) =>
    adjustStock(ctx, { product_id, quantity: 50, reason: 'adjustment', note: 'Shelf' });

  // Shared by both sides and never reset, so no product is adjusted twice.
  let adjusted = 0;
  const batchOf = (adjust: (productId: number) => unknown) => () => {
    // Takes products 1, 51, 101 and so on, spread over the table. Both sides together make 2 × 7 ×
    // 100 = 1,400 adjustments, the last on product 69,951, which is still within the 100,000 of
    // the shop. More rounds or larger batches must stay below that.
    for (let i = 0; i < ADJUSTMENTS; i++) adjust(1 + adjusted++ * 50);
  };
  const totalStock = () =>
    Number(shop.db.prepare('SELECT SUM(quantity) AS sum FROM inventory_levels').get()!.sum);
  const before = totalStock();
  const rows = await compareWithFloor({
    name: `${ADJUSTMENTS} stock adjustments`,
    limit: 3,
    rounds: ROUNDS,
    ours: () => shop.db.transaction(batchOf(ours)),
    floor() {
      // Takes the write lock at the start rather than at the first write.
      connection.exec('BEGIN IMMEDIATE');
      batchOf(floor)();
      connection.exec('COMMIT');
    },
  });
  connection.close();
  // Proves that both sides really wrote: 1,400 adjustments of 50 add 70,000 pieces. It also needs
  // the comparison to run each side exactly `ROUNDS` times, so an extra warm-up round would fail
  // here.
  strictEqual(totalStock() - before, 2 * ROUNDS * ADJUSTMENTS * 50);
  return rows;
}
