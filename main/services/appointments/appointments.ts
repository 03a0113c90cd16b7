/*
 * Books, changes and moves appointments through their statuses, each in one database transaction,
 * so a refusal at any step leaves nothing half written. A save first settles what is booked and
 * for whom, then measures how far the price lies below the list, asks for the right to give that,
 * and looks for a clash in the diary. Only then does it write the row, the custom fields and the
 * audit entry. Changes of an existing booking and of a status end by telling the registered
 * listeners, still inside the transaction.
 */
import {
  type AppointmentStatus,
  isCalledOff,
  isValidStart,
  NEXT,
  startOnShopClock,
} from '../../../shared/appointments/appointments.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pick } from '../../pick.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { getSettings } from '../settings/settings.ts';
import { billedProduct } from '../tradeWork/billing.ts';
import { requirePriceRight } from '../users/priceRights.ts';
import { clash } from './diary.ts';
import type { Appointment } from './records.ts';
import { servicePrice } from './serviceProducts.ts';

type Booking = ChannelData<'appointments.save'>;

/** Runs inside the transaction of the change, so one that throws undoes it. */
type AppointmentListener = (ctx: ServiceContext, appointment: Appointment) => void;

/**
 * Shared by the whole process and filled through onAppointmentChanged. Being a set, it calls a
 * function registered twice only once, in order of registration.
 */
const listeners = new Set<AppointmentListener>();

/** Hears of every appointment that was moved or took another status. */
export function onAppointmentChanged(listener: AppointmentListener): void {
  listeners.add(listener);
}

/**
 * Reads the row again rather than taking it from the caller, so it must come after the update:
 * listeners then see what was stored, including columns the change did not touch.
 */
function announceChange(ctx: ServiceContext, id: number): void {
  const appointment = requireAppointment(ctx, id);
  for (const listener of listeners) listener(ctx, appointment);
}

export function requireAppointment(ctx: ServiceContext, id: number): Appointment {
  return requireRow(ctx, 'appointments', id, msg('errors.missing.appointment')) as Appointment;
}

/**
 * Books an appointment or, with an id, changes it. A change writes the whole booking: what it leaves out is cleared. Once the
 * customer has come, its time stays, and until it is paid they may still have another service, price or person.
 */
export function saveAppointment(ctx: ServiceContext, input: Booking): number {
  const user = requireUser(ctx);
  return ctx.db.transaction(() => {
    // Null stands for a new booking from here on, and everything below that compares with the old
    // row depends on it.
    const stored = input.id ? requireAppointment(ctx, input.id) : null;
    const slot = checkedSlot(ctx, input, stored);
    const staff_user_id = input.staff_user_id ?? null;
    const booking = { ...contactOf(ctx, input, stored), ...slot, staff_user_id, note: input.note || null };
    assertLink(ctx, 'users', staff_user_id, stored?.staff_user_id, msg('errors.missing.person'));
    const { branch_id } = input;
    assertLink(ctx, 'branches', branch_id, stored?.branch_id, msg('errors.missing.branch'));
    // With a list price of 50, a stored price of 40 and a new one of 35, given is 15 and before is
    // 10. Both are passed on, so the right can be judged against what had been given already.
    const { list_price, shelf_price, given, before } = givenAway(ctx, booking, stored);
    const authorized_by = requirePriceRight(ctx, { given, before }, input.authorized_by);
    // An empty branch is left out instead of written as null. While price and service stay the
    // same, the old list price and approver are kept, so moving a booking does not replace them
    // with today's list price or the person moving it. Otherwise the price for anybody is stored,
    // even if the customer has a better one: shelf 60, customer 50, booked at 50 stores 60 with no
    // approver, since given is 0.
    const values = {
      ...booking,
      ...(branch_id && { branch_id }),
      ...(stored?.price === slot.price && stored.product_id === slot.product_id
        ? pick(stored, ['list_price', 'approved_by'])
        : { list_price: shelf_price, approved_by: given > 0 ? (authorized_by ?? user.id) : null }),
    };
    // Nobody assigned means nobody to be busy, and a finished appointment can be corrected
    // whatever else is in the diary. The own id is passed so that a booking moved by a few minutes
    // does not clash with itself.
    const taken =
      staff_user_id &&
      stored?.status !== 'done' &&
      clash(ctx, staff_user_id, slot.starts_at, slot.duration_minutes, stored?.id);
    if (taken) {
      const { customer_name, appointment_no } = taken;
      throw invalid(
        msg('errors.appointments.time_taken_customer_name_booked', { customer_name, appointment_no }),
      );
    }

    if (stored) {
      // Anything past 'booked' gets through only as a correction of the charge, which an
      // appointment with a sale never is. So a paid one can still be changed only while it is
      // 'booked', and the next check holds its price and service.
      if (stored.status !== 'booked' && !correctsCharge(stored, slot))
        throw invalid(msg('errors.appointments.only_booking_not_started_moved'));
      if (stored.sale_id && (stored.price !== slot.price || stored.product_id !== slot.product_id)) {
        throw invalid(msg('errors.appointments.already_charged'));
      }
      updateRow(ctx, 'appointments', stored.id, values);
      // The old row was read before the update, so it still tells who had the client; the new
      // person replaces that one in what is handed over.
      if (stored.sale_id && stored.staff_user_id !== staff_user_id)
        creditSale(ctx, { ...stored, sale_id: stored.sale_id, staff_user_id });
    }
    // The right side runs only for a new booking, so a change takes no new number and leaves the
    // status alone.
    const id =
      stored?.id ??
      insertRow(ctx, 'appointments', {
        ...values,
        appointment_no: nextDocumentNumber(ctx, 'appointment'),
        status: 'booked',
      });
    saveValuesForId(ctx, 'appointments', id, input.custom_fields, { creating: !stored });
    // The audit entry names the approver only when more is given away than before. Its list price
    // is then the customer's own, which replaces the shelf price held in values.
    const booked = { ...values, ...(given > before && { list_price, authorized_by }) };
    audit(ctx, stored ? 'appointment.moved' : 'appointment.booked', 'appointment', id, null, booked);
    // A new booking is not announced, only a change.
    if (stored) announceChange(ctx, id);
    return id;
  });
}

