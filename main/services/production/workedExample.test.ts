/*
 * Follows one batch of 20 kaftans from buying the cloth to selling a piece, and checks the amounts
 * at each step. The steps build on each other: the bill sets the plan, the plan sets what is
 * issued, and material, labour and overhead together set the unit cost that the sale takes.
 * Changing a quantity or a rate near the top shifts most figures below it.
 */
import { expect, onTestFinished, test } from 'vitest';

import { assertConsistent } from '../../testing/consistency.ts';
import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { workshopOf } from '../../testing/workshop.ts';

test('what leaves the store as material, with labour and overhead, arrives as the cost of the finished pieces', async () => {
  const shop = openShop({ type: 'fashion_design' });
  onTestFinished(() => shop.close());
  const [workshop, till] = [workshopOf(shop), tillOf(shop)];
  // Quantities are signed, so issued material gives a negative value. TOTAL answers 0 where there
  // are no rows.
  const stockValue = (type: string) =>
    till.value(
      'SELECT ROUND(TOTAL(quantity * unit_cost)) FROM stock_movements WHERE movement_type LIKE ?',
      type,
    );

  const { id: linen } = await shop.call('materials.save', {
    name: 'Linen',
    material_kind: 'fabric',
    cost_price: 0,
  });
  // The batch needs 48.4 m, more than one roll holds, so issuing has to go on from R-1 to R-2.
  for (const roll_no of ['R-1', 'R-2']) {
    await shop.call('materials.receiveRoll', { product_id: linen, roll_no, quantity: 30, cost_price: 1000 });
  }
  const buttons = await workshop.material('Buttons', 50);
  const kaftan = await workshop.style('Kaftan');
  const medium = await workshop.variant(kaftan, 'M');
  await workshop.variant(kaftan, 'L');
  // Linen is 2 m plus 10 % waste, so 2.2 m. L takes 1.25 times that, and M, which has no factor,
  // takes it once.
  const id = await workshop.bill(
    kaftan,
    [
      { component_product_id: linen, quantity: 2, wastage_percent: 10, size_factors: { L: 1.25 } },
      [buttons, 4],
    ],
    {
      labour: [
        { stage: 'cutting', rate: 300 },
        { stage: 'sewing', rate: 1200 },
      ],
      embellishment_cost: 200,
      packaging_cost: 50,
      overhead_per_unit: 100,
    },
  );
  // The unit cost is 2,400 + 1,500 + 685, plus 200 and 50 for embellishment and packaging. The
  // margin is what 4,835 leaves of a price of 12,000.
  expect((await shop.call('production.bom', { id })).cost).toMatchObject({
    materials: 2400, // 2.2 m × 1,000 + 4 × 50
    labour: 1500,
    overhead: 685, // 15 % of 3,900, and 100
    unit_cost: 4835,
    suggested_price: 8058, // 4,835 / 0.6
    actual_margin_percent: 59.7,
  });

  // 12 + 8 × 1.25 = 22 pieces' worth of linen, at 2.2 m each.
  const planned = await workshop.plan(kaftan, { M: 12, L: 8 });
  const batch_id = planned.batch.id;
  expect(planned.batch).toMatchObject({ batch_no: 'PB-00001', estimated_cost: 20 * 4835 });
  // Buttons have no size factor: 20 pieces × 4 = 80.
  expect(planned.materials.map(({ planned_qty }) => planned_qty)).toEqual([48.4, 80]);

  expect((await workshop.advance(planned)).batch.material_cost).toBe(48_400 + 4000);
  await workshop.move(planned, 'issue', linen, 2);
  await workshop.move(planned, 'return', linen, 0.9);
  const cut = await workshop.move(planned, 'waste', linen, 1.5);
  // 52,400 + 2,000 for the extra 2 m - 900 for what came back. Waste adds no cost, because that
  // linen was already issued.
  expect(cut.batch.material_cost).toBe(53_500);
  // Used is 48.4 + 2 - 0.9 = 49.5, which is 2.3 % over the plan.
  expect(cut.materials[0]).toMatchObject({ used: 49.5, wasted_qty: 1.5, variance_percent: 2.3 });
  // R-1 is used up and R-2 gives 18.4 m, which leaves 11.6. Less 2 and plus 0.9 makes 10.5.
  expect(await shop.call('materials.rolls', { product_id: linen })).toEqual(
    expect.arrayContaining([expect.objectContaining({ roll_no: 'R-2', quantity: 10.5 })]),
  );

  const task = await shop.call('workforce.assign', {
    user_id: till.personId('cashier'),
    stage: 'sewing',
    batch_id,
  });
  expect((await shop.call('workforce.finish', { id: task.id })).earnings).toBe(20 * 1200);
  await shop.call('production.rework', { batch_id, reason: 'Puckered seam', cost: 500 });
  await workshop.advance(planned, 'qc');

  // This second sewing task is left open on purpose, to show what finishing it after completion
  // does.
  const late = await shop.call('workforce.assign', {
    user_id: till.personId('cashier'),
    stage: 'sewing',
    batch_id,
    override: true,
  });
  expect((await shop.call('production.batch', { id: batch_id })).open_tasks).toMatchObject([
    { id: late.id, stage: 'sewing', full_name: 'Chi Cashier' },
  ]);
  // 11 of the 12 in M and all 8 in L are good, so one piece is rejected.
  const { batch } = await workshop.complete(planned, [11, 8]);
  // The tailor is paid for it all the same.
  expect((await shop.call('workforce.finish', { id: late.id })).earnings).toBe(20 * 1200);
  expect((await shop.call('production.batch', { id: batch_id })).batch.labour_cost).toBe(batch.labour_cost);
  // Labour is 24,000 + 500 + 5,700. The 83,700 is material of 53,500 plus that labour, and the 350
  // is 200 + 50 + 100 from the bill.
  expect(batch).toMatchObject({
    produced_qty: 19,
    rejected_qty: 1,
    labour_cost: 30_200, // what the tailor earned, the rework, and 19 × 300 for the cutting that nobody was paid for
    overhead_cost: 19_205, // 15 % of 83,700, and 19 × 350
    unit_cost: 5416, // 102,905 / 19
  });
  expect(stockValue('production_issue') + stockValue('production_return')).toBe(-53_500);
  // 19 × 5,416 is one less than the 102,905 spent, because the unit cost is rounded.
  expect(stockValue('production_output')).toBe(102_904);
  const journal = shop.db.prepare(
    `SELECT a.code, l.debit, l.credit FROM journal_lines l JOIN accounts a ON a.id = l.account_id
     JOIN journal_entries e ON e.id = l.entry_id WHERE e.reference_type = 'production_batch' ORDER BY a.code`,
  );
  // 49,405 is labour and overhead, 30,200 + 19,205. The 53,500 of material isn't in these lines.
  expect(journal.all()).toEqual([
    { code: '1200', debit: 49_405, credit: 0 },
    { code: '5200', debit: 0, credit: 49_405 },
  ]);

  await till.openShifts(['owner']);
  const piece = till.line({ id: kaftan, name: 'Kaftan', selling_price: 12_000 }, 1, { variant_id: medium });
  await till.sell([piece], [till.pay('cash', 12_000)]);
  expect(till.value('SELECT cost_price FROM sale_items')).toBe(5416);
  // 19 finished pieces less the one sold.
  expect(workshop.onHand(kaftan)).toBe(18);
  assertConsistent(shop.db);
});
