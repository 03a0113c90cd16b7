/*
 * Exercises production batches end to end against a real shop database: a style gets a bill of
 * materials, a batch is planned, moved through its stages to `qc`, counted, and in some tests
 * opened again or cancelled. Calls go through the `workshop` and `till` helpers or straight
 * through `shop.call`, and the results are read back as stock on hand, cost prices and ledger
 * totals. The module variables hold the current shop and its base goods, and they are replaced
 * before each test, so no test builds on another. Most expected figures follow from the base bill,
 * in which a dress takes 2 cloth at 1,000 and 500 of sewing. After each test the database is also
 * checked for consistency, so a test can fail there although its own expectations held.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import { atelierOf } from '../../testing/atelier.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { type Workshop, workshopOf } from '../../testing/workshop.ts';
import { recordMovement } from '../inventory/movements.ts';
import { type BatchMove, batchListeners } from './advanceBatch.ts';
import type { BatchDetail } from './records.ts';

/**
 * Assigned in `beforeEach`, not here, so the helpers below must read them when they are called and
 * may not copy them while the module loads.
 */
let shop: Shop;
let till: Till;
let workshop: Workshop;
let cloth: number;
let dress: number;

/**
 * Reads the stored cost straight from the table. The table name is put into the text because SQL
 * can't bind an identifier, so callers should pass literals only.
 */
const costPrice = (table: string, id: number) =>
  till.value(`SELECT cost_price FROM ${table} WHERE id = ?`, id);
/**
 * Leaves a batch at `qc`, the stage from which it can be completed. The cloth for its pieces has
 * left the store by then: 4 dresses have taken 8.
 */
const inQc = async (style: number, sizes: Record<string, number>) =>
  workshop.advance(await workshop.plan(style, sizes), 'qc');

// The order matters: the bill needs the ids of both the cloth and the dress. Many figures below
// also rest on the cloth starting with 100 in stock, so 4 cut dresses leave 92.
beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  workshop = workshopOf(shop);
  cloth = await workshop.material('Cloth', 1000);
  dress = await workshop.style('Dress');
  // One piece costs 2,000 + 500.
  await workshop.bill(dress, [[cloth, 2]], { labour: [{ stage: 'sewing', rate: 500 }], overhead_percent: 0 });
});
// The check has to come before `close`, since it queries the database that `close` shuts.
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

test('a size finds its variant by name, attribute or word, and a size without pieces is left out', async () => {
  await workshop.variant(dress, 'Red / M');
  await workshop.variant(dress, 'Red / XL');
  await workshop.variant(dress, 'xl');
  await workshop.variant(dress, 'Petite', { attributes: { size: 's' } });
  // S is found through the attribute of Petite, M as a word in "Red / M", and XL goes to the
  // variant named just "xl", because a full name wins over a word in "Red / XL". XXL has no
  // variant at all, but with 0 pieces it is dropped before that could be refused.
  const { outputs } = await workshop.plan(dress, { S: 1, M: 1, XL: 1, XXL: 0 });
  expect(outputs.map(({ variant_name }) => variant_name)).toEqual(['Petite', 'Red / M', 'xl']);
  await expect(workshop.plan(dress, { L: 1 })).rejects.toThrow('does not come in L');
});

test('pieces go into stock under the sizes that their style got since they were planned', async () => {
  // The dress has no variants yet, so M and L are planned as bare sizes that belong to no variant.
  const detail = await inQc(dress, { M: 4, L: 2 });
  const sizes = [await workshop.variant(dress, 'L')];
  // Once the style has one variant, each size must find its own. The refusal must also leave L
  // untouched: if its 2 pieces had already gone in, the stock below would be 4.
  await expect(workshop.complete(detail)).rejects.toThrow('does not come in M');
  sizes.push(await workshop.variant(dress, 'M'));
  const { outputs } = await workshop.complete(detail);
  expect(outputs.map(({ variant_name, produced }) => [variant_name, produced])).toEqual([
    ['M', 4],
    ['L', 2],
  ]);
  const variants = await shop.call('products.variants', { product_id: dress });
  expect(variants.map(({ id, stock_on_hand }) => [id, stock_on_hand])).toEqual([
    [sizes[0], 2],
    [sizes[1], 4],
  ]);
});

// The whole variant name serves as the size here, with spaces, a slash and a number in it. The
// result must also keep the order in which the sizes were given.
test('a style is planned in all its colours and sizes, whatever they are called', async () => {
  const names = Array.from({ length: 36 }, (_, place) => `Navy with pinstripes / ${place + 30}`);
  for (const name of names) await workshop.variant(dress, name);
  const { outputs } = await workshop.plan(dress, Object.fromEntries(names.map((name) => [name, 1])));
  expect(outputs.map(({ variant_name }) => variant_name)).toEqual(names);
});

// The sizes come as a list because an object can't hold the key M twice. Both rows count: (3 + 4)
// × 2 = 14 cloth.
test('a size that is planned twice needs its material twice', async () => {
  const sizes = [
    { size: 'M', planned: 3 },
    { size: 'M', planned: 4 },
  ];
  expect((await workshop.plan(dress, {}, { sizes })).materials).toMatchObject([{ planned_qty: 14 }]);
});

test('a batch that was planned before its style had a bill gets its materials, estimate and piece rates', async () => {
  const cape = await workshop.style('Cape');
  const detail = await workshop.plan(cape, { M: 4 });
  // Without a bill the batch has no planned materials, yet cloth can be issued to it by hand.
  // These 3 must later count towards what the bill asks for.
  await workshop.move(detail, 'issue', cloth, 3);
  const work = { batch_id: detail.batch.id, stage: 'sewing', user_id: till.personId('cashier') };
  // The task is assigned while no rate for sewing exists, so its pay can't be settled at this
  // point.
  const task = await shop.call('workforce.assign', work);
  const labour = [{ stage: 'sewing', rate: 500 }];
  const parts = [
    [cloth, 2] as [number, number],
    [await workshop.material('Clasp', 50), 1] as [number, number],
  ];
  await workshop.bill(cape, parts, { labour, overhead_percent: 0 });

  const { batch, materials } = await workshop.advance(detail);
  // Starting the batch reads the bill as it is now: 4 × 2 cloth and 4 × 1 clasp. Of the cloth only
  // 5 more are taken, since 3 were issued before.
  expect(materials.map(({ planned_qty, used }) => [planned_qty, used])).toEqual([
    [8, 8],
    [4, 4],
  ]);
  // The material is 8 × 1,000 + 4 × 50 = 8,200, and the estimate adds 4 × 500 of labour. Cloth at
  // 92 shows that the 3 issued early weren't taken a second time.
  expect([batch.estimated_cost, batch.material_cost, workshop.onHand(cloth)]).toEqual([10_200, 8200, 92]);
  // The earlier task is paid at the rate that came later: 4 pieces × 500.
  expect((await shop.call('workforce.finish', { id: task.id })).earnings).toBe(2000);
});

