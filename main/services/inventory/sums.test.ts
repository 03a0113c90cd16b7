/*
 * Puts a newly opened shop through a thousand random stock actions per seed and then checks that
 * the stored stock figures equal the sums of the movements behind them. The actions are closures
 * that share the shop, the random source and growing lists of ids, so what one creates a later one
 * can adjust, move or count. Refusals are expected and only tallied, since a refused action must
 * leave figures and movements in agreement too. The checks after the loop also demand that enough
 * was refused, enough succeeded and the main kinds of document were reached, or an idle run would
 * pass.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { randomFrom } from '../../../shared/testing/random.ts';
import { insertRow } from '../../db/rows.ts';
import { assertConsistent } from '../../testing/consistency.ts';
import { repeatable } from '../../testing/repeatable.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { updateSettings } from '../settings/settings.ts';
import { recordMovement } from './movements.ts';

let shop: Shop;
beforeEach(() => repeatable());
beforeEach(() => {
  shop = openShop({ type: 'warehouse' });
});
afterEach(() => shop.close());

/** Every place where stock is counted, beside what its movements add up to. */
const COUNTED_TWICE = `
  SELECT 'level' AS place, l.product_id, l.quantity,
    (SELECT TOTAL(m.quantity) FROM stock_movements m WHERE m.product_id = l.product_id
       AND COALESCE(m.variant_id, 0) = l.variant_id AND m.warehouse_id = l.warehouse_id) AS moved
  FROM inventory_levels l
  UNION ALL
  SELECT 'batch', b.product_id, b.quantity,
    (SELECT TOTAL(m.quantity) FROM stock_movements m
     WHERE m.batch_id = b.id AND m.product_id = b.product_id AND m.warehouse_id = b.warehouse_id)
  FROM product_batches b
  UNION ALL
  SELECT 'bin', s.product_id, s.quantity,
    (SELECT TOTAL(m.quantity) FROM stock_movements m JOIN warehouse_bins b ON b.id = m.bin_id
     WHERE m.bin_id = s.bin_id AND m.product_id = s.product_id
       AND COALESCE(m.variant_id, 0) = s.variant_id AND m.warehouse_id = b.warehouse_id)
  FROM warehouse_bin_stock s
  UNION ALL
  SELECT 'product', p.id, (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = p.id),
    (SELECT TOTAL(quantity) FROM stock_movements WHERE product_id = p.id)
  FROM products p
  UNION ALL
  SELECT 'reserved', l.product_id, l.reserved,
    (SELECT TOTAL(i.picked_quantity) FROM pick_list_items i JOIN pick_lists k ON k.id = i.pick_list_id
     WHERE k.status <> 'dispatched' AND k.warehouse_id = l.warehouse_id AND i.product_id = l.product_id
       AND COALESCE(i.variant_id, 0) = l.variant_id)
  FROM inventory_levels l
  UNION ALL
  SELECT 'foreign variant', m.product_id, 1, 0
  FROM stock_movements m JOIN product_variants v ON v.id = m.variant_id WHERE v.product_id <> m.product_id`;

