/*
 * Books, charges, moves and updates appointments, and reverses their charges. A step draws a row
 * that fits its condition, then hands the row's id to a shop call, to payForWork or to the till.
 * The steps share no variables, so one leads to the next only through the stored rows: a charge
 * needs a booked appointment with a price, and a reversal needs one with a sale_id.
 */
import { type AppointmentStatus, NEXT } from '../../../../shared/appointments/appointments.ts';
import type { CheckoutResult } from '../../../services/sales/records.ts';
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
    'move an appointment': ({ shop, any, int }) => {
      const { id, service, price, customer_name } = any('appointments', `status = 'booked'`);
      // Bookings start in March and moves go to April, so a first move changes the date. Days 10
      // to 28 and hours 10 to 18 need no padding.
      const starts_at = `2031-04-${int(10, 28)}T${int(10, 18)}:00:00`;
      return shop.call('appointments.save', { id, service, price, customer_name, starts_at });
    },
    'see a client come, stay away or call off': ({ shop, any, int }) => {
      const { id, status } = any('appointments', `status IN ('booked', 'arrived')`);
      // NEXT lists what may follow the present status, so the draw below stays among those moves.
      const next = NEXT[status as AppointmentStatus];
      return shop.call('appointments.setStatus', { id, status: next[int(0, next.length - 1)]! });
    },
    'add details to an appointment': ({ shop, any }) =>
      shop.call('appointments.saveDetails', { id: any('appointments', `status <> 'cancelled'`).id }),
    'void or take back a charged appointment': async ({ shop, till, any, int }) => {
      const { sale_id } = any('appointments', 'sale_id > 0');
      // A 1 voids the sale; a 0 goes on to refund every line in full, so lines of 2 and 1 give [2,
      // 1].
      if (int(0, 1)) return till.voidSale(sale_id!);
      const sold = (await shop.call('sales.get', { id: sale_id! })) as unknown as CheckoutResult;
      return till.refund(
        sold,
        sold.items.map(({ quantity }) => quantity),
      );
    },
  },
};
