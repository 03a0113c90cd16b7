import { addDays } from '../../../shared/days.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { isMadeHere } from '../../db/madeHere.ts';
import { now } from '../../db/time.ts';
import { notify } from '../notifications/notifications.ts';

/** A computer that joins the business reads returns of all years, which were looked into long ago. */
const DAYS = 30;

/** SQL for whether more came back of a return's sale than was sold. */
export const RETURNED_TWICE = `EXISTS (SELECT 1 FROM sales s WHERE s.id = sale_returns.sale_id AND (s.status = 'voided'
  OR EXISTS (SELECT 1 FROM sale_items WHERE sale_id = s.id AND returned_quantity > quantity)))`;

type Returned = { id: number; uuid: string; receipt_no: string; device_id: string };

/**
 * Two computers that worked apart may each have taken the same goods back: both returned them, or one voided the sale.
 * Only people know what came back and how much money went out, so both stay in the books.
 */
export function reportReturnedTwice(ctx: ServiceContext, returnIds: number[]): void {
  const sales = ctx.db
    .prepare<Returned>(
      `SELECT s.id, s.uuid, s.receipt_no, r.device_id FROM sale_returns r JOIN sales s ON s.id = r.sale_id
       WHERE r.id IN (SELECT value FROM json_each(?)) AND MAX(r.created_at, COALESCE(s.voided_at, '')) > ?`,
    )
    .all(JSON.stringify(returnIds), addDays(now().slice(0, 10), -DAYS));
  for (const { id, uuid, receipt_no: number, device_id } of sales) {
    notify(ctx, {
      kind: 'sale_returned_twice',
      title: english('notifications.notice.returned_twice', { number }),
      body: english('notifications.notice.returned_twice_help'),
      level: 'warning',
      entity: 'sale',
      entity_id: id,
      dedupe_key: `returned-twice-${uuid}`,
      push: isMadeHere(ctx, device_id),
    });
  }
}
