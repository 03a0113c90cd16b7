/*
 * Gathers what one person sees about their own employment into a single answer, by asking each
 * part of HR for the signed-in user's records.
 */
import type { ServiceContext } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import { listDocuments } from './documents/documents.ts';
import { balances, bookedAhead } from './leave/balances.ts';
import { listHolidays } from './leave/holidays.ts';
import { listTypes } from './leave/leaveTypes.ts';
import { listRequests } from './leave/requests.ts';
import { payslipsFor } from './pay/payslips.ts';
import { checklist } from './people/checklists.ts';
import { findEmployee } from './people/employees.ts';
import { listFeedback } from './performance/feedback.ts';
import { listGoals } from './performance/goals.ts';
import { listReviews } from './performance/reviews.ts';
import type { MyHr } from './records.ts';

export function myHr(ctx: ServiceContext): MyHr {
  const { id } = requireUser(ctx);
  // Requests are narrowed to the user's id because a supervisor's list would also hold those of
  // their people. Documents are filtered here: the person's own stay, even confidential ones, and
  // those that belong to nobody in particular stay unless they are confidential.
  return {
    employee: findEmployee(ctx, id),
    balances: balances(ctx, id),
    booked_ahead: bookedAhead(ctx, id),
    requests: listRequests(ctx, { user_id: id }),
    leave_types: listTypes(ctx),
    holidays: listHolidays(ctx),
    goals: listGoals(ctx, { user_id: id }),
    reviews: listReviews(ctx, { user_id: id }),
    feedback: listFeedback(ctx, { user_id: id }),
    documents: listDocuments(ctx).filter(({ user_id, confidential }) =>
      user_id === null ? !confidential : user_id === id,
    ),
    checklist: checklist(ctx, id),
    payslips: payslipsFor(ctx, id),
  };
}
