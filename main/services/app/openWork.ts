import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { OPEN_TICKET } from '../laundry/tickets.ts';
import { OPEN_PREORDER } from '../readyToWear/preorders.ts';
import { OPEN_JOB } from '../repair/jobs.ts';
import { LIVE } from '../restaurant/orderRules.ts';
import { STANDING } from '../sales/held.ts';
import { today } from '../settings/clock.ts';
import type { OpenWork } from './records.ts';

/** What goes out of sight with each module: how many records are open, what was paid on them and what is owed. */
const OPEN_WORK: { readonly [Module in ModuleKey]?: string } = {
  laundry: `COUNT(*) AS records, TOTAL(deposit) AS paid, TOTAL(MAX(balance_due, 0)) AS owing
    FROM laundry_tickets w WHERE ${OPEN_TICKET}`,
  repair: `COUNT(*) AS records, TOTAL(deposit) AS paid, TOTAL(MAX(balance_due, 0)) AS owing
    FROM repair_jobs w WHERE ${OPEN_JOB}`,
  atelier: `COUNT(*) AS records, TOTAL(paid) AS paid, TOTAL(MAX(balance_due, 0)) AS owing
    FROM atelier_orders WHERE status = 'open' AND deleted_at IS NULL`,
  production: `COUNT(*) AS records, TOTAL(paid) AS paid, TOTAL(total - paid) AS owing
    FROM preorders o WHERE ${OPEN_PREORDER} AND deleted_at IS NULL`,
  restaurant: `COUNT(*) AS records, 0 AS paid, TOTAL(subtotal) AS owing FROM restaurant_orders o WHERE ${LIVE}`,
  layby: `COUNT(DISTINCT held_sale_id) AS records, TOTAL(amount) AS paid, 0 AS owing
    FROM layby_payments WHERE ${STANDING}`,
  cheques: `COUNT(*) AS records, 0 AS paid, TOTAL(amount) AS owing
    FROM cheques WHERE direction = 'received' AND status IN ('pending', 'deposited') AND deleted_at IS NULL`,
  appointments: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM appointments WHERE status = 'booked' AND starts_at >= (SELECT today FROM shop) AND deleted_at IS NULL`,
  inventory: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM stock_transfers WHERE status = 'dispatched' AND deleted_at IS NULL`,
};

/** Asked before these modules are switched off. */
export function openWorkOf(
  ctx: ServiceContext,
  { modules }: ChannelData<'business.unfinishedWork'>,
): OpenWork[] {
  return modules.flatMap((module) => {
    const sql = OPEN_WORK[module];
    const open =
      sql &&
      ctx.db
        .prepare<Omit<OpenWork, 'module'>>(`WITH shop (today) AS (VALUES (?)) SELECT ${sql}`)
        .get(today(ctx));
    return open && open.records > 0 ? { module, ...open } : [];
  });
}
