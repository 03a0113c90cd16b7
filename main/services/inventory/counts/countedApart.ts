import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { isMadeHere } from '../../../db/madeHere.ts';
import { notify } from '../../notifications/notifications.ts';
import { dayOf } from '../../settings/clock.ts';
import { storedGoods } from '../goods.ts';
import { correctedBefore } from './corrections.ts';

/** SQL for which of the `stock_movements` brought goods without anybody being asked whether a count had found them before. */
export const MAYBE_COUNTED = `(movement_type IN ('purchase', 'transfer_in') AND reference_type IN ('goods_receipt', 'stock_transfer') AND moved_at IS NULL
  AND created_at > DATE('now', '-30 days'))`;

type Arrived = {
  product_id: number;
  variant_id: number | null;
  warehouse_id: number;
  quantity: number;
  booked_at: string;
  received_on: string | null;
  sent_at: string | null;
};

/** The batches of one document are one delivery. */
const ARRIVED = `SELECT m.product_id, m.variant_id, m.warehouse_id, SUM(m.quantity) AS quantity, MIN(m.created_at) AS booked_at,
    g.received_on, t.dispatched_at AS sent_at
  FROM stock_movements m LEFT JOIN goods_receipts g ON m.reference_type = 'goods_receipt' AND g.id = m.reference_id
    LEFT JOIN stock_transfers t ON m.reference_type = 'stock_transfer' AND t.id = m.reference_id
  WHERE m.id IN (SELECT id FROM stock_movements WHERE id IN (SELECT value FROM json_each(?)) AND ${MAYBE_COUNTED})
  GROUP BY m.reference_type, m.reference_id, m.product_id, m.variant_id, m.warehouse_id`;

/**
 * Who enters goods is asked whether a count has found them before (`moveEntered`), but not where nobody had heard of that
 * count. Only people know, so the stock stays, and the computer that counted tells them to look.
 */
export function reportCountedApart(ctx: ServiceContext, movementIds: readonly number[]): void {
  for (const arrived of ctx.db.prepare<Arrived>(ARRIVED).all(JSON.stringify(movementIds))) {
    const bookedOn = dayOf(ctx, arrived.booked_at);
    const [seen] = correctedBefore(ctx, arrived, arrived.received_on ?? bookedOn, bookedOn);
    if (!seen || seen.at >= arrived.booked_at || !isMadeHere(ctx, seen.device_id)) continue;
    const { product, variant, name } = storedGoods(ctx, arrived);
    notify(ctx, {
      kind: 'stock_counted_apart',
      title: english('notifications.notice.counted_apart', { name }),
      body: english('notifications.notice.counted_apart_help'),
      level: 'warning',
      entity: 'product',
      entity_id: product.id,
      dedupe_key: `counted-apart-${(variant ?? product).uuid}-${seen.at}`,
    });
  }
}
