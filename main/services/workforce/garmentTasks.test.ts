/*
 * Takes one alteration order through two synced shops: the order, piece rate and task are made in
 * the first, the task is finished in the second, and the costs are read back in the first. A
 * `settle` stands before each change of shop, because the next step relies on what the other shop
 * wrote.
 */
import { expect, onTestFinished, test } from 'vitest';

import { openSyncedShops } from '../../testing/syncedShops.ts';
import { tillOf } from '../../testing/till.ts';

test('a task finished on another computer pays into its own garment, and rework stays in the order’s cost', async () => {
  const business = await openSyncedShops(2, { type: 'fashion_design' });
  onTestFinished(() => business.close());
  const [office, workshop] = business.shops.map((shop) => ({ shop, till: tillOf(shop) }));
  const { shop, till } = office!;
  const { order, lines } = await shop.call('atelier.createOrder', {
    customer_id: await till.customer(),
    order_type: 'alteration',
    expected_at: new Date(Date.now() + 30 * 86_400_000).toISOString(),
    lines: [
      { garment_type: 'Cap', quantity: 1, unit_price: 5000 },
      { garment_type: 'Agbada', quantity: 2, unit_price: 50_000 },
    ],
  });
  const line_id = lines[1]!.id;
  await shop.call('workforce.savePieceRate', { stage: 'sewing', garment_type: 'Agbada', rate: 4000 });
  await shop.call('workforce.assign', { user_id: till.personId('cashier'), stage: 'sewing', line_id });
  expect(till.value<string>(`SELECT body FROM notifications WHERE kind = 'atelier_task_assigned'`)).toBe(
    `Chi Cashier, you have Sewing on ${lines[1]!.work_order_code} (Agbada) for ${order.order_no}. Due when you can.`,
  );
  const rework = { order_id: order.id, reason: 'Sleeve', cost: 700 };
  await expect(shop.call('production.rework', { ...rework, line_id: 999 })).rejects.toThrow(
    'garment was not found',
  );
  // The rework goes to the same garment as the task, so the sewing pay must add to the order's
  // cost and not replace the 700.
  await shop.call('production.rework', { ...rework, line_id });
  await business.settle();

  const [task] = await workshop!.shop.call('workforce.tasks');
  expect(task).toMatchObject({ garment: 'Agbada', pieces: 2 });
  // The garment has a different id in each shop, so pay booked under the first shop's id would
  // miss it here.
  expect(task!.line_id).not.toBe(line_id);
  await workshop!.shop.call('workforce.finish', { id: task!.id });
  await business.settle();

  const after = await shop.call('atelier.order', { id: order.id });
  // Two pieces at 4000 make 8000 on the Agbada and leave the Cap at 0. The order adds the 700 of
  // rework to reach 8700.
  expect(after.lines.map(({ labour_cost }) => labour_cost)).toEqual([0, 8000]);
  expect(after.order.actual_cost).toBe(8700);
});
