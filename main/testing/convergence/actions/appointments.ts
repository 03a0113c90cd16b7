import type { DomainActions } from '../computer.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

export const appointmentActions: DomainActions = {
  modules: ['appointments'],
  actions: {
    'book an appointment': ({ shop, till, any, int }) =>
      shop.call('appointments.save', {
        customer_id: any('customers', NAMED_CUSTOMERS).id,
        service: 'Haircut',
        price: 2500,
        staff_user_id: till.personId('manager'),
        starts_at: `2031-03-${int(10, 28)}T${int(10, 18)}:00:00`,
      }),
    'charge an appointment': (computer) =>
      payForWork(computer, {
        kind: 'appointment',
        id: computer.any('appointments', `status = 'booked' AND price > 0`).id,
        part: 'charge',
      }),
  },
};