/** Whoever takes over a client that has paid ahead earns the commission. */
function creditSale(
  ctx: ServiceContext,
  { uuid, sale_id, staff_user_id }: Pick<Appointment, 'uuid' | 'staff_user_id'> & { sale_id: number },
): void {
  // Lines are matched by the uuid of the appointment, so other items on the same sale stay with
  // whoever sold them.
  const lines = ctx.db
    .prepare<{ id: number }>('SELECT id FROM sale_items WHERE sale_id = ? AND source_uuid = ?')
    .all(sale_id, uuid);
  for (const { id } of lines) updateRow(ctx, 'sale_items', id, { staff_user_id }, false);
  updateRow(ctx, 'sales', sale_id, {});
}

/**
 * Compares with the start already put on the shop clock, the form in which it is stored. A visit
 * of 30 minutes that is now to take 45 is no correction, even at the same start.
 */
function correctsCharge(
  stored: Appointment,
  slot: Pick<Appointment, 'starts_at' | 'duration_minutes'>,
): boolean {
  const sameTime = stored.starts_at === slot.starts_at && stored.duration_minutes === slot.duration_minutes;
  return sameTime && !stored.sale_id && !isCalledOff(stored.status);
}

/**
 * What this customer and anybody else pays for the service, how far the price is below the first, and how far it was. A booking that no longer names
 * its service still counts as that one; one that never did costs what it was booked at.
 */
function givenAway(
  ctx: ServiceContext,
  { product_id, price, customer_id }: Pick<Appointment, 'product_id' | 'price' | 'customer_id'>,
  stored: Appointment | null,
): { list_price: number; shelf_price: number; given: number; before: number } {
  const service = product_id ?? stored?.product_id;
  // Without a service the stored price is the measure: 40 lowered to 30 gives away 10. A new
  // booking is measured against its own price, so nothing is given.
  if (!service) {
    const list_price = stored?.price ?? price;
    return { list_price, shelf_price: list_price, given: list_price - price, before: 0 };
  }
  const list_price = servicePrice(ctx, service, customer_id);
  // Uses the old customer's price, since that is what the old booking was measured by. Another
  // service starts again from 0, and a price above the list counts as 0 rather than as a negative
  // discount.
  const before =
    stored?.product_id === service ? servicePrice(ctx, service, stored.customer_id) - stored.price : 0;
  const shelf_price = servicePrice(ctx, service, null);
  return { list_price, shelf_price, given: list_price - price, before: Math.max(0, before) };
}

