import { z } from 'zod';

import {
  calendarDay,
  drawerCash,
  empty,
  id,
  longText,
  money,
  optDate,
  optionalId,
  page,
  voidRequest,
} from './parts.ts';

// An amount of 0 or less passes here: the service refuses it with its own message.
const payment = () =>
  z.object({
    customer_id: id,
    amount: money,
    payment_method_id: optionalId,
    ...drawerCash(),
    sale_id: optionalId,
    /** One transfer often pays several invoices. */
    next_sale_ids: z.array(id).max(500).optional(),
    /** Today unless an earlier day is given. Cash always enters the drawer today. */
    paid_on: calendarDay.nullish(),
    reference: z.string().max(120).nullish(),
    note: longText,
  });

/** An id of 0 filters nothing. */
const filterId = z.int().min(0).nullish();

const paymentsQuery = () =>
  page
    .extend({
      from: optDate,
      to: optDate,
      kind: z.enum(['sale', 'account', 'refund']).nullish(),
      status: z.enum(['received', 'refunded', 'voided']).nullish(),
      paymentMethodId: filterId,
      userId: filterId,
      branchId: filterId,
      customerId: filterId,
    })
    .default({});

const customerIds = z.array(id).min(1).max(500);

export const receivableSchemas = {
  'customers.receivePayment': payment,
  'payments.record': payment,
  /** `kind` as in the payments list, which says what the id is of. */
  'payments.void': () =>
    voidRequest.extend({
      kind: z.enum(['account', 'sale']).optional(),
      /** The day on which the bank took the money back, or never had it: today unless an earlier one is given. */
      voided_on: calendarDay.nullish(),
    }),
  'payments.list': paymentsQuery,
  'payments.exportCsv': paymentsQuery,
  'payments.receiptHtml': () => z.object({ id, copyLabel: z.string().max(40).nullish() }),
  'payments.get': () => z.object({ id }),
  'receivables.customer': () => z.object({ id }),
  'receivables.openSales': () => z.object({ customer_id: id }),
  'receivables.channels': () => empty.optional(),
  'receivables.reminders': () => z.object({ id }),
  'receivables.setOptOut': () => z.object({ id, opt_out: z.boolean() }),
  'receivables.runReminders': () => empty.optional(),
  'receivables.statementPdf': () => z.object({ ids: customerIds }),
  'receivables.send': () =>
    z.object({
      ids: customerIds,
      what: z.enum(['reminder', 'statement']),
      channel: z.enum(['email', 'sms']),
    }),
};
