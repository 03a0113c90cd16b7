import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { randomFrom } from '../../../shared/testing/random.ts';
import { findInconsistencies } from '../../testing/consistency.ts';
import { openConnectedShop } from '../../testing/onlineStore/connectedShop.ts';
import { StoreRefusal } from '../../testing/onlineStore/storeData.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { tillOf } from '../../testing/till.ts';
import { assertEverythingAgrees } from '../../testing/tradingYear/figures.ts';
import { today } from '../settings/clock.ts';
import { updateSettings } from '../settings/settings.ts';

/**
 * Some days of a shop that sells the same goods at the till and online, alone, by size and in sets. Customers order with
 * coupons, pay, change their orders, cancel and are paid back there while the till sells, counts, renames, takes back and
 * voids, and the store fails now and then. After each pass the stock here, what the store offers, the sales, the debts, the
 * tax and the money must be what a plain sum says.
 */

/** Goods of their own are their only part. A size has the id of its product. */
type Goods = {
  id: number;
  variant_id: number | null;
  name: string;
  sku: string;
  selling_price: number;
  parts: Map<Goods, number>;
  /** The store's id, once it has them. */
  remote?: number;
};
/** What it comes to has the coupon and the tax in it. */
type Line = { goods: Goods; quantity: number; total: number };
type Order = {
  id: number;
  onDelivery: boolean;
  /** As the store has them now. */
  lines: Line[];
  total: number;
  state: 'waiting' | 'booked' | 'voided' | 'returned';
  /** What was booked, once the store has been paid, and what is still owed of it. */
  sold: { lines: Line[]; total: number };
  isPaid: boolean;
  owed: number;
  returned: number;
  isBackAtTill: boolean;
  back: Map<Goods, number>;
  /** What the store has paid back of it since the last pass. */
  paidBack?:
    | { amount: number; goods: Goods; units: number; isLost: boolean; isPrice?: boolean; isRefused?: boolean }
    | undefined;
  /** What was paid back for goods at their price, while the order has them, and beyond what it costs. */
  priceBack: Map<Goods, number>;
  beyondBack: number;
  /** Somebody got other sums back, such as for a scratch. */
  hasOdd: boolean;
  /** What was paid at the door: a return before that had taken its share off. */
  collected: number;
  sentAt?: number;
  /** What was paid for it beyond what it costs now, until somebody has paid that back. */
  spare: number;
  /** What was added once it was paid, or is due on delivery, and then paid at the till. */
  paidHere: number;
  /** What had become of it before somebody moved it to the store's trash. */
  before?: string;
};

/** Such as SEEDS=11,12,13 for other days. */
const SEEDS = process.env.SEEDS?.split(',').map(Number) ?? [22, 23];
const COST = 400;
const DELIVERY = 550;
const sum = (numbers: Iterable<number>) => [...numbers].reduce((all, one) => all + one, 0);
const totalOf = (lines: readonly Line[]) => sum(lines.map(({ total }) => total)) + DELIVERY;
const amount = (cents: number) => (cents / 100).toFixed(2);

beforeEach(() => repeatable());
afterEach(() => {
  vi.useRealTimers();
});

