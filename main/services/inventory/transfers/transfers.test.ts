/*
 * Runs transfers through the shop's channels, from draft over dispatch and approval to receipt.
 * Each test opens its own shop, with 30 Rice in the shop's warehouse and a second warehouse,
 * Cellar, as the destination. The database is checked for consistency afterwards, so a test can
 * fail there although its own expectations held.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { insertRow } from '../../../db/rows.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import { assertConsistent } from '../../../testing/consistency.ts';
import { openShop, type Shop } from '../../../testing/shop.ts';
import { type StockKeeper, stockKeeperOf } from '../../../testing/stockKeeper.ts';
import { updateSettings } from '../../settings/settings.ts';

let shop: Shop;
let keeper: StockKeeper;
let cellar: number;
let rice: number;
beforeEach(() => {
  shop = openShop();
  keeper = stockKeeperOf(shop);
  cellar = keeper.addWarehouse('Cellar');
  rice = keeper.addProduct('Rice', 30);
});
afterEach(() => {
  // Needs the database open, so it comes before close.
  assertConsistent(shop.db);
  shop.close();
});

type Input = ChannelInput<'inventory.saveTransfer'>;
/**
 * The rest is spread last, so a test can replace a warehouse or the items, or pass an id to edit
 * an existing draft.
 */
const draft = (items: Input['items'], rest: Partial<Input> = {}) =>
  shop.call('inventory.saveTransfer', {
    from_warehouse_id: shop.warehouseId,
    to_warehouse_id: cellar,
    items,
    ...rest,
  });
const dispatch = (id: number) => shop.call('inventory.dispatchTransfer', { id });
/**
 * Source first, destination second.
 */
const levels = (product: number) => [keeper.level(product), keeper.level(product, cellar)];

// The columns are the label, the boxes entered at receipt, the pieces that arrive and the audited
// shortfalls. With 12 pieces to a box, 0.74 boxes are 8.88 pieces and round to 9, since the piece
// allows no decimals. Three boxes are 36 pieces, more than the 24 sent, and leave no shortfall
// entry.
test.each([
  ['everything', undefined, 24, []],
  ['a box and a half', 1.5, 18, [{ expected: 24, received: 18 }]],
  ['a count of whole bars', 0.74, 9, [{ expected: 24, received: 9 }]],
  ['nothing', 0, 0, [{ expected: 24, received: 0 }]],
  ['more than was sent', 3, 36, []],
])('two boxes leave at dispatch, and %s arrives once', async (_, boxes, arrived, shortfalls) => {
  const [piece, box] = ['Single', 'Big box'].map((name) =>
    insertRow(shop.ctx(), 'units', { name, abbreviation: name, allow_decimal: false }),
  );
  const soap = keeper.addProduct('Soap', 30, { unit_id: piece });
  await shop.call('productUnits.save', { product_id: soap, units: [{ unit_id: box!, factor: 12 }] });
  const { id, transfer_no, items } = await draft([{ product_id: soap, quantity: 2, unit_id: box }]);
  expect(transfer_no).toBe('TRF-000001');
  expect(items).toMatchObject([{ quantity: 24, quantity_in_unit: 2, unit: 'Big box', stock_unit: 'Single' }]);
  const receive = () =>
    shop.call('inventory.receiveTransfer', {
      id,
      received: boxes === undefined ? null : [{ item_id: items[0]!.id, quantity: boxes }],
    });
  // A draft cannot be received, and the refused attempt must not hinder the dispatch that follows.
  await expect(receive()).rejects.toMatchObject({
    key: 'errors.inventory.transfer_must_dispatched_before_received',
  });

  expect(await dispatch(id)).toMatchObject({ status: 'dispatched', dispatched: true });
  await expect(dispatch(id)).rejects.toMatchObject({
    key: 'errors.inventory.transfer_already_been_dispatched',
  });
  // The 24 pieces on their way count in neither warehouse: 30 - 24 leaves 6, and the cellar still
  // has 0.
  expect(levels(soap)).toEqual([6, 0]);

  expect((await receive()).items).toMatchObject([
    { received_quantity: arrived, received_in_unit: arrived / 12 },
  ]);
  // The levels checked next show that the second receipt added nothing.
  await expect(receive()).rejects.toThrow();
  expect(levels(soap)).toEqual([6, arrived]);
  expect(keeper.audited('transfer.shortfall')).toMatchObject(shortfalls);
});

