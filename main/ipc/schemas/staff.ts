import { z } from 'zod';

import { calendarDay, empty, id, isoDate, optionalId } from './parts.ts';

const period = () => z.object({ from: isoDate, to: isoDate });
/** UTC, with or without its "Z". */
const moment = () => z.iso.datetime({ local: true });

export const staffSchemas = {
  'staff.punch': () => z.object({ pin: z.string().min(1).max(12) }),
  'staff.onClock': () => empty,
  'staff.myDay': () => z.object({ day: calendarDay }),
  'staff.clockSelf': () => z.object({ action: z.enum(['in', 'out']) }),
  'staff.hours': period,
  'staff.entries': () => period().extend({ user_id: optionalId }),
  // Without an entry, hours that nobody clocked are added.
  'staff.correct': () =>
    z.object({
      id: optionalId,
      user_id: optionalId,
      clock_in: moment(),
      clock_out: moment().or(z.literal('')).nullish(),
      note: z.string().max(500),
      /** Where the person worked. */
      branch_id: optionalId,
    }),
  'staff.removeHours': () => z.object({ id }),
  // What is no number goes on to the service, whose refusal says what a commission is.
  'staff.setCommission': () => z.object({ user_id: id, rate: z.number().catch(Number.NaN) }),
  'staff.commission': period,
  'staff.recordChecklist': () =>
    z.object({
      kind: z.enum(['opening', 'closing']),
      items: z.array(z.object({ label: z.string().max(500), done: z.boolean().optional() })).max(200),
    }),
  'staff.checklists': period,
  'staff.approvals': () => empty,
};