it.each(SEEDS)('a shop and its website agree after each pass (%i)', async (seed) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00Z') });
  const { whole, pick, draw, shuffle } = randomFrom(seed);
  /** Whether the shop takes the cash on delivery itself. */
  const collects = draw() < 0.5;
  const { shop, store, web, rows, sync, work, makeJobsDue, messages, changesAtRest } =
    await openConnectedShop({ publish_status: 'publish', cash_on_delivery: collects ? 'till' : 'bank' });
  const till = tillOf(shop);
  await till.openShifts(['owner']);

  const goods: Goods[] = [];
  const shelf = new Map<Goods, number>();
  const orders: Order[] = [];
  /** When they were last counted. */
  const counted = new Map<Goods, number>();
  const money = { cash: 0, bank: 0, owed: 0 };
  const some = <T>(list: readonly T[]): T | undefined => list[whole(0, list.length - 1)];
  const move = ({ parts }: Goods, quantity: number, isMoved = (_: Goods) => true) => {
    for (const [part, each] of parts) if (isMoved(part)) shelf.set(part, shelf.get(part)! + each * quantity);
  };
  const inStore = ({ remote }: Goods) => web.products.get(remote ?? 0);
  const statusOf = ({ id }: Order) => web.orders.get(id)!.status;
  const isPaidIn = ({ onDelivery }: Order, status: string) =>
    status === 'completed' || (status === 'processing' && !onDelivery);
  const isOpen = (order: Order) => ['on-hold', 'processing'].includes(statusOf(order));
  const saleOf = ({ id }: Order) =>
    rows('SELECT * FROM sales WHERE source_ref_id = ? ORDER BY id DESC', id)[0];
  const change = (order: Order | undefined, status: string) => order && web.changeOrder(order.id, { status });
  /** Somebody may have added more of the same. */
  const unitsOf = (lines: readonly Line[], one: Goods) =>
    sum(lines.filter(({ goods }) => goods === one).map(({ quantity }) => quantity));

  async function add() {
    const name = `Goods ${goods.length}`;
    const [sku, selling_price] = [`G${goods.length}`, whole(1, 50) * 100];
    const opening_stock = whole(5, 20);
    const own = { name, sku, selling_price, cost_price: COST };
    const put = (id: number, variant_id: number | null, fields = {}) => {
      const added: Goods = { id, variant_id, name, sku, selling_price, parts: new Map(), ...fields };
      added.parts.set(added, 1);
      goods.push(added);
      shelf.set(added, opening_stock);
    };
    const kind = goods.length % 4;
    if (kind === 2) {
      const alone = shuffle([...shelf.keys()].filter(({ variant_id }) => !variant_id));
      const parts = new Map(alone.slice(0, 2).map((part) => [part, whole(1, 3)]));
      const bundle_items = [...parts].map(([{ id }, quantity]) => ({ component_product_id: id, quantity }));
      const cost_price = COST * sum(parts.values());
      const { id } = await till.product({
        ...own,
        cost_price,
        opening_stock: 0,
        product_type: 'bundle',
        bundle_items,
      });
      goods.push({ id, variant_id: null, name, sku, selling_price, parts });
    } else if (kind === 3) {
      const { id } = await till.product({ ...own, opening_stock: 0 });
      for (const size of ['M', 'L']) {
        const ofSize = { sku: `${sku}-${size}` };
        put(id, await till.variant({ id }, size, { ...ofSize, opening_stock }), ofSize);
      }
    } else put((await till.product({ ...own, opening_stock })).id, null);
  }

  /** What is on sale online, or bought with a coupon, costs less than at the till. */
  function lineFor(one: Goods, quantity: number) {
    const price = (one.selling_price * pick([100, 100, 80])) / 100;
    const item = web.lineOf(inStore(one)!, quantity, price / 100);
    const net = Math.round(price * quantity * pick([1, 1, 0.9]));
    const tax = Math.round(net / 10);
    return {
      line: { goods: one, quantity, total: net + tax },
      item: { ...item, total: amount(net), total_tax: amount(tax) },
    };
  }
  const taxIn = (total: number) => Math.round(total / 11);
  const priced = (lines: readonly Line[]) => ({
    total: amount(totalOf(lines)),
    total_tax: amount(sum(lines.map(({ total }) => taxIn(total))) + taxIn(DELIVERY)),
  });
  const offeredNow = () => shuffle(goods.filter((one) => (inStore(one)?.stock_quantity ?? 0) > 0));

  const owe = (order: Order, change: number) => {
    order.owed += change;
    money.owed += change;
  };

  const hasReturns = ({ returned, back }: Order) => returned > 0 || back.size > 0;

  function bringBack(order: Order) {
    const { amount, goods, units, isLost, isPrice, isRefused } = order.paidBack!;
    order.returned += amount;
    if (isPrice) order.priceBack.set(goods, amount);
    else if (order.spare > 0) order.beyondBack += amount;
    else order.hasOdd = true;
    order.paidBack = undefined;
    order.spare = 0;
    order.back.set(goods, (order.back.get(goods) ?? 0) + units);
    if (isRefused) owe(order, -amount);
    else money.bank -= amount;
    // What had run out before it could be sent is not lost: the rest of a set still lies there.
    const ranOut = order.sentAt === undefined && [...goods.parts.keys()].some((part) => shelf.get(part)! < 0);
    if (!isLost || ranOut) move(goods, units);
  }

  function undo(order: Order) {
    if (order.paidBack && (hasReturns(order) || order.paidBack.isLost)) bringBack(order);
    const { sold, returned, back, owed } = order;
    order.state = hasReturns(order) ? 'returned' : 'voided';
    for (const { goods, quantity } of sold.lines) move(goods, quantity);
    for (const [goods, units] of back) move(goods, -units);
    const stillOwed = Math.max(0, owed);
    money.bank -= sold.total - returned - stillOwed;
    owe(order, -stillOwed);
  }

  const untouched = (isWanted = (_: Order) => true) =>
    some(
      orders.filter((one) => one.state === 'booked' && !hasReturns(one) && !one.paidBack && isWanted(one)),
    );
  const isFollowed = ({ lines, sold }: Order) => lines === sold.lines;

  /** Whether a parcel with these goods was paid back since the last pass: a count may then have found them, or not. */
  const isComingBack = (part: Goods) =>
    orders.some(
      (order) =>
        order.state === 'booked' &&
        order.sentAt !== undefined &&
        (order.paidBack || statusOf(order) === 'refunded') &&
        order.sold.lines.some(({ goods }) => goods.parts.has(part)),
    );

  const actions = {
    order() {
      const wanted = offeredNow().slice(0, whole(1, 3));
      if (wanted.length === 0) return;
      const added = wanted.map((one) => lineFor(one, whole(1, Math.min(3, inStore(one)!.stock_quantity!))));
      const lines = added.map(({ line }) => line);
      const method = pick(['card', 'bacs', 'cod']);
      const { id } = web.placeOrder(inStore(wanted[0]!)!, 1, {
        ...{ status: method === 'bacs' ? 'on-hold' : 'processing', payment_method: method },
        ...{ line_items: added.map(({ item }) => item), ...priced(lines) },
        shipping_lines: [{ method_title: 'Parcel', total: '5.00', total_tax: '0.50' }],
        // One each: credit of one order would pay for another.
        billing: {
          first_name: 'Ann',
          ...(draw() < 0.7
            ? { email: `ann${orders.length}@example.com` }
            : { phone: `0550${orders.length}` }),
        },
      });
      const sold = { lines, total: totalOf(lines) };
      orders.push({
        ...{
          id,
          onDelivery: method === 'cod',
          lines,
          total: sold.total,
          sold,
          state: 'waiting',
          isPaid: false,
        },
        ...{ owed: 0, returned: 0, isBackAtTill: false, back: new Map(), collected: 0, spare: 0 },
        ...{ priceBack: new Map(), beyondBack: 0, hasOdd: false, paidHere: 0 },
      });
    },
    pay: () => change(some(orders.filter((order) => statusOf(order) === 'on-hold')), 'processing'),
    complete() {
      const order = some(orders.filter((one) => statusOf(one) === 'processing' && !one.paidBack?.isRefused));
      if (order) {
        const collected = order.paidHere > 0 ? order.owed : order.total - order.returned;
        Object.assign(order, { collected, sentAt: Date.now() });
      }
      change(order, 'completed');
    },
    cancel: () => change(some(orders.filter((one) => isOpen(one) && !one.paidHere)), 'cancelled'),
    /**
     * The shop is asked about the rest of an order of which a till has paid back a part, and of what was paid beyond its price: the
     * store gives back no more than that.
     */
    refund: () =>
      change(
        some(
          orders.filter(
            (one) =>
              statusOf(one) === 'completed' &&
              !one.paidHere &&
              !one.isBackAtTill &&
              isFollowed(one) &&
              one.spare === 0,
          ),
        ),
        'refunded',
      ),
    trash() {
      // Of one that was paid and is called off, too, the store no longer says so.
      const isSeen = (one: Order) =>
        one.state !== 'booked' || !['cancelled', 'refunded'].includes(statusOf(one));
      const order = some(orders.filter((one) => statusOf(one) !== 'trash' && isFollowed(one) && isSeen(one)));
      if (!order) return;
      order.before = statusOf(order);
      const paid = isPaidIn(order, order.before) && { date_paid_gmt: web.now.toISOString().slice(0, 19) };
      web.changeOrder(order.id, { status: 'trash', ...paid });
    },
    takeFromTrash() {
      const order = some(orders.filter((one) => statusOf(one) === 'trash'));
      // The store then dates it anew.
      if (order?.before === 'completed') order.sentAt = Date.now();
      change(order, order?.before ?? '');
    },
    /** The customer phones: something else, more of it, or less. */
    edit() {
      const open = orders.filter(
        (one) =>
          isOpen(one) &&
          ['waiting', 'booked'].includes(one.state) &&
          (!hasReturns(one) || (one.isPaid && !one.hasOdd)) &&
          !one.paidBack &&
          !one.paidHere,
      );
      const returned = open.filter(hasReturns);
      const order = some(returned.length > 0 ? returned : open);
      if (!order) return;
      const line_items = [...web.orders.get(order.id)!.line_items];
      const place = whole(0, order.lines.length - 1);
      const wanted = offeredNow().find((one) => !order.back.has(one));
      const takesOut = draw() < 0.5 && (order.lines.length > 1 || wanted !== undefined);
      if (takesOut) {
        order.lines = order.lines.toSpliced(place, 1);
        line_items.splice(place, 1);
      }
      if (wanted && (!takesOut || order.lines.length === 0 || draw() < 0.5)) {
        const { line, item } = lineFor(wanted, 1);
        order.lines = [...order.lines, line];
        line_items.push(item);
      }
      if (line_items.length === 0 || order.lines === order.sold.lines) return;
      order.total = totalOf(order.lines);
      // The store lets nobody change an order that is being processed.
      web.changeOrder(order.id, { status: 'on-hold', line_items, ...priced(order.lines) });
    },
    async sell() {
      const one = some([...shelf.keys()].filter((each) => shelf.get(each)! > 0));
      if (!one) return;
      await till.sell(
        [till.line(one, 1, { variant_id: one.variant_id })],
        [till.pay('cash', one.selling_price)],
      );
      move(one, -1);
      money.cash += one.selling_price;
    },
    payBack() {
      const order = some(
        orders.filter(
          (one) =>
            one.isPaid && one.state === 'booked' && isFollowed(one) && !one.paidBack && one.spare === 0,
        ),
      );
      if (!order || !['processing', 'completed'].includes(statusOf(order))) return;
      const place = whole(0, order.lines.length - 1);
      const { goods, quantity, total } = order.lines[place]!;
      const units = whole(0, Math.min(quantity, unitsOf(order.lines, goods) - (order.back.get(goods) ?? 0)));
      // Goods may come back for less than they have cost, or with money for the delivery, or be exchanged for nothing.
      const isFree = units > 0 && draw() < 0.1;
      const isPrice = !isFree && units > 0 && !order.back.has(goods) && draw() < 0.5;
      const back = isFree ? 0 : Math.round((units * total) / quantity) + (isPrice ? 0 : whole(-99, 99));
      // What came back before it was paid is the customer's credit.
      const paid = order.total - Math.max(0, order.owed) - order.returned - order.paidHere;
      if ((back <= 0 && !isFree) || back >= paid) return;
      const isLost = units > 0 && draw() < 0.2;
      // Of money that the store hasn't sent itself, nobody knows whether it is what a till paid out.
      const isSent = order.isBackAtTill || draw() < 0.5;
      const isForDelivery = units === 0 && draw() < 0.5;
      web.refund(order.id, back / 100, units, { keepsOff: isLost, place, isSent, isForDelivery });
      order.paidBack = { amount: back, goods, units, isLost, isPrice };
    },
    /** What a paid order costs less by now, through the website, by a transfer or out of the drawer. */
    async payBackSpare() {
      const order = some(
        orders.filter(({ state, paidBack, spare }) => state === 'booked' && !paidBack && spare > 0),
      );
      if (!order || !isFollowed(order)) return;
      const { spare } = order;
      const way = pick(['store', 'woocommerce', 'cash'] as const);
      if (way === 'store') {
        if (spare >= order.total || !['processing', 'completed'].includes(statusOf(order))) return;
        web.refund(order.id, spare / 100, 0, { isSent: order.isBackAtTill || draw() < 0.5 });
        order.paidBack = { amount: spare, goods: order.lines[0]!.goods, units: 0, isLost: false };
        return;
      }
      const { id } = saleOf(order)!;
      const item = till.value(
        `SELECT id FROM sale_items WHERE sale_id = ? AND note = 'overpaid'`,
        Number(id),
      );
      await shop.call('sales.refund', {
        ...{ sale_id: Number(id), items: [{ sale_item_id: item, quantity: 1 }], reason: 'Took less' },
        ...{ authorized_by: till.personId('owner'), refund_method_id: till.methodId(way) },
      });
      order.returned += spare;
      order.beyondBack += spare;
      order.spare = 0;
      money[way === 'cash' ? 'cash' : 'bank'] -= spare;
    },
    /** Of what was added to a paid order, or what the driver brings back, who may have left only a part of it there. */
    async payRest() {
      const order = untouched(
        (one) =>
          (one.isPaid || (one.onDelivery && (collects || statusOf(one) === 'processing'))) &&
          one.owed > 0 &&
          one.paidHere === 0 &&
          isFollowed(one) &&
          ['processing', 'completed'].includes(statusOf(one)),
      );
      if (!order) return;
      const { id, customer_id } = saleOf(order)!;
      const amount = order.isPaid || draw() < 0.5 ? order.owed : whole(1, order.owed);
      await shop.call('payments.record', {
        // Their oldest sale is this one, too.
        ...{ customer_id: Number(customer_id), sale_id: draw() < 0.7 ? Number(id) : null, amount },
        payment_method_id: till.methodId('cash'),
      });
      order.paidHere = amount;
      money.cash += amount;
      owe(order, -amount);
    },
    /** At the door, before it was paid. */
    refuse() {
      const order = untouched(
        (one) => one.onDelivery && !one.isPaid && isFollowed(one) && statusOf(one) === 'processing',
      );
      if (!order) return;
      const place = whole(0, order.lines.length - 1);
      const { goods, quantity, total } = order.lines[place]!;
      const amount = Math.round(total / quantity);
      if (amount > order.owed || amount >= order.total) return;
      web.refund(order.id, amount / 100, 1, { place });
      order.paidBack = { amount, goods, units: 1, isLost: false, isPrice: true, isRefused: true };
    },
    async takeBack() {
      const order = untouched((one) => statusOf(one) !== 'refunded');
      if (!order || !isFollowed(order)) return;
      const { id } = saleOf(order)!;
      const place = whole(0, order.lines.length - 1);
      const { goods, quantity, total } = order.lines[place]!;
      const item = till.value(
        `SELECT id FROM sale_items WHERE sale_id = ? AND product_id = ? AND variant_id IS ?
         ORDER BY ABS(line_total - ?), ABS(quantity - ?)`,
        ...[Number(id), goods.id, goods.variant_id, total, quantity],
      );
      // The customer may keep the goods and get some money for a scratch.
      const money_only = draw() < 0.4 && order.spare === 0 ? whole(1, order.total - 1) : 0;
      const isOpenThere = order.isPaid && ['processing', 'completed'].includes(statusOf(order));
      /** Or they are paid back in the store, maybe without the postage. */
      const isPaidThere = isOpenThere && !money_only && order.owed <= 0 && draw() < 0.6;
      const { refund_total } = await shop.call('sales.refund', {
        ...{ sale_id: Number(id), money_only, reason: 'Too big', authorized_by: till.personId('owner') },
        items: money_only ? [] : [{ sale_item_id: item, quantity: 1 }],
        refund_method_id: isPaidThere ? till.methodId('woocommerce') : null,
      });
      expect(refund_total).toBe(money_only || Math.round(total / quantity));
      if (isPaidThere) {
        const kept = pick([0, whole(1, 99)]);
        const returned = refund_total - Math.min(kept, refund_total - 1);
        web.refund(order.id, returned / 100, 1, { place, isSent: draw() < 0.5 });
        Object.assign(order, { returned, hasOdd: order.hasOdd || kept > 0 });
        order.priceBack.set(goods, returned);
        order.back.set(goods, 1);
        money.bank -= returned;
        move(goods, 1);
        return;
      }
      Object.assign(order, { returned: refund_total, isBackAtTill: true });
      const notPaid = Math.min(refund_total, order.owed);
      owe(order, -notPaid);
      money.cash -= refund_total - notPaid;
      // Somebody may note it in the store too.
      if (isOpenThere && draw() < 0.5) {
        web.refund(order.id, refund_total / 100, money_only ? 0 : 1, { place });
        order.isBackAtTill = false;
      }
      order.hasOdd ||= money_only > 0;
      if (money_only) return;
      order.priceBack.set(goods, refund_total);
      order.back.set(goods, 1);
      move(goods, 1);
    },
    async voidHere() {
      const order = untouched(({ paidHere }) => paidHere === 0);
      if (!order) return;
      await till.voidSale(Number(saleOf(order)!.id));
      undo(order);
    },
    async count() {
      const one = some([...shelf.keys()])!;
      const quantity = whole(0, 15);
      if (quantity === shelf.get(one) || isComingBack(one)) return;
      const found = { product_id: one.id, variant_id: one.variant_id, quantity };
      await shop.call('inventory.adjust', { ...found, set_to: true, reason: 'adjustment' });
      shelf.set(one, quantity);
      counted.set(one, Date.now());
    },
    /** On either side. */
    async rename() {
      const one = some(goods.filter(({ variant_id }) => !variant_id))!;
      const [name, sku] = [`${one.name}!`, draw() < 0.3 ? `${one.sku}-N` : one.sku];
      if (inStore(one) && draw() < 0.5) web.saveProduct({ id: one.remote, name, sku });
      else {
        const { id, selling_price, parts } = one;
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
      }
      Object.assign(one, { name, sku });
    },
    add,
  };

  /** What the next pass is to make of the orders. */
  function follow() {
    for (const order of orders) {
      const isInTrash = statusOf(order) === 'trash';
      const status = isInTrash ? order.before! : statusOf(order);
      const isPaid = isPaidIn(order, status) && !(order.onDelivery && collects);
      const { lines, total, sold } = order;
      if (isInTrash) {
        if (order.state === 'waiting') continue;
        const isSettled = isPaid || order.isPaid || order.paidHere > 0 || order.sentAt !== undefined;
        if (order.state === 'booked' && !isSettled) {
          undo(order);
          continue;
        }
      }
      if (order.state === 'waiting' && ['processing', 'completed'].includes(status)) {
        Object.assign(order, { state: 'booked', sold: { lines, total }, isPaid });
        // What was counted after it was sent had left by then.
        for (const { goods, quantity } of lines)
          move(goods, -quantity, (part) => !order.sentAt || order.sentAt > (counted.get(part) ?? 0));
        if (isPaid) money.bank += total;
        else owe(order, total);
      } else if (order.state === 'booked' && ['cancelled', 'refunded'].includes(status)) {
        undo(order);
        continue;
      } else if (order.state === 'booked' && !isFollowed(order) && status !== 'on-hold') {
        for (const { goods, quantity } of sold.lines) move(goods, quantity);
        for (const { goods, quantity } of lines) move(goods, -quantity);
        // What came back is no part of the order once its goods are taken out.
        for (const [one, units] of order.back) {
          const takenOut = Math.min(units, Math.max(0, unitsOf(sold.lines, one) - unitsOf(lines, one)));
          if (takenOut === 0) continue;
          move(one, -takenOut);
          order.back.set(one, units - takenOut);
          const price = order.priceBack.get(one) ?? 0;
          const kept = Math.round((price * (units - takenOut)) / units);
          order.beyondBack += price - kept;
          order.priceBack.set(one, kept);
        }
        // What was paid stays so.
        const paid = sold.total - order.owed;
        const beyond = Math.max(order.beyondBack, paid - total);
        owe(order, total + beyond - paid - order.owed);
        order.spare = beyond - order.beyondBack;
        order.sold = { lines, total: total + beyond };
      }
      if (order.state === 'booked' && isPaid && !order.isPaid) {
        order.isPaid = true;
        money.bank += order.collected;
        owe(order, -order.collected);
      } else if (order.state === 'booked' && order.paidBack) bringBack(order);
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
    for (const one of goods) one.remote ??= web.bySku(one.sku)?.id;

    /** What an open order has beyond its sale. */
    const held = (part: Goods) =>
      sum(
        orders.filter(isOpen).flatMap(({ state, lines, sold }) =>
          [...new Set(lines.map((line) => line.goods))].map((one) => {
            const booked = state === 'booked' ? unitsOf(sold.lines, one) : 0;
            return (one.parts.get(part) ?? 0) * Math.max(0, unitsOf(lines, one) - booked);
          }),
        ),
      );
    const enoughFor = ([part, each]: [Goods, number]) => (shelf.get(part)! - held(part)) / each;
    const offered = ({ parts }: Goods) => Math.max(0, Math.floor(Math.min(...[...parts].map(enoughFor))));
    /** The store puts back on its shelf what is taken out of an order, also while somebody is still changing that. */
    const offeredThere = (one: Goods) => {
      const there = inStore(one)?.stock_quantity ?? 0;
      const changing = orders.filter((order) => order.state === 'booked' && isOpen(order));
      const freed = changing.map(({ sold, lines }) =>
        Math.max(0, unitsOf(sold.lines, one) - unitsOf(lines, one)),
      );
      return there > offered(one) && there <= offered(one) + sum(freed) ? offered(one) : there;
    };
    const ledger = till.ledger();
    const stockOf = ({ id, variant_id }: Goods) =>
      till.value(
        'SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ? AND variant_id = ?',
        id,
        variant_id ?? 0,
      );
    expect({
      stock: [...shelf.keys()].map(stockOf),
      offered: goods.map(offeredThere),
      sales: orders.map((order) => [saleOf(order)?.total, saleOf(order)?.status === 'voided']),
      money: { cash: ledger[1000] ?? 0, bank: ledger[1010] ?? 0, owed: ledger[1100] ?? 0 },
      inventory: ledger[1200] ?? 0,
      wrong: [...findInconsistencies(shop.db), ...messages('job.dead')],
    }).toEqual({
      stock: [...shelf.values()],
      offered: goods.map(offered),
      sales: orders.map(({ state, sold }) => [
        state === 'waiting' ? undefined : sold.total,
        state === 'voided',
      ]),
      money,
      inventory: COST * sum(shelf.values()),
      wrong: [],
    });
    // All of it is taxed alike, and each line and return is rounded by itself.
    const charged = sum(
      orders.map(({ state, sold, returned, spare }) =>
        state === 'booked' ? sold.total - spare - returned : 0,
      ),
    );
    expect(Math.abs((ledger[2100] ?? 0) + charged / 11)).toBeLessThanOrEqual(orders.length * 3);
  }

  for (let n = 0; n < 6; n++) await add();
  await sync('full');
  for (const one of goods) one.remote = web.bySku(one.sku)!.id;
  for (let n = 0; n < 150; n++) {
    vi.setSystemTime(Date.now() + 900_000);
    web.passSeconds((Date.now() - web.now.getTime()) / 1000);
    await pick([actions.order, actions.order, actions.order, ...Object.values(actions)])();
    if (draw() < 0.2) await pass();
  }
  // The store offers what somebody is taking out of an order, and only a full pass takes that back for sizes.
  for (const order of orders)
    if (order.state === 'booked' && statusOf(order) === 'on-hold') change(order, 'processing');
  await pass();
  expect(await changesAtRest()).toEqual([]);
  await shop.call('cash.closeShift', { actual_cash: Math.max(0, money.cash) });
  updateSettings(shop.ctx(), { modules: { accounting: true, hr_payroll: true } });
  await assertEverythingAgrees(shop, '2026-03-01', today(shop.ctx()));
});
