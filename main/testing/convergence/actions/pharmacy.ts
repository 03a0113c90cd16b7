/*
 * Prescriptions for one unit of a product are prepared, and those awaiting payment are charged
 * through payForWork. Charging relies on an order that was prepared before and is still unpaid.
 */
import type { DomainActions } from '../computer.ts';
import { GOODS } from './catalogue.ts';
import { payForWork } from './sales.ts';

export const pharmacyActions: DomainActions = {
  modules: ['pharmacy'],
  actions: {
    'write up a prescription': ({ shop, any, unique }) =>
      shop.call('pharmacy.prepare', {
        lines: [{ product_id: any('products', GOODS).id, quantity: 1 }],
        patient_name: unique('Patient'),
      }),
    'charge a prescription': (computer) =>
      payForWork(computer, {
        kind: 'dispense',
        id: computer.any('dispense_orders', `status = 'awaiting_payment'`).id,
        part: 'charge',
      }),
  },
};
