/*
 * Tests how bills of materials are priced, nested and saved, by calling the production channels of
 * a shop opened for each test. The workshop helpers create materials, styles, variants and bills,
 * and the expected costs follow from cloth at 1000 a unit. Each test begins with a dress that has
 * no bill yet.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { openShop, type Shop } from '../../testing/shop.ts';
import { type Workshop, workshopOf } from '../../testing/workshop.ts';

let shop: Shop;
let workshop: Workshop;
let cloth: number;
let dress: number;

/**
 * The cost sheet of a saved bill, as the detail channel returns it.
 */
const sheet = async (id: number) => (await shop.call('production.bom', { id })).cost;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  workshop = workshopOf(shop);
  cloth = await workshop.material('Cloth', 1000);
  dress = await workshop.style('Dress');
});
afterEach(() => shop.close());

/** Sub-assemblies of one another, with the cloth at the bottom. Returns the topmost. */
async function chain(length: number): Promise<number> {
  // Each panel uses one of the level below and adds no overhead, so the price of the cloth should
  // reach the top unchanged. A length of 3 makes three bills.
  let below = cloth;
  for (let level = 0; level < length; level++) {
    const panel = await workshop.style(`Panel ${length}.${level}`);
    await workshop.bill(panel, [[below, 1]], { is_composite: true, overhead_percent: 0 });
    below = panel;
  }
  return below;
}

test('a component costs its variant’s price, else its own, else what its newest bill comes to', async () => {
  const gold = await workshop.variant(cloth, 'Gold', { cost_price: 1400 });
  const plain = await workshop.variant(cloth, 'Plain');
  // The yoke has no price of its own and two bills. Its 2300 is the newer bill's 2 × 1000 of cloth
  // plus 300 that the bill adds on top; the older bill would give at least 9000.
  const yoke = await workshop.style('Yoke');
  await workshop.bill(yoke, [[cloth, 9]]);
  await workshop.bill(yoke, [[cloth, 2]]);
  // Its own price of 70 goes before its bill, yet it still counts as composite because it has one.
  const bought = await workshop.style('Bought yoke', { cost_price: 70 });
  await workshop.bill(bought, [[cloth, 2]]);
  const of = (component_variant_id: number) => ({
    component_product_id: cloth,
    component_variant_id,
    quantity: 1,
  });
  const id = await workshop.bill(dress, [of(gold), of(plain), [yoke, 1], [bought, 1]]);

  const { items, cost } = await shop.call('production.bom', { id });
  expect(items.map(({ unit_cost, composite }) => [unit_cost, composite])).toEqual([
    [1400, false],
    [1000, false],
    [2300, true],
    [70, true],
  ]);
  // 1400 + 1000 + 2300 + 70.
  expect(cost.materials).toBe(4770);
  const boms = await shop.call('production.boms');
  // The list and the detail view reach the cost by different calls, so this holds them to the same
  // result.
  expect(boms.find((bom) => bom.id === id)?.cost).toEqual(cost);
  expect(boms.filter((bom) => bom.product_id === yoke).map((bom) => bom.is_replaced)).toEqual([1, 0]);
});

test('sub-assemblies are costed five bills deep, and may nest seven levels', async () => {
  expect((await sheet(await workshop.bill(dress, [[await chain(5), 1]]))).materials).toBe(1000);
  // One level deeper the bill can still be saved, but the cloth is out of reach of the costing and
  // comes to 0.
  expect((await sheet(await workshop.bill(dress, [[await chain(6), 1]]))).materials).toBe(0);
  await expect(workshop.bill(dress, [[await chain(7), 1]])).rejects.toThrow('cannot contain the style');
});

test('a bill without labour rows takes the house-wide piece rates, and one with rows at 0 does not', async () => {
  await shop.call('workforce.savePieceRate', { stage: 'cutting', rate: 300 });
  await shop.call('workforce.savePieceRate', { stage: 'sewing', rate: 900 });
  // A rate for one garment type must stay out of the total, which is 300 + 900 for this dress.
  await shop.call('workforce.savePieceRate', { stage: 'sewing', garment_type: 'Agbada', rate: 5000 });
  expect((await sheet(await workshop.bill(dress, [[cloth, 1]]))).labour).toBe(1200);
  const unpaid = await workshop.bill(dress, [[cloth, 1]], { labour: [{ stage: 'sewing', rate: 0 }] });
  expect((await sheet(unpaid)).labour).toBe(0);
});

test('a refused save leaves the bill as it was', async () => {
  const id = await workshop.bill(dress, [[cloth, 2]], { packaging_cost: 50 });
  const set = await workshop.style('Dress and wrap');
  // The set contains the dress, so putting the set into the dress would close a circle through
  // another bill.
  await workshop.bill(set, [[dress, 1]]);
  const foreign = await workshop.variant(set, 'M');
  const before = await shop.call('production.bom', { id });
  for (const [component_product_id, component_variant_id, message] of [
    [dress, null, 'cannot contain the style'],
    [set, null, 'cannot contain the style'],
    [9999, null, 'material was not found'],
    [cloth, foreign, 'size and colour was not found'],
  ] as const) {
    // The refused item follows a valid one, and the quantity and packaging cost differ from the
    // saved bill, so a partial write would show in the comparison at the end.
    const item = { component_product_id, component_variant_id, quantity: 1 };
    await expect(workshop.bill(dress, [[cloth, 1], item], { id })).rejects.toThrow(message);
  }
  await expect(workshop.bill(dress, [[cloth, 1]], { id: 9999 })).rejects.toThrow(
    'bill of materials was not found',
  );
  expect(await shop.call('production.bom', { id })).toEqual(before);
});
