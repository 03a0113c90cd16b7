/*
 * Runs seeded random weeks against simulated computers, a simulated website and a cloud between
 * them, while keeping its own small model of what should come out. The model is the list of goods,
 * the list of orders and the cash taken. Each step moves the clocks on and picks one action, which
 * changes the real system and, where a result is expected, the model too. Every 25 steps `meet`
 * brings everybody back online, lets the changes travel, and compares each computer's database and
 * ledger and the website's products with sums over the model.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { randomFrom } from '../../../shared/testing/random.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { findInconsistencies } from '../../testing/consistency.ts';
import { openConnectedComputers } from '../../testing/onlineStore/connectedComputers.ts';
import { repeatable } from '../../testing/repeatable.ts';
import type { Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

/**
 * Two weeks of a business with two computers and one website. Either computer sells, enters goods and changes prices, loses the
 * network for days, and takes the website over from the other one, while customers order, change their minds, pay and cancel there. Whenever they
 * have met again, everything must be there once, and as a plain sum says.
 */

type Goods = { sku: string; price: number; stock: number; isChanged: boolean };
/**
 * `goods` is the same object as in the list of goods, which is why `left` and `held` can compare
 * with ===. Totals are in hundredths, unlike the website's decimal strings. The status isn't kept
 * here: `statusOf` asks the website each time.
 */
type Order = {
  id: number;
  goods: Goods;
  quantity: number;
  total: number;
  onDelivery: boolean;
  /** What the store has paid back of it, and for how many pieces. */
  back?: { money: number; pieces: number };
};

/** Such as SEEDS=11,12,13 for other weeks. */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [3, 8];
const COST = 100;
const UNDONE = ['cancelled', 'refunded'];
const sum = (numbers: Iterable<number>) => [...numbers].reduce((all, one) => all + one, 0);

afterEach(() => {
  vi.useRealTimers();
});

beforeEach(() => repeatable());

