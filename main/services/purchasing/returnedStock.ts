import { type Batch, type BatchPick, pickBatches } from '../../../shared/inventory/batches.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { batchFor } from '../inventory/batches.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { recordMovement } from '../inventory/movements.ts';
import { takeSerials } from '../inventory/serials.ts';
import { today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import type { PurchaseOrderLine } from './records.ts';

type Product = Pick<Tables['products'], 'track_stock' | 'track_batches' | 'track_expiry' | 'track_serials'>;

/** `quantity` is above 0, in stock units. */
type ReturnedGoods = {
  product_id: number;
  variant_id: number | null;
  batch_id?: number | null;
  warehouse_id: number;
  quantity: number;
  unit_cost: number;
  reference_id: number;
  note: string;
  /** The numbers of the pieces, where somebody said which go back. */
  serials?: readonly string[];
} & BeforeCount;

/** Takes returned goods out of the warehouse, their batches and the serial numbers. Returns their batch, if it is one. */
export function takeOutOfStock(
  ctx: ServiceContext,
  product: Product,
  line: PurchaseOrderLine | null,
  { serials, before_count, ...goods }: ReturnedGoods,
): number | null {
  const move = (batch_id: number | null, quantity: number) => {
    const kind = 'supplier_return';
    const sent = {
      ...goods,
      batch_id,
      quantity: -quantity,
      movement_type: kind,
      reference_type: kind,
    } as const;
    const entered = { before_count, whole: -goods.quantity };
    moveEntered(ctx, sent, entered, (moved) => recordMovement(ctx, moved));
  };

  let picks: BatchPick[] = [];
  if (!product.track_stock) picks = [];
  else if (goods.batch_id)
    picks = [{ batch_id: batchFor(ctx, goods.batch_id, goods).id, quantity: goods.quantity }];
  else if (product.track_batches) picks = batchesToReturn(ctx, product, line, goods);
  for (const { batch_id, quantity } of picks) move(batch_id, quantity);
  const unbatched = notCovered(goods.quantity, picks);
  // With no pick at all, this also refuses a quantity that is too small to count.
  if (product.track_stock && (unbatched > 0 || picks.length === 0)) move(null, unbatched);

  if (product.track_serials && moduleEnabled(ctx.db, 'serials')) {
    if (serials) takeSerials(ctx, goods, serials, 'returned_to_supplier');
    else returnSerials(ctx, line, goods);
  }
  return picks.length === 1 && unbatched === 0 ? picks[0]!.batch_id : null;
}

/** First the batches that the order line's deliveries filled, then the others. Expired goods may go back too. */
function batchesToReturn(
  ctx: ServiceContext,
  product: Product,
  line: PurchaseOrderLine | null,
  goods: ReturnedGoods,
): BatchPick[] {
  const batches = ctx.db
    .prepare<Batch & { delivered: number }>(
      `SELECT id, quantity, expiry_date, created_at, id IN (
         SELECT i.batch_id FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
         WHERE g.purchase_order_id = ? AND i.purchase_order_item_id = ?) AS delivered
       FROM product_batches WHERE product_id = ? AND warehouse_id = ? AND variant_id IS ? AND deleted_at IS NULL`,
    )
    .all(line?.purchase_order_id, line?.id, goods.product_id, goods.warehouse_id, goods.variant_id);
  const pick = (from: Batch[], quantity: number) =>
    pickBatches(from, quantity, product.track_expiry ? 'fefo' : 'fifo', false, today(ctx));
  const first = pick(
    batches.filter(({ delivered }) => delivered),
    goods.quantity,
  );
  return [
    ...first,
    ...pick(
      batches.filter(({ delivered }) => !delivered),
      notCovered(goods.quantity, first),
    ),
  ];
}

function notCovered(quantity: number, picks: readonly BatchPick[]): number {
  return picks.reduce((left, pick) => tidyQuantity(left - pick.quantity), quantity);
}

/** Nobody says which units go back: it is those of this warehouse that came on the order, the newest first. */
function returnSerials(ctx: ServiceContext, line: PurchaseOrderLine | null, goods: ReturnedGoods): void {
  const units = ctx.db
    .prepare<{ id: number }>(
      `SELECT s.id FROM product_serials s LEFT JOIN goods_receipts g ON g.id = s.goods_receipt_id
       WHERE s.product_id = ? AND s.warehouse_id = ? AND (s.variant_id IS ? OR s.variant_id IS NULL)
         AND s.status = 'in_stock' AND s.deleted_at IS NULL
       ORDER BY COALESCE(g.purchase_order_id = ?, 0) DESC, s.id DESC LIMIT ?`,
    )
    .all(
      goods.product_id,
      goods.warehouse_id,
      goods.variant_id,
      line?.purchase_order_id,
      Math.round(goods.quantity),
    );
  for (const { id } of units) updateRow(ctx, 'product_serials', id, { status: 'returned_to_supplier' });
}
