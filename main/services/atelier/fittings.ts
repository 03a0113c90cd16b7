/*
 * Books and records the fittings of an order and keeps them in step with the appointments diary in
 * both directions. bookFitting writes the diary entry and then the fitting that points to it,
 * followAppointment carries a change in the diary back to the fitting, and recordFitting stores
 * the outcome and moves the diary on. The last two change a fitting only while its status is
 * booked. Each change is audited under the order.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { assertLink, findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { requireMoment } from '../../moments.ts';
import { saveAppointment, setAppointmentStatus } from '../appointments/appointments.ts';
import type { Appointment } from '../appointments/records.ts';
import { audit } from '../audit/audit.ts';
import { momentOnClock } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { onOrderEvent } from './events.ts';
import { addHistory, getOrder, openOrder } from './orders.ts';
import type { AtelierOrderDetail } from './records.ts';

export function bookFitting(ctx: ServiceContext, input: ChannelData<'atelier.bookFitting'>): number {
  const user = requireUser(ctx);
  const { order_id } = input;
  const scheduled_at = requireMoment(
    input.scheduled_at,
    'scheduled_at',
    msg('errors.atelier.choose_when_fitting'),
  );
  return ctx.db.transaction(() => {
    const order = openOrder(ctx, order_id);
    assertLink(ctx, 'users', input.staff_user_id, null, msg('errors.missing.person'));
    // Missed fittings keep their place in the count and cancelled ones don't: after one done and
    // one cancelled fitting, the next is number 2.
    const { fitting_no } = ctx.db
      .prepare<{ fitting_no: number }>(
        `SELECT COUNT(*) + 1 AS fitting_no FROM atelier_fittings WHERE order_id = ? AND status <> 'cancelled'`,
      )
      .get(order_id)!;
    // Stays null when the appointments module is off. The fitting then stands alone, and
    // recordFitting has no diary entry to move.
    let appointment_id: number | null = null;
    if (moduleEnabled(ctx.db, 'appointments')) {
      appointment_id = saveAppointment(ctx, {
        customer_id: order.customer_id,
        service: `Fitting ${fitting_no} · ${order.order_no}`,
        staff_user_id: input.staff_user_id ?? order.designer_id,
        starts_at: scheduled_at,
        duration_minutes: input.duration_minutes,
      });
      // The appointment points to the order, and the fitting to the appointment. followAppointment
      // finds its way back through the fitting's appointment_id, not through this reference.
      updateRow(ctx, 'appointments', appointment_id, {
        reference_type: 'atelier_order',
        reference_id: order_id,
      });
    }
    const fitting = {
      order_id,
      appointment_id,
      fitting_no,
      scheduled_at,
      user_id: user.id,
      created_at: now(),
    };
    const id = insertRow(ctx, 'atelier_fittings', fitting, false);
    updateRow(ctx, 'atelier_orders', order_id, {});
    audit(ctx, 'atelier.fitting_booked', 'atelier_order', order_id, null, {
      fitting: fitting_no,
      at: scheduled_at,
    });
    // Comes after the insert, because listeners are given the fitting's id and may want to read
    // its row.
    onOrderEvent(ctx, 'fitting_booked', order_id, { fitting_id: id });
    return id;
  });
}

/** The steps that a fitting's appointment takes in the diary, unless somebody has moved it on there. */
const DIARY_STEPS = { done: ['arrived', 'done'], missed: ['no_show'], cancelled: ['cancelled'] } as const;

/** What the diary makes of a booked fitting. How it went is recorded on the order. */
const CALLED_OFF: Partial<Record<Appointment['status'], string>> = {
  cancelled: 'cancelled',
  no_show: 'missed',
};

/** A fitting whose appointment is moved or called off in the diary is moved or called off with it. */
export function followAppointment(ctx: ServiceContext, { id, status, starts_at }: Appointment): void {
  const fitting = ctx.db
    .prepare<Pick<Tables['atelier_fittings'], 'id' | 'order_id' | 'fitting_no' | 'scheduled_at'>>(
      `SELECT id, order_id, fitting_no, scheduled_at FROM atelier_fittings WHERE appointment_id = ? AND status = 'booked'`,
    )
    .get(id);
  // The query finds fittings still booked, so an appointment of another kind, or one whose fitting
  // has been recorded, changes nothing here.
  if (!fitting) return;
  // A status missing from CALLED_OFF, such as arrived or done, leaves the fitting booked, so just
  // its time can change.
  const after = {
    status: CALLED_OFF[status] ?? 'booked',
    scheduled_at: momentOnClock(ctx, starts_at),
  };
  const isBooked = after.status === 'booked';
  // Keeps an empty change out of the audit, as when the client is marked arrived and the hour
  // stays the same.
  if (isBooked && after.scheduled_at === fitting.scheduled_at) return;
  updateRow(ctx, 'atelier_fittings', fitting.id, after, false);
  updateRow(ctx, 'atelier_orders', fitting.order_id, {});
  // A fitting moved to another time is logged as booked, one called off as recorded.
  const action = isBooked ? 'atelier.fitting_booked' : 'atelier.fitting_recorded';
  audit(ctx, action, 'atelier_order', fitting.order_id, null, { fitting: fitting.fitting_no, ...after });
}

/** A fitting is recorded once. It moves no garment to another stage. */
export function recordFitting(
  ctx: ServiceContext,
  input: ChannelData<'atelier.recordFitting'>,
): AtelierOrderDetail {
  const user = requireUser(ctx);
  const { id, status, signed_off = false } = input;
  const adjustments = input.adjustments || null;
  const signature_path = input.signature_path || null;
  return ctx.db.transaction(() => {
    const fitting = requireRow(ctx, 'atelier_fittings', id, msg('errors.missing.fitting'));
    if (fitting.status !== 'booked') throw invalid(msg('errors.atelier.fitting_already_been_recorded'));
    const { order_id, fitting_no } = fitting;
    const { stage } = openOrder(ctx, order_id);
    const outcome = {
      status,
      notes: input.notes || null,
      adjustments,
      signed_off,
      signature_path,
      user_id: user.id,
    };
    // The outcome is stored before the diary moves. From here the fitting is no longer booked, so
    // followAppointment, if it runs for the steps below, finds nothing and can't overwrite what
    // was recorded.
    updateRow(ctx, 'atelier_fittings', id, outcome, false);
    const appointment = fitting.appointment_id
      ? findRow(ctx, 'appointments', fitting.appointment_id)
      : undefined;
    if (appointment?.status === 'booked') {
      for (const step of DIARY_STEPS[status]) setAppointmentStatus(ctx, appointment.id, step);
    }
    if (status === 'done') {
      // The memo key is built from two choices: signed off with changes gives
      // finance.memo.fitting_signed_changes, and neither gives finance.memo.fitting. Missed and
      // cancelled fittings leave no entry in the history.
      const held = signed_off ? 'finance.memo.fitting_signed' : 'finance.memo.fitting';
      const note = adjustments
        ? english(`${held}_changes`, { number: fitting_no, changes: adjustments })
        : english(held, { number: fitting_no });
      // The same stage on both sides logs the fitting without moving the order. The signature is
      // kept as the entry's photo.
      addHistory(ctx, { order_id, from_stage: stage, to_stage: stage, note, photo_path: signature_path });
    }
    updateRow(ctx, 'atelier_orders', order_id, {});
    audit(ctx, 'atelier.fitting_recorded', 'atelier_order', order_id, null, {
      fitting: fitting_no,
      status,
      signed_off,
    });
    return getOrder(ctx, order_id);
  });
}
