/*
 * Connects the equipment channels to the functions that do the work, and names the permission that
 * each one needs. Handlers only unpack the input. Those that create something answer with its id,
 * and changes wrapped in `after` answer with `done`.
 */
import { after, done, serve } from '../../ipc/registry.ts';
import { assign, recordHours, registerEquipment, updateEquipment } from './assets.ts';
import { costReport, logFuel } from './costs.ts';
import { incidentRegister, recordIncident } from './incidents.ts';
import { dueServices, logService, saveSchedule } from './maintenance.ts';
import { getEquipment, listEquipment } from './register.ts';
import { reportFault, updateRepair } from './repairs.ts';

export function registerEquipmentHandlers(): void {
  // Covers looking things up and what happens at the machine itself: hours, fuel and faults. `as
  // const` keeps the literal type of the permission, which would otherwise widen to string.
  const use = { permission: 'equipment.use' } as const;
  const manage = { permission: 'equipment.manage' } as const;

  serve('equipment.list', use, (ctx, { includeDisposed }) => listEquipment(ctx, includeDisposed));
  serve('equipment.get', use, (ctx, { id }) => getEquipment(ctx, id));
  // Marked `once`, as is fuel: running either a second time would buy or pay again.
  serve('equipment.register', { ...manage, once: true }, (ctx, input) => ({
    id: registerEquipment(ctx, input),
  }));
  // The id is split off because the rest of the patch is written as columns.
  serve(
    'equipment.update',
    manage,
    after((ctx, { id, ...patch }) => updateEquipment(ctx, id, patch), done),
  );
  serve(
    'equipment.assign',
    manage,
    after((ctx, { asset_id, user_id, note }) => assign(ctx, asset_id, user_id, note), done),
  );
  serve(
    'equipment.hours',
    use,
    after((ctx, { asset_id, hours }) => recordHours(ctx, asset_id, hours), done),
  );

  serve('equipment.saveSchedule', manage, (ctx, input) => ({ id: saveSchedule(ctx, input) }));
  serve('equipment.logService', manage, after(logService, done));
  serve('equipment.due', use, (ctx) => dueServices(ctx));

  serve('equipment.reportFault', use, (ctx, input) => ({ id: reportFault(ctx, input) }));
  serve('equipment.updateRepair', manage, after(updateRepair, done));
  serve('equipment.incident', manage, (ctx, input) => ({ id: recordIncident(ctx, input) }));
  serve('equipment.incidents', use, incidentRegister);

  serve('equipment.fuel', { ...use, once: true }, (ctx, input) => ({ id: logFuel(ctx, input) }));
  serve('equipment.costs', manage, (ctx, { from, to }) => costReport(ctx, from, to));
}