test.each([1, 2, 3])('whatever happens, stock is what its movements add up to (run %d)', async (seed) => {
  const { draw, whole, pick } = randomFrom(seed);
  const ctx = shop.ctx();
  const cellar = insertRow(ctx, 'warehouses', { code: 'CELLAR', name: 'Cellar' });
  const warehouses = [shop.warehouseId, cellar] as const;
  const products = ['Rice', 'Beans', 'Oil'].map((name) => insertRow(ctx, 'products', { name, sku: name }));
  const bins = warehouses.map((warehouse_id) =>
    insertRow(ctx, 'warehouse_bins', { warehouse_id, code: `B${warehouse_id}` }, false),
  );
  // Both lists start empty and gain an id once a save has succeeded, so early steps draw null from
  // them and work on plain products.
  const variants: number[] = [];
  const batches: number[] = [];

  // Ids of other products and places are drawn on purpose: they have to be refused.
  const one = (ids: readonly number[]) => (ids.length > 0 ? ids[whole(0, ids.length - 1)]! : null);
  const maybe = (ids: readonly number[]) => (draw() < 0.3 ? one(ids) : null);
  // Mixes whole numbers, hundredths and thousandths with 0.1 and 0.3, which have no exact binary
  // form, so that rounding errors get a chance to pile up in the sums.
  const amount = () => pick([whole(1, 9), whole(1, 999) / 100, whole(1, 99_999) / 1000, 0.1, 0.3]);
  const place = () => ({ product_id: one(products)!, warehouse_id: one(warehouses)! });

  const adjust = () => {
    const quantity = draw() < 0.5 ? amount() : -amount();
    const reason = pick(['adjustment', 'damage', 'expiry', 'count', 'opening_stock'] as const);
    const at = { ...place(), variant_id: maybe(variants), batch_id: maybe(batches) };
    return shop.call('inventory.adjust', { ...at, quantity, reason, set_to: draw() < 0.2 });
  };
  const addVariant = async () => {
    const { product_id, warehouse_id: opening_warehouse_id } = place();
    const variant = { product_id, name: `Size ${variants.length}`, opening_stock: amount() };
    const rows = await shop.call('products.saveVariant', { ...variant, opening_warehouse_id });
    variants.push(rows.find((row) => row.name === variant.name)!.id);
  };
  // With an id this edits an existing batch, and the product and warehouse drawn anew may differ
  // from those it has. Only a new batch is added to the list, so no id is in it twice.
  const saveBatch = async () => {
    const id = maybe(batches);
    const batch = { id, ...place(), batch_no: 'B', quantity: amount() };
    const { rows } = await shop.call('products.saveBatch', batch);
    if (!id) batches.push(rows[0]!.id);
  };
  // The product or warehouse is drawn independently of the variant or bin, so this also tries to
  // move one to another owner while movements refer to it. The 'foreign variant' rows of the
  // query, 1 against 0, fail the test if a variant gets away from its movements.
  const relabel = () => {
    const { product_id, warehouse_id } = place();
    const [bin, variant] = [one(bins)!, one(variants)];
    return variant && draw() < 0.5
      ? shop.call('products.saveVariant', { id: variant, product_id, name: `Size ${variant}` })
      : shop.call('inventory.saveBin', { id: bin, warehouse_id, code: `B${bin}` });
  };
  /** As a sale, a transfer or a pick list does it; some are refused after their first lines. */
  const moveSeveral = async () =>
    shop.db.transaction(() => {
      for (let line = whole(1, 4); line > 0; line--) {
        recordMovement(ctx, {
          ...place(),
          movement_type: 'sale',
          quantity: draw() < 0.4 ? amount() : -amount(),
          variant_id: maybe(variants),
          batch_id: maybe(batches),
          bin_id: maybe(bins),
          allow_negative: draw() < 0.2,
        });
      }
      // Thrown after the lines are recorded, so levels and movements have to be rolled back
      // together. As the function is async, the error becomes a rejection that the callers'
      // `catch` receives.
      if (draw() < 0.2) throw new Error('The card was declined');
    });

  // A queue of dispatched transfers, oldest first. An id is added after the dispatch succeeded and
  // taken off before the receipt is tried, so a refused receipt does not put it back.
  const travelling: number[] = [];
  const sendTransfer = async () => {
    const { id } = await shop.call('inventory.saveTransfer', {
      from_warehouse_id: one(warehouses)!,
      to_warehouse_id: one(warehouses)!,
      items: [1, 2].map(() => ({
        product_id: one(products)!,
        variant_id: maybe(variants),
        quantity: amount(),
      })),
    });
    await shop.call('inventory.dispatchTransfer', { id });
    travelling.push(id);
  };
  const receiveTransfer = async () => {
    // With nothing travelling it asks for transfer 1, which may not exist or may have been
    // received before.
    const { id, items } = await shop.call('inventory.getTransfer', { id: travelling.shift() ?? 1 });
    const received = items
      .filter(() => draw() < 0.3)
      .map((line) => ({ item_id: line.id, quantity: amount() }));
    await shop.call('inventory.receiveTransfer', { id, received });
  };
  /** Stock moves on between the start of a count and its run. */
  const count = async () => {
    const { id, items } = await shop.call('inventory.startCount', {
      kind: 'full',
      warehouse_id: one(warehouses),
    });
    const entries = items.map((line) => ({ id: line.id, counted_quantity: draw() < 0.5 ? amount() : null }));
    await shop.call('inventory.saveCountItems', { count_id: id, items: entries });
    await moveSeveral().catch(() => {});
    await shop.call('inventory.runCount', { id });
    // Waits until the runner is idle, so that the next step does not overlap with the count.
    await shop.app.countRunner.idle();
  };

  updateSettings(ctx, { stock_issuing: { enabled: true } });
  /** From the request to a return, as far as it gets. */
  const issue = async () => {
    const { id, items } = await shop.call('stockIssues.save', {
      from_warehouse_id: cellar,
      ...(draw() < 0.5
        ? { purpose: 'sales', to_warehouse_id: shop.warehouseId }
        : { purpose: 'processing', department: 'Kitchen' }),
      items: (await shop.call('stockIssues.items', { warehouse_id: cellar, limit: 2 })).map((item) => ({
        ...item,
        quantity: amount(),
      })),
    });
    // Shares are of the quantity requested, not of what was issued. Of 5 requested, 0.8 issues 4,
    // 0.5 receives 2.5 and 0.6 returns 3.
    const part = (share: number) =>
      items.map((line) => ({ item_id: line.id, quantity: line.quantity_requested * share }));
    const lines = part(pick([1, 0.8])).map((line) => ({ ...line, batch_id: maybe(batches) }));
    const { status } = await shop.call('stockIssues.issue', { id, lines });
    if (status === 'issued') await shop.call('stockIssues.receive', { id, lines: part(pick([0.8, 0.5])) });
    await shop.call('stockIssues.returnToStore', { id, lines: part(pick([0.3, 0.6])) });
  };
  /** Stock moves on while a list waits to be dispatched or cancelled. */
  const pickList = async () => {
    const { product_id, warehouse_id } = place();
    const line = { product_id, variant_id: maybe(variants), quantity: amount() };
    await shop.call('warehouse.putaway', { ...line, warehouse_id, to_bin_id: one(bins)! });
    const { id, items } = await shop.call('warehouse.savePick', { warehouse_id, items: [line] });
    await shop.call('warehouse.pickItem', { item_id: items[0]!.id, quantity: line.quantity });
    await moveSeveral().catch(() => {});
    await shop.call('warehouse.setPickStatus', { id, status: 'packed' });
    // About a fifth of the lists stay packed, so that the 'reserved' rows still have picked goods
    // to compare at the end.
    if (draw() < 0.8)
      await shop.call('warehouse.setPickStatus', { id, status: pick(['dispatched', 'cancelled'] as const) });
  };

  let refused = 0;
  for (let step = 0; step < 1000; step++) {
    // The last 300 steps run with negative stock allowed; before that, only single lines of
    // `moveSeveral` ask for it.
    if (step === 700) updateSettings(ctx, { pos: { allow_negative_stock: true } });
    const rare = pick([addVariant, saveBatch, relabel]);
    const document = pick([sendTransfer, sendTransfer, sendTransfer, receiveTransfer, count]);
    // The repeated entries are weights. With even picks, `adjust` comes up in 2 of 9 steps,
    // `sendTransfer` in 2/9 × 3/5, about 133 of 1000, and `addVariant` in 1/27, about 37.
    const act = pick([adjust, adjust, moveSeveral, moveSeveral, rare, document, document, issue, pickList]);
    // A step of several calls can fail midway and leave a half-finished document, which later
    // steps and the final check then meet.
    await act().catch(() => {
      refused += 1;
    });
  }
  const counted = shop.db.prepare<{ quantity: number; moved: number }>(COUNTED_TWICE).all();
  // Sums of fractions differ in their last digits, as 0.1 + 0.2 does from 0.3. The tolerance is
  // far below the smallest amount drawn, 0.001, so a lost movement still shows. Comparing with an
  // empty list prints the rows that disagree.
  expect(counted.filter(({ quantity, moved }) => Math.abs(quantity - moved) > 1e-7)).toEqual([]);
  expect(counted.length).toBeGreaterThan(20);
  assertConsistent(shop.db);
  // The bare `reference_id` drops movements where it is null or 0, so a type is listed only if a
  // movement that refers to something has it.
  const types = shop.db.prepare<{ type: string }>(
    'SELECT DISTINCT movement_type AS type FROM stock_movements WHERE reference_id',
  );
  expect(types.all().map(({ type }) => type)).toEqual(
    expect.arrayContaining([
      'transfer_out',
      'transfer_in',
      'count',
      'issue_in',
      'issue_consume',
      'issue_return',
    ]),
  );
  expect((await shop.call('warehouse.picks', { status: 'dispatched' })).total).toBeGreaterThan(0);
  // Too few refusals would mean that the invalid draws were let through, too many that hardly any
  // stock moved.
  expect(refused).toBeGreaterThan(100);
  expect(refused).toBeLessThan(900);
});
