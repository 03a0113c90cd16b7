/*
 * Checks how garments move through the stages, when their cloth leaves stock, what an order costs
 * and when the shop is told. Each test gets a new fashion shop with an open shift, and mostly acts
 * through the shop's calls and the scan helper. Where a state can't come from a normal call, a
 * test writes rows or calls a service directly. After each test the database must pass
 * assertConsistent before the shop closes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEFAULT_FASHION_STAGES } from '../../../shared/fashion/stages.ts';
import { addRow } from '../../testing/addRow.ts';
import { type Atelier, atelierOf } from '../../testing/atelier.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { updateSettings } from '../settings/settings.ts';
import { addLabourCost } from './stages.ts';

let shop: Shop;
let till: Till;
let atelier: Atelier;

beforeEach(async () => {
  shop = openShop({ type: 'fashion_design' });
  till = tillOf(shop);
  atelier = atelierOf(shop);
  await till.openShifts();
});
afterEach(() => {
  assertConsistent(shop.db);
  shop.close();
});

/** Two kaftans of 3.5 of the cloth each, and a cap. */
const cutFrom = (fabric_product_id: number) =>
  atelier.order({
    lines: [
      { garment_type: 'Kaftan', unit_price: 5000, quantity: 2, fabric_product_id, fabric_qty: 3.5 },
      { garment_type: 'Cap', unit_price: 1000 },
    ],
  });
/**
 * The quantities left on the rolls, joined in the order of their ids. They are compared as text,
 * so a whole number shows as "5.0".
 */
const rolls = () => till.value<string>('SELECT group_concat(quantity ORDER BY id) FROM product_batches');
const setStages = (stages: { code: string; label: string }[]) =>
  shop.call('settings.update', { fashion: { stages } });

test('a garment’s code moves that garment, and an order’s number those that are furthest behind', async () => {
  const garment = { garment_type: 'Shirt', unit_price: 100 };
  await atelier.order({ lines: [garment, garment, garment] });
  // Spaces and lower case in the code don't matter. The order stays at 'received' because its two
  // other garments still stand there.
  expect((await atelier.scan(' atl-000001-2 ', 'sewing')).order.stage).toBe('received');
  // No stage is asked for, so the two garments at 'received' go on to the next one. The garment at
  // 'sewing' is ahead of the order and stays.
  const { moved, order, lines } = await atelier.scan('ATL-000001');
  expect([moved, order.stage, ...lines.map(({ stage }) => stage)]).toEqual([
    2,
    'measured',
    'measured',
    'sewing',
    'measured',
  ]);
  // The board counts garments by their own stage but lists an order only under the order's stage.
  // So 'sewing' has a garment and no order.
  const board = (await shop.call('atelier.board')).filter(({ garments }) => garments > 0);
  expect(board.map(({ code, garments, orders }) => [code, garments, orders.length])).toEqual([
    ['measured', 2, 1],
    ['sewing', 1, 0],
  ]);
});

test.each([
  ['ATL-000009', undefined, 'errors.atelier.nothing_matches_scan_code'],
  ['ATL-000001-1', undefined, 'errors.atelier.garment_delivered_handing_over_where'],
  ['ATL-000001-1', 'ready', 'errors.atelier.already_stage'],
  ['ATL-000001', 'dyeing', 'errors.atelier.there_no_stage_stage'],
])('scanning %s of a ready order to %s is refused', async (code, stage, key) => {
  // All garments stand at 'ready'. The stage after it is delivery, which a scan may not set, and
  // asking for 'ready' again would move nothing.
  await atelier.readyOrder();
  await expect(atelier.scan(code, stage)).rejects.toMatchObject({ key });
});

test('cloth leaves the oldest rolls once, also when cutting is skipped or passed again', async () => {
  await cutFrom(await atelier.cloth('Linen', [5, 10]));
  await atelier.scan('ATL-000001', 'fabric_ready');
  expect(rolls()).toBe('5.0,10.0');
  // Going to 'sewing' passes the cut, so the cloth leaves here. The step back to 'measured' and
  // the later scan to 'cutting' must not take it again.
  for (const stage of ['sewing', 'measured']) await atelier.scan('ATL-000001', stage);
  const { order, lines } = await atelier.scan('ATL-000001', 'cutting');
  // Two kaftans take 2 x 3.5 = 7: all 5 of the first roll and 2 of the second, which leaves 0 and
  // 8. At 500 a unit that costs 3500.
  expect([rolls(), lines[0]!.material_cost, order.actual_cost]).toEqual(['0.0,8.0', 3500, 3500]);
});

