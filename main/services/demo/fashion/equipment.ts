/*
 * Registers the workshop's machines, then gives some of them a history of maintenance, fuel and
 * faults. Registration comes first because those records refer to a machine by its id. Costs are
 * written in naira and go through `money`, and serial numbers count up from one start value, whose
 * first number also tells whether the machines are already there.
 */
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { registerEquipment } from '../../equipment/assets.ts';
import { logFuel } from '../../equipment/costs.ts';
import { saveSchedule } from '../../equipment/maintenance.ts';
import { reportFault } from '../../equipment/repairs.ts';
import { dayAt, type House } from './house.ts';
import type { Staff } from './staff.ts';

type Extras = Pick<ChannelData<'equipment.register'>, 'assigned_user_id' | 'run_hours'>;

/** Ten machines: one overdue for its service, one down, and a generator that counts its hours. */
export function seedEquipment({ ctx, money }: House, staff: Staff): void {
  let serial = 1000;
  // Looks for the first serial number, SN-1000. If it exists, the schedules, fuel and fault are
  // skipped as well, so nothing is doubled.
  if (ctx.db.prepare('SELECT 1 FROM fixed_assets WHERE serial_no = ?').get(`SN-${serial}`)) return;
  // Takes the next serial number at each call, so the order of the calls below decides which
  // machine gets which.
  const add = (
    name: string,
    asset_type: string,
    cost: number,
    life_months: number,
    location: string,
    extras?: Extras,
  ) =>
    registerEquipment(ctx, {
      name,
      asset_type,
      cost: money(cost),
      life_months,
      location,
      purchase_date: '2025-06-01',
      serial_no: `SN-${serial++}`,
      ...extras,
    });

  // The id is kept for the service schedule further down.
  const first = add('Juki DDL-8700 #1', 'industrial_machine', 450_000, 60, 'Bay 1', {
    assigned_user_id: staff.firstTailor,
  });
  add('Juki DDL-8700 #2', 'industrial_machine', 450_000, 60, 'Bay 1', {
    assigned_user_id: staff.secondTailor,
  });
  add('Singer heavy duty', 'straight_machine', 180_000, 48, 'Bay 2');
  add('Brother overlocker', 'overlocker', 320_000, 60, 'Bay 2');
  add('Juki interlock', 'interlock', 520_000, 60, 'Bay 2');
  const buttonHole = add('Button-hole machine', 'buttonhole', 680_000, 72, 'Bay 3');
  add('Tajima embroidery', 'embroidery_machine', 4_500_000, 96, 'Embroidery room');
  add('Silver Star steam iron', 'iron', 95_000, 24, 'Finishing');
  const generator = add('Mikano 20kVA', 'generator', 6_500_000, 96, 'Yard', { run_hours: 1180 });
  add('Dress form (size 12)', 'mannequin', 45_000, 36, 'Showroom');

  // Last done 16 days ago with an interval of 14, so it is two days overdue.
  saveSchedule(ctx, { asset_id: first, task: 'Oil and clean', interval_days: 14, last_done_at: dayAt(-16) });
  // Counted in running hours instead of days, which is why the generator is registered with
  // `run_hours`.
  saveSchedule(ctx, { asset_id: generator, task: 'Oil and filter change', interval_hours: 250 });
  logFuel(ctx, { asset_id: generator, litres: 60, cost: money(72_000), hours_run: 9, paid_from: 'bank' });
  logFuel(ctx, { asset_id: generator, litres: 45, cost: money(54_000), hours_run: 7, paid_from: 'bank' });
  reportFault(ctx, { asset_id: buttonHole, fault: 'Knife not cutting clean button-holes' });
}
