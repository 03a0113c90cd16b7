import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { STOCK_DEMAND_TYPES, type StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import {
  isMeasured,
  LARGEST_QUANTITY,
  piecesLeft,
  tidyQuantity,
  type UnitFields,
} from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { insertRow } from '../../db/rows.ts';
import { aDayAhead, changeTime, LATEST, now } from '../../db/time.ts';
import { AppError, invalid, notFound } from '../../errors.ts';
import { notify } from '../notifications/notifications.ts';
import { today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { weighMovement } from './averageCost.ts';
import { bringBackWithStock } from './deletedGoods.ts';
import { storedGoods } from './goods.ts';
import { requireBin } from './places.ts';

/**
 * SQL for when the goods of a correction `m` were counted or gone, whenever that was entered: the ledger has the loss on that
 * day too.
 */
export const CORRECTED_AT = 'IFNULL(m.counted_at, MIN(m.created_at, IFNULL(m.moved_at, m.created_at)))';

/** SQL for when the sale was rung up whose goods a void or a return `m` brings back. */
const RUNG_UP = `(SELECT created_at FROM sales WHERE id = iif(m.reference_type = 'sale', m.reference_id,
  (SELECT sale_id FROM sale_returns WHERE id = m.reference_id)))`;

/**
 * SQL for the movements `m` that may have been entered on a later day than that on which the ledger has them. What is sold leaves
 * when it is rung up. So what a table gives back never came back before that, though its food was gone from the shelf by then.
 */
export const MAYBE_LATE = `m.movement_type <> 'sale' AND (m.moved_at IS NOT NULL OR m.counted_at IS NOT NULL)
  AND (m.movement_type IN ('void', 'return') AND m.moved_at <= ${RUNG_UP}) IS NOT TRUE`;

export type StockMovementRequest = {
  product_id: number;
  variant_id?: number | null;
  batch_id?: number | null;
  warehouse_id: number;
  bin_id?: number | null;
  movement_type: StockMovementType;
  /** In stock units; above zero adds stock, below zero takes it out. Zero only where the shelf was counted. */
  quantity: number;
  /** In minor units, for one stock unit. */
  unit_cost?: number | null;
  reference_type?: string | null;
  reference_id?: number | null;
  /** When it moved, where somebody has said whether that was before a count. */
  moved_at?: string | null;
  /** When somebody looked at the shelf, where the count was applied later. */
  counted_at?: string | null;
  /** What the pick list that sends the goods is for. */
  sent_for?: string | null;
  /** Whether somebody set the stock to what they had counted. */
  counted?: boolean;
  note?: string | null;
  /** The signed-in person where absent. */
  user_id?: number | null;
  allow_negative?: boolean;
  /** How much of it counts for the average cost, where that isn't the quantity. */
  weighed?: number;
  /** For a pair of movements that takes stock out and puts it back at once: the dip between them is no shortage. */
  skip_reorder_check?: boolean;
};

type Product = UnitFields & {
  id: number;
  name: string;
  reorder_level: number;
  track_stock: number;
  deleted_at: string | null;
  /** When it last moved, or somebody set its cost, as far as this computer knows. */
  last_change: string | null;
};

/**
 * Every change of stock is one call of this, inside the transaction of whatever causes it: the level, the bin, the
 * batch and the written movement stay in step, and a refusal undoes the caller's whole operation. A variant, bin or
 * batch that belongs to another product or warehouse is refused as missing.
 */
export function recordMovement(ctx: ServiceContext, request: StockMovementRequest): number {
  if (!ctx.db.inTransaction()) return ctx.db.transaction(() => recordMovement(ctx, request));
  let quantity = tidyQuantity(request.quantity);
  if (!Number.isFinite(quantity) || (quantity === 0 && !request.counted)) {
    throw invalid(msg('errors.inventory.movement_quantity_must_non_zero_number'));
  }
  if (Math.abs(quantity) > LARGEST_QUANTITY) {
    throw invalid(msg('errors.validation.field_invalid', { field: 'quantity' }));
  }
  const product = productOf(ctx, request.product_id);
  const before = stockLevel(ctx, request.product_id, request.warehouse_id, request.variant_id);
  let after = tidyQuantity(before + quantity);
  const isShared = request.movement_type === 'sale' || request.reference_type === 'restaurant_order';
  if (isShared && !Number.isInteger(quantity) && product && !isMeasured(product)) {
    after = piecesLeft(after);
    quantity = tidyQuantity(after - before);
  }
  if (after < 0 && !request.allow_negative) {
    throw new AppError(
      'insufficient_stock',
      msg('errors.inventory.not_enough_stock_p_name_available', {
        p_name: product ? storedGoods(ctx, request).name : 'item',
        before: String(before),
      }),
      { product_id: request.product_id, available: before, requested: -quantity },
    );
  }
  if (!product) throw notFound(msg('errors.missing.product'));
  if (request.variant_id) requireVariant(ctx, request.variant_id, product.id);
  const moment = now();
  // Costs and counts depend on the order of movements.
  const created_at = changeTime(product.last_change);
  ctx.db
    .prepare(
      `INSERT INTO inventory_levels (product_id, variant_id, warehouse_id, quantity, updated_at)
       VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (product_id, variant_id, warehouse_id)
       DO UPDATE SET quantity = excluded.quantity, updated_at = excluded.updated_at`,
    )
    .run(product.id, request.variant_id || 0, request.warehouse_id, after, moment);
  if (request.bin_id) moveInBin(ctx, request, request.bin_id, quantity, moment);
  if (request.batch_id) moveInBatch(ctx, request, request.batch_id, quantity);

  const id = insertRow(ctx, 'stock_movements', {
    product_id: product.id,
    variant_id: request.variant_id || null,
    batch_id: request.batch_id || null,
    warehouse_id: request.warehouse_id,
    bin_id: request.bin_id || null,
    movement_type: request.movement_type,
    quantity,
    before_quantity: before,
    after_quantity: after,
    unit_cost: request.unit_cost ?? null,
    reference_type: request.reference_type ?? null,
    reference_id: request.reference_id ?? null,
    moved_at: request.moved_at ?? null,
    counted_at: request.counted_at ?? null,
    sent_for: request.sent_for ?? null,
    counted: request.counted ?? false,
    note: request.note ?? null,
    user_id: request.user_id ?? ctx.user?.id ?? null,
    created_at,
  });
  weighMovement(ctx, { ...request, created_at, quantity: request.weighed ?? quantity });
  if (product.deleted_at) bringBackWithStock(ctx, [product.id]);
  const isDemand = quantity < 0 && STOCK_DEMAND_TYPES.some((type) => type === request.movement_type);
  if (!request.skip_reorder_check) warnWhenLow(ctx, product, isDemand ? request.warehouse_id : null);
  return id;
}

/** Adds a movement that arrived by sync to the stock level and its batch, if its product and warehouse are here. */
export function applyArrivedMovement(db: NodeSqliteDriver, movement: SqlRow): void {
  const { product_id, variant_id, warehouse_id, batch_id, quantity } = movement;
  if (typeof quantity !== 'number' || !Number.isFinite(quantity) || quantity === 0) return;
  db.prepare(
    `INSERT INTO inventory_levels (product_id, variant_id, warehouse_id, quantity, updated_at)
     SELECT p.id, ?, w.id, ?, ? FROM products p, warehouses w WHERE p.id = ? AND w.id = ?
     ON CONFLICT (product_id, variant_id, warehouse_id)
     DO UPDATE SET quantity = ROUND(quantity + excluded.quantity, 6), updated_at = excluded.updated_at`,
  ).run(variant_id || 0, quantity, now(), product_id, warehouse_id);
  if (!batch_id) return;
  db.prepare('UPDATE product_batches SET quantity = ROUND(quantity + ?, 6) WHERE id = ?').run(
    quantity,
    batch_id,
  );
}

/** For a batch that arrived after some of its movements. */
export function addUpArrivedBatch(db: NodeSqliteDriver, id: number): void {
  const moved =
    'SELECT ROUND(TOTAL(quantity), 6) FROM stock_movements WHERE batch_id = ?1 AND deleted_at IS NULL';
  db.prepare(`UPDATE product_batches SET quantity = (${moved}) WHERE id = ?1`).run(id);
}

/** The variant may have been deleted since: what was sold of it can still come back. */
export function requireVariant(ctx: ServiceContext, id: number, productId: number): void {
  const sql = 'SELECT 1 FROM product_variants WHERE id = ? AND product_id = ?';
  if (!ctx.db.prepare(sql).get(id, productId)) throw notFound(msg('errors.missing.product_variant'));
}

function moveInBin(
  ctx: ServiceContext,
  { product_id, variant_id, warehouse_id, allow_negative }: StockMovementRequest,
  binId: number,
  quantity: number,
  moment: string,
): void {
  requireBin(ctx, binId, warehouse_id);
  const key = [binId, product_id, variant_id || 0];
  const held = ctx.db
    .prepare<{ quantity: number }>(
      'SELECT quantity FROM warehouse_bin_stock WHERE bin_id = ? AND product_id = ? AND variant_id = ?',
    )
    .get(...key);
  const available = tidyQuantity(held?.quantity ?? 0);
  const left = tidyQuantity(available + quantity);
  if (left < 0 && !allow_negative) {
    throw new AppError('insufficient_stock', msg('errors.inventory.not_enough_stock_selected_bin'), {
      bin_id: binId,
      available,
      requested: -quantity,
    });
  }
  ctx.db
    .prepare(
      `INSERT INTO warehouse_bin_stock (bin_id, product_id, variant_id, quantity, updated_at) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (bin_id, product_id, variant_id)
       DO UPDATE SET quantity = excluded.quantity, updated_at = excluded.updated_at`,
    )
    .run(...key, left, moment);
}

function moveInBatch(
  ctx: ServiceContext,
  { product_id, warehouse_id, allow_negative }: StockMovementRequest,
  batchId: number,
  quantity: number,
): void {
  const batch = ctx.db
    .prepare<{ quantity: number }>(
      'SELECT quantity FROM product_batches WHERE id = ? AND product_id = ? AND warehouse_id = ?',
    )
    .get(batchId, product_id, warehouse_id);
  if (!batch) throw notFound(msg('errors.missing.batch'));
  const available = tidyQuantity(batch.quantity);
  const left = tidyQuantity(available + quantity);
  if (left < 0 && !allow_negative) {
    throw new AppError('insufficient_stock', msg('errors.inventory.not_enough_stock_selected_batch'), {
      batch_id: batchId,
      available,
    });
  }
  // Neither queued for the other devices nor dated: the batch would travel with every sale, or pass for edited later.
  ctx.db.prepare('UPDATE product_batches SET quantity = ? WHERE id = ?').run(left, batchId);
}

/** What a warehouse holds of a product, or of one of its variants. */
export function stockLevel(
  ctx: ServiceContext,
  productId: number,
  warehouseId: number,
  variantId?: number | null,
): number {
  const level = ctx.db
    .prepare<{ quantity: number }>(
      'SELECT quantity FROM inventory_levels WHERE product_id = ? AND variant_id = ? AND warehouse_id = ?',
    )
    .get(productId, variantId || 0, warehouseId);
  return tidyQuantity(level?.quantity ?? 0);
}

/** Tells staff, once a day, that a product has reached its reorder level. */
export function checkReorder(ctx: ServiceContext, productId: number): void {
  const product = productOf(ctx, productId);
  if (product) warnWhenLow(ctx, product);
}

/** What a clock that is ahead by more than a day wrote is left out, or all later movements would miss their day. */
const PRODUCT = `SELECT id, name, reorder_level, track_stock, deleted_at,
  (SELECT allow_decimal FROM units WHERE id = p.unit_id) AS unit_allow_decimal, (
    SELECT MAX(at) FROM (
      SELECT MAX(created_at) AS at FROM stock_movements WHERE product_id = p.id AND created_at < ${LATEST}
      UNION ALL SELECT cost_set_at FROM products WHERE id = p.id
      UNION ALL SELECT MAX(cost_set_at) FROM product_variants WHERE product_id = p.id
    ) WHERE at < ${LATEST}
  ) AS last_change FROM products p WHERE id = ?1`;

function productOf(ctx: ServiceContext, id: number): Product | undefined {
  return ctx.db.prepare<Product>(PRODUCT).get(id, aDayAhead());
}

/** With the places where it was sold or used up. */
type Moved = Product & { demandedAt: readonly number[] };

const toCheck = new WeakMap<NodeSqliteDriver, { txn: number; products: Map<number, Moved> }>();

/**
 * Checks just before the commit: only then all sizes, rolls or batches of the product are in. Where nobody counts stock, whatever is
 * sold would be low every day.
 */
function warnWhenLow(ctx: ServiceContext, product: Product, demandedAt: number | null = null): void {
  if (!product.track_stock || product.reorder_level <= 0 || !moduleEnabled(ctx.db, 'inventory')) return;
  const txn = ctx.db.transactionId();
  const waiting = toCheck.get(ctx.db);
  const places = demandedAt === null ? [] : [demandedAt];
  if (ctx.db.inTransaction() && waiting?.txn === txn) {
    const earlier = waiting.products.get(product.id)?.demandedAt ?? [];
    waiting.products.set(product.id, { ...product, demandedAt: [...earlier, ...places] });
    return;
  }
  const products = new Map([[product.id, { ...product, demandedAt: places }]]);
  toCheck.set(ctx.db, { txn, products });
  ctx.db.beforeCommit(() => {
    toCheck.delete(ctx.db);
    notifyWhenLow(ctx, [...products.values()]);
  });
}

/** What moves more low products at once, such as an import, tells of them in one notice. */
const MOST_NOTICES = 10;
const MOST_NAMED = 5;

function notifyWhenLow(ctx: ServiceContext, products: readonly Moved[]): void {
  const low = products.flatMap((product) => lowNotices(ctx, product));
  const notice = { kind: 'low_stock', level: 'warning' } as const;
  if (low.length > MOST_NOTICES) {
    const names = low.slice(0, MOST_NAMED).map(({ name }) => name);
    notify(ctx, {
      ...notice,
      title: english('notifications.notice.many_low', { count: low.length }),
      body: english('notifications.notice.many_low_among', { names: names.join(', ') }),
      // By the first of them: other products that run low later that day have a notice of their own.
      dedupe_key: `low_stock:many:${low[0]!.id}:${today(ctx)}`,
    });
    return;
  }
  for (const { id, title, body, about } of low) {
    const dedupe_key = `low_stock:${about}:${today(ctx)}`;
    notify(ctx, { ...notice, title, body, entity: 'product', entity_id: id, dedupe_key });
  }
}

/** The reorder level is that of the whole business. Above it, a branch may still have sold its last piece. */
function lowNotices(ctx: ServiceContext, { id, name, reorder_level, demandedAt }: Moved) {
  const stock = ctx.db.prepare<{ total: number }>(
    'SELECT COALESCE(SUM(quantity), 0) AS total FROM inventory_levels WHERE product_id = ?',
  );
  const left = tidyQuantity(stock.get(id)!.total);
  if (left <= reorder_level) {
    const title = english('notifications.notice.low_stock', { name });
    const figures = { left: String(left), level: String(reorder_level) };
    return [
      { id, name, title, body: english('notifications.notice.low_stock_left', figures), about: `${id}` },
    ];
  }
  if (demandedAt.length === 0) return [];
  return ctx.db
    .prepare<{ branch_id: number; branch: string }>(
      `SELECT b.id AS branch_id, b.name AS branch FROM branches b JOIN warehouses w ON w.branch_id = b.id
       JOIN inventory_levels l ON l.warehouse_id = w.id AND l.product_id = ?
       WHERE b.id IN (SELECT branch_id FROM warehouses WHERE id IN (SELECT value FROM json_each(?)))
       GROUP BY b.id HAVING ROUND(SUM(l.quantity), 6) <= 0`,
    )
    .all(id, JSON.stringify(demandedAt))
    .map(({ branch_id, branch }) => ({
      id,
      name,
      title: english('notifications.notice.branch_sold_out', { branch, name }),
      body: english('notifications.notice.other_branches_have', { left: String(left) }),
      about: `${id}:${branch_id}`,
    }));
}