test('cloth that a suit was given by hand is not taken again by the cut, unless it has gone back', async () => {
  const product_id = await atelier.cloth('Linen', [20]);
  const cloth = { unit_price: 5000, fabric_product_id: product_id };
  const { order } = await atelier.order({
    lines: [
      { ...cloth, garment_type: 'Jacket', fabric_qty: 2 },
      { ...cloth, garment_type: 'Trousers', fabric_qty: 1 },
    ],
  });
  const given = { order_id: order.id, product_id, quantity: 3.3, own_fabric: true };
  await shop.call('atelier.issueMaterial', given);
  const { lines } = await atelier.scan('ATL-000001-1', 'cutting');
  // The 3.3 is shared by planned lengths of 2 and 1, so 2.2 and 1.1, which at 500 cost 1100 and
  // 550. The cut took nothing more: 20 - 3.3 = 16.7.
  expect([rolls(), ...lines.map((line) => line.material_cost)]).toEqual(['16.7', 1100, 550]);

  // With all 3.3 back the roll holds 20 again. The trousers' cut then takes its planned 1, and 19
  // remain.
  await shop.call('atelier.issueMaterial', { ...given, return: true });
  await atelier.scan('ATL-000001-2', 'cutting');
  expect(rolls()).toBe('19.0');
});

test('rolls that are too short stop the whole scan', async () => {
  await cutFrom(await atelier.cloth('Linen', [5, 1.5]));
  // The cut needs 7 and the rolls hold 6.5. The dumps must be equal, so no stage or history entry
  // may remain either.
  const before = till.dump();
  await expect(atelier.scan('ATL-000001', 'cutting')).rejects.toMatchObject({ code: 'insufficient_stock' });
  expect(till.dump()).toEqual(before);
});

test('a renamed stage keeps its garments, and without a cutting stage cloth leaves on the first move', async () => {
  await cutFrom(await atelier.cloth('Linen', [10]));
  // The second garment is the cap, which has no cloth, so the roll is still full after this move.
  await atelier.scan('ATL-000001-2', 'sewing');
  await setStages(
    DEFAULT_FASHION_STAGES.filter(({ code }) => code !== 'cutting').map((stage) =>
      stage.code === 'sewing' ? { ...stage, label: 'Stitching' } : stage,
    ),
  );
  const { lines } = await atelier.scan('ATL-000001-1');
  expect([rolls(), ...lines.map(({ stage_label }) => stage_label)]).toEqual(['3.0', 'Measured', 'Stitching']);
});

test('a stage is removed only when no garment stands there, and what another computer stranded goes on', async () => {
  await atelier.order();
  await atelier.scan('ATL-000001', 'sewing');
  const others = DEFAULT_FASHION_STAGES.filter(({ code }) => code !== 'sewing');
  await expect(setStages(others)).rejects.toMatchObject({
    key: 'errors.atelier.stage_in_use',
    params: { stage: 'Sewing', count: 1 },
  });
  // This goes past the check that refused the same change above, as a change synced from elsewhere
  // would. The garment now stands at a stage that the list lacks; the board shows it under the
  // first stage, and a scan moves it on from there.
  updateSettings(shop.ctx(), { fashion: { stages: others } });
  const [first] = await shop.call('atelier.board');
  expect(first).toMatchObject({ code: 'received', garments: 1, orders: [{ order_no: 'ATL-000001' }] });
  expect((await atelier.scan('ATL-000001-1')).order.stage).toBe('measured');
  await setStages(others);
});

test('the cost is fabric, trims less returns, labour and rework, and no more comes back than went out', async () => {
  const { order, lines } = await cutFrom(await atelier.cloth('Linen', [10]));
  const lace = await till.product({ cost_price: 200 });
  const move = (quantity: number, back = false) =>
    shop.call('atelier.issueMaterial', { order_id: order.id, product_id: lace.id, quantity, return: back });
  await move(2);
  await move(0.5, true);
  // The order holds 2 - 0.5 = 1.5 of the lace, so 2 can't come back.
  await expect(move(2, true)).rejects.toMatchObject({ params: { issued: '1.5' } });
  const task = { order_id: order.id, line_id: lines[1]!.id, earnings: 700, status: 'done' };
  addRow(shop.db, 'worker_tasks', task);
  addLabourCost(shop.ctx(), task.line_id, task.earnings);
  addRow(shop.db, 'rework_log', { order_id: order.id, cost: 40 });
  // Cloth 7 x 500 = 3500, lace 1.5 x 200 = 300, labour 700 and rework 40. The rework row was added
  // directly, and the scan brings it into the cost.
  expect((await atelier.scan(order.order_no, 'cutting')).order.actual_cost).toBe(3500 + 300 + 700 + 40);
  expect(till.stock(lace)).toBe(8.5);
});

test('the shop hears once that an order is ready', async () => {
  await atelier.readyOrder({ customer_id: await till.customer({ name: 'Amina' }) });
  // The order leaves 'ready' and arrives there a second time, yet one notice is expected.
  for (const stage of ['qc', 'ready']) await atelier.scan('ATL-000001', stage);
  expect(shop.db.prepare(`SELECT title, body FROM notifications WHERE kind = 'atelier_ready'`).all()).toEqual(
    [{ title: 'ATL-000001 is ready for Amina', body: 'Balance to collect: 100.00' }],
  );
});
