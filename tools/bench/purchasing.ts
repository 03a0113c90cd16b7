/*
 * Times the purchasing lists, a supplier payment and reorder suggestions against SQL, then
 * compares receiving a delivery with a floor: the same delivery written by bare prepared
 * statements. Service and floor work on the same database through separate connections and receive
 * different orders of equal size. The ratio between them is only fair while both write the same
 * things, so a change to what receiving records has to be followed in the floor.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';

import { now } from '../../main/db/time.ts';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import type { PurchaseOrderDetail, PurchaseOrderRow } from '../../main/services/purchasing/records.ts';
import { buyerOf } from '../../main/testing/buyer.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { today } from '../../main/testing/today.ts';
import type { BenchRow } from './bench.ts';
import { floorWrites } from './floorWrites.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, compareWithFloor, LONGEST_STALL, openFloorConnection, timeRead } from './measure.ts';

const PAGE = 50;

/** The lists of orders and suppliers, reorder suggestions, and receiving a large delivery. */
export async function benchPurchasing(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['purchasing', 'suppliers'] });
  try {
    // Receiving goes last because it adds stock, changes costs and turns off disk syncing, all of
    // which would alter the conditions for the other timings.
    return [
      ...(await benchOrders(shop)),
      ...(await benchSuppliers(shop)),
      ...(await benchReorder(shop)),
      ...(await benchReceiving(shop)),
    ];
  } finally {
    shop.close();
  }
}

async function benchOrders(shop: Shop): Promise<BenchRow[]> {
  const page = 200;
  const newest = (condition: string) => `SELECT id FROM purchase_orders WHERE ${condition} ORDER BY id DESC`;
  // The alias o is there for the subqueries, which refer to the outer order when they count its
  // items.
  const sorted = (by: string) => `SELECT ${by} FROM purchase_orders o ORDER BY 1 COLLATE NOCASE`;
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'purchasing.list'>, keyof PurchaseOrderRow, string][] = [
    ['first page', {}, 'id', newest('TRUE')],
    ['middle page', { page }, 'id', newest('TRUE')],
    ['one status', { status: 'ordered' }, 'id', newest(`status = 'ordered'`)],
    ['searched', { search: 'PO-0012' }, 'id', newest(`po_number LIKE '%PO-0012%'`)],
    ['middle page by total', { sort: 'total', page }, 'total', sorted('total')],
    ['middle page by supplier', { sort: 'supplier_name', page }, 'supplier_name', sorted('(SELECT name FROM suppliers WHERE id = supplier_id)')],
    ['middle page by items', { sort: 'item_count', page }, 'item_count', sorted('(SELECT COUNT(*) FROM purchase_order_items WHERE purchase_order_id = o.id)')],
  ];
  const rows: BenchRow[] = [];
  for (const [name, query, column, sql] of cases) {
    const timed = await timeRead(shop, {
      name: `purchase orders, ${name}`,
      limit: PAGE,
      read: () => shop.call('purchasing.list', query),
      check: (answer) => checkPage(shop, answer, column, sql),
    });
    rows.push(...timed);
  }
  return rows;
}

async function benchSuppliers(shop: Shop): Promise<BenchRow[]> {
  // Counted before the payments, which is sound because paying adds no order.
  const orders = shop.db
    .prepare('SELECT COUNT(*) AS count FROM purchase_orders WHERE supplier_id = 1')
    .get()!.count;
  return [
    ...(await timeRead(shop, {
      name: 'suppliers, by what is owed',
      limit: PAGE,
      read: () => shop.call('suppliers.list', { sort: 'balance', dir: 'desc' }),
      check: (answer) => checkPage(shop, answer, 'balance', 'SELECT balance FROM suppliers ORDER BY 1 DESC'),
    })),
    ...(await timeRead(shop, {
      name: 'paying the largest supplier, with its history',
      limit: LONGEST_STALL,
      // Every timed run pays another 100 and changes the balance, so the check looks at the number
      // of orders, which stays put.
      read: () => shop.call('suppliers.pay', { supplier_id: 1, amount: 100 }),
      check: ({ summary }) => strictEqual(summary.orders, orders),
    })),
  ];
}

