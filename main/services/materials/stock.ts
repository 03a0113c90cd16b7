import { setProblem } from '../../../shared/catalogue/goods.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { AppError, invalid, notFound } from '../../errors.ts';
import { batchFor } from '../inventory/batches.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { recordMovement } from '../inventory/movements.ts';
import { defaultWarehouseId } from '../inventory/places.ts';
import { placeToWorkFrom } from '../inventory/placeToTakeFrom.ts';
import {
  moveStock,
  portionsArrived,
  portionsToSend,
  recordPortions,
  takenOut,
} from '../inventory/portions.ts';
import { mayOversell } from '../settings/modules.ts';

/** Material that goes to an order or a production batch, or comes back from one. */
export type MaterialMove = BeforeCount & {
  product_id: number;
  variant_id?: number | null;
  /** Above 0, in both directions. */
  quantity: number;
  movement_type: StockMovementType;
  unit_cost: number;
  reference_type: string;
  reference_id: number;
  note?: string | null;
  roll_id?: number | null;
  known_since?: string;
};

/** Refuses a set, which has no stock of its own: the products in it would stay on the shelf. */
export function requireMaterialToUse(
  ctx: ServiceContext,
  id: number,
  missing = msg('errors.missing.material'),
): Tables['products'] {
  const product = requireRow(ctx, 'products', id, missing);
  const problem = setProblem(product);
  if (problem) throw invalid(problem);
  return product;
}

/**
 * Call it inside a transaction. Cloth is cut from the named roll, or else from the oldest rolls. Of what expires, such as
 * flour, the batch that expires next is used first. Where goods may be sold before they are entered, so may material be used.
 */
export function takeStock(
  ctx: ServiceContext,
  { roll_id, before_count, known_since, ...move }: MaterialMove,
): void {
  const product = productOf(ctx, move.product_id);
  if (!product) throw notFound(msg('errors.missing.material'));
  if (!product.track_stock) return;
  const allow_negative = !roll_id && mayOversell(ctx.db);
  if (!product.track_batches || roll_id) {
    const rollId = product.track_batches ? roll_id : null;
    const place = rollId
      ? placeOfRoll(ctx, move.product_id, rollId)
      : { warehouse_id: placeToWorkFrom(ctx, move) };
    const taken = { ...move, ...place, quantity: -move.quantity, allow_negative };
    moveEntered(ctx, taken, { before_count, known_since }, (goods) => recordMovement(ctx, goods));
    return;
  }

  const warehouse_id = placeToWorkFrom(ctx, move);
  const portions = portionsToSend(ctx, { ...move, warehouse_id });
  const short = portions.find(({ batch_id }) => !batch_id)?.quantity;
  const taken = { ...move, warehouse_id, quantity: -move.quantity, allow_negative };
  moveEntered(ctx, taken, { before_count, known_since }, (goods) => {
    if (short && !goods.allow_negative) {
      const available = tidyQuantity(move.quantity - short);
      throw new AppError(
        'insufficient_stock',
        msg('errors.materials.not_enough_p_name_rolls_available', {
          p_name: product.name,
          picked: String(roundTo(available, 2)),
        }),
        { product_id: move.product_id, available },
      );
    }
    return recordPortions(ctx, goods, takenOut(portions));
  });
}

/** Cloth goes back onto the named roll, or else each roll and place gets back what it gave last to this order or batch. */
export function putBack(ctx: ServiceContext, { roll_id, before_count, ...move }: MaterialMove): void {
  const product = productOf(ctx, move.product_id);
  if (!product?.track_stock) return;
  const gave = product.track_batches && roll_id ? [] : stillOut(ctx, move);
  const last =
    gave.length > 0 ? gave : [{ warehouse_id: defaultWarehouseId(ctx), batch_id: null, quantity: 0 }];
  for (const { batch_id, ...part } of portionsArrived(last, move.quantity)) {
    const rollId = product.track_batches ? (roll_id ?? batch_id) : null;
    const place = rollId ? placeOfRoll(ctx, move.product_id, rollId) : {};
    const book = rollId ? recordMovement : moveStock;
    // A level that is below zero must not stop what comes in.
    const back = { ...move, ...part, ...place, allow_negative: true };
    moveEntered(ctx, back, { before_count }, (goods) => book(ctx, goods));
  }
}

function productOf(ctx: ServiceContext, id: number) {
  return ctx.db
    .prepare<{ name: string; track_stock: number; track_batches: number }>(
      'SELECT name, track_stock, track_batches FROM products WHERE id = ?',
    )
    .get(id);
}

/** A roll brings its own warehouse. */
function placeOfRoll(ctx: ServiceContext, product_id: number, batch_id: number) {
  return { batch_id, warehouse_id: batchFor(ctx, batch_id, { product_id }).warehouse_id };
}

type Source = Pick<Tables['stock_movements'], 'batch_id' | 'warehouse_id' | 'quantity'>;

/** What an order or batch has of each roll and place, the last that gave something first. */
function stillOut(ctx: ServiceContext, move: MaterialMove): Source[] {
  return ctx.db
    .prepare<Source>(
      `SELECT warehouse_id, batch_id, ROUND(-SUM(quantity), 6) AS quantity FROM stock_movements
       WHERE reference_type = ? AND reference_id = ? AND +product_id = ? AND variant_id IS ?
       GROUP BY warehouse_id, batch_id HAVING ROUND(-SUM(quantity), 6) > 0 ORDER BY MAX(id) DESC`,
    )
    .all(move.reference_type, move.reference_id, move.product_id, move.variant_id || null);
}