test('a bill that is put right counts for the batches that are not cut yet', async () => {
  const zip = await workshop.material('Zip', 80);
  const id = await workshop.bill(await workshop.style('Skirt'), [
    [cloth, 20],
    [zip, 1],
  ]);
  const { bom } = await shop.call('production.bom', { id });
  // Both batches are planned under the wrong bill with 20 cloth a piece, but only the first is cut
  // before the bill changes.
  const [cut, planned] = [
    await workshop.advance(await workshop.plan(bom.product_id, { M: 2 })),
    await workshop.plan(bom.product_id, { M: 4 }),
  ];
  await workshop.move(planned, 'issue', cloth, 3);
  // Passing `id` saves over the same bill, and the zip, which is no longer listed, drops out of
  // it.
  await workshop.bill(bom.product_id, [[cloth, 2]], { id, overhead_percent: 0 });

  // The waiting batch follows the new bill: 4 × 2 = 8 cloth, of which 3 were already issued. The
  // row of the zip remains with nothing planned and nothing used.
  const { batch, materials } = await workshop.advance(planned);
  expect(materials.map(({ planned_qty, used }) => [planned_qty, used])).toEqual([
    [8, 8],
    [0, 0],
  ]);
  expect([batch.estimated_cost, batch.material_cost]).toEqual([8000, 8000]);
  // The batch that was cut keeps 2 × 20 = 40, because its cloth left the store under the old bill.
  expect((await shop.call('production.batch', { id: cut.batch.id })).materials[0]?.planned_qty).toBe(40);
});

test('a plan with no piece, no stock, a date that is none or a variant of another style is refused', async () => {
  // A variant that exists but belongs to the cloth, so looking it up by id alone would wrongly
  // find it.
  const sizes = [{ size: 'M', planned: 1, variant_id: await workshop.variant(cloth, 'Gold') }];
  await expect(workshop.plan(dress, { M: 0 })).rejects.toThrow('at least one piece');
  // The date has the right shape but is no day in the calendar, so checking the pattern alone
  // wouldn't be enough.
  await expect(workshop.plan(dress, { M: 1 }, { due_date: '2027-02-30' })).rejects.toThrow('YYYY-MM-DD');
  await expect(workshop.plan(dress, {}, { sizes })).rejects.toThrow('size and colour was not found');
  const { id: uncounted } = await till.product({ track_stock: false, opening_stock: 0 });
  await expect(workshop.plan(uncounted, { M: 1 })).rejects.toThrow('is not counted');
  // The first plan that succeeds still gets the first number, so the refused ones above used none
  // up.
  expect((await workshop.plan(dress, { M: 1 })).batch.batch_no).toBe('PB-00001');
});

test('embroidery that is a service, and what the rounded cost of a piece can’t hold, leave nothing in Inventory', async () => {
  await till.openShifts(['owner']);
  // A service has no stock, so its 300 a piece can't come out of Inventory when the batch uses it.
  const service = { product_type: 'service', track_stock: false, opening_stock: 0, cost_price: 300 } as const;
  const embroidery = (await till.product({ name: 'Embroidery', ...service })).id;
  const cap = await workshop.style('Cap');
  await workshop.bill(
    cap,
    [
      [cloth, 0.5],
      [embroidery, 1],
    ],
    { overhead_percent: 0 },
  );
  // 4,000 of cloth and 2,400 of embroidery in seven good pieces, which cost 914.29 each.
  expect((await workshop.complete(await inQc(cap, { M: 8 }), [7])).batch.unit_cost).toBe(914);
  // All seven caps are sold, so whatever value remains in Inventory afterwards can only be a
  // leftover of rounding.
  await till.sell([till.line({ id: cap, name: 'Cap', selling_price: 2000 }, 7)], [till.pay('cash', 14_000)]);
  // Seven caps at 914 hold 6,398, which is 2 less than the batch cost. The full 6,400 still
  // reaches 5000, and 1200 falls by the 4,000 of cloth alone, so the 2 aren't stranded there. The
  // 2,400 of embroidery shows up in 5200.
  expect(till.posted()).toEqual({ 1000: 14_000, 1200: -4000, 4000: -14_000, 5000: 6400, 5200: -2400 });
});

test('a set is no material: the products in it would stay on the shelf', async () => {
  const bundle_items = [{ component_product_id: cloth, quantity: 2 }];
  const set = (await till.product({ product_type: 'bundle', bundle_items })).id;
  // The batch and the order exist before the loop, so a refusal there can only be about the set.
  const planned = await workshop.plan(dress, { M: 1 });
  const { order } = await atelierOf(shop).order();
  const gown = { garment_type: 'Gown', unit_price: 1, fabric_product_id: set, fabric_qty: 1 };
  // These are functions so that each call starts inside the loop, where its rejection is awaited.
  // Promises made here would run at once and could reject before anybody listened.
  for (const use of [
    () => workshop.bill(dress, [[set, 1]]),
    () => workshop.move(planned, 'issue', set, 1),
    () => shop.call('atelier.issueMaterial', { order_id: order.id, product_id: set, quantity: 1 }),
    () => atelierOf(shop).order({ lines: [gown] }),
  ]) {
    await expect(use()).rejects.toMatchObject({ key: 'errors.catalog.component_is_set' });
  }
});

