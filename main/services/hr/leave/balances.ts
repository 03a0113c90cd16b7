import { addDays } from '../../../../shared/days.ts';
import { leaveEntitlement, leaveYearOf, toHalfDays } from '../../../../shared/hr/leave.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { freeUuid, identityUuid } from '../../../db/identities.ts';
import { uuidOf } from '../../../db/links.ts';
import { insertRow, requireRow } from '../../../db/rows.ts';
import { asSameAct, nextTime } from '../../../db/sameAct.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { today } from '../../settings/clock.ts';
import { requirePerson } from '../input.ts';
import { earlierEmployments } from '../people/employments.ts';
import { hrSettings } from '../settings.ts';
import { listTypes } from './leaveTypes.ts';
import type { LeaveAhead, LeaveBalance } from './records.ts';
import { daysNotTaken } from './workingDays.ts';

type StaffBalance = LeaveBalance & { user_id: number; full_name: string };

function leaveYear(ctx: ServiceContext, day = today(ctx)) {
  return leaveYearOf(day, hrSettings(ctx).leave_year_start_month);
}

/** Today, or the last day of somebody who has left: what remained then is paid with their last salary. */
function latestDay(ctx: ServiceContext, userId: number): string {
  const { day } = ctx.db
    .prepare<{ day: string }>(
      `SELECT COALESCE(MIN(end_date), ?1) AS day FROM worker_profiles
       WHERE user_id = ?2 AND end_date < ?1 AND deleted_at IS NULL`,
    )
    .get(today(ctx), userId)!;
  return day;
}

/** One line for each active leave type, in the leave year that holds the day. */
export function balances(ctx: ServiceContext, userId: number, day = latestDay(ctx, userId)): LeaveBalance[] {
  return readBalances(ctx, day, 'u.id = ?', userId).map(({ user_id, full_name, ...balance }) => balance);
}

/** What the person has booked in the leave year after this one. */
export function bookedAhead(ctx: ServiceContext, userId: number): LeaveAhead | null {
  const { start, end } = leaveYear(ctx, addDays(leaveYear(ctx).end, 1));
  const booked = balances(ctx, userId, start).filter(({ taken, pending }) => taken || pending);
  return booked.length > 0 ? { start, end, balances: booked } : null;
}

/** One line for each active leave type, for everybody who has an HR record and has not left, by name. */
export function staffBalances(ctx: ServiceContext, day: string): StaffBalance[] {
  return readBalances(ctx, day, `w.id IS NOT NULL AND w.status IS NOT 'left'`);
}

/** A request counts whole in the leave year in which it starts. */
const requested = (status: 'approved' | 'pending') => `(SELECT TOTAL(days) FROM leave_requests
  WHERE user_id = u.id AND leave_type_id = t.id AND status = '${status}' AND deleted_at IS NULL
    AND start_date BETWEEN ? AND ?)`;

function readBalances(
  ctx: ServiceContext,
  day: string,
  people: string,
  ...params: SqlParam[]
): StaffBalance[] {
  type Row = Omit<StaffBalance, 'entitled' | 'remaining'> & {
    days_per_year: number;
    start_date: string | null;
    end_date: string | null;
  };
  const { year, start, end } = leaveYear(ctx, day);
  const earlier = earlierEmployments(ctx);
  const notTaken = daysNotTaken(ctx, start, end);
  return ctx.db
    .prepare<Row>(
      `SELECT u.id AS user_id, u.full_name, w.start_date, w.end_date, t.id AS leave_type_id, t.name, t.code, t.colour, t.paid,
         t.days_per_year,
         (SELECT TOTAL(days) FROM leave_adjustments
          WHERE user_id = u.id AND leave_type_id = t.id AND leave_year = ? AND deleted_at IS NULL) AS adjusted,
         ${requested('approved')} AS taken, ${requested('pending')} AS pending
       FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
       JOIN leave_types t ON t.is_active = 1 AND t.deleted_at IS NULL
       WHERE ${people} ORDER BY u.full_name, u.id, t.id`,
    )
    .all(year, start, end, start, end, ...params)
    .map(({ days_per_year, start_date, end_date, ...line }) => {
      const entitled = leaveEntitlement({
        days_per_year,
        start_date,
        end_date,
        earlier: earlier.get(line.user_id),
        year_start: start,
        year_end: end,
      });
      const adjusted = tidyQuantity(line.adjusted);
      const lessNotTaken = (days: number, status: 'approved' | 'pending') =>
        notTaken
          .filter((one) => one.user_id === line.user_id && one.leave_type_id === line.leave_type_id)
          .reduce((left, one) => left - (one.status === status ? one.days : 0), days);
      const taken = lessNotTaken(line.taken, 'approved');
      const pending = lessNotTaken(line.pending, 'pending');
      const remaining = tidyQuantity(entitled + adjusted - taken - pending);
      return { ...line, taken, pending, entitled, adjusted, remaining };
    });
}

