/*
 * Runs a shop on a mocked clock, one random act an hour, and keeps its own simple books beside it.
 * Each act calls the program and then makes the same change to the plain stock, rolls, gowns,
 * batches and sales held here. After each act that did something, `work` compares stock, average
 * costs and the booked accounts with what the program stored. The answer lists the acts that never
 * found anything to do, so that a caller can tell whether the run was long enough.
 */
import { mock } from 'node:test';
import { expect } from 'vitest';
import { addDays } from '../../shared/days.ts';
import { roundMoney } from '../../shared/money.ts';
import { tidyQuantity } from '../../shared/quantity.ts';
import { randomFrom } from '../../shared/testing/random.ts';
import { atelierOf } from './atelier.ts';
import { buyerOf } from './buyer.ts';
import { assertConsistent } from './consistency.ts';
import { openShop } from './shop.ts';
import { type Line, tillOf } from './till.ts';
import { workshopOf } from './workshop.ts';

/**
 * Random weeks of a fashion house: cloth becomes gowns and caps, which are sold, returned, consigned or given up. Beside
 * the program stand plain sums of the stock, of what a piece costs, and of the accounts.
 */

type Stuff = { id: number; name: string; held: number; cost: number };
/**
 * `left` shrinks as gowns are sewn, while `cost` stays what one unit of this roll was bought for.
 */
type Roll = { left: number; cost: number };
type Gown = {
  id: number;
  no: string;
  price: number;
  paid: number;
  length: number;
  /**
   * What the cut cloth cost, in money and not in length. It is 0 until the gown is sewn.
   */
  cloth: number;
  cut: boolean;
};
/**
 * `material` is the cost of the linen for the whole batch, and 0 until it is cut.
 */
type Batch = { id: number; planned: number; material: number; cut: boolean };
type Consigned = { id: number; line: number; left: number; cost: number };
/**
 * `cost` covers the caps alone. The cloth of the gown is kept on the gown itself.
 */
type Sold = { id: number; gown: Gown | null; caps: number; cost: number };

const FROM = '2026-03-02';
/**
 * Price, linen, labour and packaging of one cap.
 */
const CAP = { price: 3500, cloth: 0.5, labour: 210, packaging: 49 };
const PARTNER_PRICE = 2800;

export async function fashionWeeks(seed: number, days: number): Promise<string[]> {
  // The clock is set before the shop opens, so that what opening writes is dated by it too.
  mock.timers.enable({ apis: ['Date'], now: Date.parse(`${FROM}T08:00:00Z`) });
  const shop = openShop({ type: 'fashion_design' });
  try {
    const house = await openHouse(shop, seed);
    for (let day = 0; day < days; day++) {
      for (let hour = 0; hour < 10; hour++) {
        // Ten acts a day, from 08:00 to 17:00. The mocked time stands still in between unless it
        // is moved.
        mock.timers.setTime(Date.parse(`${addDays(FROM, day)}T${String(8 + hour).padStart(2, '0')}:00:00Z`));
        await house.work();
      }
    }
    assertConsistent(shop.db);
    return house.neverDone();
  } finally {
    shop.close();
    mock.timers.reset();
  }
}

