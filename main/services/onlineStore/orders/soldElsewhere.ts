import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { madeHere } from '../../../db/madeHere.ts';
import type { Tables } from '../../../db/tables.ts';
import { storedGoods } from '../../inventory/goods.ts';
import { mayOversell } from '../../settings/modules.ts';
import { notifyOfOrder } from './tell.ts';

/** SQL for which of the `stock_movements` are sales of the last days that took more than there was. */
export const SOLD_TOO_MANY = `(movement_type = 'sale' AND stock_movements.created_at > DATE('now', '-30 days') AND EXISTS (
  SELECT 1 FROM inventory_levels l WHERE l.product_id = stock_movements.product_id
    AND l.variant_id = IFNULL(stock_movements.variant_id, 0) AND l.warehouse_id = stock_movements.warehouse_id
    AND l.quantity < 0))`;

type Waiting = Pick<Tables['sales'], 'id' | 'receipt_no' | 'note'> & {
  uuid: string;
  product_id: number;
  variant_id: number | null;
};

/** For each of the goods, the latest order that still waits for them and was booked here. */
const WAITING = `SELECT s.id, s.uuid, s.receipt_no, s.note, o.product_id, o.variant_id, MAX(s.created_at)
  FROM stock_movements sold CROSS JOIN stock_movements o ON o.product_id = sold.product_id
    AND o.variant_id IS sold.variant_id AND o.warehouse_id = sold.warehouse_id AND o.movement_type = 'sale'
    AND o.reference_type = 'sale' AND o.reference_id <> sold.reference_id AND o.created_at > DATE('now', '-30 days')
  CROSS JOIN sales s ON s.id = o.reference_id
  WHERE sold.id IN (SELECT id FROM stock_movements WHERE id IN (SELECT value FROM json_each(?)) AND ${SOLD_TOO_MANY})
    AND s.source = 'woocommerce' AND s.status = 'completed' AND s.sent_at IS NULL
    AND ${madeHere('s.device_id')}
  GROUP BY o.product_id, o.variant_id`;

/** A till that was offline may have sold what an order of the website needs. When the order came, there seemed to be enough. */
export function reportOrdersSoldElsewhere(ctx: ServiceContext, movementIds: readonly number[]): void {
  if (mayOversell(ctx.db)) return;
  const waiting = ctx.db.prepare<Waiting>(WAITING).all(JSON.stringify(movementIds), ctx.deviceId);
  for (const { id, uuid, receipt_no, note, ...goods } of waiting) {
    // The note of an order begins with the number that the website gave it.
    const number = note?.match(/#(\S+)/)?.[1] ?? receipt_no;
    const { product, variant, name } = storedGoods(ctx, goods);
    const message = english('errors.stored.store_order_not_enough', { number, name });
    notifyOfOrder(ctx, number, id, message, `sold-elsewhere-${uuid}-${(variant ?? product).uuid}`);
  }
}
