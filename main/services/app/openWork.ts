/*
 * Counts the open records of modules, with the money paid and owed on them, so that somebody can
 * be told before the modules are switched off. Each module has at most one SQL fragment, the part
 * of a query after SELECT, and openWorkOf completes and runs it for the modules asked about.
 * Conditions such as OPEN_TICKET come from the services that own the records and rely on the table
 * aliases used in the fragments, so an alias can't be renamed here alone.
 */
import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { ServiceContext } from '../../context.ts';
import { OPEN_HELD_SALES, STANDING } from '../../db/heldSales.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { OPEN_TICKET } from '../laundry/tickets.ts';
import { OPEN_BATCH } from '../production/batches.ts';
import { OPEN_PREORDER } from '../readyToWear/preorders.ts';
import { OPEN_JOB } from '../repair/jobs.ts';
import { LIVE } from '../restaurant/orderRules.ts';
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
  production: `COUNT(*) AS records, TOTAL(paid) AS paid, TOTAL(owing) AS owing FROM (
    SELECT paid, total - paid AS owing FROM preorders o WHERE ${OPEN_PREORDER} AND deleted_at IS NULL
    UNION ALL SELECT 0, 0 FROM production_batches b WHERE ${OPEN_BATCH} AND deleted_at IS NULL)`,
  restaurant: `COUNT(*) AS records, 0 AS paid, TOTAL(subtotal) AS owing FROM restaurant_orders o WHERE ${LIVE}`,
  pharmacy: `COUNT(*) AS records, 0 AS paid, TOTAL(total) AS owing
    FROM dispense_orders WHERE status = 'awaiting_payment' AND deleted_at IS NULL`,
  layby: `COUNT(*) AS records, TOTAL(paid) AS paid, TOTAL(total - paid) AS owing FROM (
    SELECT total, (SELECT TOTAL(amount) FROM layby_payments WHERE held_sale_id = h.id AND ${STANDING}) AS paid
    FROM ${OPEN_HELD_SALES} h WHERE layby = 1)`,
  cheques: `COUNT(*) AS records, 0 AS paid, TOTAL(amount) AS owing
    FROM cheques WHERE direction = 'received' AND status IN ('pending', 'deposited') AND deleted_at IS NULL`,
  appointments: `COUNT(*) AS records, 0 AS paid, TOTAL(price) AS owing
    FROM appointments WHERE sale_id IS NULL AND deleted_at IS NULL AND (
      status IN ('booked', 'arrived') AND starts_at >= (SELECT today FROM shop) OR status = 'done' AND price > 0)`,
  suppliers: `COUNT(*) AS records, 0 AS paid, TOTAL(balance) AS owing
    FROM suppliers WHERE balance > 0`,
  purchasing: `COUNT(*) AS records, TOTAL(paid_total) AS paid, TOTAL(MAX(total - paid_total, 0)) AS owing
    FROM purchase_orders WHERE status IN ('approved', 'ordered', 'partially_received') AND deleted_at IS NULL`,
  gym: `COUNT(*) AS records, TOTAL(price_paid) AS paid, 0 AS owing FROM gym_memberships
    WHERE (status = 'frozen' OR status = 'active' AND ends_on >= (SELECT today FROM shop)) AND deleted_at IS NULL`,
  project_management: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM projects WHERE status IN ('planning', 'active', 'on_hold') AND deleted_at IS NULL`,
  delivery: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM deliveries WHERE status IN ('pending', 'out', 'failed') AND deleted_at IS NULL`,
  // What is sold meanwhile would stay for sale by its number.
  serials: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM product_serials WHERE status = 'in_stock' AND deleted_at IS NULL`,
  inventory: `COUNT(*) AS records, 0 AS paid, 0 AS owing
    FROM stock_transfers WHERE status = 'dispatched' AND deleted_at IS NULL`,
};

/** Asked before these modules are switched off. */
export function openWorkOf(
  ctx: ServiceContext,
  { modules }: ChannelData<'business.unfinishedWork'>,
): OpenWork[] {
  // Answers keep the order of the modules asked for; the empty array is how flatMap drops one.
  return modules.flatMap((module) => {
    // Modules without a fragment give undefined and are passed over. In several fragments MAX(x,
    // 0) works row by row, so an overpaid record doesn't lower the debt of another: balances of
    // 500 and -200 give 500 owing, not 300.
    const sql = OPEN_WORK[module];
    // The shop's day is bound once, in the one-row table shop, which a fragment can read with
    // (SELECT today FROM shop). Every query thus takes exactly one parameter, whether it looks at
    // the day or not, and a new fragment must not bring a placeholder of its own.
    const open =
      sql &&
      ctx.db
        .prepare<Omit<OpenWork, 'module'>>(`WITH shop (today) AS (VALUES (?)) SELECT ${sql}`)
        .get(today(ctx));
    // The fragments are aggregates without GROUP BY and give a row even when nothing matches, so
    // the count decides and not a missing row.
    return open && open.records > 0 ? { module, ...open } : [];
  });
}