test('when one material is short, nothing leaves the store until somebody says what the batch does without', async () => {
  // The third argument is the opening stock. Four dresses need 4 zips and there are 3, while the
  // cloth would suffice.
  const [zip, buttons] = [await workshop.material('Zip', 80, 3), await workshop.material('Buttons', 20)];
  await workshop.bill(dress, [
    [cloth, 2],
    [zip, 1],
  ]);
  const { id } = (await workshop.plan(dress, { M: 4 })).batch;
  const planned = await shop.call('production.batch', { id });
  await expect(workshop.advance(planned)).rejects.toMatchObject({ code: 'insufficient_stock' });
  // The whole batch is compared, and the cloth too, because the cloth comes first in the bill and
  // would be the one taken if the issue stopped halfway.
  expect(await shop.call('production.batch', { id })).toEqual(planned);
  expect(workshop.onHand(cloth)).toBe(100);

  // Leaving out 2 zips lowers the need from 4 to 2, which the 3 in stock cover. The buttons aren't
  // in the bill and come on top of it.
  await workshop.move(planned, 'leave_out', zip, 2);
  await workshop.move(planned, 'issue', buttons, 6);
  const { batch } = await workshop.advance(planned);
  expect(batch.material_cost).toBe(8 * 1000 + 2 * 80 + 6 * 20);
  // From the store went 8 cloth, 2 of the 3 zips, and the 6 buttons that were issued by hand.
  expect([cloth, zip, buttons].map(workshop.onHand)).toEqual([92, 1, 94]);
});

test('where goods may be sold before they are entered, so may material be used, but for a named roll', async () => {
  await shop.call('settings.update', { pos: { allow_negative_stock: true } });
  const lace = await workshop.material('Lace', 100, 0);
  // Turns the lace into goods kept in batches, so the shortage below also covers material that
  // would normally be taken from a certain batch.
  await shop.call('products.save', {
    id: lace,
    name: 'Lace',
    cost_price: 100,
    selling_price: 0,
    track_batches: true,
  });
  await workshop.bill(dress, [
    [cloth, 30],
    [lace, 1],
  ]);
  const detail = await workshop.advance(await workshop.plan(dress, { M: 4 }));
  // The dresses need 4 × 30 = 120 cloth of the 100 there are, and 4 lace of none.
  expect([workshop.onHand(cloth), workshop.onHand(lace)]).toEqual([-20, -4]);
  const buyer = buyerOf(shop);
  const order = await buyer.order([{ product_id: lace, quantity: 10, unit_cost: 100 }]);
  await buyer.receive(order, [{ quantity: 10, batch_no: 'L1' }]);
  const roll_id = till.value(`SELECT id FROM product_batches WHERE batch_no = 'L1'`);
  // The delivery of 10 first makes up the 4 that were owed, which leaves 6. Asking for 7 from one
  // named roll is refused although the setting lets stock go below zero.
  await expect(workshop.move(detail, 'issue', lace, 7, { roll_id })).rejects.toMatchObject({
    code: 'insufficient_stock',
  });
  expect(workshop.onHand(lace)).toBe(6);
});

test('material that was taken before the cutting may go back, and is taken again when cutting starts', async () => {
  const detail = await workshop.plan(dress, { M: 4 });
  await workshop.move(detail, 'issue', cloth, 5);
  // Of the 5 issued, 2 stay in the batch at 1,000 each. Unlike `leave_out`, a return doesn't lower
  // what the batch needs.
  const { batch } = await workshop.move(detail, 'return', cloth, 3);
  expect([batch.material_cost, await workshop.onHand(cloth)]).toEqual([2000, 98]);
  const cut = await workshop.advance(detail);
  // Cutting tops the 2 that are left up to the planned 8, so 6 more leave the store: 98 − 6 = 92.
  expect([cut.materials[0]?.used, cut.batch.material_cost, await workshop.onHand(cloth)]).toEqual([
    8, 8000, 92,
  ]);
});

test('a batch only moves forward, is completed once, and takes no change after that', async () => {
  const heard: BatchMove[] = [];
  // `batchListeners` is shared by the whole module, so the listener must be taken off again even
  // when the test fails. Otherwise it would go on hearing the batches of later tests.
  batchListeners.push((move) => heard.push(move));
  onTestFinished(() => void batchListeners.pop());
  const detail = await workshop.advance(await workshop.plan(dress, { M: 4 }), 'sewing');
  const batch_id = detail.batch.id;
  // Going straight from planned to sewing passes over cutting, yet listeners hear of one move,
  // from the old stage to the final one.
  expect(heard).toEqual([
    { batch_id, status: 'planned', to: 'sewing', worker_id: till.personId('owner'), pieces: 4 },
  ]);
  await expect(workshop.advance(detail, 'cutting')).rejects.toThrow('only moves forward');
  await expect(workshop.complete(detail)).rejects.toThrow('after finishing');
  await workshop.advance(detail, 'qc');
  await expect(workshop.advance(detail)).rejects.toThrow('Count what was made');
  await expect(workshop.complete(detail, [0])).rejects.toThrow('at least one good piece');

  // The bill's labour is paid for the three good pieces only.
  expect((await workshop.complete(detail, [3])).batch).toMatchObject({ labour_cost: 1500, unit_cost: 3167 });
  for (const change of [
    () => workshop.complete(detail),
    () => workshop.move(detail, 'return', cloth, 1),
    () => shop.call('production.qc', { batch_id, items: [] }),
    () => shop.call('production.rework', { batch_id, reason: 'Hem' }),
    () => shop.call('production.cancel', { id: batch_id, reason: 'Late' }),
    () => shop.call('production.saveDetails', { id: batch_id, custom_fields: {} }),
  ]) {
    await expect(change()).rejects.toThrow('is completed');
  }
  // The refused return must leave the cloth at 92, and the refused second completion must not add
  // to the three dresses.
  expect([workshop.onHand(cloth), workshop.onHand(dress)]).toEqual([92, 3]);
});

/**
 * Counts only the first size of a batch, so it suits batches with one size. `fields` passes along
 * extras such as `expiry_date` or `before_count`.
 */
const count = ({ batch, outputs }: BatchDetail, produced: number, fields = {}) =>
  shop.call('production.complete', {
    batch_id: batch.id,
    outputs: [{ output_id: outputs[0]!.id, produced }],
    ...fields,
  });

