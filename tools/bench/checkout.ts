/*
 * Times `sales.checkout` in two comparisons. The first sells in the large shop and in an empty
 * one, to show what the size of the shop costs. The second sets the program against `floorSeller`,
 * which writes a sale with bare SQL into the same large database. The carts come from one supply
 * that is used up along the way. The caller owns the large shop and closes it, while the empty one
 * is opened and closed here.
 */
import { strictEqual } from 'node:assert';

import { checkpoint, checkpointIsDue } from '../../main/db/checkpoint.ts';
import { insertRow } from '../../main/db/rows.ts';
import { now } from '../../main/db/time.ts';
import { dispatch } from '../../main/ipc/dispatch.ts';
import { runWithPlatform } from '../../main/platform/platform.ts';
import { recordMovement } from '../../main/services/inventory/movements.ts';
import { openShop, type Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { timeOrderedUuid } from '../../shared/timeOrderedUuid.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { compareWithFloor, openFloorConnection } from './measure.ts';

const LINES = 10;
const SALES_A_ROUND = 20;
const ROUNDS = 9;
const SINGLE_SALES = 150;
const PRICE_PAID = 1_000_000;

type Product = { id: number; name: string; selling_price: number; cost_price: number; reorder_level: number };

/**
 * A cash sale of ten lines, from the request to its answer. Against its floor no commit waits for the disk, which
 * would hide our own work; against the empty shop every commit does, as at the till.
 */
export async function benchCheckout(large: Shop): Promise<BenchRow[]> {
  const empty = openShop();
  try {
    const carts = cartsOf(large);
    const sell = await sellerIn(large);
    // This sale is outside every timing, so work that only a first sale has to do is over before
    // the comparisons begin.
    await sell(carts());

    const cart = carts();
    // Both shops sell the same ten products, each under its own ids, so the two sides differ in
    // the size of the shop and not in the cart.
    const [inLarge, inEmpty] = [restock(large, cart), restock(empty, copyProducts(empty, cart))];
    const sellInEmpty = await sellerIn(empty);
    // With FULL, SQLite syncs the write-ahead log at each commit, where NORMAL would leave that to
    // the checkpoints.
    empty.db.exec('PRAGMA synchronous = FULL');
    const againstEmpty = async (cart: string, nextCart: () => Product[], limit?: number) => {
      const name = `a checkout of ${cart}, on the disk`;
      // `compareWithFloor` is given a number even when there is no limit. The ratio row then gets
      // the caller's own `limit` back, so an undefined one prints as no limit instead of as
      // Infinity.
      const [time, ratio] = await compareWithFloor({
        name,
        limit: limit ?? Number.POSITIVE_INFINITY,
        rounds: SINGLE_SALES,
        ours: () => sell(nextCart()),
        floor: () => sellInEmpty(inEmpty),
        before: () => [large, empty].forEach(copyLogWhenDue),
      });
      return [time!, { ...ratio!, name: `${name}, against an empty shop`, limit }];
    };
    // Selling the same ten products again and again keeps their pages in memory, so the size of
    // the shop should hardly show: at most 1.3 times the empty shop.
    const sameCart = await againstEmpty('one cart', () => inLarge, 1.3);
    // No empty shop has so many products, so this has no limit. It shows what reading and writing cold pages adds.
    const otherCarts = await againstEmpty('ever new products', carts);

    // This has to come after the comparisons on the disk, which are meant to include the wait that
    // it removes.
    large.db.exec('PRAGMA synchronous = OFF');
    const floor = floorSeller(large);
    const before = countSales(large);
    const againstFloor = await compareWithFloor({
      name: `${SALES_A_ROUND} checkouts of ${LINES} lines`,
      limit: 3,
      rounds: ROUNDS,
      ours: roundOf(sell, carts),
      floor: roundOf(floor.sell, carts),
    });
    floor.close();
    // Both sides write to the large shop, so 2 × 9 × 20 = 360 sales must have been added. A side
    // that skipped sales would look fast, and this catches it.
    strictEqual(countSales(large) - before, 2 * ROUNDS * SALES_A_ROUND);
    return [...againstFloor, ...sameCart, ...otherCarts];
  } finally {
    empty.close();
  }
}

/** The program does this in a worker between the sales; `checkpointJob` has the reason. */
function copyLogWhenDue(shop: Shop): void {
  if (checkpointIsDue(shop.db)) checkpoint(shop.ctx());
}

const countSales = (shop: Shop) => tillOf(shop).value('SELECT COUNT(*) FROM sales');

function roundOf(sell: (cart: Product[]) => unknown, nextCart: () => Product[]) {
  // The sales of a round follow one another, as each is awaited before the next cart is taken. The
  // floor's `sell` is synchronous, and awaiting it does no harm.
  return async () => {
    for (let n = 0; n < SALES_A_ROUND; n++) await sell(nextCart());
  };
}

/** Every cart has other products, from all over the catalogue, none of them near its reorder level. */
function cartsOf({ db }: Shop): () => Product[] {
  // The multiplication and remainder scatter neighbouring ids: 101 sorts at 99,798 and 102 at
  // 7,714. A cart therefore takes products from distant parts of the table, in the same order on
  // every run.
  const products = db
    .prepare<Product>(
      `SELECT id, name, selling_price, cost_price, reorder_level FROM products
       WHERE track_stock AND id % 300 > 100 AND id % 60 <> 7
       ORDER BY id * 7919 % 100003`,
    )
    .all();
  // `splice` removes what it returns, so no product comes up in two carts. Once the list runs out,
  // carts become short and then empty without an error, so the catalogue must be large enough: the
  // 360 sales against the floor alone take 3,600 products.
  return () => products.splice(0, LINES);
}

function copyProducts(shop: Shop, cart: Product[]): Product[] {
  // The id from the large shop is dropped, and the copy carries the id that `insertRow` returns.
  return cart.map(({ id: _, ...product }) => ({
    ...product,
    id: insertRow(shop.ctx(), 'products', { ...product, track_stock: true }),
  }));
}

/** Enough for every round. */
function restock(shop: Shop, cart: Product[]): Product[] {
  const delivery = { warehouse_id: shop.warehouseId, movement_type: 'adjustment', quantity: 1000 } as const;
  for (const { id } of cart) recordMovement(shop.ctx(), { ...delivery, product_id: id });
  return cart;
}

/**
 * Opens the shift and sets the session once, then returns a function that sells one cart. The cash
 * handed over is the same for each sale and has to cover the dearest cart. A new idempotency key
 * each time makes each request a sale of its own.
 */
async function sellerIn(shop: Shop) {
  const till = tillOf(shop);
  await till.openShifts(['owner']);
  const payments = [till.pay('cash', PRICE_PAID)];
  shop.app.setSession(shop.ctx().user);
  return async (cart: Product[]) => {
    const lines = cart.map((product) => till.line(product));
    const request = { lines, payments, idempotency_key: timeOrderedUuid() };
    const reply = await runWithPlatform(shop.platform, () => dispatch(shop.app, 'sales.checkout', request));
    // A refused sale comes back as a reply, not as an exception. Without this throw, failures
    // would be timed as quick sales.
    if (!reply.ok) throw new Error(reply.error.message);
  };
}

/**
 * Writes by hand what a sale leaves behind: the sale, its items, stock, movements, payment, ledger
 * entry and audit entry, in one transaction. Statements are prepared once, outside the timing. The
 * connection stays open until the caller uses `close`.
 */
function floorSeller(shop: Shop) {
  const connection = openFloorConnection(shop);
  const owed = floorWrites(connection);
  const { methodId } = tillOf(shop);
  const cash = methodId('cash');
  const [insertSale, insertMovement] = ['sales', 'stock_movements'].map(owed.syncedInsert);
  const sql = (text: string) => connection.prepare(text);
  const findKey = sql('SELECT id FROM sales WHERE idempotency_key = ?');
  const findShift = sql(`SELECT id FROM cash_shifts WHERE user_id = 1 AND status = 'open'`);
  const readProduct = sql('SELECT id, name, sku, selling_price, cost_price FROM products WHERE id = ?');
  const takeStock = sql(
    `UPDATE inventory_levels SET quantity = quantity - 1, updated_at = ?
     WHERE product_id = ? AND variant_id = 0 AND warehouse_id = ? RETURNING quantity`,
  );
  const insertItem = sql(
    `INSERT INTO sale_items (sale_id, product_id, name, sku, quantity, unit_price, cost_price, line_total)
     VALUES (?, ?, ?, ?, 1, ?, ?, ?)`,
  );
  const insertPayment = sql(
    'INSERT INTO sale_payments (sale_id, payment_method_id, amount, created_at) VALUES (?, ?, ?, ?)',
  );
  const warehouse_id = shop.warehouseId;

  const sell = (cart: Product[]) => {
    const [key, at] = [timeOrderedUuid(), now()];
    findKey.get(key);
    // Takes the write lock before the reads that follow. A transaction that began by reading could
    // be refused when it first tried to write.
    connection.exec('BEGIN IMMEDIATE');
    // User 1 must already have an open shift, or reading `id` throws.
    const shift_id = findShift.get()!.id!;
    const products = cart.map(({ id }) => readProduct.get(id) as Product & { sku: string });
    const total = products.reduce((sum, product) => sum + product.selling_price, 0);
    const cost = products.reduce((sum, product) => sum + product.cost_price, 0);
    const receipt_no = `SALE-${owed.nextNumber('sale')}`;
    // For a total of 25,000 the change is 975,000, while `paid_total` stays at 25,000, since the
    // change goes back to the customer.
    const figures = {
      subtotal: total,
      total,
      paid_total: total,
      change_due: PRICE_PAID - total,
      cost_total: cost,
    };
    const heading = {
      receipt_no,
      customer_id: 1,
      user_id: 1,
      shift_id,
      warehouse_id,
      sale_date: at.slice(0, 10),
    };
    const sale = insertSale!({ ...heading, ...figures, idempotency_key: key });
    const reference = { reference_type: 'sale', reference_id: sale, user_id: 1 };
    for (const { id, name, sku, selling_price, cost_price } of products) {
      insertItem.run(sale, id, name, sku, selling_price, cost_price, selling_price);
      // The update returns the level after the sale, so the one before needs no query: 39 returned
      // means 40 before.
      const after = Number(takeStock.get(at, id, warehouse_id)!.quantity);
      const levels = { quantity: -1, before_quantity: after + 1, after_quantity: after };
      insertMovement!({
        ...reference,
        ...levels,
        product_id: id,
        warehouse_id,
        movement_type: 'sale',
        unit_cost: cost_price,
        note: receipt_no,
      });
    }
    insertPayment.run(sale, cash, total, at);
    // The two amounts of each line must balance over the whole entry. A total of 25,000 and a cost
    // of 15,000 give 40,000 on either side.
    owed.post({ memo: `Sale ${receipt_no}`, reference_type: 'sale', reference_id: sale }, [
      ['1000', total, 0],
      ['4000', 0, total],
      ['5000', cost, 0],
      ['1200', 0, cost],
    ]);
    owed.audit('sale.completed', 'sale', sale, { receipt_no, total, items: cart.length, customer_id: 1 });
    connection.exec('COMMIT');
  };
  return { sell, close: () => connection.close() };
}