function benchReorder(shop: Shop): Promise<BenchRow[]> {
  // A product is wanted at or below its reorder level, or when its stock won't last 14 days at the
  // pace of the last 30. Multiplying across avoids dividing: with 60 sold, a stock of 27 gives 810
  // against 840 and is wanted, while 28 gives 840 and is not.
  const wanted = shop.db.prepare<{ id: number }>(
    `SELECT id FROM (
       SELECT id, reorder_level, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS stock,
         (SELECT TOTAL(i.quantity - i.returned_quantity) FROM sale_items i JOIN sales s ON s.id = i.sale_id
          WHERE i.product_id = p.id AND s.status <> 'voided' AND s.sale_date >= date('now', '-30 days')) AS sold
       FROM products p WHERE deleted_at IS NULL AND is_active AND track_stock)
     WHERE (reorder_level > 0 AND stock <= reorder_level) OR (sold > 0 AND stock * 30 < sold * 14) ORDER BY id`,
  );
  return timeRead(shop, {
    name: 'reorder suggestions',
    limit: 500,
    mainThreadLimit: LONGEST_STALL,
    read: () => shop.call('purchasing.reorderSuggestions'),
    check(answer) {
      // Without this, an answer in which no product has a supplier would pass, since the
      // comparison below looks only at ids.
      ok(answer.some(({ supplier_name }) => supplier_name));
      // The answer has an order of its own, so its ids are sorted as numbers to match the SQL.
      deepStrictEqual(
        answer.map(({ product_id }) => product_id).sort((a, b) => a - b),
        wanted.all().map(({ id }) => id),
      );
    },
  });
}

const LINES = 200;
const ROUNDS = 7;
const QUANTITY = 50;
const FREIGHT = 10_000;

/** The whole request with its answer. Neither side waits for the disk, which would hide what the program adds. */
async function benchReceiving(shop: Shop): Promise<BenchRow[]> {
  shop.db.exec('PRAGMA synchronous = OFF');
  const buyer = buyerOf(shop);
  const orders: PurchaseOrderDetail[] = [];
  // Each round uses up two orders, one for the service and one for the floor, because an order is
  // received only once here. Seven rounds need 14.
  for (let n = 0; n < 2 * ROUNDS; n++) {
    // At a cost that moves the average of every product.
    const line = (place: number) => ({
      product_id: 1 + n + place * 450,
      quantity: QUANTITY,
      unit_cost: 9999,
    });
    const lines = Array.from({ length: LINES }, (_, place) => line(place));
    orders.push(await buyer.order(lines, { supplier_id: 2, warehouse_id: shop.warehouseId }));
  }
  const connection = openFloorConnection(shop);
  const floor = receivingFloor(connection, shop.warehouseId);
  const before = buyer.balance({ supplier_id: 2 });
  const rows = await compareWithFloor({
    name: `receiving ${LINES} lines`,
    limit: 3,
    rounds: ROUNDS,
    // Even places go to the service and odd ones to the floor: round 3 receives orders 6 and 7.
    ours: (round) => buyer.receive(orders[2 * round]!, Array(LINES).fill(QUANTITY), { extra_costs: FREIGHT }),
    floor: (round) => floor(orders[2 * round + 1]!.id),
  });
  connection.close();
  // One receipt is worth 200 × 50 × 9,999 plus 10,000 freight, exactly 100,000,000, so 14 of them
  // raise the debt by 1,400,000,000. This fails if either side skipped a receipt or valued it
  // differently.
  strictEqual(buyer.balance({ supplier_id: 2 }) - before, 2 * ROUNDS * (LINES * QUANTITY * 9999 + FREIGHT));
  return rows;
}

/**
 * Statements are prepared once out here, so the returned function spends its time on running them
 * and not on compiling SQL.
 */
