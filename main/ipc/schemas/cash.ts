import { z } from 'zod';

import {
  calendarDay,
  drawer,
  empty,
  explainsShortage,
  id,
  isoDateTime,
  longText,
  money,
  optionalId,
  page,
} from './parts.ts';

// A negative float, an amount of 0 and a blank reason pass here: the services refuse them in words of their own.
export const cashSchemas = {
  'cash.currentShift': () => empty.optional(),
  'cash.openShift': () => z.object({ opening_float: money, note: longText }),
  'cash.joinShift': () => z.object({ id }),
  'cash.closeShift': () =>
    z.object({
      shift_id: optionalId,
      actual_cash: money.min(0),
      note: longText,
      authorized_by: optionalId,
      /** The shift is closed already, and its cash was counted or typed wrongly. */
      corrects_count: z.boolean().optional(),
      /** What really was in the drawer at first, where something else was typed then. */
      opening_float: money.min(0).optional(),
    }),
  'cash.places': () =>
    z.object({
      came_in: z.boolean(),
      /** The day of what the cash is for, which may be weeks ago. */
      day: calendarDay.nullish().catch(null),
      /** It can't have moved before, as what a customer gets back for a sale. */
      since: isoDateTime.nullish(),
      /** Whose cost it is. A drawer of the branch at work, or of another computer, may have paid it all the same. */
      branch_id: optionalId,
      /** The record that a void takes back. */
      gives_back: z
        .object({
          type: z.enum(['sale', 'customer_payment', 'deposit_receipt', 'layby_payment', 'gift_card']),
          id,
        })
        .optional(),
      /** It went to the bank. */
      to_bank: z.boolean().optional(),
    }),
  'cash.movement': () =>
    z.object({
      kind: z.enum(['cash_in', 'cash_out']),
      amount: money,
      reason: z.string().max(500),
      /** The owner's own money, which enters or leaves the business with it. */
      is_owners: z.boolean().optional(),
      drawer,
      explains_shortage: explainsShortage,
    }),
  'cash.shifts': () =>
    page.extend({ userId: optionalId, status: z.enum(['open', 'closed']).nullish() }).optional(),
  'cash.shiftReport': () => z.object({ id }),
  'cash.shiftReportHtml': () => z.object({ id }),
};
