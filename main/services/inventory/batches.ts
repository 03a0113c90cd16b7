/*
 * Finds, lists, adds, edits and splits batches of goods, and matches them up when goods reach
 * another warehouse. New batch rows are inserted with quantity 0, and their stock follows through
 * a movement or through `putIntoBatches`, so the row has to exist first. `saveBatch` tidies the
 * input once and then, within one transaction, hands it to `changeBatch`, `splitBatch` or
 * `addBatch`. Acts that two computers may both perform are keyed by uuids and typed values, as row
 * ids are local to a database.
 */
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { pickBatches } from '../../../shared/inventory/batches.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { uuidOf } from '../../db/links.ts';
import { paginate } from '../../db/paginate.ts';
import { assertLink, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isInAct, nextTime } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { today } from '../settings/clock.ts';
import { moveEntered } from './counts/lateDocuments.ts';
import { assertKeptInStock, GOODS_NAME, stockCost } from './goods.ts';
import { recordMovement, type StockMovementRequest } from './movements.ts';
import { stockPlaceId } from './places.ts';
import {
  beginBatches,
  type Portion,
  portionsArrived,
  putIntoBatches,
  recordPortions,
  settleBatches,
} from './portions.ts';
import type { BatchRow } from './records.ts';
import { addedByHand, postingStockValue } from './stockValue.ts';

type Batch = Tables['product_batches'];

/**
 * For whoever lists batches `b` of products `p`. Those of a product that is kept in batches no longer stay as they were,
 * whatever is sold of it.
 */
export const IN_USE = 'b.deleted_at IS NULL AND p.track_batches = 1';

/** A batch brings its own product, variant and warehouse; what names it beside others means another batch. */
export function batchFor(
  ctx: ServiceContext,
  batchId: number,
  named: { product_id: number; variant_id?: number | null; warehouse_id?: number | null },
): Batch {
  const batch = ctx.db.prepare<Batch>('SELECT * FROM product_batches WHERE id = ?').get(batchId);
  // The product has to match in any case, warehouse and variant only where the caller names them.
  // A batch without a variant accepts whichever variant is named: one with variant NULL passes for
  // variant 7, one with variant 5 doesn't.
  if (
    !batch ||
    batch.product_id !== named.product_id ||
    (named.warehouse_id && batch.warehouse_id !== named.warehouse_id) ||
    (named.variant_id && batch.variant_id && batch.variant_id !== named.variant_id)
  ) {
    throw notFound(msg('errors.missing.batch'));
  }
  return batch;
}

/** What a sale takes: first expiry first where the product expires, leaving out what has; otherwise oldest first. */
export function batchesToSell(
  ctx: ServiceContext,
  product: Pick<Tables['products'], 'id' | 'track_expiry'>,
  wanted: { warehouse_id: number; variant_id?: number | null; quantity: number },
) {
  // `variant_id IS ?` also matches NULL with NULL. With `=`, goods without a variant would find
  // none of their batches.
  const batches = ctx.db
    .prepare<Pick<Batch, 'id' | 'batch_no' | 'quantity' | 'expiry_date' | 'created_at'>>(
      `SELECT id, batch_no, quantity, expiry_date, created_at FROM product_batches
       WHERE product_id = ? AND warehouse_id = ? AND variant_id IS ? AND quantity > 0 AND deleted_at IS NULL`,
    )
    .all(product.id, wanted.warehouse_id, wanted.variant_id);
  const expires = product.track_expiry === 1;
  const allocations = pickBatches(
    batches,
    wanted.quantity,
    expires ? 'fefo' : 'fifo',
    expires,
    today(ctx),
  ).map((pick) => {
    // The `!` relies on `pickBatches` returning ids out of the list it was given.
    const { batch_no, expiry_date } = batches.find(({ id }) => id === pick.batch_id)!;
    return { ...pick, batch_no, expiry_date };
  });
  // What the batches can't cover: 10 wanted with 6 and 3 allocated goes 10, 4, 1, so 1 is short.
  // It is handed back instead of thrown, which leaves the decision to the caller.
  const shortfall = allocations.reduce(
    (left, { quantity }) => tidyQuantity(left - quantity),
    tidyQuantity(wanted.quantity),
  );
  return { allocations, shortfall };
}

