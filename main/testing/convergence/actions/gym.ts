/*
 * Sells, pays for and cancels memberships, checks members in and books them into classes. A sale
 * leaves a pending membership, which a later step pays for or cancels; check-ins and bookings draw
 * from the memberships.
 */
import { now } from '../../../db/time.ts';
import type { DomainActions } from '../computer.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

/**
 * Tests the customer_id of a membership, so that nobody whose customer record was deleted is
 * checked in or booked.
 */
const MEMBER = 'customer_id IN (SELECT id FROM customers WHERE deleted_at IS NULL)';
const UNPAID = `status = 'pending'`;

export const gymActions: DomainActions = {
  modules: ['gym', 'gym_pro'],
  actions: {
    'sell a membership of a new plan': async ({ shop, any, unique }) => {
      // Passes over customers who already have a pending membership, so this step does not give
      // them a second one.
      const customer_id = any(
        'customers',
        `${NAMED_CUSTOMERS} AND id NOT IN (SELECT customer_id FROM gym_memberships WHERE ${UNPAID})`,
      ).id;
      const plan = await shop.call('gym.savePlan', {
        name: unique('Plan'),
        duration_days: 30,
        visit_limit: 10,
        price: 3000,
      });
      await shop.call('gym.createPending', { customer_id, plan_id: plan.id });
    },
    'pay for a membership': (computer) =>
      payForWork(computer, {
        kind: 'gym_membership',
        id: computer.any('gym_memberships', UNPAID).id,
        part: 'full',
      }),
    'cancel an unpaid membership': ({ shop, any }) =>
      shop.call('gym.cancel', { id: any('gym_memberships', UNPAID).id, reason: 'Never came' }),
    'check a member in': ({ shop, any }) =>
      shop.call('gym.checkIn', { customer_id: any('gym_memberships', MEMBER).customer_id }),
    'take a visit back': ({ shop, any }) =>
      shop.call('gym.removeCheckIn', { id: any('gym_checkins', 'deleted_at IS NULL').id }),
    'schedule a class and book a member': async ({ shop, till, any, unique }) => {
      // The class starts now, so the membership must be active and must have begun by today.
      const { customer_id } = any(
        'gym_memberships',
        `status = 'active' AND starts_on <= date('now') AND ${MEMBER}`,
      );
      const trainer_id = till.personId('manager');
      const { id } = await shop.call('gym.saveClass', {
        name: unique('Class'),
        starts_at: now(),
        trainer_id,
      });
      // Booking needs the id of the class saved above.
      await shop.call('gym.book', { class_id: id, customer_id });
    },
  },
};