test.each([0, 4])(
  'a batch that was counted wrongly is opened and counted again, as if it had been right at once, beside %i older pieces',
  async (older) => {
    await till.openShifts(['owner']);
    if (older > 0) await workshop.complete(await inQc(dress, { M: older }));
    const detail = await inQc(dress, { M: 4 });
    // One count is far too high and one too low, and both distort the cost. Labour follows the
    // counted pieces, so 40 give (8,000 + 20,000) / 40 = 700 a piece, and 1 gives 8,500.
    for (const wrong of [40, 1]) {
      await count(detail, wrong);
      // The sale happens once, during the high count, so three dresses leave the shop at a cost
      // that is wrong and has to be corrected later.
      if (wrong === 40)
        await till.sell(
          [till.line({ id: dress, name: 'Dress', selling_price: 9000 }, 3)],
          [till.pay('cash', 27_000)],
        );
      const { batch } = await shop.call('production.openAgain', { id: detail.batch.id });
      // Opening again takes the labour back to zero, as it was before counting, but the material
      // stays in the batch because the cloth really was cut.
      expect(batch).toMatchObject({ status: 'qc', left: 4, material_cost: 8000, labour_cost: 0 });
      // Without older pieces this is −3: the three sold dresses are gone, and the pieces they came
      // from are uncounted for the moment.
      expect(workshop.onHand(dress)).toBe(older - 3);
      assertConsistent(shop.db);
    }
    expect((await count(detail, 4)).batch).toMatchObject({ status: 'completed', unit_cost: 2500 });
    expect([workshop.onHand(dress), costPrice('products', dress)]).toEqual([older + 1, 2500]);
    // The dresses sold under the wrong count end up at the true cost of 2,500 each, so the
    // correction reaches sales that were already posted.
    expect(till.posted()[5000]).toBe(3 * 2500);
  },
);

test('a batch that was entered twice is opened again, gives its material back and is cancelled', async () => {
  await workshop.complete(await inQc(dress, { M: 4, L: 2 }));
  // A snapshot taken after the real batch, which the duplicate has to leave exactly as it was.
  const books = [till.posted(), workshop.onHand(cloth), workshop.onHand(dress), costPrice('products', dress)];
  const twice = await inQc(dress, { M: 4, L: 2 });
  await workshop.complete(twice);
  // Opening the batch twice stands for a double press. The second call must neither fail nor take
  // the pieces out of stock again.
  for (const _press of [1, 2]) await shop.call('production.openAgain', { id: twice.batch.id });
  // The 12 cloth, 6 pieces × 2, has to go back before the batch is cancelled, because cancelling
  // by itself returns nothing to the store.
  await workshop.move(twice, 'return', cloth, 12);
  await shop.call('production.cancel', { id: twice.batch.id, reason: 'Entered twice' });
  expect([
    till.posted(),
    workshop.onHand(cloth),
    workshop.onHand(dress),
    costPrice('products', dress),
  ]).toEqual(books);
  await expect(shop.call('production.openAgain', { id: twice.batch.id })).rejects.toThrow('is cancelled');
});

test('pieces with an expiry date are counted again after some were sold', async () => {
  await till.openShifts(['owner']);
  const cake = await till.product({
    name: 'Cake',
    opening_stock: 0,
    track_batches: true,
    track_expiry: true,
  });
  await workshop.bill(cake.id, [[cloth, 1]]);
  const detail = await inQc(cake.id, { M: 9 });
  const fields = { expiry_date: addDays(today(), 2) };
  // Ten times too many. The three cakes sold next come out of the stock that this count created.
  await count(detail, 90, fields);
  await till.sell([till.line(cake, 3)], [till.pay('cash', 3000)]);
  await shop.call('production.openAgain', { id: detail.batch.id });
  await count(detail, 9, fields);
  // Nine were made and three sold, so the batches must hold 6 in total. `TOTAL` gives 0 instead of
  // NULL when no row matches, so a lost batch would show as a plain wrong number.
  expect(till.value('SELECT TOTAL(quantity) FROM product_batches WHERE product_id = ?', cake.id)).toBe(6);
});

test('a batch that was counted wrongly is put right after its shelf was counted', async () => {
  const detail = await inQc(dress, { M: 4 });
  await count(detail, 40);
  const shelf = { product_id: dress, quantity: 4, set_to: true, reason: 'adjustment' } as const;
  // `set_to` makes 4 the new stock instead of adding it, so the shelf count writes off 36 dresses
  // that never existed.
  await shop.call('inventory.adjust', shelf);
  const again = (before_count: boolean | 'ask') =>
    shop.call('production.openAgain', { id: detail.batch.id, before_count });
  // With `'ask'` the call stops and leaves the choice to the caller: were these pieces already
  // part of what was counted on the shelf?
  await expect(again('ask')).rejects.toMatchObject({ code: 'before_count' });
  // Answering `true` places the change before the shelf count, so the 4 that were found stay the
  // stock. Taking 40 off and adding 4 on top of the count would end at −32.
  await again(true);
  await count(detail, 4, { before_count: true });
  expect([workshop.onHand(dress), costPrice('products', dress)]).toEqual([4, 2500]);
  // What the count had found too little, and what it found without a cost meanwhile, come to nothing.
  const { 5000: sold = 0, 5100: lost = 0, ...others } = till.posted();
  // What remains is the batch itself: 4 × 2,500 went into 1200 and 8,000 of cloth came out, which
  // makes 2,000, matched by 4 × 500 of labour in 5200.
  expect([sold + lost, others]).toEqual([0, { 1200: 2000, 5200: -2000 }]);
});

