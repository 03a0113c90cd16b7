/*
 * Keeps the service schedules of assets, logs the services done and finds those that are due. A
 * schedule holds the moment and the run hours of its last service, and both intervals count from
 * there. Logging a service moves these two on, which ends its being due and also makes the act of
 * the next service a different one.
 */
import { maintenanceDue, type ServiceDue } from '../../../shared/fashion/equipment.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, writtenInAct } from '../../db/sameAct.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireMoment } from '../../moments.ts';
import { audit } from '../audit/audit.ts';
import { requireAsset, setCondition } from './assets.ts';
import { payExpense, REPAIRS } from './payExpense.ts';
import type { DueService } from './records.ts';

function requireSchedule(ctx: ServiceContext, id: number) {
  return requireRow(ctx, 'asset_maintenance', id, msg('errors.missing.service'));
}

/** A new schedule counts from now and from the meter's reading. An edit leaves its counts alone. */
export function saveSchedule(ctx: ServiceContext, input: ChannelData<'equipment.saveSchedule'>): number {
  requireUser(ctx);
  const { id, asset_id, interval_days = null, interval_hours = null } = input;
  const task = input.task.trim();
  if (!task) throw invalid(msg('errors.equipment.what_service'));
  // Zero counts as no interval, so a schedule has at least one that can fall due.
  if (!interval_days && !interval_hours) throw invalid(msg('errors.equipment.say_how_often_every_so_many'));
  const asset = requireAsset(ctx, asset_id);
  // A schedule can't move to another asset: its id sent with a different asset is answered as
  // missing.
  if (id && requireSchedule(ctx, id).asset_id !== asset_id) throw notFound(msg('errors.missing.service'));
  // Only an insert uses this. A moment that is sent takes the place of now as the start of the
  // calendar count.
  const last_done_at = input.last_done_at ? requireMoment(input.last_done_at, 'last_done_at') : now();

  // An edit writes all of these, so an interval left out is cleared and an is_active left out
  // switches the schedule on.
  const fields = { asset_id, task, interval_days, interval_hours, is_active: input.is_active !== false };
  return ctx.db.transaction(() => {
    if (id) updateRow(ctx, 'asset_maintenance', id, fields);
    const savedId =
      id ?? insertRow(ctx, 'asset_maintenance', { ...fields, last_done_at, last_hours: asset.run_hours });
    audit(ctx, 'equipment.schedule_saved', 'fixed_asset', asset_id, null, fields);
    return savedId;
  });
}

/** Pays for the service and starts both counts of its schedule again. */
export function logService(ctx: ServiceContext, input: ChannelData<'equipment.logService'>): void {
  const user = requireUser(ctx);
  const { maintenance_id, last_done_at: known, hours: meter, cost = 0, note, ...payment } = input;
  const { uuid, task, asset_id, last_done_at } = requireSchedule(ctx, maintenance_id);
  // Two computers that log the next service at the same cost have paid one bill. It may arrive before its schedule.
  const act = [uuid, 'service', last_done_at, String(cost)];
  // The caller may send the last service it knew of. If the stored one differs, somebody has
  // logged a service since, and paying again would pay twice. Without it this check is skipped.
  const isLogged = known !== undefined && known !== last_done_at;
  if (isLogged || writtenInAct(ctx.db, 'expenses', act))
    throw invalid(msg('errors.equipment.serviced_meanwhile'));
  const asset = requireAsset(ctx, asset_id);
  const hours = meter ?? asset.run_hours;
  ctx.db.transaction(() => {
    // The asset's meter only goes up here: at 120 stored hours a reading of 130 is written, one of
    // 110 is not.
    if (hours > asset.run_hours) updateRow(ctx, 'fixed_assets', asset_id, { run_hours: hours });
    const description = `${task} · ${asset.name}`;
    const done_at = now();
    asSameAct(ctx, act, () => {
      const outlay = { category: REPAIRS, amount: cost, description, ...payment };
      // The expense comes before the log line, which holds its id. A free service books none and
      // logs null.
      const expense_id = cost > 0 ? payExpense(ctx, outlay) : null;
      const line = {
        maintenance_id,
        done_at,
        hours,
        cost,
        note: note || null,
        user_id: user.id,
        expense_id,
      };
      insertRow(ctx, 'asset_maintenance_log', line, false);
    });
    updateRow(ctx, 'asset_maintenance', maintenance_id, { last_done_at: done_at, last_hours: hours });
    // Other conditions stay, so servicing an asset that is under repair doesn't make it good.
    if (asset.condition === 'needs_service') setCondition(ctx, asset, 'good');
    audit(ctx, 'equipment.serviced', 'fixed_asset', asset_id, null, { task, cost });
  });
}

/** The services that are due by the calendar within some days, or whose run hours are used up. */
export function dueServices(ctx: ServiceContext, at = now(), withinDays = 3): DueService[] {
  // At noon on the 10th, 3 days give noon on the 13th. The query compares a bare date with this
  // text, and the shorter text sorts first, so a service due at any time on the 13th is included.
  const horizon = new Date(Date.parse(at) + withinDays * 86_400_000).toISOString();
  // The query only narrows the choice. It lets through every schedule with an hour interval,
  // whatever its meter says, and maintenanceDue then decides, taking the horizon as its present
  // moment.
  return ctx.db
    .prepare<Omit<DueService, keyof ServiceDue>>(
      `SELECT m.*, a.name AS asset_name, a.run_hours, a.assigned_user_id
       FROM asset_maintenance m JOIN fixed_assets a ON a.id = m.asset_id
       WHERE m.is_active = 1 AND m.deleted_at IS NULL AND a.status = 'active' AND a.deleted_at IS NULL
         AND (m.interval_hours IS NOT NULL OR COALESCE(date(m.last_done_at, m.interval_days || ' days'), '') <= ?)
       ORDER BY a.name COLLATE NOCASE, m.id`,
    )
    .all(horizon)
    .map((schedule) => ({ ...schedule, ...maintenanceDue(schedule, schedule.run_hours, horizon) }))
    .filter(({ due }) => due);
}
