/*
 * Shows how a warehouse's stock is spread over its bins and moves stock between them. The
 * unassigned stock is stored nowhere: it is the warehouse's level less what its bins hold.
 * `putAway` checks bins and quantity, then `relocate` books two movements that cancel out in the
 * level. Goods without a variant have variant 0 in the level and bin tables, which `levelKey` and
 * `binQuantity` take care of.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { contains } from '../../../db/like.ts';
import { paginate } from '../../../db/paginate.ts';
import { requireRow } from '../../../db/rows.ts';
import { AppError, invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { GOODS_SKU, GOODS_TEXTS } from '../goods.ts';
import { recordMovement, type StockMovementRequest, stockLevel } from '../movements.ts';
import { defaultWarehouseId } from '../places.ts';
import type { BinHolding, BinStockRow } from './records.ts';

/** A product, or one of its variants, in a warehouse. */
export type Stock = { product_id: number; variant_id?: number | null; warehouse_id: number };

/** What a warehouse holds, and in which bins. */
export function binStock(
  ctx: ServiceContext,
  query: ChannelData<'warehouse.binStock'> = {},
): PageResult<BinStockRow> {
  const warehouseId = query.warehouse_id ?? defaultWarehouseId(ctx);
  const search = query.search?.trim();
  // `contains` gives the condition first and its values after it. Without a search, or with only
  // blanks, the condition is TRUE and there are no values.
  const [found, ...texts] = search ? contains(search, GOODS_TEXTS) : ['TRUE'];
  // With a level of 10 and 6 in bins, 4 are unassigned. After a sale off the shelf the bins may
  // hold more than the level, say 12 against 10, which gives -2; `unassignedOnly` leaves such rows
  // out. The warehouse is bound twice, first for `binned` and then for the levels, ahead of the
  // search values.
  const stock = paginate<Omit<BinStockRow, 'bins'>>(
    ctx.db,
    `WITH binned AS MATERIALIZED (
       SELECT s.product_id, s.variant_id, SUM(s.quantity) AS quantity
       FROM warehouse_bins b JOIN warehouse_bin_stock s ON s.bin_id = b.id WHERE b.warehouse_id = ? GROUP BY 1, 2
     )
     SELECT l.product_id, NULLIF(l.variant_id, 0) AS variant_id, p.name, v.name AS variant_name, ${GOODS_SKU} AS sku,
       l.quantity AS warehouse_quantity, ROUND(COALESCE(b.quantity, 0), 6) AS binned_quantity,
       ROUND(l.quantity - COALESCE(b.quantity, 0), 6) AS unassigned_quantity
     FROM inventory_levels l JOIN products p ON p.id = l.product_id
     LEFT JOIN product_variants v ON v.id = l.variant_id
     LEFT JOIN binned b ON b.product_id = l.product_id AND b.variant_id = l.variant_id
     WHERE l.warehouse_id = ? AND l.quantity <> 0 AND p.deleted_at IS NULL AND ${found}
       ${query.unassignedOnly ? 'AND ROUND(l.quantity - COALESCE(b.quantity, 0), 6) > 0' : ''}`,
    [warehouseId, warehouseId, ...texts],
    { ...query, orderBy: 'p.name COLLATE NOCASE, p.id, l.variant_id' },
  );
  const holdings = ctx.db.prepare<BinHolding>(
    `SELECT s.bin_id, b.code, b.zone, s.quantity ${IN_BINS} AND s.quantity <> 0 ORDER BY b.zone, b.code`,
  );
  // Bins are looked up for the rows of this page only. Their variant was turned from 0 into NULL
  // above, and `levelKey` turns it back.
  return {
    ...stock,
    rows: stock.rows.map((row) => ({
      ...row,
      bins: holdings.all(...levelKey({ ...row, warehouse_id: warehouseId })),
    })),
  };
}

/**
 * Moves stock into a bin, from the unassigned stock or from another bin. What was sold off the shelf, without a pick list,
 * is still in its bin here until somebody takes it out.
 */
export function putAway(ctx: ServiceContext, input: ChannelData<'warehouse.putaway'>) {
  requireUser(ctx);
  const { product_id, variant_id, from_bin_id = null, to_bin_id = null } = input;
  const quantity = tidyQuantity(input.quantity);
  // Tested after tidying, so a quantity that tidies to 0 is refused as well.
  if (quantity <= 0) throw invalid(msg('errors.warehouse.put_away_quantity_must_greater_than'));
  const warehouse_id = input.warehouse_id ?? defaultWarehouseId(ctx);
  const stock = { product_id, variant_id, warehouse_id };
  return ctx.db.transaction(() => {
    // This also refuses a move with no bin on either side, from the unassigned stock to itself.
    if (from_bin_id === to_bin_id) throw invalid(msg('errors.warehouse.choose_different_destination_bin'));
    // Without a destination the goods go back to the unassigned stock.
    const to = to_bin_id ? requireActiveBin(ctx, to_bin_id, warehouse_id) : null;
    // What lies in a bin that is no longer in use can still leave it.
    const from = from_bin_id ? requireBin(ctx, from_bin_id, warehouse_id) : null;
    // Read in the same transaction as the movements. This is the check that counts, as `relocate`
    // allows negative stock.
    const available = from ? binQuantity(ctx, from.id, stock) : unassignedQuantity(ctx, stock);
    if (available < quantity) {
      const left = String(available);
      const refusal = from
        ? msg('errors.warehouse.bin_from_code_holds_only_available', {
            from_code: from.code,
            available: left,
          })
        : msg('errors.warehouse.only_unassigned_unit_s_waiting_put', { unassigned: left });
      // `bin_id` is added only when a bin was the source; spreading null adds nothing.
      throw new AppError('insufficient_stock', refusal, { ...(from && { bin_id: from.id }), available });
    }
    const remark = input.note?.trim();
    // Stays null when goods leave a bin for the unassigned stock. The note is then the remark
    // alone, or null without one.
    const done =
      to &&
      (from
        ? english('finance.memo.put_away_from', { from: from.code, bin: to.code })
        : english('finance.memo.put_away', { bin: to.code }));
    const note = [done, remark].filter(Boolean).join(' — ') || null;
    const move = { from_bin_id, to_bin_id, quantity };
    relocate(ctx, { ...stock, ...move, reference_type: 'putaway', note });
    audit(ctx, 'warehouse.put_away', 'product', product_id, null, { warehouse_id, ...move });
    return { moved: quantity, to_bin: to?.code ?? null };
  });
}