test('a batch that is finished in parts stays open until the last pieces, and all of them bear what it cost', async () => {
  const detail = await inQc(dress, { M: 6, L: 4 });
  // Matches the counts to the sizes by position, here M and then L. The counts are what is added
  // this time, not the total so far.
  const part = (counts: number[], more_to_come: boolean) => {
    const outputs = detail.outputs.map(({ id }, place) => ({ output_id: id, produced: counts[place]! }));
    return shop.call('production.complete', { batch_id: detail.batch.id, outputs, more_to_come });
  };
  await expect(part([0, 0], true)).rejects.toThrow('at least one good piece');
  // With 8 of 10 pieces in stock the batch remains in `qc`, and the board below shows only the 2
  // that are left.
  expect((await part([6, 2], true)).batch).toMatchObject({ status: 'qc', produced_qty: 8, left: 2 });
  expect([workshop.onHand(dress), costPrice('products', dress)]).toEqual([8, 2500]);
  expect((await shop.call('production.board')).columns.map(({ pieces }) => pieces)).toEqual([0, 0, 0, 0, 2]);
  assertConsistent(shop.db);

  // This cloth is issued after 8 pieces are already in stock, so their cost has to be raised
  // afterwards.
  await workshop.move(detail, 'issue', cloth, 1);
  const { batch, outputs } = await part([0, 2], false);
  // The batch comes to 21 × 1,000 + 10 × 500 = 26,000, which is 2,600 for all ten, including the 8
  // that went in at 2,500.
  expect(batch).toMatchObject({ status: 'completed', produced_qty: 10, unit_cost: 2600 });
  expect(outputs.map(({ produced }) => produced)).toEqual([6, 4]);
  expect([workshop.onHand(dress), costPrice('products', dress)]).toEqual([10, 2600]);
  // Pieces worth 26,000 came in for 21,000 of cloth, so 1200 gains 5,000, the same as the labour
  // in 5200.
  expect(till.posted()).toEqual({ 1200: 5000, 5200: -5000 });
});

test.each(['completed', 'cancelled'])(
  'pieces that were to come never do, and the batch is %s',
  async (end) => {
    const detail = await inQc(dress, { M: 10 });
    const batch_id = detail.batch.id;
    const output_id = detail.outputs[0]!.id;
    // Hides the outer `count` within this test, because here `more_to_come` has to be given.
    const count = (produced: number, more_to_come: boolean) =>
      shop.call('production.complete', { batch_id, outputs: [{ output_id, produced }], more_to_come });
    await count(8, true);
    // A last count of 0 is accepted since 8 good pieces exist already. With none at all,
    // completing would be refused.
    if (end === 'completed') await count(0, false);
    else await shop.call('production.cancel', { id: batch_id, reason: 'Moths' });
    expect((await shop.call('production.batch', { id: batch_id })).batch).toMatchObject({
      status: end,
      produced_qty: 8,
    });
    // Cancelling ends what was still to come but doesn't take back the 8 dresses that were already
    // in stock.
    expect(workshop.onHand(dress)).toBe(8);
  },
);

test('more than thirty sizes are planned and completed', async () => {
  // One piece of each size keeps the need at 72 cloth, within the 100 in stock, so only the number
  // of sizes is put to the test.
  const sizes = Object.fromEntries(Array.from({ length: 36 }, (_, place) => [String(place + 30), 1]));
  expect((await workshop.complete(await inQc(dress, sizes))).batch.produced_qty).toBe(36);
});

test('what is ordered ahead is added up for each day, less what is in stock or being made by then', async () => {
  const [customer_id, cake] = [await till.customer(), await workshop.style('Cake', { opening_stock: 5 })];
  const [soon, later] = [addDays(today(), 1), addDays(today(), 3)];
  // The orders are entered out of order and two share a day, so the result has to be both sorted
  // and grouped, with the order without a date at the end.
  for (const [due_date, quantity] of [
    [later, 6],
    [soon, 3],
    [soon, 4],
    [null, 1],
  ] as const)
    await shop.call('rtw.createPreorder', { customer_id, product_id: cake, quantity, due_date });
  await workshop.plan(cake, { M: 5 }, { due_date: later });
  // Stock and batches are used up day by day. The 5 in stock go to the first day, 7 − 5 = 2. The
  // batch of 5 is only ready by the later day, 6 − 5 = 1, and leaves nothing for the order without
  // a date.
  expect(await shop.call('production.orderedAhead')).toMatchObject([
    { name: 'Cake', due_date: soon, ordered: 7, missing: 2 },
    { due_date: later, ordered: 6, missing: 1 },
    { due_date: null, ordered: 1, missing: 1 },
  ]);
});

test.each([false, true])(
  'material that was used before its shelf was counted is used up once, though the batch is begun later, kept in batches: %s',
  async (track_batches) => {
    // Moves the opening stock far into the past, so that it clearly lies before the batch and
    // before the shelf count.
    shop.db.exec(`UPDATE stock_movements SET created_at = '2020-01-01T08:00:00.000Z'`);
    if (track_batches)
      await shop.call('products.save', {
        id: cloth,
        name: 'Cloth',
        cost_price: 1000,
        selling_price: 0,
        track_batches,
      });
    // The batch must be planned before the count. Only then can its 90 cloth be part of what the
    // count found gone.
    const { batch } = await workshop.plan(dress, { M: 45 });
    const count = { product_id: cloth, quantity: 5, set_to: true, reason: 'adjustment' } as const;
    await shop.call('inventory.adjust', count);
    const start = (before_count: boolean | 'ask') =>
      shop.call('production.advance', { id: batch.id, before_count });
    // The count found 5 where 100 were expected, hence −95, and the caller is asked whether this
    // batch explains it.
    await expect(start('ask')).rejects.toMatchObject({ code: 'before_count', details: { found: -95 } });
    // Answering `false` means that the cloth has yet to be taken from the shelf, where 5 can't
    // cover 90.
    await expect(start(false)).rejects.toMatchObject({ code: 'insufficient_stock' });
    // The 90 are charged to the batch but come out of the 95 that the count wrote off, so the
    // shelf keeps its 5.
    expect((await start(true)).batch.material_cost).toBe(90_000);
    expect(workshop.onHand(cloth)).toBe(5);

    // What is planned after a count can't be what it missed.
    const next = await workshop.plan(dress, { M: 2 });
    // No question is raised for this batch even with `'ask'`. It simply takes 4 of the 5 on the
    // shelf.
    await shop.call('production.advance', { id: next.batch.id, before_count: 'ask' });
    expect(workshop.onHand(cloth)).toBe(1);
  },
);

test('cancelling leaves issued material out of the store', async () => {
  const { batch } = await workshop.advance(await workshop.plan(dress, { M: 4 }, { notes: 'For the fair' }));
  // The reason is added on a new line below the notes that were there, so neither is lost.
  expect((await shop.call('production.cancel', { id: batch.id, reason: 'Flood' })).batch).toMatchObject({
    status: 'cancelled',
    notes: 'For the fair\nCancelled: Flood',
  });
  expect(workshop.onHand(cloth)).toBe(92);
});

