/*
 * Describes the input of two groups of calls: "waiters" for managing staff, shifts, tables and
 * settings, and "waiter" for the work on the floor. The username rule comes from the user schemas,
 * so an account made here follows the same one. Times that go through moment must carry an offset
 * or a Z and come out in UTC: 10:00 at +02:00 becomes 08:00Z. The parsed value is therefore the
 * one to compare, not the input.
 */
import { z } from 'zod';
import { WAITER_LIMITS } from '../../../shared/waiters/settings.ts';
import { ASSIGNMENT_ROLES, ORDER_STEPS } from '../../../shared/waiters/waiters.ts';
import { calendarDay, empty, id, optionalId, page, roundToSend, waiterItem } from './parts.ts';
import { username } from './users.ts';

/**
 * Missing, null and empty all pass here; the cap is the only rule.
 */
const text = (max: number) => z.string().max(max).nullish();
/**
 * The key has to exist in WAITER_LIMITS, or the code doesn't compile. Both ends of the range are
 * included, and fractions are refused.
 */
const limited = (key: keyof typeof WAITER_LIMITS) =>
  z.int().min(WAITER_LIMITS[key].min).max(WAITER_LIMITS[key].max);
/** Moments are compared as texts, so each is brought into the stored form. */
const moment = () => z.iso.datetime({ offset: true }).transform((given) => new Date(given).toISOString());
/**
 * Returns plain fields instead of a schema, so that createOrder and addToOrder can spread them
 * beside their own. items has to be sent but may be empty.
 */
const submission = () => ({
  items: z.array(waiterItem).max(200),
  send: z.boolean().optional(),
  /** What was held before, such as the next course, waits on. Otherwise it is sent with these items. */
  keep_held: z.boolean().optional(),
});

/**
 * saveSettings is partial, so a single switch can be sent alone, but a number that is sent must
 * lie within its limits. hired_on takes an empty text besides a calendar day, as a cleared date
 * field would send. saveShift takes its times as plain texts of up to 40 characters, without the
 * conversion that the shifts filter applies. The log reuses the common paging fields but drops
 * search and adds a level. For pickUp, the ticket and the order are both optional, so the schema
 * accepts either, both or neither.
 */
export const waiterSchemas = {
  'waiters.list': () => z.object({ include_terminated: z.boolean().optional() }),
  'waiters.get': () => z.object({ user_id: id }),
  // The service tests the status, the code and the account's secrets, and says what each must be.
  'waiters.save': () =>
    z.object({
      user_id: optionalId,
      account: z
        .object({
          full_name: z.string().max(200),
          username: username(),
          pin: text(40),
          password: text(200),
          branch_id: optionalId,
        })
        .nullish(),
      code: text(40),
      phone: text(40),
      email: text(160),
      employment_status: text(40),
      hired_on: z.union([calendarDay, z.literal('')]).nullish(),
      colour: text(40),
      note: text(1000),
    }),
  'waiters.shifts': () =>
    z.object({ from: moment().optional(), to: moment().optional(), user_id: optionalId }),
  'waiters.saveShift': () =>
    z.object({
      id: optionalId,
      user_id: id,
      starts_at: z.string().max(40),
      ends_at: z.string().max(40),
      section_id: optionalId,
      note: text(300),
    }),
  'waiters.deleteShift': () => z.object({ id }),
  'waiters.assignments': () => empty,
  'waiters.assign': () =>
    z.object({
      user_id: id,
      table_ids: z.array(id).max(1000),
      mode: z.enum(['replace', 'add']).optional(),
      role: z.enum(ASSIGNMENT_ROLES).optional(),
      note: text(300),
    }),
  'waiters.deleteAssignment': () => z.object({ user_id: id, table_id: id }),
  'waiters.transferTables': () =>
    z.object({ from_user_id: id, to_user_id: id, mode: z.enum(['move', 'cover']) }),
  'waiters.settings': () => empty,
  'waiters.saveSettings': () =>
    z
      .object({
        restrict_to_assigned: z.boolean(),
        allow_claim: z.boolean(),
        stale_minutes: limited('stale_minutes'),
        alert_on_ready: z.boolean(),
        nudge_auto: z.boolean(),
        nudge_first_seconds: limited('nudge_first_seconds'),
        nudge_every_seconds: limited('nudge_every_seconds'),
        nudge_max: limited('nudge_max'),
        ring_sound: z.boolean(),
        ring_volume: limited('ring_volume'),
        ring_vibrate: z.boolean(),
      })
      .partial(),
  'waiters.log': () =>
    page.omit({ search: true }).extend({ level: z.enum(['info', 'warn', 'error']).optional() }),
  'waiters.performance': () => z.object({ from: moment(), to: moment() }),
  'waiters.callWaiter': () =>
    z.object({ table_id: id, priority: z.enum(['normal', 'high']).optional(), message: text(300) }),
  'waiters.nudge': () => z.object({ ticket_id: id }),
  'waiters.pickups': () => z.object({ station: text(200) }),

  'waiter.floor': () => empty,
  'waiter.signIn': () => z.object({ device: text(120) }),
  'waiter.signOut': () => empty,
  'waiter.claimTable': () => z.object({ table_id: id }),
  'waiter.orders': () => z.object({ live: z.boolean().optional() }),
  'waiter.order': () => z.object({ id }),
  'waiter.createOrder': () =>
    z.object({
      table_id: optionalId,
      guest_count: z.int().min(1).max(99).optional(),
      note: text(500),
      ...submission(),
    }),
  'waiter.addToOrder': () => z.object({ order_id: id, ...submission() }),
  'waiter.sendOrder': roundToSend,
  'waiter.setStep': () => z.object({ order_id: id, step: z.enum(ORDER_STEPS) }),
  'waiter.alerts': () => z.object({ unread: z.boolean().optional(), limit: z.int().min(1).optional() }),
  'waiter.markAlerts': () => z.object({ all: z.boolean().optional(), ids: z.array(id).max(500).optional() }),
  'waiter.pickUp': () => z.object({ ticket_id: id.optional(), order_id: id.optional() }),
};