async function openHouse(shop: ReturnType<typeof openShop>, seed: number) {
  const [till, atelier, workshop, buyer] = [tillOf(shop), atelierOf(shop), workshopOf(shop), buyerOf(shop)];
  const { whole, shuffle, draw } = randomFrom(seed);
  const books: Record<string, number> = {};
  // Amounts are signed: a cash sale of 3500 adds 3500 to 1000 and takes 3500 from 4000. Only the
  // accounts named in some call are checked, so the changes of one act need not add up to zero.
  const book = (changes: Record<string, number>) => {
    for (const [account, amount] of Object.entries(changes)) books[account] = (books[account] ?? 0) + amount;
  };

  await till.openShifts(['owner']);
  // Without overhead a cap costs only its linen, labour and packaging, which is all that 'complete
  // a batch' adds up.
  await shop.call('settings.update', { fashion: { overhead_percent: 0 } });
  const customer_id = await till.customer();
  const supplier_id = await buyer.supplier();
  const cloth: Stuff = { id: await atelier.cloth('Lace', []), name: 'Lace', held: 0, cost: 500 };
  const cap: Stuff = {
    ...(await till.product({ name: 'Cap', selling_price: CAP.price })),
    held: 10,
    cost: 600,
  };
  const linen: Stuff = { id: await workshop.material('Linen', 900), name: 'Linen', held: 100, cost: 900 };
  const labour = [{ stage: 'sewing', rate: CAP.labour }];
  await workshop.bill(cap.id, [[linen.id, CAP.cloth]], { labour, packaging_cost: CAP.packaging });
  // The opening stock of 10 caps at 600 and 100 of linen at 900, 96000 in all.
  book({ 3000: -10 * 600 - 100 * 900 });

  const rolls: Roll[] = [];
  const gowns = new Set<Gown>();
  const batches = new Set<Batch>();
  const consigned = new Set<Consigned>();
  const sales = new Set<Sold>();

  // Undefined when nothing fits, which the acts take as nothing to do.
  const any = <T>(from: Iterable<T>, which: (one: T) => boolean = () => true): T | undefined =>
    shuffle([...from].filter(which))[0];
  // Adds stock at a weighted average: 10 held at 600 and 5 more at 900 are worth 10500, so the
  // cost becomes 700. The worth must be taken before `held` changes, and `held` must be above zero
  // afterwards.
  const bring = (stuff: Stuff, quantity: number, cost: number) => {
    const worth = stuff.held * stuff.cost + quantity * cost;
    stuff.held = tidyQuantity(stuff.held + quantity);
    stuff.cost = roundMoney(worth / stuff.held);
    // What the average rounds off.
    book({ 5000: roundMoney(worth) - roundMoney(stuff.held * stuff.cost) });
  };
  // Taking stock leaves the average as it is. The answer is the cost of what was taken.
  const take = (stuff: Stuff, quantity: number) => {
    stuff.held = tidyQuantity(stuff.held - quantity);
    return roundMoney(stuff.cost * quantity);
  };

  /** Each says whether there was anything to do. */
  const acts = {
    async 'receive a roll'() {
      const roll = { left: whole(10, 30), cost: whole(300, 900) };
      // `push` answers the new length, so the rolls are numbered R1, R2 and on. The new roll is
      // then already part of `value` below.
      const roll_no = `R${rolls.push(roll)}`;
      const request = { product_id: cloth.id, roll_no, quantity: roll.left, cost_price: roll.cost };
      await shop.call('materials.receiveRoll', request);
      const worth = cloth.held * cloth.cost + roll.left * roll.cost;
      const value = rolls.reduce((sum, { left, cost }) => sum + left * cost, 0);
      cloth.held += roll.left;
      // Cloth is valued by what is left on each roll, unlike `bring`. Rolls of 20 at 300 and 10 at
      // 600 average 400. A gown of 4 is charged 1600 but uses 1200 of the first roll. When 24 at
      // 400 arrive, the old average gives 20000 and the rolls 20400, so the cost becomes 408 and
      // 5000 gets 400 back.
      cloth.cost = roundMoney(value / cloth.held);
      // What used rolls had cost more or less than the average is known by now.
      book({ 3000: -roll.left * roll.cost, 5000: worth - cloth.held * cloth.cost });
    },
    async 'buy linen'() {
      const [quantity, unit_cost] = [whole(5, 20), whole(700, 1100)];
      const order = await buyer.order([{ product_id: linen.id, quantity, unit_cost }], { supplier_id });
      await buyer.receive(order, [quantity]);
      bring(linen, quantity, unit_cost);
      book({ 2000: -quantity * unit_cost });
    },
    async 'order a gown'() {
      const [price, length] = [whole(100, 900) * 100, whole(1, 4)];
      const paid = whole(1, price);
      const garment = {
        garment_type: 'Gown',
        unit_price: price,
        fabric_product_id: cloth.id,
        fabric_qty: length,
      };
      const payments = [till.pay('cash', paid)];
      const { order } = await atelier.order({ customer_id, lines: [garment], payments });
      gowns.add({ id: order.id, no: order.order_no, price, paid, length, cloth: 0, cut: false });
      // The deposit waits on 2200 until the gown is sold or cancelled.
      book({ 1000: paid, 2200: -paid });
    },
    async 'sew a gown'() {
      const gown = any(gowns, ({ cut, length }) => !cut && length <= cloth.held);
      if (!gown) return false;
      await atelier.scan(gown.no, 'ready');
      // Nothing is booked yet. The cost reaches 5000 when the gown is sold, or 5100 when it is
      // cancelled.
      gown.cloth = take(cloth, gown.length);
      gown.cut = true;
      let needed = gown.length;
      // The oldest rolls are used first. An empty roll stays in the list and gives 0, and the
      // lengths left still add up to `cloth.held`.
      for (const roll of rolls) {
        const part = Math.min(roll.left, needed);
        roll.left -= part;
        needed -= part;
      }
    },
    async 'cancel a gown'() {
      // Each gown has a chance of 0.3 to be considered, so that enough of them live to be sewn and
      // sold.
      const gown = any(gowns, () => draw() < 0.3);
      if (!gown) return false;
      const why = { reason: 'Not wanted', refund_as: 'cash', keep_amount: 1 } as const;
      await shop.call('atelier.cancel', { order_id: gown.id, ...why });
      gowns.delete(gown);
      // Of a deposit of 500 the shop keeps 1: 499 leaves 1000, 500 leaves 2200 and 1 goes to 4300.
      // An uncut gown adds 0 to 5100.
      book({ 1000: 1 - gown.paid, 2200: gown.paid, 4300: -1, 5100: gown.cloth });
    },
    async 'sell caps and a gown'() {
      const gown = any(gowns, ({ cut }) => cut) ?? null;
      const caps = Math.min(cap.held, whole(1, 3));
      if (caps === 0) return false;
      const work = { kind: 'atelier_order', id: gown?.id ?? 0, part: 'balance' } as const;
      const lines = gown ? ((await shop.call('tradeWork.bill', work)).lines as Line[]) : [];
      // Revenue holds the full price of the gown, though its deposit was paid before. Two caps and
      // a gown of 20000 with 5000 paid make 27000, of which 22000 is paid now.
      const revenue = caps * CAP.price + (gown?.price ?? 0);
      const paid = gown?.paid ?? 0;
      const goods = till.line({ ...cap, selling_price: CAP.price }, caps);
      const { sale } = await till.sell([...lines, goods], [till.pay('cash', revenue - paid)]);
      const cost = take(cap, caps);
      sales.add({ id: sale.id, gown, caps, cost });
      if (gown) gowns.delete(gown);
      book({ 1000: revenue - paid, 2200: paid, 4000: -revenue, 5000: cost + (gown?.cloth ?? 0) });
    },
    async 'void a sale, or take all of it back'() {
      const sold = any(sales);
      if (!sold) return false;
      const { gown, caps, cost } = sold;
      // Voiding and refunding everything must leave the same stock and accounts, so one set of
      // sums serves both.
      if (draw() < 0.5) await till.voidSale(sold.id);
      else {
        const items = (await shop.call('sales.get', { id: sold.id })).items;
        const all = items.map(({ id, quantity }) => ({ sale_item_id: id, quantity }));
        const approved = { reason: 'Torn', authorized_by: till.personId('owner') };
        await shop.call('sales.refund', { sale_id: sold.id, items: all, ...approved });
      }
      sales.delete(sold);
      // The caps return at the cost they were sold at, which may differ from the average of today.
      bring(cap, caps, cost / caps);
      // The gown is still cut and its deposit counts again, so it can be sold or cancelled once
      // more.
      if (gown) gowns.add(gown);
      const revenue = caps * CAP.price + (gown?.price ?? 0);
      const paid = gown?.paid ?? 0;
      book({ 1000: paid - revenue, 2200: -paid, 4000: revenue, 5000: -cost - (gown?.cloth ?? 0) });
    },
    async 'plan a batch'() {
      const planned = whole(2, 8);
      const { batch } = await workshop.plan(cap.id, { One: planned });
      batches.add({ id: batch.id, planned, material: 0, cut: false });
    },
    async 'cut a batch'() {
      const batch = any(batches, ({ cut, planned }) => !cut && planned * CAP.cloth <= linen.held);
      if (!batch) return false;
      await shop.call('production.advance', { id: batch.id, to: 'finishing' });
      batch.material = take(linen, batch.planned * CAP.cloth);
      batch.cut = true;
    },
    async 'complete a batch'() {
      const batch = any(batches, ({ cut }) => cut);
      if (!batch) return false;
      // At least one good piece, since the cost of the batch is divided by this number.
      const good = whole(1, batch.planned);
      const detail = await shop.call('production.batch', { id: batch.id });
      if (draw() < 0.3) {
        await workshop.complete(detail, [whole(1, batch.planned)]);
        // Opening the batch again must undo the first count completely, so nothing is booked for
        // it here.
        await shop.call('production.openAgain', { id: batch.id });
        // Nobody counts again within the same millisecond.
        mock.timers.tick(60_000);
      }
      await workshop.complete(detail, [good]);
      batches.delete(batch);
      const made = good * (CAP.labour + CAP.packaging);
      // The good pieces carry the linen of the whole batch. With 4 planned, 1800 of linen and 3
      // good, labour and packaging add 777, and a cap costs 2577 / 3 = 859.
      const cost = roundMoney((batch.material + made) / good);
      bring(cap, good, cost);
      book({ 5200: -made, 5000: batch.material + made - cost * good });
    },
    async 'cancel a batch'() {
      const batch = any(batches, () => draw() < 0.3);
      if (!batch) return false;
      await shop.call('production.cancel', { id: batch.id, reason: 'No orders' });
      batches.delete(batch);
      book({ 5100: batch.material });
    },
    async 'send caps to a partner'() {
      if (cap.held < 2) return false;
      const lines = [{ product_id: cap.id, quantity: 2, unit_price: PARTNER_PRICE }];
      const sent = await shop.call('rtw.sendConsignment', { partner_customer_id: customer_id, lines });
      // Keeps the average of this moment, because later batches may change it before the partner
      // answers. Nothing is booked until then.
      consigned.add({ id: sent.consignment.id, line: sent.lines[0]!.id, left: 2, cost: cap.cost });
      take(cap, 2);
    },
    async 'hear from a partner'() {
      const one = any(consigned);
      if (!one) return false;
      const lines = [{ line_id: one.line, sold: 1, returned: 1 }];
      await shop.call('rtw.settleConsignment', { id: one.id, lines });
      consigned.delete(one);
      // One of the two caps comes back at the cost it left with. The other is charged to 5000 at
      // that same cost.
      bring(cap, 1, one.cost);
      book({ 1100: PARTNER_PRICE, 4000: -PARTNER_PRICE, 5000: one.cost });
    },
  };

  const names = Object.keys(acts) as (keyof typeof acts)[];
  const done = new Set<string>();
  return {
    neverDone: () => names.filter((name) => !done.has(name)),
    async work() {
      const name = any(names)!;
      // Only `false` means that nothing was done. An act that ends without an answer counts as
      // done and is checked.
      if ((await acts[name]()) === false) return;
      done.add(name);
      const stuff = [cloth, linen, cap].map(({ id, held, cost }) => ({ id, held, cost }));
      const stored = stuff.map(({ id }) => ({
        id,
        held: till.stock({ id }),
        cost: till.value('SELECT cost_price FROM products WHERE id = ?', id),
      }));
      expect(stored, name).toEqual(stuff);
      const ledger = till.ledger();
      const accounts = Object.keys(books);
      // An account that the program has not posted to reads as 0, so a missing posting shows as a
      // difference.
      const posted = accounts.map((account) => [account, ledger[account] ?? 0]);
      expect(Object.fromEntries(posted), name).toEqual(books);
    },
  };
}
