/*
 * Records fuel and reports what machines cost to run. Logging fuel pays an expense, keeps its id
 * in the log and moves the generator's meter, all in one transaction. The report adds up repairs,
 * services and fuel for each machine over a span of days, reading their costs through `paidCost`.
 */
import { assetTypeLabel } from '../../../shared/fashion/equipment.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, endOf, today } from '../settings/clock.ts';
import { FUEL, paidCost, payExpense } from './payExpense.ts';
import type { RunningCost } from './records.ts';
import { REGISTER_ORDER } from './register.ts';

/** Pays for fuel, and adds the hours run to the generator's meter. The generator need not be in the register. */
export function logFuel(ctx: ServiceContext, input: ChannelData<'equipment.fuel'>): number {
  const user = requireUser(ctx);
  const { asset_id = null, litres, cost, hours_run = 0, note, ...payment } = input;
  // Written as a negation so that NaN is refused too, which `litres <= 0` would let through.
  if (!(litres > 0)) throw invalid(msg('errors.equipment.how_many_litres'));
  if (!(cost > 0)) throw invalid(msg('errors.equipment.what_did_cost'));
  return ctx.db.transaction(() => {
    const asset = asset_id
      ? requireRow(ctx, 'fixed_assets', asset_id, msg('errors.missing.generator'))
      : null;
    const description = asset ? `${litres} L · ${asset.name}` : `${litres} L`;
    // The expense is paid while the row is being put together, since the log needs its id. If the
    // payment is refused, neither the log nor the meter changes.
    const id = insertRow(ctx, 'fuel_logs', {
      asset_id,
      log_date: today(ctx),
      litres,
      cost,
      hours_run,
      note: note || null,
      expense_id: payExpense(ctx, { category: FUEL, amount: cost, description, ...payment }),
      user_id: user.id,
    });
    // Hours run are added to the reading, whereas `recordHours` replaces it: 1,180 and 3 more make
    // 1,183.
    if (asset && hours_run > 0)
      updateRow(ctx, 'fixed_assets', asset.id, { run_hours: tidyQuantity(asset.run_hours + hours_run) });
    audit(ctx, 'equipment.fuel', 'fixed_asset', asset_id, null, { litres, cost });
    return id;
  });
}

/**
 * A row as the query returns it; the label, the fuel per hour and the total are added afterwards.
 */
type Spent = Omit<RunningCost, 'type_label' | 'fuel_per_hour' | 'total'> & {
  asset_type: string | null;
  hours_run: number;
};

/** What each machine cost from one day to another. A repair counts on the day it was reported, paid or not. */
export function costReport(ctx: ServiceContext, from: string, to: string): RunningCost[] {
  // Repairs and services carry a moment and are compared with these limits, the end excluded. Fuel
  // carries a plain date, so it uses `from` and `to` themselves, both included.
  const [start, end] = [beginningOf(ctx, from), endOf(ctx, to)];
  // Each kind of cost fills its own column and puts 0 in the others, then the rows are stacked:
  // two repairs and three fuel logs make five rows, where a join would make six and count amounts
  // twice. An open repair counts its downtime up to now. Fuel without a machine falls out at the
  // join with the assets. The values passed must follow the order of the question marks. A machine
  // that cost nothing stays in the report if it was out of order.
  return ctx.db
    .prepare<Spent>(
      `WITH spent (asset_id, repairs, downtime, services, fuel, hours_run) AS (
         SELECT asset_id, ${paidCost('r')}, iif(resolved_at IS NULL, (julianday(?) - julianday(reported_at)) * 24, downtime_hours), 0, 0, 0
           FROM asset_repairs r WHERE deleted_at IS NULL AND reported_at >= ? AND reported_at < ?
         UNION ALL SELECT m.asset_id, 0, 0, ${paidCost('l')}, 0, 0
           FROM asset_maintenance_log l JOIN asset_maintenance m ON m.id = l.maintenance_id
           WHERE l.done_at >= ? AND l.done_at < ?
         UNION ALL SELECT asset_id, 0, 0, 0, ${paidCost('f')}, hours_run
           FROM fuel_logs f WHERE deleted_at IS NULL AND log_date BETWEEN ? AND ?)
       SELECT a.id, a.name, a.asset_type, TOTAL(repairs) AS repairs, ROUND(TOTAL(downtime), 1) AS downtime_hours,
         TOTAL(services) AS services, TOTAL(fuel) AS fuel, TOTAL(hours_run) AS hours_run
       FROM spent JOIN fixed_assets a ON a.id = spent.asset_id WHERE a.deleted_at IS NULL
       GROUP BY a.id ORDER BY ${REGISTER_ORDER}`,
    )
    .all(now(), start, end, start, end, from, to)
    .map(({ asset_type, hours_run, ...row }) => ({
      ...row,
      type_label: assetTypeLabel(asset_type),
      fuel_per_hour: hours_run > 0 ? roundMoney(row.fuel / hours_run) : null,
      total: row.repairs + row.services + row.fuel,
    }))
    .filter(({ total, downtime_hours }) => total !== 0 || downtime_hours !== 0);
}
