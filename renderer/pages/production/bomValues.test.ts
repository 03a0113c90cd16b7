/*
 * Checks the round trip between a stored bill of materials and the values its editor holds. The
 * first test feeds typed size factors to `parseFactors`; the second stores a bill, turns it into
 * editor values with `bomValues`, and saves it unchanged through `bomInput`. Both start from a
 * stored factor of 0, which is kept only while the text still names it.
 */
import { expect, onTestFinished, test } from 'vitest';

import { openShop } from '../../../main/testing/shop.ts';
import { workshopOf } from '../../../main/testing/workshop.ts';
import { bomInput, bomValues, parseFactors } from './bomValues.ts';

// In the third case the comma after `2-3=1` ends the pair, because `1,4` is followed by `-`, not
// by a comma or the end.
test.each([
  ['L=1.2, XL=x, =2, M=0', { L: 1.2 }],
  ['L=1,2, XL = 1,35', { L: 1.2, XL: 1.35 }],
  ['2-3=1,4-5=1.1', { '2-3': 1, '4-5': 1.1 }],
  ['S=0, L=2', { S: 0, L: 2 }],
])('the size factors "%s" are read beside a stored S=0', (text, factors) => {
  expect(parseFactors(text, { S: 0 })).toEqual(factors);
});

test('saving a bill keeps what its editor does not show', async () => {
  const shop = openShop({ type: 'fashion_design' });
  onTestFinished(() => shop.close());
  const workshop = workshopOf(shop);
  const [style, cloth] = [await workshop.style('Dress'), await workshop.material('Cloth', 1000)];
  const component_variant_id = await workshop.variant(cloth, 'Gold');
  const id = await workshop.bill(
    style,
    [
      {
        component_product_id: cloth,
        component_variant_id,
        quantity: 1.125,
        kind: 'sash',
        size_factors: { S: 0 },
      },
    ],
    {
      name: 'Spring cut',
      notes: 'On the bias',
      overhead_per_unit: 75,
      overhead_percent: 0,
      labour: [{ stage: 'qc', rate: 0 }],
    },
  );
  const before = await shop.call('production.bom', { id });
  const words = new Map([['qc', 'Contrôle']]);
  const values = bomValues(before, words);
  // 450 of a unit holding 0.001 stock units comes to 0.45, the quantity expected below.
  const inGrams = values.items.map((item) => ({ ...item, quantity: '450', unit_id: 3, unit_factor: 0.001 }));
  expect(bomInput(style, { ...values, items: inGrams }, before, words).items[0]!.quantity).toBe(0.45);
  expect(values.labour[0]?.stage).toBe('Contrôle');
  // Item ids are matched loosely afterwards, as saving may renumber them.
  await shop.call('production.saveBom', bomInput(style, values, before, words));
  expect(await shop.call('production.bom', { id })).toEqual({
    ...before,
    bom: { ...before.bom, updated_at: expect.any(String) },
    items: before.items.map((item) => ({ ...item, id: expect.any(Number) })),
  });
});