/**
 * Bins have to be in the given warehouse because `relocate` books both movements under a single
 * `warehouse_id`. Whether the bin is still active is left to `requireActiveBin`.
 */
function requireBin(ctx: ServiceContext, id: number, warehouseId: number) {
  const bin = requireRow(ctx, 'warehouse_bins', id, msg('errors.missing.bin'));
  if (bin.warehouse_id !== warehouseId)
    throw invalid(msg('errors.warehouse.bin_belongs_different_warehouse'));
  return bin;
}

export function requireActiveBin(ctx: ServiceContext, id: number, warehouseId: number) {
  const bin = requireBin(ctx, id, warehouseId);
  if (!bin.is_active) throw invalid(msg('errors.warehouse.bin_b_code_no_longer_use', { b_code: bin.code }));
  return bin;
}

/** No bin stands for the unassigned stock. */
type Relocation = Stock &
  Pick<StockMovementRequest, 'quantity' | 'reference_type' | 'reference_id' | 'note'> & {
    from_bin_id: number | null;
    to_bin_id: number | null;
  };

/**
 * A pair of movements that changes the bins and leaves the warehouse's level as it was. That may be less than what moves:
 * a sale lowers the level and no bin.
 */
export function relocate(
  ctx: ServiceContext,
  { from_bin_id, to_bin_id, quantity, ...rest }: Relocation,
): void {
  // The first movement may take the level below 0 for a moment: moving 5 at a level of 2 gives -3,
  // then 2 again. Refusing that would block the move, and a reorder check would judge a level that
  // doesn't last.
  const movement = { ...rest, skip_reorder_check: true, allow_negative: true };
  recordMovement(ctx, {
    ...movement,
    movement_type: 'transfer_out',
    bin_id: from_bin_id,
    quantity: -quantity,
  });
  recordMovement(ctx, { ...movement, movement_type: 'transfer_in', bin_id: to_bin_id, quantity });
}

/**
 * The warehouse isn't checked here, so the caller has to have done it. No row means that the bin
 * holds none.
 */
export function binQuantity(ctx: ServiceContext, binId: number, { product_id, variant_id }: Stock): number {
  const held = ctx.db
    .prepare<{ quantity: number }>(
      'SELECT quantity FROM warehouse_bin_stock WHERE bin_id = ? AND product_id = ? AND variant_id = ?',
    )
    .get(binId, product_id, variant_id ?? 0);
  return tidyQuantity(held?.quantity ?? 0);
}

/**
 * The three placeholders are in the order of `levelKey`, so change both together. It ends within
 * the WHERE clause, which lets callers add conditions with AND.
 */
const IN_BINS = `
  FROM warehouse_bin_stock s JOIN warehouse_bins b ON b.id = s.bin_id
  WHERE s.product_id = ? AND s.variant_id = ? AND b.warehouse_id = ?`;

/** The key of its row in `inventory_levels`. */
export function levelKey({ product_id, variant_id, warehouse_id }: Stock): number[] {
  return [product_id, variant_id ?? 0, warehouse_id];
}

function unassignedQuantity(ctx: ServiceContext, stock: Stock): number {
  // An aggregate without GROUP BY yields one row even when no bin matches, hence the `!`, and
  // TOTAL gives 0 there where SUM would give NULL.
  const { binned } = ctx.db
    .prepare<{ binned: number }>(`SELECT TOTAL(s.quantity) AS binned ${IN_BINS}`)
    .get(...levelKey(stock))!;
  // Can be below 0: a level of 2 with 5 still in bins gives -3, and `putAway` then finds nothing
  // to assign.
  return tidyQuantity(stockLevel(ctx, stock.product_id, stock.warehouse_id, stock.variant_id) - binned);
}

/** The active bin that holds the most. */
export function suggestBin(ctx: ServiceContext, stock: Stock): number | null {
  // Bins no longer in use are left out, as `putAway` wouldn't accept them as a destination. Equal
  // quantities go to the lower id, so the suggestion is stable; without a match it is null.
  const sql = `SELECT b.id ${IN_BINS} AND b.is_active = 1 AND s.quantity > 0 ORDER BY s.quantity DESC, b.id LIMIT 1`;
  return ctx.db.prepare<{ id: number }>(sql).get(...levelKey(stock))?.id ?? null;
}