test('completing averages the cost of the style and of each size with what was in stock', async () => {
  const shirt = await workshop.style('Shirt', { cost_price: 1000 });
  const priced = await workshop.variant(shirt, 'M', { cost_price: 4000, opening_stock: 2 });
  // Without a cost of its own, this size counts its old pieces at the 1,000 of the style.
  const unpriced = await workshop.variant(shirt, 'L', { opening_stock: 2 });
  await workshop.bill(shirt, [[cloth, 2]], { overhead_percent: 0 });
  await workshop.complete(await inQc(shirt, { M: 2, L: 6 }));
  expect(costPrice('product_variants', priced)).toBe((2 * 4000 + 2 * 2000) / 4);
  expect(costPrice('product_variants', unpriced)).toBe((2 * 1000 + 6 * 2000) / 8);
  // The style averages over all sizes with its own old cost, not with the 4,000 of M: (4 × 1,000 +
  // 8 × 2,000) / 12 = 1,666.67, rounded to 1,667.
  expect(costPrice('products', shirt)).toBe(1667);
  // Without labour or overhead, the pieces come in at just what the cloth took out, 16,000, so
  // there is nothing to post.
  expect(till.value(`SELECT COUNT(*) FROM journal_entries WHERE reference_type = 'production_batch'`)).toBe(
    0,
  );
});

// Three pieces leave the stock below zero and twenty lift it above. Neither may be averaged with
// the negative quantity: if the old cost were 0, twenty pieces would come to 50,000 / 15 = 3,333
// instead of 2,500.
test.each([3, 20])('%i pieces enter an oversold stock at their own cost', async (pieces) => {
  const oversold = { product_id: dress, warehouse_id: shop.warehouseId, quantity: -5, allow_negative: true };
  recordMovement(shop.ctx(), { ...oversold, movement_type: 'adjustment' });
  await workshop.complete(await inQc(dress, { M: pieces }));
  expect([workshop.onHand(dress), costPrice('products', dress)]).toEqual([pieces - 5, 2500]);
});

test('the till can sell the pieces of a style that is kept in batches', async () => {
  const gown = await workshop.style('Gown', { track_batches: true });
  const variant_id = await workshop.variant(gown, 'L');
  await workshop.variant(gown, 'M');
  await workshop.bill(gown, [[cloth, 1]], { overhead_percent: 0 });
  await workshop.complete(await inQc(gown, { M: 2, L: 3 }));
  await till.openShifts(['owner']);
  const line = till.line({ id: gown, name: 'Gown', selling_price: 12_000 }, 1, { variant_id });
  await till.sell([line], [till.pay('cash', 12_000)]);
  const left = { batch_no: 'PB-00001', cost_price: 1000, quantity: 2 };
  // Both sizes share the batch number, so only the variant tells them apart. The sale must take
  // one of the 3 in L; taken from M, it would leave 1 and 3.
  expect((await shop.call('products.batches', { productId: gown })).rows).toMatchObject([left, left]);
});

test('labour is what people earned at each stage, and what the bill says for the pieces that nobody was paid for', async () => {
  const hat = await workshop.style('Hat');
  const labour = [
    { stage: 'sewing', rate: 400 },
    { stage: 'Gluing', rate: 100 },
    { stage: 'finishing', rate: 50 },
  ];
  await workshop.bill(hat, [[cloth, 1]], { labour });
  // Four hats are made, but sewing is paid for three and finishing for none, so the bill's rate
  // has to fill the gap stage by stage and not for the batch as a whole.
  const detail = await inQc(hat, { M: 4 });
  const work = { batch_id: detail.batch.id, user_id: till.personId('cashier') };
  for (const task of [
    { stage: 'sewing', pieces: 3 },
    { stage: 'Gluing', pieces: 4 },
  ]) {
    await shop.call('workforce.finish', {
      id: (await shop.call('workforce.assign', { ...work, ...task })).id,
    });
  }
  // 3 × 400 and 4 × 100 were earned, and 400 and 4 × 50 were not.
  expect((await workshop.complete(detail)).batch.labour_cost).toBe(1600 + 600);
});

test('pieces with an expiry date go into stock with theirs', async () => {
  const jam = await workshop.style('Jam', { track_expiry: true });
  await workshop.bill(jam, [[cloth, 1]]);
  const detail = await inQc(jam, { M: 5 });
  // This helper call gives no expiry date, so the batch is refused and can still be completed by
  // the direct call below.
  await expect(workshop.complete(detail)).rejects.toThrow('Enter the expiry date of Jam');
  const outputs = [{ output_id: detail.outputs[0]!.id, produced: 5 }];
  const expiry_date = addDays(today(), 90);
  await shop.call('production.complete', { batch_id: detail.batch.id, outputs, expiry_date });
  expect((await shop.call('products.batches', { productId: jam })).rows).toMatchObject([
    { batch_no: 'PB-00001', expiry_date, quantity: 5 },
  ]);
});

test('only what the batch still holds can be returned or wasted, and only onto a roll of that cloth', async () => {
  const { id: lace } = await shop.call('materials.save', {
    name: 'Lace',
    material_kind: 'fabric',
    cost_price: 0,
  });
  const roll = await shop.call('materials.receiveRoll', {
    product_id: lace,
    roll_no: 'L1',
    quantity: 9,
    cost_price: 5,
  });
  const detail = await workshop.plan(dress, { M: 1 });
  // More than the 2 that one dress needs, so starting the batch takes nothing further.
  await workshop.move(detail, 'issue', cloth, 2.5);
  await expect(workshop.move(detail, 'waste', cloth, 1)).rejects.toThrow('Nothing has been cut');
  await workshop.advance(detail);
  await workshop.move(detail, 'return', cloth, 0.5);
  const after = await workshop.move(detail, 'waste', cloth, 0.25, { worker_id: till.personId('cashier') });
  // A return lowers `used` but leaves `issued_qty` as a record of what went out. Waste stays
  // within `used`, since that cloth was consumed by the batch.
  expect(after.materials).toMatchObject([{ issued_qty: 2.5, used: 2, worker_name: 'Chi Cashier' }]);

  // The batch used 2, of which 0.25 is waste and can't come back, so 1.75 is the limit and 1.76 is
  // just over it.
  await expect(workshop.move(detail, 'return', cloth, 1.76)).rejects.toThrow('Only 1.75 of it');
  await expect(workshop.move(detail, 'waste', lace, 1)).rejects.toThrow('has not gone into this batch');
  // The roll exists but holds lace, so it must not be accepted for cloth.
  await expect(workshop.move(detail, 'issue', cloth, 1, { roll_id: roll.id })).rejects.toThrow(
    'batch was not found',
  );
  await expect(workshop.move(detail, 'waste', cloth, 1, { worker_id: 999 })).rejects.toThrow(
    'worker was not found',
  );
  // None of the four refusals above may have changed the batch in part.
  expect(await shop.call('production.batch', { id: detail.batch.id })).toEqual(after);
  // Nothing of the lace was planned, so a percentage of the plan would divide by zero. The
  // variance is given as 100 instead.
  expect((await workshop.move(detail, 'issue', lace, 1)).materials[1]).toMatchObject({
    planned_qty: 0,
    variance_percent: 100,
  });
});

