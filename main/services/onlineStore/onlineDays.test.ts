import { afterEach, expect, it, vi } from 'vitest';

import { randomFrom } from '../../../shared/testing/random.ts';
import { findInconsistencies } from '../../testing/consistency.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { StoreRefusal } from '../../testing/onlineStore/storeData.ts';
import { tillOf } from '../../testing/till.ts';
import { assertEverythingAgrees } from '../../testing/tradingYear/figures.ts';
import { today } from '../settings/clock.ts';
import { updateSettings } from '../settings/settings.ts';

/**
 * Some days of a shop that sells the same goods at the till and online, alone and in sets. Customers order, pay, cancel and
 * are paid back there while the till sells, counts, renames, takes back and voids, and the store fails now and then. After
 * each pass the stock here, what the store offers, the sales, the debts and the money must be what a plain sum says.
 */

/** Goods of their own are their only part. */
type Goods = { id: number; name: string; sku: string; selling_price: number; parts: Map<Goods, number> };
type Order = {
  id: number;
  goods: Goods;
  quantity: number;
  price: number;
  total: number;
  onDelivery: boolean;
  state: 'waiting' | 'booked' | 'voided' | 'returned';
  paid: boolean;
  returned: number;
  unitsBack: number;
  /** What the store has paid back of it since the last pass, and for how many units. */
  paidBack?: { amount: number; units: number } | undefined;
  /** What its goods were exchanged for in the store since the last pass. */
  exchanged?: Goods | undefined;
  /** What was paid at the door: a return before that had taken its share off. */
  collected: number;
};

const COST = 400;
const sum = (numbers: Iterable<number>) => [...numbers].reduce((all, one) => all + one, 0);

afterEach(() => {
  vi.useRealTimers();
});