function receivingFloor(connection: ReturnType<typeof openFloorConnection>, warehouse_id: number) {
  const owed = floorWrites(connection);
  const insertReceipt = owed.syncedInsert('goods_receipts');
  const insertMovement = owed.syncedInsert('stock_movements');
  const setCost = owed.syncedUpdate('products', 'cost_price = ?');
  const addToBalance = owed.syncedUpdate('suppliers', 'balance = balance + ?');
  const setStatus = owed.syncedUpdate('purchase_orders', 'status = ?');
  const readLines = connection.prepare(
    `SELECT l.id, l.product_id, l.unit_cost, p.cost_price,
       (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id) AS stock
     FROM purchase_order_items l JOIN products p ON p.id = l.product_id WHERE l.purchase_order_id = ?`,
  );
  // Adds to an existing stock row or creates it, and returns the new quantity, which saves a
  // second read.
  const addToLevel = connection.prepare(
    `INSERT INTO inventory_levels (product_id, warehouse_id, quantity, updated_at) VALUES (?, ?, ${QUANTITY}, ?)
     ON CONFLICT DO UPDATE SET quantity = quantity + ${QUANTITY}, updated_at = excluded.updated_at RETURNING quantity`,
  );
  const insertLine = connection.prepare(
    `INSERT INTO goods_receipt_items (goods_receipt_id, purchase_order_item_id, product_id, quantity, unit_cost)
     VALUES (?, ?, ?, ${QUANTITY}, ?)`,
  );
  const markReceived = connection.prepare(
    'UPDATE purchase_order_items SET received_quantity = quantity WHERE purchase_order_id = ?',
  );

  return (orderId: number) => {
    // Takes the write lock at the start instead of at the first write, and makes the whole receipt
    // one transaction.
    connection.exec('BEGIN IMMEDIATE');
    const grn_number = `GRN-${owed.nextNumber('goods_receipt')}`;
    const id = insertReceipt({
      grn_number,
      purchase_order_id: orderId,
      user_id: 1,
      received_on: today(),
      extra_costs: FREIGHT,
    });
    let value = FREIGHT;
    // All lines are read before the first write, so each stock figure is the one from before this
    // delivery.
    for (const line of readLines.all(orderId) as Record<
      'id' | 'product_id' | 'unit_cost' | 'cost_price' | 'stock',
      number
    >[]) {
      const { product_id, stock } = line;
      // Freight is spread evenly over the pieces: 10,000 over 200 lines of 50 is 1 each, which
      // makes 9,999 into 10,000.
      const unit_cost = line.unit_cost + FREIGHT / LINES / QUANTITY;
      const after = Number(addToLevel.get(product_id, warehouse_id, now())!.quantity);
      insertMovement({
        product_id,
        warehouse_id,
        movement_type: 'purchase',
        quantity: QUANTITY,
        before_quantity: after - QUANTITY,
        after_quantity: after,
        unit_cost,
        reference_type: 'goods_receipt',
        reference_id: id,
        note: grn_number,
        user_id: 1,
      });
      insertLine.run(id, line.id, product_id, unit_cost);
      // The average weighted by quantity: 50 in stock at 8,000 and 50 received at 10,000 give
      // 9,000. With nothing in stock the new cost is taken as it is.
      setCost(product_id, Math.round((stock * line.cost_price + QUANTITY * unit_cost) / (stock + QUANTITY)));
      // Uses the price without freight, because the value already began with the whole freight and
      // would otherwise count it twice.
      value += QUANTITY * line.unit_cost;
    }
    markReceived.run(orderId);
    setStatus(orderId, 'received');
    addToBalance(2, value);
    // The same value stands on both sides, so the entry balances, and it equals what was added to
    // the supplier's balance.
    owed.post({ memo: grn_number, reference_type: 'goods_receipt', reference_id: id }, [
      ['1200', value, 0],
      ['2000', 0, value],
    ]);
    owed.audit('purchase.received', 'purchase_order', orderId, { grn_number, value, items: LINES });
    connection.exec('COMMIT');
  };
}