test('a colour is taken out of its own batches, and goes back into them', async () => {
  const yoke = await workshop.style('Yoke', { track_batches: true });
  await workshop.variant(yoke, 'Red');
  const component_variant_id = await workshop.variant(yoke, 'Blue');
  await workshop.bill(yoke, [[cloth, 1]]);
  await workshop.complete(await inQc(yoke, { Red: 9, Blue: 9 }));
  await workshop.bill(dress, [{ component_product_id: yoke, component_variant_id, quantity: 1 }]);
  const detail = await workshop.advance(await workshop.plan(dress, { M: 4 }));
  // The return has to name the variant, because the yoke alone wouldn't say which colour comes
  // back.
  await workshop.move(detail, 'return', yoke, 1, { variant_id: component_variant_id });
  // Blue goes 9 − 4 + 1 = 6 while Red keeps its 9, which shows that neither the issue nor the
  // return touched the other colour.
  expect((await shop.call('products.batches', { productId: yoke })).rows).toMatchObject([
    { variant_id: component_variant_id, quantity: 6 },
    { quantity: 9 },
  ]);
});

test('a cloth that stands twice in the bill is issued and returned as one', async () => {
  await workshop.bill(dress, [
    [cloth, 4],
    [cloth, 6],
  ]);
  const detail = await workshop.plan(dress, { M: 1 });
  // Seven is more than the first row asks for, so the rest has to count towards the second.
  // Cutting then takes only 3 more, and the cost is 10 × 1,000.
  await workshop.move(detail, 'issue', cloth, 7);
  expect((await workshop.advance(detail)).batch.material_cost).toBe(10_000);
  await expect(workshop.move(detail, 'return', cloth, 11)).rejects.toThrow('Only 10 of it');
  // The 9 are spread over both rows: 4 empty the first and 5 come off the second, which leaves 1
  // in use.
  expect((await workshop.move(detail, 'return', cloth, 9)).materials).toMatchObject([
    { used: 0 },
    { used: 1 },
  ]);
  expect(workshop.onHand(cloth)).toBe(99);
});

test('further cloth costs what it costs by now, and what is left over comes back at the average', async () => {
  const detail = await workshop.advance(await workshop.plan(dress, { M: 10 }));
  const buyer = buyerOf(shop);
  // After cutting, 80 cloth at 1,000 remain. Another 80 at 2,000 bring the stock to an average of
  // 1,500, the price of what is issued next.
  const order = await buyer.order([{ product_id: cloth, quantity: 80, unit_cost: 2000 }]);
  await buyer.receive(order, [80]);
  // 20 m at 10.00, and 20 m at 15.00.
  expect((await workshop.move(detail, 'issue', cloth, 20)).batch.material_cost).toBe(50_000);
  // The batch holds 40 for 50,000, so each is worth 1,250 and ten of them take 12,500 off,
  // whatever the store's own average is.
  expect((await workshop.move(detail, 'return', cloth, 10)).batch.material_cost).toBe(37_500);
});

test('a part that nobody gave a cost is worth what its own bill comes to, in stock as in the batch', async () => {
  const collar = await workshop.style('Collar', { opening_stock: 10 });
  await workshop.bill(collar, [[cloth, 0.5]], { overhead_percent: 0 });
  await workshop.bill(dress, [[collar, 1]], { overhead_percent: 0 });
  const detail = await workshop.advance(await workshop.plan(dress, { M: 4 }));
  // Half a cloth makes a collar worth 500. That cost is used for the 4 collars in the batch and
  // also stored on the product, so that stock and batch agree.
  expect([detail.batch.material_cost, costPrice('products', collar)]).toEqual([2000, 500]);
});

test('checks are recorded item by item, and rework is told to the staff and closed once', async () => {
  const detail = await inQc(dress, { M: 2 });
  const batch_id = detail.batch.id;
  await shop.call('production.qc', { batch_id, items: [{ label: 'Hem', ok: false }] });
  // An empty list of items counts as passed, and the check is recorded with seven standard items.
  // The failed item makes the first check fail.
  const { qc } = await shop.call('production.qc', { batch_id, items: [] });
  expect(qc.map(({ passed, items }) => [passed, items.length])).toEqual([
    [0, 1],
    [1, 7],
  ]);

  await expect(shop.call('production.rework', { reason: 'Hem' })).rejects.toThrow('a batch or an order');
  const responsible_user_id = till.personId('cashier');
  const { id } = await shop.call('production.rework', {
    batch_id,
    reason: 'Hem',
    cost: 1,
    responsible_user_id,
  });
  expect(
    till.value<string>(`SELECT body FROM notifications WHERE kind = 'atelier_rework_returned'`),
  ).toContain('PB-00001');
  // On top of what the bill says for two pieces, since nobody earned anything by making them.
  expect((await workshop.complete(detail)).batch.labour_cost).toBe(1001);
  // The rework can still be closed after its batch is completed, although a new one could no
  // longer be opened for it. The second attempt must not replace the first outcome.
  await shop.call('production.resolveRework', { id, outcome: 'fixed' });
  await expect(shop.call('production.resolveRework', { id, outcome: 'scrapped' })).rejects.toThrow(
    'already been closed',
  );
});

