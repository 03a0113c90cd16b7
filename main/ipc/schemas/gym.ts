/*
 * Checks what is sent about gym plans, memberships, check-ins, classes and bookings. Many channels
 * need no more than a record id or a customer id, so they use the same builder directly as their
 * table entry, and others extend the customer one with their own fields. Listing channels can be
 * called without input.
 */
import { z } from 'zod';
import { STANDINGS } from '../../../shared/gym/gym.ts';
import { calendarDay, id, optionalId, unroundedMoney } from './parts.ts';

/**
 * Not trimmed: spaces count towards the limit and reach the handler.
 */
const text = (longest: number) => z.string().max(longest).nullish();
/**
 * Bounds only the top. Zero, negative numbers and fractions pass on to the handler, unlike with
 * limit().
 */
const count = () => z.number().max(1_000_000).nullish();
/**
 * Whole numbers from 1 to 5000, or none: 0 is refused, null is not.
 */
const limit = () => z.int().min(1).max(5000).nullish();
const byId = () => z.object({ id });
const byMember = () => z.object({ customer_id: id });
const nothing = () => z.object({}).optional();

/**
 * prefault({}) runs {} through the schema when the input is undefined, so those handlers get an
 * object. The channels that use nothing() may hand on undefined instead.
 */
export const gymSchemas = {
  'gym.plans': () =>
    z.object({ include_inactive: z.boolean().optional(), customer_id: optionalId }).prefault({}),
  'gym.savePlan': () =>
    z.object({
      id: optionalId,
      name: z.string().max(120),
      description: text(1000),
      duration_days: z.number(),
      visit_limit: count(),
      price: unroundedMoney,
      is_active: z.boolean().optional(),
    }),
  'gym.archivePlan': byId,
  'gym.members': () =>
    z.object({ search: text(200), standing: z.enum(STANDINGS).nullish(), limit: limit() }).prefault({}),
  'gym.member': byMember,
  'gym.createPending': () =>
    byMember().extend({ plan_id: id, starts_on: calendarDay.nullish(), auto_renew: z.boolean().optional() }),
  'gym.startRenewal': byMember,
  'gym.freeze': byId,
  'gym.unfreeze': byId,
  'gym.cancel': () => z.object({ id, reason: z.string().max(500) }),
  'gym.setAutoRenew': () => z.object({ id, on: z.boolean() }),
  'gym.checkIn': () => byMember().extend({ override_reason: text(500) }),
  'gym.removeCheckIn': byId,
  'gym.checkins': () =>
    z.object({ customer_id: optionalId, date: calendarDay.nullish(), limit: limit() }).prefault({}),
  'gym.classes': () =>
    z.object({ from: calendarDay.nullish(), to: calendarDay.nullish(), trainer_id: optionalId }).prefault({}),
  'gym.saveClass': () =>
    z.object({
      id: optionalId,
      name: z.string().max(120),
      trainer_id: optionalId,
      starts_at: text(40),
      duration_minutes: count(),
      capacity: count(),
      location: text(200),
      notes: text(2000),
    }),
  'gym.cancelClass': byId,
  'gym.book': () => byMember().extend({ class_id: id }),
  'gym.setBooking': () => z.object({ id, status: z.string().max(40) }),
  'gym.insights': nothing,
  'gym.remindDues': nothing,
};