export function listBatches(
  ctx: ServiceContext,
  query: ChannelData<'products.batches'>,
): PageResult<BatchRow> {
  // Placeholders are positional, so each condition has to bring its values along in the same
  // `where` call.
  const { conditions, params, where } = filters(IN_USE);
  if (query.productId) where('b.product_id = ?', query.productId);
  if (query.warehouseId) where('b.warehouse_id = ?', query.warehouseId);
  // Rounding keeps a remainder such as 0.0000001 from passing for stock. Batches below 0 are
  // hidden as well.
  if (!query.includeEmpty) where('ROUND(b.quantity, 6) > 0');
  // The type is tested because 0 is a real answer here: it asks for what expires by today. There
  // is no lower limit, so batches that have already expired are listed too.
  if (typeof query.expiringWithinDays === 'number') {
    where(`b.expiry_date <> '' AND b.expiry_date <= ?`, addDays(today(ctx), query.expiringWithinDays));
  }
  if (query.search?.trim()) {
    where(...contains(query.search.trim(), { names: [`(${GOODS_NAME})`], others: ['b.batch_no'] }));
  }
  // The variant is joined with LEFT JOIN since a batch may have none, and an inner join would drop
  // it from the list. `orderBy` comes after the spread, so the query can't replace it.
  return paginate(
    ctx.db,
    `SELECT b.*, ${GOODS_NAME} AS product_name, w.name AS warehouse_name
     FROM product_batches b JOIN products p ON p.id = b.product_id
     LEFT JOIN product_variants v ON v.id = b.variant_id JOIN warehouses w ON w.id = b.warehouse_id
     WHERE ${conditions.join(' AND ')}`,
    params,
    { ...query, orderBy: 'b.id DESC' },
  );
}

/** Saves what is known of a batch. Its quantity changes through a movement, where the batch lies. */
export function saveBatch(ctx: ServiceContext, input: ChannelData<'products.saveBatch'>): number {
  requireUser(ctx);
  // Without a cost, a new batch takes the stock cost but an existing one gets 0, so whoever edits
  // a batch has to send its cost along to keep it. A selling price of 0 stays 0, while a missing
  // one becomes NULL.
  const batch = {
    batch_no: input.batch_no.trim(),
    expiry_date: input.expiry_date || null,
    cost_price: Math.round(input.cost_price ?? (input.id ? 0 : stockCost(ctx, input))),
    selling_price: typeof input.selling_price === 'number' ? Math.round(input.selling_price) : null,
    supplier_id: input.supplier_id ?? null,
  };
  if (!batch.batch_no) throw invalid(msg('errors.catalog.batch_number_required'));
  // No quantity and 0 both pass, but they differ later: on an existing batch the first leaves the
  // stock alone and the second empties it.
  if (input.quantity && input.quantity < 0) throw invalid(msg('errors.catalog.quantity_cannot_negative'));
  // Row, movement and audit entry are saved together or not at all. An `id` takes precedence over
  // `from_batch_id`.
  return ctx.db.transaction(() => {
    if (input.id) return changeBatch(ctx, input.id, input, batch);
    return input.from_batch_id
      ? splitBatch(ctx, input.from_batch_id, input, batch)
      : addBatch(ctx, input, batch);
  });
}

/**
 * Quantity is left out on purpose of type: `changeBatch` writes these fields straight to the row,
 * which must not touch the stock.
 */
type Known = Pick<Batch, 'batch_no' | 'expiry_date' | 'cost_price' | 'selling_price' | 'supplier_id'>;