test('a draft that makes no sense is refused whole', async () => {
  const line = { product_id: rice, quantity: 1 };
  // Two cases put a good line before the bad one, so the refusal comes after something was written
  // and must undo it. The 1e-9 is above zero as entered but no longer after conversion to stock
  // units.
  const cases: [Partial<Input>, string][] = [
    [{ to_warehouse_id: shop.warehouseId }, 'errors.inventory.source_destination_warehouses_must_differ'],
    [{ to_warehouse_id: 999 }, 'errors.missing.warehouse'],
    [{ items: [] }, 'errors.inventory.add_least_one_item'],
    [{ items: [line, { ...line, quantity: 1e-9 }] }, 'errors.inventory.quantities_must_positive'],
    [{ items: [line, { ...line, product_id: 999 }] }, 'errors.missing.product'],
    [{ items: [{ ...line, variant_id: 999 }] }, 'errors.missing.product_variant'],
    [{ id: 999 }, 'errors.inventory.only_draft_transfers_edited'],
  ];
  for (const [input, key] of cases) await expect(draft([line], input)).rejects.toMatchObject({ key });
  // Neither a header nor a number of lines may remain from the refused drafts.
  expect((await shop.call('inventory.transfers', {})).total).toBe(0);
});

test('a line that the source cannot cover stops the whole dispatch, even where the till may oversell', async () => {
  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  // Together the lines need 31 of the 30 in stock. The first alone would fit, so the unchanged
  // levels prove that it was rolled back.
  const { id } = await draft([20, 11].map((quantity) => ({ product_id: rice, quantity })));
  await expect(dispatch(id)).rejects.toMatchObject({ code: 'insufficient_stock' });
  expect(levels(rice)).toEqual([30, 0]);
  expect((await shop.call('inventory.getTransfer', { id })).status).toBe('draft');
});

test('a receipt takes no negative quantity and no foreign line, but does reach an oversold warehouse', async () => {
  const { id, items } = await draft([{ product_id: rice, quantity: 2 }]);
  await dispatch(id);
  const receive = (item_id: number, quantity: number) =>
    shop.call('inventory.receiveTransfer', { id, received: [{ item_id, quantity }] });
  // Both refusals must leave the transfer dispatched, because the same one is received further
  // down.
  await expect(receive(items[0]!.id, -1)).rejects.toMatchObject({ code: 'validation' });
  await expect(receive(999, 1)).rejects.toMatchObject({ code: 'not_found' });

  updateSettings(shop.ctx(), { pos: { allow_negative_stock: true } });
  // Brings the cellar to -5, so the 2 that arrive leave it at -3.
  await shop.call('inventory.adjust', {
    product_id: rice,
    warehouse_id: cellar,
    quantity: -5,
    reason: 'adjustment',
  });
  await receive(items[0]!.id, 2);
  expect(levels(rice)).toEqual([28, -3]);
});