it.each([2, 3])('a shop and its website agree after each pass (%i)', { timeout: 60_000 }, async (seed) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00Z') });
  const { whole, pick, draw, shuffle } = randomFrom(seed);
  const { shop, store, web, rows, sync, work, makeJobsDue, messages, changesAtRest } =
    await openConnectedShop({ publish_status: 'publish' });
  const till = tillOf(shop);
  await till.openShifts(['owner']);

  const goods: Goods[] = [];
  const shelf = new Map<Goods, number>();
  const orders: Order[] = [];
  const money = { cash: 0, bank: 0, owed: 0 };
  const some = <T>(list: readonly T[]): T | undefined => list[whole(0, list.length - 1)];
  const move = ({ parts }: Goods, quantity: number) => {
    for (const [part, each] of parts) shelf.set(part, shelf.get(part)! + each * quantity);
  };
  const inStore = ({ sku }: Goods) => web.bySku(sku)!;
  const statusOf = ({ id }: Order) => web.orders.get(id)!.status;
  const isOpen = (order: Order) => ['on-hold', 'processing'].includes(statusOf(order));
  const saleOf = ({ id }: Order) =>
    rows('SELECT * FROM sales WHERE source_ref_id = ? ORDER BY id DESC', id)[0];
  const change = (order: Order | undefined, status: string) => order && web.changeOrder(order.id, { status });

  async function add() {
    const name = `Goods ${goods.length}`;
    const [sku, selling_price] = [`G${goods.length}`, whole(1, 50) * 100];
    const alone = shuffle([...shelf.keys()]);
    const parts = new Map(goods.length % 3 === 2 ? alone.slice(0, 2).map((part) => [part, whole(1, 3)]) : []);
    const bundle_items = [...parts].map(([{ id }, quantity]) => ({ component_product_id: id, quantity }));
    const opening_stock = parts.size > 0 ? 0 : whole(5, 20);
    const { id } = await till.product({
      ...{ name, sku, selling_price, opening_stock, cost_price: COST * (sum(parts.values()) || 1) },
      ...(parts.size > 0 && { product_type: 'bundle', bundle_items }),
    });
    const added = { id, name, sku, selling_price, parts };
    goods.push(added);
    if (parts.size > 0) return;
    parts.set(added, 1);
    shelf.set(added, opening_stock);
  }

  function undo(order: Order) {
    order.state = order.returned > 0 ? 'returned' : 'voided';
    move(order.goods, order.quantity - order.unitsBack);
    money[order.paid ? 'bank' : 'owed'] -= order.total - order.returned;
  }

  const untouched = () =>
    some(orders.filter((one) => one.state === 'booked' && !one.returned && !one.paidBack && !one.exchanged));

  const actions = {
    order() {
      const wanted = some(goods.filter((one) => (inStore(one)?.stock_quantity ?? 0) > 0));
      if (!wanted) return;
      const quantity = whole(1, Math.min(3, inStore(wanted).stock_quantity!));
      const method = pick(['card', 'bacs', 'cod']);
      const total = wanted.selling_price * quantity + 500;
      const { id } = web.placeOrder(inStore(wanted), quantity, {
        ...{ status: method === 'bacs' ? 'on-hold' : 'processing', payment_method: method },
        ...{ shipping_lines: [{ total: '5.00' }], total: (total / 100).toFixed(2) },
        // One each: credit of one order would pay for another.
        billing: { first_name: 'Ann', email: `ann${orders.length}@example.com` },
      });
      const { selling_price: price } = wanted;
      const order = { id, goods: wanted, quantity, price, total, onDelivery: method === 'cod' };
      orders.push({ ...order, state: 'waiting', paid: false, returned: 0, unitsBack: 0, collected: 0 });
    },
    pay: () => change(some(orders.filter((order) => statusOf(order) === 'on-hold')), 'processing'),
    complete() {
      const order = some(orders.filter((order) => statusOf(order) === 'processing'));
      if (order) order.collected = order.total - order.returned;
      change(order, 'completed');
    },
    cancel: () => change(some(orders.filter(isOpen)), 'cancelled'),
    refund: () => change(some(orders.filter((order) => statusOf(order) === 'completed')), 'refunded'),
    async sell() {
      const one = some([...shelf.keys()].filter((each) => shelf.get(each)! > 0));
      if (!one) return;
      await till.sell([till.line(one)], [till.pay('cash', one.selling_price)]);
      move(one, -1);
      money.cash += one.selling_price;
    },
    payBack() {
      const order = untouched();
      if (!order?.paid || !['processing', 'completed'].includes(statusOf(order))) return;
      const units = whole(0, order.quantity - 1);
      // Goods may come back for less than they have cost, or with money for the delivery.
      const amount = units * order.price + whole(-99, 99);
      if (amount <= 0 || amount >= order.total) return;
      web.refund(order.id, amount / 100, units);
      order.paidBack = { amount, units };
    },
    exchange() {
      const order = untouched();
      if (!order || !isOpen(order)) return;
      const wanted = some(
        goods.filter(
          (one) =>
            one !== order.goods && (inStore(one)?.stock_quantity ?? 0) >= order.quantity && draw() < 0.5,
        ),
      );
      if (!wanted) return;
      const { id, sku = null, name = '' } = inStore(wanted);
      const [line] = web.orders.get(order.id)!.line_items;
      web.changeOrder(order.id, { line_items: [{ ...line, product_id: id, sku, name }] });
      order.exchanged = wanted;
    },
    async takeBack() {
      const order = untouched();
      if (!order) return;
      const { id, balance_due } = saleOf(order)!;
      const item = till.value('SELECT MIN(id) FROM sale_items WHERE sale_id = ?', Number(id));
      // The customer may keep the goods and get some money for a scratch.
      const money_only = draw() < 0.4 ? whole(1, order.total - 1) : 0;
      const { refund_total } = await shop.call('sales.refund', {
        ...{ sale_id: Number(id), money_only, reason: 'Too big', authorized_by: till.personId('owner') },
        items: money_only ? [] : [{ sale_item_id: item, quantity: 1 }],
      });
      expect(refund_total).toBe(money_only || order.price);
      order.returned = refund_total;
      order.unitsBack = money_only ? 0 : 1;
      money[balance_due ? 'owed' : 'cash'] -= refund_total;
      if (!money_only) move(order.goods, 1);
    },
    async voidHere() {
      const order = untouched();
      if (!order) return;
      await till.voidSale(Number(saleOf(order)!.id));
      undo(order);
    },
    async count() {
      const one = some([...shelf.keys()])!;
      const quantity = whole(0, 15);
      if (quantity === shelf.get(one)) return;
      await shop.call('inventory.adjust', {
        product_id: one.id,
        quantity,
        set_to: true,
        reason: 'adjustment',
      });
      shelf.set(one, quantity);
    },
    async rename() {
      const one = some(goods)!;
      one.name += '!';
      const { id, name, sku, selling_price, parts } = one;
      const bundle_items = [...parts].map(([part, quantity]) => ({
        component_product_id: part.id,
        quantity,
      }));
      const set = !parts.has(one) && ({ product_type: 'bundle', bundle_items } as const);
      const cost_price = COST * sum(parts.values());
      await shop.call('products.save', {
        id,
        name,
        sku,
        selling_price,
        cost_price,
        tax_rate_id: null,
        ...set,
      });
    },
    add,
  };

  /** What the next pass is to make of the orders. */
  function follow() {
    for (const order of orders) {
      const status = statusOf(order);
      const isPaid = status === 'completed' || (status === 'processing' && !order.onDelivery);
      if (order.state === 'waiting' && ['processing', 'completed'].includes(status)) {
        order.state = 'booked';
        order.paid = isPaid;
        move(order.goods, -order.quantity);
        money[isPaid ? 'bank' : 'owed'] += order.total;
      } else if (order.state === 'booked' && ['cancelled', 'refunded'].includes(status)) {
        undo(order);
        continue;
      }
      if (order.state === 'booked' && order.exchanged) {
        move(order.goods, order.quantity);
        move(order.exchanged, -order.quantity);
        Object.assign(order, { goods: order.exchanged, exchanged: undefined });
      }
      if (order.state === 'booked' && isPaid && !order.paid) {
        order.paid = true;
        money.bank += order.collected;
        money.owed -= order.collected;
      } else if (order.state === 'booked' && order.paidBack) {
        const { amount, units } = order.paidBack;
        Object.assign(order, { returned: amount, unitsBack: units, paidBack: undefined });
        money.bank -= amount;
        move(order.goods, units);
      }
    }
  }

  async function pass() {
    follow();
    if (draw() < 0.3) {
      let answered = whole(1, 8);
      store.intercept = () => {
        if (answered-- <= 0) throw new StoreRefusal(503, 'busy');
      };
      await sync();
      store.intercept = null;
      makeJobsDue();
      await work();
    }
    await sync();
    // An order of a set nudges the engine, which then sends the parts.
    await sync();

    const held = (part: Goods) =>
      sum(
        orders
          .filter((order) => isOpen(order) && order.state !== 'booked')
          .map((order) => (order.goods.parts.get(part) ?? 0) * order.quantity),
      );
    const enoughFor = ([part, each]: [Goods, number]) => (shelf.get(part)! - held(part)) / each;
    const offered = ({ parts }: Goods) => Math.max(0, Math.floor(Math.min(...[...parts].map(enoughFor))));
    const ledger = till.ledger();
    expect({
      stock: [...shelf.keys()].map((one) => till.stock(one)),
      offered: goods.map((one) => inStore(one).stock_quantity),
      sales: orders.map((order) => [saleOf(order)?.total, saleOf(order)?.status === 'voided']),
      money: { cash: ledger[1000] ?? 0, bank: ledger[1010] ?? 0, owed: ledger[1100] ?? 0 },
      inventory: ledger[1200] ?? 0,
      wrong: [...findInconsistencies(shop.db), ...messages('job.dead')],
    }).toEqual({
      stock: [...shelf.values()],
      offered: goods.map(offered),
      sales: orders.map(({ state, total }) => [state === 'waiting' ? undefined : total, state === 'voided']),
      money,
      inventory: COST * sum(shelf.values()),
      wrong: [],
    });
  }

  for (let n = 0; n < 6; n++) await add();
  await sync('full');
  for (let n = 0; n < 150; n++) {
    vi.setSystemTime(Date.now() + 900_000);
    web.passSeconds((Date.now() - web.now.getTime()) / 1000);
    await pick([actions.order, actions.order, actions.order, ...Object.values(actions)])();
    if (draw() < 0.2) await pass();
  }
  await pass();
  expect(await changesAtRest()).toEqual([]);
  await shop.call('cash.closeShift', { actual_cash: Math.max(0, money.cash) });
  updateSettings(shop.ctx(), { modules: { accounting: true, hr_payroll: true } });
  await assertEverythingAgrees(shop, '2026-03-01', today(shop.ctx()));
});