function changeBatch(
  ctx: ServiceContext,
  id: number,
  input: ChannelData<'products.saveBatch'>,
  known: Known,
): number {
  const stored = batchFor(ctx, id, input);
  assertLink(ctx, 'suppliers', known.supplier_id, stored.supplier_id, msg('errors.missing.supplier'));
  updateRow(ctx, 'product_batches', id, known);
  // The input holds the new total, the movement needs the difference: 7 entered over 10 stored
  // gives -3. Without a quantity the difference is 0 and nothing is booked.
  const change = tidyQuantity((input.quantity ?? stored.quantity) - stored.quantity);
  // Only an increase needs goods that are kept in stock; what is left of others can still be taken
  // out.
  if (change > 0) assertKeptInStock(ctx, stored);
  if (change !== 0) {
    const note = english('finance.memo.batch_edited');
    const correction: StockMovementRequest = {
      product_id: stored.product_id,
      variant_id: stored.variant_id,
      batch_id: id,
      warehouse_id: stored.warehouse_id,
      movement_type: 'adjustment',
      quantity: change,
      unit_cost: stockCost(ctx, stored),
      reference_type: 'batch',
      reference_id: id,
      note,
      allow_negative: true,
    };
    // The callback has to book the `goods` it is given, not `correction`, because the posting
    // takes its time from `goods.moved_at` and both must describe the same movement.
    moveEntered(ctx, correction, input, (goods) =>
      postingStockValue(ctx, stored.product_id, { memo: note, kind: 'corrected', at: goods.moved_at }, () =>
        recordMovement(ctx, goods),
      ),
    );
  }
  return id;
}

/** The first stock of some goods lies in one batch, whatever their boxes say. */
function splitBatch(
  ctx: ServiceContext,
  fromId: number,
  input: ChannelData<'products.saveBatch'>,
  { batch_no, expiry_date }: Known,
): number {
  const from = batchFor(ctx, fromId, input);
  const quantity = input.quantity ?? 0;
  if (quantity <= 0) {
    throw invalid(msg('errors.validation.field_invalid', { field: 'quantity' }), { field: 'quantity' });
  }
  // Only number and expiry date come from the input. Cost, selling price and supplier are those of
  // the source batch, even if the input holds others.
  const goods = pick(from, ['product_id', 'variant_id', 'warehouse_id']);
  const known = pick(from, ['cost_price', 'selling_price', 'supplier_id']);
  // Two computers that tell the same part apart have one batch of it.
  const act = [from.uuid, 'split', batch_no, expiry_date, quantity].map(String);
  return asSameAct(ctx, nextTime(ctx.db, 'product_batches', act), () => {
    const id = insertRow(ctx, 'product_batches', { ...goods, ...known, batch_no, expiry_date, quantity: 0 });
    // The two portions cancel out, so the total over both batches stays: 4 split off from 10
    // leaves 6 and 4.
    putIntoBatches(ctx, goods, [
      { batch_id: id, quantity },
      { batch_id: fromId, quantity: -quantity },
    ]);
    audit(ctx, 'batch.created', 'product_batch', id, null, input);
    return id;
  });
}

function addBatch(ctx: ServiceContext, input: ChannelData<'products.saveBatch'>, known: Known): number {
  const { product_id, quantity } = input;
  assertLink(ctx, 'suppliers', known.supplier_id, null, msg('errors.missing.supplier'));
  // From here on this id counts, not `input.warehouse_id`, which may be missing.
  const warehouse_id = stockPlaceId(ctx, input.warehouse_id);
  if (!ctx.db.prepare('SELECT 1 FROM products WHERE id = ? AND deleted_at IS NULL').get(product_id)) {
    throw notFound(msg('errors.missing.product'));
  }
  // An empty batch may be added without this check, as it brings no stock.
  if (quantity) assertKeptInStock(ctx, input);
  // Put off into a function so that it can run either directly or as an act of its own.
  const add = () => bookBatch(ctx, input, { ...known, product_id, warehouse_id });
  // An empty batch gets no act, and inside an act that is already under way no second one is
  // opened.
  if (!quantity || isInAct(ctx.db)) return add();
  // Two computers that enter the same batch of the same goods have one.
  const goods = [uuidOf(ctx.db, 'products', product_id), uuidOf(ctx.db, 'warehouses', warehouse_id)];
  // Entries that differ in one of these are different batches: the same number with 5 and with 6
  // pieces makes two. Selling price and supplier aren't compared.
  const typed = [known.batch_no, known.expiry_date, known.cost_price, quantity];
  const act = [...goods, 'batch', ...typed].map(String);
  return asSameAct(ctx, nextTime(ctx.db, 'product_batches', act), add);
}

