import { z } from 'zod';

import { calendarDay, empty, id, isoDate } from './parts.ts';

const period = () => z.object({ from: isoDate, to: isoDate });

export const staffSchemas = {
  'staff.myDay': () => z.object({ day: calendarDay }),
  'staff.clockSelf': () => z.object({ action: z.enum(['in', 'out']) }),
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
