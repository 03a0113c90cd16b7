import { today } from '../today.ts';
import type { TradeCase } from './tradeCase.ts';

// Begun at any hour of the day: who pays before their time is still expected.
const haircut = () => ({ service: 'Haircut', price: 2500, starts_at: `${today()}T00:00:00` });

export const appointmentCase: TradeCase = {
  kind: 'appointment',
  shop: { type: 'salon' },
  part: 'charge',
  total: 2500,
  statuses: { paid: 'done', reopened: 'done' },
  create: (shop, customer_id) => shop.call('appointments.save', { ...haircut(), customer_id }),
  reprice: (shop, id) =>
    shop.call('appointments.save', { ...haircut(), id, customer_name: 'Amina', price: 3000 }),
  cancel: (shop, id) => shop.call('appointments.setStatus', { id, status: 'cancelled' }),
};
