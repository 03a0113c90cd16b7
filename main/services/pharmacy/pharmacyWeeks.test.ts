/*
 * Plays random steps against a real shop and against a small model in memory, and compares the two
 * after each step. The model's shelf is a list of boxes, and a bag holds one reference to its box
 * per tablet, so giving a tablet back means raising that box's count. Batch quantities must match
 * the shelf, and the register must match the bags that belong to an order.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addDays } from '../../../shared/days.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { randomFrom } from '../../../shared/testing/random.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Goods, type Line, type Till, tillOf } from '../../testing/till.ts';
import type { CheckoutResult } from '../sales/records.ts';

/**
 * Some weeks of a pharmacy whose patients pay for their families' prescriptions together, bring a part back and come again,
 * while batches run out and expire. The shelf and every patient's bag are kept beside the program, tablet by tablet.
 */

type Box = { medicine: Goods; batch_no: string; expiry_date: string; tablets: number };
/** What was handed over for one line of a sale: the boxes that the tablets came out of. */
type Bag = { medicine: Goods; order: string | null; tablets: Box[] };
/**
 * The bags stand in the order of the sale's items, because refunds and voids match them by place.
 */
type Sold = { result: CheckoutResult; bags: Bag[] };

let shop: Shop;
let till: Till;
let day: string;
beforeEach(() => repeatable());
beforeEach(() => {
  day = '2028-03-01';
  // Only Date is faked, so real timers still run while the calendar is moved by hand.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T10:00:00Z`) });
  shop = openShop({ type: 'pharmacy' });
  till = tillOf(shop);
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

/** Set SEED to try another run. */
it('names the batches that patients keep, whatever of their prescriptions comes back', async () => {
  // The choices of the run come from this one generator, so the same seed repeats the same weeks.
  const { whole, pick, draw, shuffle } = randomFrom(Number(process.env.SEED ?? 5));
  const some = <T>(rows: readonly T[]) => rows[whole(0, rows.length - 1)];
  const log: string[] = [];
  // The last nine steps go into the failure message, to show what led up to a mismatch.
  const lately = () => log.slice(-9).join('\n');
  const medicines: Goods[] = [];
  const shelf: Box[] = [];
  const sales: Sold[] = [];
  await till.openShifts(['owner']);

  async function receive(medicine: Goods) {
    // Boxes stay on the shelf list when they are empty, so its length gives a batch number not
    // used before.
    const box = { medicine, batch_no: `B${shelf.length}`, expiry_date: addDays(day, whole(2, 40)) };
    const tablets = whole(5, 30);
    const { id: product_id } = medicine;
    await shop.call('products.saveBatch', { ...box, product_id, quantity: tablets });
    shelf.push({ ...box, tablets });
  }
  // The restricted medicine comes first, so medicines[1] is the one that can be sold without a
  // prescription.
  for (const is_restricted of [true, false]) {
    const kept = { track_batches: true, track_expiry: true, opening_stock: 0, is_restricted };
    medicines.push(await till.product(kept));
    await receive(medicines.at(-1)!);
    await receive(medicines.at(-1)!);
  }

  // A box that expires today may still be sold. The sort is stable, so boxes with the same date
  // stay in the order they were received.
  const sellable = (medicine: Goods) =>
    shelf
      .filter((box) => box.medicine === medicine && box.tablets > 0 && box.expiry_date >= day)
      .sort((a, b) => a.expiry_date.localeCompare(b.expiry_date));
  // Takes tablets one by one from the box that expires first. With 2 left in one box and 9 in the
  // next, a quantity of 3 gives two references to the first box and one to the second.
  function fill(medicine: Goods, order: string | null, quantity: number): Bag {
    const tablets: Box[] = [];
    for (const box of sellable(medicine))
      for (; box.tablets > 0 && tablets.length < quantity; box.tablets--) tablets.push(box);
    return { medicine, order, tablets };
  }

  async function prescribe() {
    // Dropping none or one of the two shuffled medicines gives a prescription of one or two lines.
    const lines = shuffle(medicines)
      .slice(whole(0, 1))
      .map(({ id: product_id }) => ({ product_id, quantity: whole(1, 9) }));
    const prescription = { prescriber: 'Dr Eze', prescription_no: `P-${log.length}-${draw()}` };
    await shop.call('pharmacy.prepare', { lines, ...prescription });
  }

  const actions: Record<string, () => Promise<void>> = {
    async sell() {
      for (let count = whole(0, 2); count > 0; count--) await prescribe();
      const waiting = (await shop.call('pharmacy.orders', { status: 'awaiting_payment' })).rows;
      const lines: Line[] = [];
      const bags: [Goods, string | null, number][] = [];
      for (const { id, order_no, items } of shuffle(waiting).slice(0, whole(1, 3))) {
        const bill = await shop.call('tradeWork.bill', { kind: 'dispense', id, part: 'charge' });
        lines.push(...(bill.lines as Line[]));
        for (const item of items)
          bags.push([medicines.find(({ id }) => id === item.product_id)!, order_no, item.quantity]);
      }
      if (draw() < 0.5) {
        const quantity = whole(1, 5);
        // The plain line goes to the front of both lists, so that lines and bags stay in step.
        lines.unshift(till.line(medicines[1]!, quantity));
        bags.unshift([medicines[1]!, null, quantity]);
      }
      if (lines.length === 0) return;
      const due = bags.reduce((sum, [medicine, , quantity]) => sum + medicine.selling_price * quantity, 0);
      const result = await till.sell(lines, [till.pay('cash', due)]);
      // The bags are filled only after the sale went through, so a refused sale leaves the model
      // as it was. They are filled in line order, since earlier lines take the earlier batches.
      sales.push({ result, bags: bags.map((bag) => fill(...bag)) });
    },
    async bringBack() {
      const sale = some(sales);
      if (!sale) return;
      // For each bag, about half the time nothing comes back, and otherwise any number up to what
      // the patient still has.
      const back = sale.bags.map(({ tablets }) => (draw() < 0.5 ? whole(0, tablets.length) : 0));
      if (!back.some(Boolean)) return;
      // What was opened is thrown away.
      const restock = draw() < 0.7;
      await till.refund(sale.result, back, { restock });
      // Tablets leave the front of the bag, so the box that was used first is returned first.
      // Without restocking they leave the bag but do not reach the shelf.
      for (const [place, { tablets }] of sale.bags.entries())
        for (const box of tablets.splice(0, back[place])) if (restock) box.tablets++;
    },
    async callOff() {
      // Only sales from which nothing has come back are called off: the bags must still hold the
      // full quantity sold.
      const isWhole = ({ bags, result }: Sold) =>
        bags.every(({ tablets }, place) => tablets.length === result.items[place]!.quantity);
      const sale = some(sales.filter(isWhole));
      if (!sale) return;
      await till.voidSale(sale.result.sale.id);
      for (const { tablets } of sale.bags) for (const box of tablets.splice(0)) box.tablets++;
      sales.splice(sales.indexOf(sale), 1);
    },
    receive: () => receive(some(medicines)!),
    async sleep() {
      // The shelf needs no change when boxes expire, because sellable compares their dates with
      // the new day.
      day = addDays(day, whole(1, 3));
      vi.setSystemTime(new Date(`${day}T10:00:00Z`));
    },
  };

  for (let step = 0; step < 120; step++) {
    const name = pick(['sell', 'sell', 'sell', 'bringBack', 'bringBack', 'callOff', 'receive', 'sleep']);
    log.push(`${day} ${name}`);
    try {
      await actions[name]!();
    } catch (refusal) {
      // Running short is a normal event in these weeks. Any other refusal is thrown again and
      // fails the test.
      if (!/not_enough_unexpired_stock/.test((refusal as { key?: string }).key ?? '')) throw refusal;
    }
    const batches = shop.db
      .prepare<{ batch_no: string; quantity: number }>(
        'SELECT batch_no, quantity FROM product_batches ORDER BY id',
      )
      .all();
    // Empty boxes are compared too, as 0 on both sides, so a batch that vanished would show up.
    expect(
      Object.fromEntries(batches.map((batch) => [batch.batch_no, tidyQuantity(batch.quantity)])),
      lately(),
    ).toEqual(Object.fromEntries(shelf.map((box) => [box.batch_no, box.tablets])));
    const registered = shop.db
      .prepare<{ line: string }>(
        `SELECT o.order_no || ' ' || b.batch_no || ' ' || CAST(r.quantity AS INTEGER) AS line FROM dispense_records r
         JOIN dispense_orders o ON o.id = r.dispense_order_id JOIN product_batches b ON b.id = r.batch_id WHERE r.voided_at IS NULL`,
      )
      .all();
    // Tablets are counted per box, so a bag with 2 from one and 1 from another gives two lines.
    // Bags without an order are left out, since plain sales do not enter the register.
    const kept = sales.flatMap(({ bags }) =>
      bags.flatMap(({ order, tablets }) =>
        order
          ? [...Map.groupBy(tablets, (box) => box)].map(
              ([box, some]) => `${order} ${box.batch_no} ${some.length}`,
            )
          : [],
      ),
    );
    // Both sides are sorted because only the content matters here, not the sequence of the
    // records.
    expect(registered.map(({ line }) => line).sort(), lately()).toEqual(kept.sort());
  }
  assertConsistent(shop.db);
});
