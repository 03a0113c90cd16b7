import type { StockMovementType } from '../../../shared/inventory/stockMovements.ts';
import type { ServiceContext } from '../../context.ts';
import { uuidOf } from '../../db/links.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { calledOff } from './calledOff.ts';
import { goodsUuids } from './goods.ts';
import { recordLateMovement } from './lateMovement.ts';
import { addUpMovedTwice } from './movedTwice.ts';

/** What takes goods out of stock, of which some may come back. */
type Taker = {
  table: string;
  back: StockMovementType;
  /** SQL for what one of its movements `m` brought back, below 0 for what it took. */
  returned?: string;
  /** SQL for what else has to stay away of some goods. */
  away?: string;
};

/** By `reference_type`. */
const TAKERS = {
  atelier_order: { table: 'atelier_orders', back: 'return' },
  // Who takes a report back has those pieces with the partner again.
  consignment: {
    table: 'consignments',
    back: 'transfer_in',
    away: `(SELECT TOTAL(l.qty_sent - MIN(l.qty_sent, l.qty_returned)) FROM consignment_lines l
      WHERE l.consignment_id = m.reference_id AND l.product_id = m.product_id AND l.variant_id IS m.variant_id)`,
  },
  production_batch: { table: 'production_batches', back: 'production_return' },
  repair_job: { table: 'repair_jobs', back: 'return' },
  // Its goods are given back where another warehouse sends them, except for what was called off before. Those that
  // customers bring back are no part of that.
  sale: {
    table: 'sales',
    back: 'transfer_in',
    returned: `iif(m.movement_type IN ('sale', 'transfer_in'), m.quantity, 0)`,
    away: calledOff({ sale: 'm.reference_id', product: 'm.product_id', variant: 'IFNULL(m.variant_id, 0)' }),
  },
  // A warehouse can give back what arrived there, and a department what left the store.
  stock_issue: {
    table: 'stock_issues',
    back: 'issue_return',
    returned: `(SELECT CASE to_warehouse_id WHEN m.warehouse_id THEN -m.quantity ELSE iif(to_warehouse_id IS NULL, m.quantity, 0) END
      FROM stock_issues WHERE id = m.reference_id)`,
  },
} satisfies Record<string, Taker>;
type TakerType = keyof typeof TAKERS;

/** The last return of all goods of which more came back than was taken. What only went on to another batch has no cost. */
const backTwice = (type: TakerType, id: string) => {
  const { back, returned = 'm.quantity', away = '0' }: Taker = TAKERS[type];
  const isReturn = `m.movement_type = '${back}' AND m.unit_cost IS NOT NULL AND ${returned} > 0`;
  // What was taken may have been cleared by a data reset.
  return `SELECT m.*, ROUND(SUM(${returned}) + ${away}, 6) AS over, MAX(iif(${isReturn}, m.created_at || m.uuid, NULL)) AS last
    FROM stock_movements m WHERE m.reference_type = '${type}' AND m.reference_id = ${id}
    GROUP BY m.product_id, m.variant_id HAVING last IS NOT NULL AND over > 0 AND TOTAL(${returned} < 0) > 0`;
};

/** SQL for whether one of the taker's records got more back into stock than it had taken. */
export const isBackTwice = (type: TakerType) => `EXISTS (${backTwice(type, `${TAKERS[type].table}.id`)})`;

type Movement = Tables['stock_movements'];
/** What was taken off the shelf again. */
export type BackTwice = Pick<
  Movement,
  'product_id' | 'variant_id' | 'warehouse_id' | 'created_at' | 'note'
> & {
  quantity: number;
  unit_cost: number;
};

/**
 * Goods can come back only once. What two computers that worked apart both put on the shelf is taken off it again, as of
 * the moment when the later one did it: whoever has counted the goods since has counted them once. `correct` does what
 * else belongs to that. Call it once nothing more is on its way.
 */
export function takeOffBackTwice(
  ctx: ServiceContext,
  type: TakerType,
  id: number,
  correct?: (goods: BackTwice) => void,
): void {
  const { table } = TAKERS[type];
  const found = ctx.db.prepare<Movement & { over: number }>(backTwice(type, '?')).all(id);
  for (const { over, quantity, batch_id, movement_type, ...last } of found) {
    const goods = [uuidOf(ctx.db, table, id), 'back twice', ...goodsUuids(ctx.db, last)];
    // Another return may have arrived since the last correction.
    let place = 0;
    while (writtenInAct(ctx.db, 'stock_movements', [...goods, String(place)])) place++;
    const { product_id, variant_id, warehouse_id, created_at, note } = last;
    const moved = { product_id, variant_id, warehouse_id, created_at, note, unit_cost: last.unit_cost ?? 0 };
    asSameAct(ctx, [...goods, String(place)], () => {
      recordLateMovement(ctx, {
        ...{ ...moved, batch_id, movement_type, reference_type: type, reference_id: id },
        quantity: quantity > 0 ? -over : over,
      });
      correct?.({ ...moved, quantity: over });
    });
  }
  addUpMovedTwice(ctx.db, new Map([[table, new Set([id])]]), new Set());
}