export function adjustBalance(ctx: ServiceContext, input: ChannelData<'leave.adjust'>): number {
  const actor = requireUser(ctx);
  const { user_id, leave_type_id, days, reason } = input;
  if (days === 0) throw invalid(msg('errors.leave.how_many_days'), { field: 'days' });
  return ctx.db.transaction(() => {
    const { uuid } = requirePerson(ctx, user_id);
    const type = requireRow(ctx, 'leave_types', leave_type_id, msg('errors.missing.leave_type'));
    const leave_year = input.leave_year ?? leaveYear(ctx, latestDay(ctx, user_id)).year;
    // Two computers that give somebody the same days for the same reason have given them once.
    const act = [uuid, 'days', type.uuid, String(leave_year), String(days), reason];
    const id = asSameAct(ctx, nextTime(ctx.db, 'leave_adjustments', act), () =>
      insertRow(ctx, 'leave_adjustments', {
        user_id,
        leave_type_id,
        leave_year,
        days: toHalfDays(days),
        reason,
        created_by: actor.id,
      }),
    );
    audit(ctx, 'leave.adjusted', 'user', user_id, null, { leave_type_id, days });
    return id;
  });
}

/** Takes what is left of a leave year into the next, up to each type's cap. A second run carries nothing again. */
export function carryOver(
  ctx: ServiceContext,
  { from_year = leaveYear(ctx).year - 1 }: ChannelData<'leave.carryOver'>,
): { carried: number } {
  const actor = requireUser(ctx);
  const leave_year = from_year + 1;
  return ctx.db.transaction(() => {
    const caps = new Map(listTypes(ctx).map((type) => [type.id, type.carry_over_cap ?? 0]));
    const done = alreadyCarried(ctx, leave_year);
    let carried = 0;
    // 31 December lies in the leave year of its own number, whichever month that starts in.
    for (const { user_id, leave_type_id, remaining } of staffBalances(ctx, `${from_year}-12-31`)) {
      const days = Math.min(remaining, caps.get(leave_type_id) ?? 0);
      if (days <= 0 || done.has(`${user_id} ${leave_type_id}`)) continue;
      // The same uuid on every computer, so that two of them cannot both add the days.
      const identity = [
        uuidOf(ctx.db, 'users', user_id),
        uuidOf(ctx.db, 'leave_types', leave_type_id),
        leave_year,
      ];
      insertRow(ctx, 'leave_adjustments', {
        uuid: freeUuid(ctx.db, 'leave_adjustments', identityUuid('carry-over', identity)),
        user_id,
        leave_type_id,
        leave_year,
        days,
        reason: `carry-over from ${from_year}`,
        created_by: actor.id,
      });
      carried++;
    }
    audit(ctx, 'leave.carried_over', 'leave_type', null, null, { from_year, people: carried });
    return { carried };
  });
}

function alreadyCarried(ctx: ServiceContext, intoYear: number): Set<string> {
  const rows = ctx.db
    .prepare<{ user_id: number; leave_type_id: number }>(
      `SELECT user_id, leave_type_id FROM leave_adjustments
       WHERE leave_year = ? AND deleted_at IS NULL AND reason LIKE 'carry-over%'`,
    )
    .all(intoYear);
  return new Set(rows.map((row) => `${row.user_id} ${row.leave_type_id}`));
}