/** What is booked, at what price, when and for how long. */
function checkedSlot(ctx: ServiceContext, input: Booking, stored: Appointment | null) {
  const product = input.product_id ? bookedService(ctx, input.product_id, stored) : undefined;
  // A product that was not found ends here too, as its type is then undefined.
  if (input.product_id && product?.product_type !== 'service')
    throw invalid(msg('errors.appointments.not_a_service'));
  const service = input.service?.trim() || product?.name;
  if (!service) throw invalid(msg('errors.appointments.what_appointment'));
  // A price of 0 that was entered stays 0; only a missing one is looked up for this customer, or
  // becomes 0 when no product is named.
  const price = roundMoney(input.price ?? (product ? servicePrice(ctx, product.id, input.customer_id) : 0));
  if (price < 0) throw invalid(msg('errors.appointments.bad_price'));
  const start = input.starts_at ?? '';
  if (!isValidStart(start)) throw invalid(msg('errors.appointments.choose_when_starts'));
  const starts_at = startOnShopClock(start, getSettings(ctx.db).timezone);
  // Rounded before the limits are checked, so 4.5 becomes 5 and passes, while 720.5 becomes 721
  // and is refused.
  const duration_minutes = Math.round(input.duration_minutes ?? 30);
  if (duration_minutes < 5 || duration_minutes > 720) {
    throw invalid(msg('errors.appointments.appointment_lasts_between_five_minutes'));
  }
  return { service, product_id: product?.id ?? null, price, starts_at, duration_minutes };
}

/** What was booked can be moved or given to a colleague, also when the service was deleted since. */
function bookedService(ctx: ServiceContext, id: number, stored: Appointment | null) {
  return id === stored?.product_id ? billedProduct(ctx, id) : findRow(ctx, 'products', id);
}

function contactOf(ctx: ServiceContext, input: Booking, stored: Appointment | null) {
  const customer_id = input.customer_id ?? null;
  assertLink(ctx, 'customers', customer_id, stored?.customer_id, msg('errors.missing.customer'));
  const customer = customer_id ? findRow(ctx, 'customers', customer_id) : undefined;
  // A typed name goes before the one on file, and one of only spaces counts as missing. Without a
  // customer record a name must therefore be typed.
  const customer_name = input.customer_name?.trim() || customer?.name;
  if (!customer_name) throw invalid(msg('errors.appointments.who_appointment'));
  return { customer_id, customer_name, phone: input.phone?.trim() || customer?.phone || null };
}

export function setAppointmentStatus(ctx: ServiceContext, id: number, status: AppointmentStatus): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const stored = requireAppointment(ctx, id);
    // Checked before the table of steps, so a charged booking gets the message about its sale even
    // where the step itself is allowed.
    if (stored.sale_id && isCalledOff(status))
      throw invalid(msg('errors.appointments.charged_void_sale_first'));
    // The table holds the statuses that may follow each one. Asking for the present status again
    // is refused too unless it is listed there.
    if (!NEXT[stored.status].includes(status)) {
      const words = { a_status: stored.status, status };
      throw invalid(msg('errors.appointments.booking_status_cannot_become_status', words));
    }
    updateRow(ctx, 'appointments', id, { status });
    audit(ctx, `appointment.${status}`, 'appointment', id, { status: stored.status }, { status });
    announceChange(ctx, id);
  });
}

export function saveAppointmentDetails(
  ctx: ServiceContext,
  { id, custom_fields = {} }: ChannelData<'appointments.saveDetails'>,
): void {
  ctx.db.transaction(() => {
    // Only a cancelled booking is closed to this; details can still be added when the client is
    // done.
    if (requireAppointment(ctx, id).status === 'cancelled')
      throw invalid(msg('errors.appointments.booking_cancelled'));
    saveValuesForId(ctx, 'appointments', id, custom_fields, { creating: false });
    updateRow(ctx, 'appointments', id, {});
    // Keeps the names of the fields sent, not their values.
    audit(ctx, 'appointment.details', 'appointment', id, null, { fields: Object.keys(custom_fields) });
  });
}