it.each(SEEDS)('two computers and their website agree whenever they meet (%i)', async (seed) => {
  // Only Date is faked. Real timers keep running, so awaited work that relies on them still
  // finishes.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00Z') });
  const { whole, pick, draw } = randomFrom(seed);
  const business = await openConnectedComputers(1, { publish_status: 'publish', import_orders_from: null });
  const { shops, store, connections, connect, pass, settle, cloud } = business;
  const { data: web } = store;
  await business.join();
  const tills = new Map(shops.map((shop) => [shop, tillOf(shop)]));
  for (const till of tills.values()) await till.openShifts(['owner']);
  const offline = new Set<Shop>();
  // The set is read at every request, so `leave` and `comeBack` take effect at once. A computer
  // that is away gets a 503 from the cloud, while its own database goes on working.
  cloud.sync.options.network = ({ deviceId }, handle) => {
    if ([...offline].some(({ platform }) => platform.deviceId() === deviceId)) throw new Refusal(503, 'away');
    return handle();
  };

  // `stock` goes down with till sales but not with website orders. Those are subtracted in `left`,
  // so that changing or cancelling an order needs no correction here.
  const goods: Goods[] = [{ sku: 'MUG', price: 1000, stock: 10, isChanged: false }];
  const orders: Order[] = [];
  let cash = 0;
  // An empty list has nothing at any index and gives undefined, so the actions that filter first
  // must check the result.
  const some = <T>(list: readonly T[]): T | undefined => list[whole(0, list.length - 1)];
  const anyone = () => some(shops)!;
  const rowOf = (shop: Shop, { sku }: Goods) =>
    shop.db.prepare<{ id: number; name: string }>('SELECT id, name FROM products WHERE sku = ?').get(sku);
  const statusOf = ({ id }: Order) => web.orders.get(id)!.status;
  const now = () => web.now.toISOString().slice(0, 19);

  // Moves both clocks. The website gets the difference to the computers' time rather than the
  // minutes, so that both end at the same moment.
  function passMinutes(minutes: number) {
    vi.setSystemTime(Date.now() + minutes * 60_000);
    web.passSeconds((Date.now() - web.now.getTime()) / 1000);
  }

  const actions = {
    async make() {
      const one = {
        sku: `G${goods.length}`,
        price: whole(1, 50) * 100,
        stock: whole(5, 20),
        isChanged: true,
      };
      // Goods are never removed, so the length gives a fresh sku each time: MUG is at 0, and the
      // first one made here is G1.
      goods.push(one);
      const { sku, price, stock } = one;
      const name = `Goods ${sku}`;
      if (draw() < 0.3) {
        const regular_price = String(price / 100);
        web.saveProduct({ name, sku, regular_price, manage_stock: true, stock_quantity: stock });
      } else
        await tills
          .get(anyone())!
          .product({ name, sku, selling_price: price, cost_price: COST, opening_stock: stock });
    },
    /** Once between two meetings, so that the newest price is the only new one. */
    async price() {
      const [one, shop] = [some(goods.filter(({ isChanged }) => !isChanged)), anyone()];
      const row = one && rowOf(shop, one);
      if (!row) return;
      // Ends in 50, while new goods have prices ending in 00, so the first change always differs
      // from the starting price: 7 gives 750, which the website gets as "7.5".
      one.price = whole(1, 50) * 100 + 50;
      one.isChanged = true;
      const { sku, price: selling_price } = one;
      if (draw() < 0.5)
        web.saveProduct({ id: web.bySku(sku)!.id, regular_price: String(selling_price / 100) });
      else
        await shop.call('products.save', {
          ...row,
          sku,
          selling_price,
          cost_price: COST,
          tax_rate_id: null,
        });
    },
    order() {
      // More than one must be offered, because up to two pieces are ordered below.
      const one = some(goods.filter(({ sku }) => (web.bySku(sku)?.stock_quantity ?? 0) > 1));
      if (!one) return;
      const quantity = whole(1, 2);
      const payment_method = pick(['card', 'bacs', 'cod']);
      const { id, total } = web.placeOrder(web.bySku(one.sku)!, quantity, {
        ...{ payment_method, status: payment_method === 'bacs' ? 'on-hold' : 'processing' },
        billing: { first_name: 'Ann', email: pick(['ann@example.com', 'bo@example.com']) },
      });
      const onDelivery = payment_method === 'cod';
      orders.push({ id, goods: one, quantity, total: Math.round(Number(total) * 100), onDelivery });
    },
    forward() {
      const order = some(orders.filter((one) => ['on-hold', 'processing'].includes(statusOf(one))));
      const status = order && statusOf(order) === 'on-hold' ? 'processing' : 'completed';
      if (order) web.changeOrder(order.id, { status, date_paid_gmt: now() });
    },
    /** The customer phones before anything is paid: two pieces instead of one, or the other way round. */
    edit() {
      // Going from one piece to two needs another one on the website; going from two to one always
      // works.
      const isUnpaid = (one: Order) =>
        statusOf(one) === (one.onDelivery ? 'processing' : 'on-hold') &&
        (one.quantity === 2 || web.bySku(one.goods.sku)!.stock_quantity! > 0);
      const order = some(orders.filter(isUnpaid));
      if (!order) return;
      const each = order.total / order.quantity;
      // Swaps 1 and 2. An order of 2 for 2000 has 1000 each, and becomes 1 for 1000, sent as
      // "10.00".
      order.quantity = 3 - order.quantity;
      order.total = each * order.quantity;
      const total = (order.total / 100).toFixed(2);
      const [item] = web.orders.get(order.id)!.line_items;
      const changed = { ...item, quantity: order.quantity, subtotal: total, total };
      web.changeOrder(order.id, { line_items: [changed], total });
    },
    /** Of orders that are paid and have two pieces. */
    payBack() {
      const order = some(
        orders.filter(
          (one) => !one.back && one.quantity === 2 && !one.onDelivery && statusOf(one) === 'completed',
        ),
      );
      if (!order) return;
      // At least 1 and less than the total, so this is never a full refund. Pieces are drawn
      // separately: money may go back with no goods returned.
      const back = { money: whole(1, order.total - 1), pieces: whole(0, 1) };
      web.refund(order.id, back.money / 100, back.pieces);
      order.back = back;
    },
    undo() {
      const order = some(orders.filter((one) => !UNDONE.includes(statusOf(one))));
      if (!order) return;
      const { id, goods: one, quantity, back } = order;
      // Has to be read before the change, which overwrites the status. An undone order also drops
      // out of `left`, so pieces that stay away must come off `stock`: with 2 sent and 1 given
      // back, that is 1.
      const wasSent = statusOf(order) === 'completed';
      web.changeOrder(id, { status: wasSent ? 'refunded' : 'cancelled' });
      // The store puts back nothing that was sent, and a till that doesn't know the goods yet will start with its count.
      if (wasSent && !shops.some((shop) => rowOf(shop, one))) one.stock -= quantity - (back?.pieces ?? 0);
    },
    async sell() {
      const [one, shop] = [some(goods.filter(({ stock }) => stock > 3)), anyone()];
      const till = tills.get(shop)!;
      const row = one && rowOf(shop, one);
      if (!row || till.stock(row) < 1) return;
      const selling_price = till.value('SELECT selling_price FROM products WHERE id = ?', row.id);
      // Sells at the price this till knows, which may be out of date while it is away. The cash
      // therefore adds that price and not the model's.
      await till.sell([till.line({ ...row, selling_price })], [till.pay('cash', selling_price)]);
      cash += selling_price;
      one.stock--;
    },
    leave: () => void offline.add(anyone()),
    comeBack: () => offline.clear(),
    async takeOver() {
      await actions.visitStore();
      // Empties the shared array in place, so that the connection made below is the first entry,
      // which `visitStore` and `meet` read.
      const [{ shop, id }] = connections.splice(0) as [(typeof connections)[number]];
      await shop.call('woo.removeConnection', { id });
      await connect(shops.find((other) => other !== shop)!);
    },
    async visitStore() {
      const [{ shop }] = connections as [(typeof connections)[number]];
      if (!offline.has(shop)) await pass(shop, draw() < 0.2 ? 'full' : 'incremental');
      // Runs even when the computer is away; the cloud then refuses it.
      await shop.app.sync.runOnce();
    },
    sync: () => anyone().app.sync.runOnce(),
  };

  async function meet() {
    offline.clear();
    for (let round = 0; round < 3; round++) {
      await settle();
      await pass(connections[0]!.shop);
      // How far a computer has come with the website is known to the hour.
      passMinutes(70);
    }
    // Carries what the last pass brought in to the other computer, too.
    await settle();
    for (const one of goods) one.isChanged = false;

    // Orders on hold are not yet sales in the books, but they do reduce what the website offers,
    // see `held`.
    const booked = orders.filter((one) => ![...UNDONE, 'on-hold'].includes(statusOf(one)));
    // Orders paid on delivery count as paid only once completed. Until then their money is
    // expected under 1100 instead of 1010.
    const isPaid = (one: Order) => !one.onDelivery || statusOf(one) === 'completed';
    const totalOf = (list: Order[]) => sum(list.map(({ total, back }) => total - (back?.money ?? 0)));
    const left = (one: Goods) =>
      one.stock -
      sum(
        booked
          .filter((order) => order.goods === one)
          .map(({ quantity, back }) => quantity - (back?.pieces ?? 0)),
      );
    const held = (one: Goods) =>
      sum(
        orders.filter((order) => order.goods === one && statusOf(order) === 'on-hold').map((o) => o.quantity),
      );
    // Compares plain characters, as the query's ORDER BY is expected to: G1, G10, G2, MUG.
    const sorted = goods.toSorted((one, other) => (one.sku < other.sku ? -1 : 1));
    for (const shop of shops) {
      const till = tills.get(shop)!;
      const ledger = till.ledger();
      const list = (sql: string) => shop.db.prepare(sql).all().map(Object.values);
      // An order's total is compared as it was before any money went back; the refund shows only
      // in the ledger sums.
      expect({
        goods:
          list(`SELECT sku, selling_price, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id)
          FROM products p WHERE id > 0 ORDER BY sku`),
        orders:
          list(`SELECT source_ref_id, total FROM sales WHERE source = 'woocommerce' AND status NOT IN ('voided', 'refunded')
          ORDER BY source_ref_id`),
        money: [ledger[1000] ?? 0, ledger[1010] ?? 0, ledger[1100] ?? 0],
        wrong: findInconsistencies(shop.db),
      }).toEqual({
        goods: sorted.map((one) => [one.sku, one.price, left(one)]),
        orders: booked.map(({ id, total }) => [id, total]),
        money: [cash, totalOf(booked.filter(isPaid)), totalOf(booked.filter((one) => !isPaid(one)))],
        wrong: [],
      });
    }
    const offered = [...web.products.values()].map(({ sku, regular_price, stock_quantity }) => [
      ...[sku, Math.round(Number(regular_price) * 100), stock_quantity],
    ]);
    // Tills and website can together sell more than there is, so `left` may fall below what is
    // held. With 1 left and 2 held, the website must show 0, not -1.
    expect(offered.sort()).toEqual(
      sorted.map((one) => [one.sku, one.price, Math.max(0, left(one) - held(one))]),
    );
  }

  await meet();
  for (let n = 1; n <= 100; n++) {
    passMinutes(whole(5, 250));
    const { order, sell, visitStore } = actions;
    // The extra entries make orders, sales and visits more frequent: `order` has 3 of the 18
    // places. The action is called without its object, so actions can't use `this`.
    await pick([order, order, sell, visitStore, visitStore, ...Object.values(actions)])();
    if (n % 25 === 0) await meet();
  }
});