function bookBatch(
  ctx: ServiceContext,
  input: ChannelData<'products.saveBatch'>,
  known: Known & { product_id: number; warehouse_id: number },
): number {
  const { quantity } = input;
  const { product_id, warehouse_id } = known;
  // Has to see the product before the new row is among its batches.
  beginBatches(ctx, product_id);
  // The movement below refers to this id, and it brings the quantity. Storing the quantity here as
  // well would count it twice.
  const id = insertRow(ctx, 'product_batches', { ...known, quantity: 0 });
  if (quantity) {
    const note = english('finance.memo.batch_received', { number: known.batch_no });
    // Both come from one call, so that the posting and the movement agree on why the stock was
    // added.
    const { kind, movement_type } = addedByHand(input);
    postingStockValue(ctx, product_id, { memo: note, kind }, () =>
      recordMovement(ctx, {
        product_id,
        batch_id: id,
        warehouse_id,
        movement_type,
        quantity,
        // Not the batch's own cost: Inventory holds all batches at their average.
        unit_cost: stockCost(ctx, { product_id }),
        reference_type: 'batch',
        reference_id: id,
        note,
      }),
    );
    settleBatches(ctx, { product_id, warehouse_id });
  }
  audit(ctx, 'batch.created', 'product_batch', id, null, input);
  return id;
}

/** The batch that goods of this batch land in at a warehouse: the one of the same number there, or a new, empty one. */
export function batchAt(ctx: ServiceContext, batchId: number | null, warehouseId: number): number | null {
  // A `batchId` of null finds no row, since nothing equals NULL in SQL. The result is then null
  // too, and the goods stay outside the batches.
  const batch = ctx.db.prepare<Batch>('SELECT * FROM product_batches WHERE id = ?').get(batchId);
  if (!batch) return null;
  if (batch.warehouse_id === warehouseId) return batch.id;
  const { product_id, variant_id, batch_no, expiry_date, cost_price, selling_price, supplier_id } = batch;
  // A batch with the same expiry date wins, then the lowest id. If batch 4 has another date and
  // batch 9 the same, 9 is taken; if neither has it, 4 is, so a differing date alone doesn't lead
  // to a new batch.
  const there = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM product_batches WHERE product_id = ? AND warehouse_id = ? AND COALESCE(variant_id, 0) = ?
         AND batch_no = ? AND deleted_at IS NULL ORDER BY expiry_date IS ? DESC, id LIMIT 1`,
    )
    .get(product_id, warehouseId, variant_id ?? 0, batch_no, expiry_date);
  if (there) return there.id;
  // Another computer that brings some of it there adds the same batch.
  return asSameAct(ctx, [batch.uuid, 'at', uuidOf(ctx.db, 'warehouses', warehouseId)], () =>
    insertRow(ctx, 'product_batches', {
      product_id,
      variant_id,
      batch_no,
      expiry_date,
      cost_price,
      selling_price,
      supplier_id,
      warehouse_id: warehouseId,
      quantity: 0,
    }),
  );
}

/** Books what arrived of the goods that another warehouse `sent`, in the batches that they left it in. */
export function recordArrival(
  ctx: ServiceContext,
  arrival: StockMovementRequest,
  sent: readonly Portion[],
): number {
  // Only the batch is exchanged for its counterpart at the destination; each portion keeps its
  // quantity. `batchAt` may insert a row on the way.
  const portions = portionsArrived(sent, arrival.quantity).map(({ batch_id, quantity }) => ({
    batch_id: batchAt(ctx, batch_id, arrival.warehouse_id),
    quantity,
  }));
  // The goods are there, even where they don't make up for what was oversold.
  return recordPortions(ctx, { ...arrival, allow_negative: true }, portions);
}
