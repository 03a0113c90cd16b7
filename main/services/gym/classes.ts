/*
 * Keeps the timetable of classes and the places that members hold in them. Classes are read
 * through readClasses, which attaches the bookings and counts the places taken, so the checks in
 * book and saveClass rest on the same count. Whatever changes a class or a booking does so in a
 * transaction and reads the class again to hand back its new state. leaveClasses works from the
 * other side: it starts from a member's memberships and gives up the places they no longer cover.
 */
import { addDays } from '../../../shared/days.ts';
import { BOOKING_STATUSES } from '../../../shared/gym/gym.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import { assertLink, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireMoment } from '../../moments.ts';
import { audit } from '../audit/audit.ts';
import { beginningOf, dayOf, endOf, today } from '../settings/clock.ts';
import { getMember, membershipsOf } from './members.ts';
import type { GymClass, GymClassBooking } from './records.ts';
import { holdsUp } from './standing.ts';

/** The classes of a day and the seven after it, unless `to` says otherwise. Cancelled ones are listed too. */
export function listClasses(ctx: ServiceContext, query: ChannelData<'gym.classes'> = {}): GymClass[] {
  const from = query.from ?? today(ctx);
  const { conditions, params, where } = filters();
  // Both days are included. From the 1st without `to`, the range runs to the end of the 8th, which
  // makes eight days.
  const to = query.to ?? addDays(from, 7);
  where('k.starts_at >= ? AND k.starts_at < ?', beginningOf(ctx, from), endOf(ctx, to));
  if (query.trainer_id) where('k.trainer_id = ?', query.trainer_id);
  return readClasses(ctx, conditions.join(' AND '), params);
}

/**
 * A deleted class counts as missing, because readClasses leaves it out. The result carries
 * bookings and booked, which the callers check against.
 */
function requireClass(ctx: ServiceContext, id: number): GymClass {
  const [found] = readClasses(ctx, 'k.id = ?', [id]);
  if (!found) throw notFound(msg('errors.gym.class_missing'));
  return found;
}

/**
 * Takes two queries however many classes there are: one for the classes and one for all their
 * bookings, which are then grouped by class. The condition becomes part of the SQL text, so it
 * must be fixed text, with its values in params.
 */
function readClasses(ctx: ServiceContext, condition: string, params: readonly SqlParam[]): GymClass[] {
  const classes = ctx.db
    .prepare<Omit<GymClass, 'bookings' | 'booked'>>(
      `SELECT k.*, u.full_name AS trainer_name FROM gym_classes k LEFT JOIN users u ON u.id = k.trainer_id
       WHERE k.deleted_at IS NULL AND ${condition} ORDER BY k.starts_at, k.id`,
    )
    .all(...params);
  // The ids travel as one JSON array, so the statement keeps a single parameter for a day as for a
  // year. Without classes the array is empty and no booking is found.
  const allBookings = ctx.db
    .prepare<GymClassBooking & { class_id: number }>(
      `SELECT b.*, c.name AS customer_name FROM gym_class_bookings b CROSS JOIN customers c ON c.id = b.customer_id
       WHERE b.class_id IN (SELECT value FROM json_each(?)) ORDER BY b.booked_at, b.id`,
    )
    .all(JSON.stringify(classes.map(({ id }) => id)));
  const byClass = Map.groupBy(allBookings, ({ class_id }) => class_id);
  return classes.map((found) => {
    const bookings = byClass.get(found.id) ?? [];
    // A cancelled booking stays in the list but frees its place. One 'booked' and one 'cancelled'
    // give two bookings and a booked count of 1.
    return { ...found, bookings, booked: bookings.filter(({ status }) => status !== 'cancelled').length };
  });
}

export function saveClass(ctx: ServiceContext, input: ChannelData<'gym.saveClass'>): GymClass {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.gym.class_name_required'), { field: 'name' });
  // Odd numbers are brought into range here instead of being refused: a capacity of 0 becomes 1,
  // and a duration of 1000 minutes becomes 600. Left out, they become 20 places and 60 minutes.
  const values = {
    name,
    starts_at: requireMoment(input.starts_at ?? '', 'starts_at', msg('errors.gym.bad_time')),
    capacity: Math.max(1, Math.round(input.capacity ?? 20)),
    duration_minutes: Math.min(600, Math.max(5, Math.round(input.duration_minutes ?? 60))),
    trainer_id: input.trainer_id ?? null,
    location: input.location?.trim() || null,
    notes: input.notes?.trim() || null,
  };
  return ctx.db.transaction(() => {
    // Read inside the transaction, so that the booked count compared below belongs to the same
    // state that gets updated.
    const stored = input.id ? requireClass(ctx, input.id) : null;
    assertLink(ctx, 'users', values.trainer_id, stored?.trainer_id, msg('errors.missing.person'));
    if (!stored) {
      const id = insertRow(ctx, 'gym_classes', { ...values, status: 'scheduled' });
      audit(ctx, 'gym.class_scheduled', 'gym_class', id, null, { name, starts_at: values.starts_at });
      return requireClass(ctx, id);
    }
    const { id, booked } = stored;
    // Nobody loses a place through an edit. With 2 booked, a capacity of 2 is accepted and 1 is
    // refused.
    if (values.capacity < booked)
      throw invalid(msg('errors.gym.capacity_below_booked', { booked }), { field: 'capacity' });
    // The values hold no status, so editing a cancelled class does not bring it back.
    updateRow(ctx, 'gym_classes', id, values);
    return requireClass(ctx, id);
  });
}

