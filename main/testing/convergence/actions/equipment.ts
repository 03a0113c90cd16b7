/*
 * Registers machines, services and repairs them, depreciates them and reports some as lost.
 * Schedules and repairs use the id returned by the call before them, while the other steps draw a
 * stored row.
 */
import { today } from '../../today.ts';
import type { DomainActions } from '../computer.ts';

/**
 * Depreciation runs for January to April of next year, after the purchase dates set here: in 2030,
 * a draw of 3 gives 2031-03.
 */
export const equipmentActions: DomainActions = {
  actions: {
    async 'register a machine with a service schedule'({ shop, any, unique }) {
      const { id } = await shop.call('equipment.register', {
        name: unique('Machine'),
        asset_type: 'generator',
        cost: 50_000,
        purchase_date: today(),
        life_months: 60,
        paid_from: '2000',
        supplier_id: any('suppliers').id,
        assigned_user_id: any('users').id,
      });
      // The schedule belongs to the new machine, so it can only follow the registration.
      await shop.call('equipment.saveSchedule', { asset_id: id, task: 'Oil', interval_days: 30 });
    },
    'service a machine': ({ shop, any }) =>
      shop.call('equipment.logService', { maintenance_id: any('asset_maintenance').id, cost: 500 }),
    async 'repair a machine'({ shop, any }) {
      const { id } = await shop.call('equipment.reportFault', {
        asset_id: any('fixed_assets').id,
        fault: 'No power',
      });
      // Closes the very fault just reported, using its id.
      await shop.call('equipment.updateRepair', { id, status: 'fixed', cost: 900 });
    },
    'depreciate the machines': ({ shop, int }) =>
      shop.call('finance.depreciate', { month: `${Number(today().slice(0, 4)) + 1}-0${int(1, 4)}` }),
    'lose a machine': ({ shop, any }) =>
      shop.call('equipment.incident', {
        // Half of them stay, for the shops whose screens are looked at.
        asset_id: any('fixed_assets', `status = 'active' AND id % 2 = 0`).id,
        kind: 'lost',
      }),
  },
};