test('batches travel with their goods, the first to expire first and the expired last', async () => {
  const milk = keeper.addProduct('Milk', 0, { track_expiry: true });
  // Saved in an order that is not the order of expiry, and the batch numbers do not sort that way
  // either, so only the dates can lead to the expected result.
  for (const [batch_no, expiry_date] of [
    ['LATE', '2999-01-01'],
    ['OLD', '2001-01-01'],
    ['SOON', '2998-01-01'],
  ] as const) {
    await shop.call('products.saveBatch', { product_id: milk, batch_no, expiry_date, quantity: 5 });
  }
  const batchesIn = async (warehouseId: number) =>
    (await shop.call('products.batches', { warehouseId, sort: 'batch_no' })).rows.map(
      (batch) => `${batch.batch_no} ${batch.expiry_date} ${batch.quantity}`,
    );
  // 11 of 15 leave: the line of 3 takes SOON, the line of 8 takes the other 2 of SOON, 5 of LATE
  // and 1 of OLD. That leaves 4 of OLD behind.
  const { id, items } = await draft([3, 8].map((quantity) => ({ product_id: milk, quantity })));
  await dispatch(id);
  expect(await batchesIn(shop.warehouseId)).toEqual(['OLD 2001-01-01 4']);
  // The first line is not listed and arrives in full with 3 of SOON. The second brings 6 of its 8,
  // which are 2 of SOON and 4 of LATE, so what is missing comes from the end of the order.
  await shop.call('inventory.receiveTransfer', { id, received: [{ item_id: items[1]!.id, quantity: 6 }] });
  expect(await batchesIn(cellar)).toEqual(['LATE 2999-01-01 4', 'SOON 2998-01-01 5']);
});

test('under a workflow an edit withdraws the request, and the last yes dispatches', async () => {
  // Five Rice amount to 500 and need approval, four stay below the limit and leave at once. The
  // limit itself is therefore included.
  keeper.requireApproval('stock_transfer', 500);
  expect(await dispatch((await draft([{ product_id: rice, quantity: 4 }])).id)).toMatchObject({
    dispatched: true,
  });

  const { id } = await draft([{ product_id: rice, quantity: 5 }]);
  const first = await dispatch(id);
  expect(first).toMatchObject({ dispatched: false, status: 'draft', approval: { amount: 500 } });
  // Only 26 Rice are left after the first transfer, so 27 is one too many for the approval below.
  await draft([{ product_id: rice, quantity: 27 }], { id });
  const approve = (request: number) =>
    shop.call('approvals.decide', { id: request, approve: true }, { as: 'manager' });
  // The edit cancelled this request, so a yes to the old quantity cannot send the new one.
  await expect(approve(first.approval!.id)).rejects.toMatchObject({
    key: 'errors.approvals.no_longer_waiting',
  });

  const { approval } = await dispatch(id);
  // The dispatch fails inside the approval. The request has to stay open, since the same one is
  // approved once a piece has been added.
  await expect(approve(approval!.id)).rejects.toMatchObject({ code: 'insufficient_stock' });
  keeper.move(rice, 1);
  await approve(approval!.id);
  // The destination is still at 0 because neither transfer has been received.
  expect(levels(rice)).toEqual([0, 0]);
  await expect(dispatch(id)).rejects.toMatchObject({
    key: 'errors.inventory.transfer_already_been_dispatched',
  });
});

test('somebody who sees only their own stock records cannot reach another transfer by its id', async () => {
  const { id } = await draft([{ product_id: rice, quantity: 1 }]);
  const role = (await shop.call('roles.list')).find(({ code }) => code === 'cashier')!;
  // The cashier gets both transfer permissions, so the refusals below come from the ownership of
  // the record and not from a missing permission.
  await shop.call('roles.save', {
    id: role.id,
    code: role.code,
    name: role.name,
    permissions: ['inventory.view', 'inventory.transfer'],
  });
  const as = { as: 'cashier' } as const;
  // The list leaves out other people's transfers without an error, while a call by id is refused.
  expect((await shop.call('inventory.transfers', {}, as)).rows).toEqual([]);
  const notYours = { key: 'errors.visibility.not_yours' };
  await expect(shop.call('inventory.dispatchTransfer', { id }, as)).rejects.toMatchObject(notYours);
  // One channel serves two kinds of document, and the kind decides which permission is needed: for
  // a count the cashier already fails on inventory.count.
  const saveFields = (kind: 'stock_transfers' | 'stock_counts') =>
    shop.call('inventory.saveDocumentCustomFields', { id, kind }, as);
  await expect(saveFields('stock_transfers')).rejects.toMatchObject(notYours);
  await expect(saveFields('stock_counts')).rejects.toMatchObject({
    details: { permission: 'inventory.count' },
  });
});