test('the board lists open batches by due date and marks the earliest of the fullest columns', async () => {
  // On an empty board all columns are equally full, so no column may be named.
  expect((await shop.call('production.board')).bottleneck).toBeNull();
  await workshop.plan(dress, { M: 1 });
  await workshop.plan(dress, { M: 2 }, { due_date: addDays(today(), 2) });
  await workshop.plan(dress, { M: 3 }, { due_date: addDays(today(), -1) });
  await inQc(dress, { M: 6 });
  // A completed batch leaves the board. If its 9 pieces still counted, they would upset the tie
  // between the first and the last column.
  await workshop.complete(await inQc(dress, { M: 9 }));
  const { columns, bottleneck } = await shop.call('production.board');
  // `late` counts batches and not pieces: the overdue batch has 3 pieces but adds 1.
  expect(columns.map(({ pieces, late }) => [pieces, late])).toEqual([
    [6, 1],
    [0, 0],
    [0, 0],
    [0, 0],
    [6, 0],
  ]);
  // The order is overdue, due in two days, then without a date, which is the reverse of how they
  // were planned.
  expect(columns[0]?.batches.map(({ planned_qty }) => planned_qty)).toEqual([3, 2, 1]);
  expect(bottleneck).toBe('planned');
});

test('variance adds up the batches that were cut, by style or by who cut them', async () => {
  // Never cut, so its 18 planned cloth must not appear in the figures below.
  await workshop.plan(dress, { M: 9 });
  const detail = await workshop.advance(await workshop.plan(dress, { M: 5 }));
  await workshop.move(detail, 'return', cloth, 2);
  await workshop.move(detail, 'waste', cloth, 1);
  // The tape is issued by hand and carries no worker, which puts it in the group of its own below.
  await workshop.move(detail, 'issue', await workshop.material('Tape', 30), 2);
  // For the cloth, 10 were planned and 10 − 2 = 8 used, so it is 2,000 under plan, or −20%. Waste
  // is measured against what was used: 1 / 8 = 12.5%. The tape wasn't planned, so all of 2 × 30 =
  // 60 is over.
  expect(await shop.call('production.variance', { by: 'worker' })).toEqual([
    {
      name: 'Ada Owner',
      planned: 10,
      used: 8,
      wasted: 1,
      cost_over: -2000,
      variance_percent: -20,
      waste_percent: 12.5,
    },
    {
      name: 'Not recorded',
      planned: 0,
      used: 2,
      wasted: 0,
      cost_over: 60,
      variance_percent: 100,
      waste_percent: 0,
    },
  ]);
  const cut = today();
  // Both ends of the range include their day. By style the two materials fall together: 8 + 2
  // used, and −2,000 + 60 = −1,940.
  expect(await shop.call('production.variance', { by: 'style', from: cut, to: cut })).toMatchObject([
    { name: 'Dress', used: 10, cost_over: -1940 },
  ]);
  expect(await shop.call('production.variance', { by: 'style', from: addDays(cut, 1) })).toEqual([]);
});

test('a style that runs low is suggested until its open batches cover the gap', async () => {
  const low = { reorder_level: 10, opening_stock: 4 };
  const shirt = await workshop.style('Shirt', low);
  await workshop.bill(shirt, [[cloth, 1]]);
  // Neither the composite yoke nor the style without a bill may be suggested, although both run
  // just as low as the shirt.
  await workshop.bill(await workshop.style('Yoke', low), [[cloth, 1]], { is_composite: true });
  await workshop.style('Bought in', low);
  await workshop.plan(shirt, { M: 3 });
  // The suggestion fills up to twice the reorder level: 2 × 10 − 4 in stock − 3 in production =
  // 13.
  expect(await shop.call('production.suggestions')).toMatchObject([
    { name: 'Shirt', on_hand: 4, in_production: 3, suggested: 13 },
  ]);
  await workshop.plan(shirt, { M: 4 });
  // With 4 in stock and 7 being made there are 11, above the level of 10, so the suggestion goes
  // away before the full 20 is reached.
  expect(await shop.call('production.suggestions')).toEqual([]);

  const loaf = await workshop.style('Loaf', { reorder_level: 10, track_batches: true, track_expiry: true });
  await workshop.bill(loaf, [[cloth, 1]]);
  // These 30 expired yesterday, so they don't count as stock and the full 20 is suggested.
  const stale = { batch_no: 'B1', quantity: 30, expiry_date: addDays(today(), -1) };
  await shop.call('products.saveBatch', { product_id: loaf, ...stale });
  expect(await shop.call('production.suggestions')).toMatchObject([{ on_hand: 0, suggested: 20 }]);
});

test('what is made for pre-orders leaves the shop as short as before, also where they are for sets', async () => {
  const loaf = await workshop.style('Loaf', { reorder_level: 10, opening_stock: 8 });
  await workshop.bill(loaf, [[cloth, 1]]);
  const bundle_items = [{ component_product_id: loaf, quantity: 4 }];
  const set = (await till.product({ product_type: 'bundle', bundle_items })).id;
  const customer_id = await till.customer();
  for (const product_id of [loaf, set])
    await shop.call('rtw.createPreorder', { customer_id, product_id, quantity: 5 });
  const ahead = () => shop.call('production.orderedAhead');
  const low = () => shop.call('production.suggestions');
  // Five loaves and five sets of 4 make 25 ordered, of which the 8 in stock cover a part, leaving
  // 17.
  expect(await ahead()).toMatchObject([{ name: 'Loaf', ordered: 25, missing: 17 }]);
  // Only the 8 that are in stock count as promised so far. The other 17 are already listed as
  // ordered ahead and would otherwise be asked for twice. The shop itself needs 20 − 8 + 8 = 20.
  expect(await low()).toMatchObject([{ on_hand: 8, promised: 8, suggested: 20 }]);
  await workshop.plan(loaf, { M: 17 });
  expect(await ahead()).toMatchObject([{ missing: 0 }]);
  // Once the 17 are being made, all 25 are promised, and the suggestion stays at 20 − 8 − 17 + 25
  // = 20.
  expect(await low()).toMatchObject([{ in_production: 17, promised: 25, suggested: 20 }]);
  await workshop.plan(loaf, { M: 20 });
  expect(await low()).toEqual([]);
});
