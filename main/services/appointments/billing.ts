/*
 * Lets the till charge appointments as trade work: one function lists what is owing, one turns a
 * booking into a sale line, and two record that the sale was made or undone. The sale_id on the
 * appointment ties them together: while it is null the booking is owing, settling sets it and
 * reversing clears it.
 */
import { isCalledOff } from '../../../shared/appointments/appointments.ts';
import { addDays } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { momentOnClock, today } from '../settings/clock.ts';
import {
  billedProduct,
  ensureServiceProduct,
  minimumWithTax,
  serviceLine,
  workSearch,
} from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import type { TradeWorkItem } from '../tradeWork/records.ts';
import { requireAppointment } from './appointments.ts';
import { APPT_SKU } from './serviceProducts.ts';

const kind = 'appointment';

export const appointmentWork: TradeWorkProvider = {
  kind,
  module: 'appointments',
  saleSource: 'appointment',

  open(ctx, { search, limit }) {
    const found = workSearch(search, {
      names: ['a.customer_name', 'c.name'],
      phones: ['a.phone', 'c.phone'],
      others: ['a.appointment_no'],
    });
    const day = today(ctx);
    // Finished work is listed from any day up to today and comes first; booked or arrived clients
    // appear only on their own day. SQLite refuses the query if it cannot use the named index, so
    // the conditions must keep fitting it. The arguments follow the order of the question marks:
    // tomorrow, today, the search, the limit.
    return ctx.db
      .prepare<Omit<TradeWorkItem, 'kind' | 'parts'>>(
        `SELECT a.id, a.appointment_no AS ref, a.service AS title, a.customer_id,
           COALESCE(c.name, a.customer_name) AS customer_name, COALESCE(a.phone, c.phone) AS phone, a.status,
           a.price AS amount_due, a.starts_at AS at, a.product_id
         FROM appointments a INDEXED BY idx_appointments_unpaid LEFT JOIN customers c ON c.id = a.customer_id
         WHERE a.deleted_at IS NULL AND a.sale_id IS NULL AND a.price > 0 AND a.status IN ('booked', 'arrived', 'done')
           AND a.starts_at < ? AND (a.status = 'done' OR a.starts_at >= ?)${found.sql}
         ORDER BY a.status = 'done' DESC, a.starts_at LIMIT ?`,
      )
      .all(addDays(day, 1), day, ...found.args, limit)
      .map((work) => ({ ...work, kind, parts: ['charge'], at: work.at && momentOnClock(ctx, work.at) }));
  },

  // Does not look at the day, so a booking for next week, which the list leaves out, can still be
  // paid ahead.
  bill(ctx, id, part) {
    if (part !== 'charge') throw invalid(msg('errors.trade.part_not_offered'));
    const booking = requireAppointment(ctx, id);
    const { appointment_no: ref, service, price, customer_id, staff_user_id } = booking;
    if (booking.sale_id) throw invalid(msg('errors.appointments.already_charged'));
    if (isCalledOff(booking.status)) throw invalid(msg('errors.appointments.not_chargeable', { ref }));
    if (price <= 0) throw invalid(msg('errors.trade.nothing_owing', { ref }));

    const source = { kind, id, part } as const;
    const product = booking.product_id ? billedProduct(ctx, booking.product_id) : null;
    // A booking without a product is sold under one general service product, which is asked for
    // only in that case.
    const productId = product?.id ?? ensureServiceProduct(ctx, 'Appointment', APPT_SKU);
    // The list price and approver come from the booking, so a discount agreed then arrives with
    // the line. Tax rate and minimum price are added only when the booking names a product.
    const line = serviceLine(productId, `appointment-${id}`, service, 1, price, {
      source,
      staff_user_id,
      list_price: booking.list_price,
      approved_by: booking.approved_by,
      ...(product && {
        sku: product.sku,
        tax_rate: product.tax_rate,
        tax_inclusive: true,
        minimum_price: minimumWithTax(product),
      }),
    });
    const customer = customer_id ? findRow(ctx, 'customers', customer_id) : undefined;
    // An appointment is paid in one go: a price of 40 gives one line, 40 due and 0 owing after.
    return {
      source,
      ref,
      title: service,
      customer_id,
      customer_name: customer?.name ?? booking.customer_name,
      lines: [line],
      prior_discount: 0,
      deposit_credit: 0,
      due: price,
      owing_after: 0,
    };
  },

  settle(ctx, id, _part, { sale_id, amount }) {
    // Booked for 15:00 and paid at 10:00, it stays 'booked'; paid at 15:00 or later it is 'done'.
    // A client who has arrived is done on paying, even before the start.
    const { status, starts_at } = requireAppointment(ctx, id);
    // Who pays ahead is still expected, and keeps their time.
    const isAhead = status === 'booked' && momentOnClock(ctx, starts_at) > now();
    updateRow(ctx, 'appointments', id, { sale_id, status: isAhead ? status : 'done' });
    audit(ctx, 'appointment.charged', 'appointment', id, { status }, { sale_id, amount });
  },

  reverse(ctx, id, _part, { sale_id, by }) {
    // Does nothing when the appointment is gone or belongs to another sale by now, so a repeated
    // call cannot release a later charge.
    if (findRow(ctx, 'appointments', id)?.sale_id !== sale_id) return;
    // The status stays as it is, so a finished appointment shows up as owing again.
    updateRow(ctx, 'appointments', id, { sale_id: null });
    audit(ctx, 'appointment.uncharged', 'appointment', id, { sale_id }, { by });
  },
};