/**
 * Changes the status alone. The bookings keep theirs and the class stays in the list, while book
 * refuses it from now on.
 */
export function cancelClass(ctx: ServiceContext, id: number): GymClass {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    requireClass(ctx, id);
    updateRow(ctx, 'gym_classes', id, { status: 'cancelled' });
    audit(ctx, 'gym.class_cancelled', 'gym_class', id);
    return requireClass(ctx, id);
  });
}

/** Booking uses up no visit, and booking twice changes nothing. */
export function book(ctx: ServiceContext, classId: number, customerId: number): GymClass {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const found = requireClass(ctx, classId);
    if (found.status === 'cancelled') throw invalid(msg('errors.gym.class_cancelled'));
    const earlier = found.bookings.find(({ customer_id }) => customer_id === customerId);
    // Must come before the capacity check. Otherwise somebody who already holds a place in a full
    // class would be told that it is full.
    if (earlier && earlier.status !== 'cancelled') return found;
    if (found.booked >= found.capacity) throw invalid(msg('errors.gym.class_full'));
    const day = dayOf(ctx, found.starts_at);
    // The whole history is searched, so a renewal that is already paid covers a class next month.
    // First and last day both count, and visits left play no part.
    const covered = getMember(ctx, customerId).history.some(
      ({ status, starts_on, ends_on }) => status === 'active' && starts_on <= day && day <= ends_on,
    );
    if (!covered) throw invalid(msg('errors.gym.no_membership_on_day'));

    const booking = { class_id: classId, customer_id: customerId, status: 'booked', booked_at: now() };
    // A cancelled booking is taken up again instead of joined by a second row, so booking again
    // leaves one row for each member and class. The new booked_at moves the member behind those
    // who booked in the meantime.
    if (earlier) updateRow(ctx, 'gym_class_bookings', earlier.id, booking, false);
    else insertRow(ctx, 'gym_class_bookings', booking, false);
    return afterBookingChange(ctx, classId);
  });
}

/** Takes attendance. It checks nobody in at the door. */
export function setBooking(ctx: ServiceContext, id: number, status: string): GymClass {
  requireUser(ctx);
  if (!BOOKING_STATUSES.some((known) => known === status)) throw invalid(msg('errors.gym.bad_status'));
  return ctx.db.transaction(() => {
    const { class_id } = requireRow(ctx, 'gym_class_bookings', id, msg('errors.gym.booking_missing'));
    updateRow(ctx, 'gym_class_bookings', id, { status }, false);
    return afterBookingChange(ctx, class_id);
  });
}

/** Gives up a member's places in coming classes that none of their memberships lasts until, or only paused ones. */
export function leaveClasses(ctx: ServiceContext, customerId: number): void {
  const memberships = membershipsOf(ctx, customerId);
  // A membership that another one holds up, such as a renewal waiting behind a paused one, covers
  // nothing yet and must not keep a place.
  const lastDays = memberships
    .filter(({ status }) => status !== 'cancelled' && status !== 'frozen')
    .filter((one) => !memberships.some((other) => holdsUp(other, one)))
    .map(({ ends_on }) => ends_on);
  // Only places still marked 'booked' in classes that have yet to start are looked at, so
  // attendance already taken stays as it is.
  const places = ctx.db
    .prepare<{ id: number; class_id: number; starts_at: string }>(
      `SELECT b.id, b.class_id, k.starts_at FROM gym_class_bookings b JOIN gym_classes k ON k.id = b.class_id
       WHERE b.customer_id = ? AND b.status = 'booked' AND k.starts_at > ?`,
    )
    .all(customerId, now());
  for (const { id, class_id, starts_at } of places) {
    // The last day still counts. A membership that lasts until the 14th keeps a class on the 14th
    // and gives up one on the 15th. With no membership left, the list is empty and every place
    // found above goes.
    if (lastDays.some((last) => last >= dayOf(ctx, starts_at))) continue;
    updateRow(ctx, 'gym_class_bookings', id, { status: 'cancelled' }, false);
    afterBookingChange(ctx, class_id);
  }
}

/** Bookings sync inside their class, so the class is marked as changed. */
function afterBookingChange(ctx: ServiceContext, classId: number): GymClass {
  updateRow(ctx, 'gym_classes', classId, {});
  // Read after the change, so the caller gets the new count of places taken.
  return requireClass(ctx, classId);
}
