/*
 * Collects what somebody should look at before a period is paid, as lists of names, days and
 * amounts. One function settles the period, reads the staff and recent runs once, and hands them
 * to helpers that each answer one question. Lists that compare with a draft stay empty without
 * one, and several of them share the result of a single `payFactsOf` call. Days are compared as
 * text, which works because they are written year first.
 */
import { addDays, addMonths } from '../../../../shared/days.ts';
import { DELIVERED_STAGE, READY_STAGE } from '../../../../shared/fashion/stages.ts';
import {
  asDrafted,
  grossPay,
  type PayFacts,
  type PayTerms,
  payLine,
  termsOf,
} from '../../../../shared/hr/payroll/payLine.ts';
import { ownShares } from '../../../../shared/hr/payroll/tax.ts';
import { paysAnything } from '../../../../shared/hr/payroll/totals.ts';
import { asUtc } from '../../../../shared/hr/timeClock.ts';
import type { ServiceContext } from '../../../context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { endOf } from '../../settings/clock.ts';
import { earlierPay, newPayStart, payByDays } from '../../staff/payChanges.ts';
import { SUPER_ADMINS } from '../../users/rights.ts';
import { leaveDays } from '../leave/workingDays.ts';
import { rehiredSince } from '../people/employments.ts';
import { byFullName, clockEntries } from './attendance.ts';
import { IS_DUE, IS_OPEN, readPayFacts } from './computePay.ts';
import { doubtfulHours, isOver } from './doubtfulHours.ts';
import { longLeave } from './longLeave.ts';
import { OWED } from './overpaid.ts';
import {
  changedSincePaid,
  type Person,
  paidLately,
  paidTwice,
  payDifferences,
  payFactsOf,
} from './paidDifferences.ts';
import type { LeftOut, PayrollAdjustment, PayrollWarnings, Period, RunDetail } from './records.ts';
import { repayable } from './repayable.ts';
import { statutoryOn } from './rulesInForce.ts';
import { getRun } from './runs.ts';
import { shortWeeks } from './shortWeeks.ts';

/** What to put right before a period is paid, since no later run pays it. With `run_id`, also what that draft lacks. */
export function payrollWarnings(
  ctx: ServiceContext,
  { run_id, ...asked }: ChannelData<'payroll.warnings'>,
): PayrollWarnings {
  // The draft's own period wins over the dates that were asked for.
  const draft = run_id ? getRun(ctx, run_id) : null;
  const dates = draft ? { from: draft.run.period_from, to: draft.run.period_to } : asked;
  const entries = clockEntries(ctx, dates);
  const people = currentStaff(ctx, dates);
  // Covers only the people whom `currentStaff` returns. Warnings about anybody else find no name
  // here and are dropped.
  const nameOf = new Map(people.map(({ user_id, full_name }) => [user_id, full_name]));
  // Two people with the same full name appear once.
  const namesOf = (some: readonly { user_id: number }[]) =>
    [...new Set(some.map(({ user_id }) => nameOf.get(user_id) ?? ''))].filter(Boolean);

  const drafted = draft && payFactsOf(ctx, draft);
  const newPayFrom = newPayStart(ctx);
  const otherTaxes = drafted ? withOtherTaxes(draft, drafted) : [];
  // Somebody whose total pay is the same is still listed when other taxes would be taken from it.
  const changed: Person[] = drafted
    ? [...payDifferences(drafted).filter(({ amount }) => amount !== 0), ...otherTaxes]
    : [];
  // Newest first matters here: `paid[0]` goes to `skippedDays` as the last paid run.
  const paid = paidLately(ctx, dates);
  const onPaidLeave = leaveDays(ctx, dates, { paid: true });
  // These people aren't reported as left out, except when there is a reason against paying them
  // and their line covers no employment. People without such a reason are reported only for a
  // draft, as added since. Those with one are reported only if they are salaried.
  const accounted = new Set([...changed, ...(draft?.lines ?? [])].map(({ user_id }) => user_id));
  /** They get only a bonus, or what they did. */
  const withoutSalary = new Set(
    draft?.lines.filter(({ detail }) => detail.basis?.is_employed === 0).map(({ user_id }) => user_id),
  );
  return {
    still_in: namesOf(
      entries.filter(({ clock_in, clock_out }) => !clock_out && !isOver(ctx, asUtc(clock_in))),
    ),
    doubtful_hours: doubtfulHours(ctx, dates).flatMap(({ user_id, day }) => {
      const full_name = nameOf.get(user_id);
      return full_name ? [{ full_name, day }] : [];
    }),
    short_weeks: shortWeeks(ctx, dates).flatMap(({ user_id, ...week }) => {
      const full_name = nameOf.get(user_id);
      return full_name ? [{ full_name, ...week }] : [];
    }),
    paid_leave: people.flatMap(({ user_id, full_name, pay_model, is_salaried }) => {
      const days = onPaidLeave.get(user_id);
      // Salaried and hourly people are passed over, which leaves those paid by the piece or by
      // commission.
      return days && !is_salaried && pay_model !== 'hourly' ? [{ full_name, days }] : [];
    }),
    long_leave: namesOf(longLeave(ctx, dates)),
    leave_and_bonus: draft ? leaveAndBonus(ctx, draft) : [],
    changed: [...new Set(changed.toSorted(byFullName).map(({ full_name }) => full_name))],
    other_taxes: otherTaxes.toSorted(byFullName).map(({ full_name }) => full_name),
    changed_since_paid: changedSincePaid(ctx, paid).map(({ run, people }) => ({
      run_no: run.run_no,
      people: people.map(({ full_name, amount, left_out }) => ({
        full_name,
        amount,
        ...(left_out && { left_out }),
      })),
    })),
    paid_twice: paidTwice(paid),
    skipped_days: skippedDays(ctx, dates, paid[0]),
    left_out: [
      ...people.flatMap(({ user_id, full_name, reason, day, is_salaried }) =>
        (accounted.has(user_id) && !(reason && withoutSalary.has(user_id))) || !(reason ? is_salaried : draft)
          ? []
          : { full_name, reason: reason ?? ('added_since' as const), day },
      ),
      ...(draft?.lines ?? [])
        .filter((line) => !paysAnything(line) && !changed.some(({ user_id }) => user_id === line.user_id))
        .filter(({ detail }) => (detail.basis?.end_date ?? dates.to) >= dates.from)
        .map(({ full_name }) => ({ full_name, reason: 'no_work' as const, day: '' })),
    ],
    leavers_owe: draft ? leaversOwing(ctx, draft) : [],
    leavers_deductions: draft ? leaversDeductions(draft) : [],
    recorded_later: recordedLater(ctx, dates),
    recorded_since: draft ? recordedSince(ctx, draft) : [],
    given_since: drafted ? givenSince(drafted) : [],
    open_tasks: withOpenTasks(ctx),
    new_pay: drafted ? withNewPay(ctx, drafted) : [],
    new_pay_from: (draft?.lines ?? []).flatMap(({ user_id, full_name }) => {
      const day = newPayFrom(user_id);
      // A change from before the first day covers the whole period and needs no question.
      return day && day >= dates.from ? [{ user_id, full_name, day }] : [];
    }),
    started_within: draft ? startedWithin(draft) : [],
  };
}

/** Of whose drafted pay other taxes would be taken now, as after new rules or when their reliefs were forgotten. */
function withOtherTaxes(
  { lines }: RunDetail,
  { drafted, period, people }: ReturnType<typeof payFactsOf>,
): Person[] {
  const lineOf = new Map(lines.map((line) => [line.user_id, line]));
  return people.filter(({ facts, ...person }) => {
    const line = lineOf.get(person.user_id);
    const basis = drafted.get(person.user_id);
    // Without a line or the stored basis there is nothing to compare with.
    if (!line || !basis) return false;
    const { tasks = [], adjustments = [], recoveries = [] } = line.detail.counted ?? {};
    // One set serves all three kinds, since the uuid alone tells whether the draft counted a
    // record.
    const counted = new Set([...tasks, ...adjustments, ...recoveries].map(({ uuid }) => uuid));
    const isCounted = ({ uuid }: { uuid: string }) => counted.has(uuid);
    const then = asDrafted(period, person, facts, basis);
    // Works out the line again under today's rules, but on the drafted terms and with only the
    // records that the draft counted. A bonus recorded later would otherwise change the gross and
    // hide the change in taxes.
    const anew = payLine(then.period, then.terms, {
      ...then.facts,
      tasks: facts.tasks.filter(isCounted),
      bonuses: facts.bonuses.filter(isCounted),
      deductions: facts.deductions.filter(isCounted),
    });
    // Only when gross and deductions come out as drafted can the difference lie in taxes and
    // contributions. The sums are compared, so a shift between the voluntary pension and the other
    // shares that leaves the total alone isn't reported.
    return (
      anew.gross === line.gross &&
      anew.deductions === line.deductions &&
      ownShares(anew) + anew.voluntary_pension !== ownShares(line) + line.voluntary_pension
    );
  });
}

/**
 * Goes by what is stored in the draft's lines, so later changes to leave don't matter. A line
 * without counted adjustments gives no rows from `json_each` and drops out, and an adjustment that
 * corrects another run doesn't count.
 */
function leaveAndBonus({ db }: ServiceContext, { run }: RunDetail): string[] {
  return db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM payroll_lines l JOIN users u ON u.id = l.user_id
       CROSS JOIN json_each(l.detail_json, '$.counted.adjustments') counted
       JOIN payroll_adjustments a ON a.uuid = counted.value ->> 'uuid'
       WHERE l.run_id = ? AND a.corrects_uuid IS NULL AND l.detail_json ->> '$.pay_model' = 'hourly'
         AND l.detail_json ->> '$.basis.paid_leave_days' > 0
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(run.id)
    .map(({ full_name }) => full_name);
}

function recordedLater(ctx: ServiceContext, { from, to }: Period): string[] {
  // The shared conditions contain the placeholders for the period, so its first and last day must
  // be bound in this order.
  return ctx.db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE ${IS_OPEN} AND a.kind IN ('advance', 'loan', 'deduction', 'bonus') AND NOT ${IS_DUE}
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(from, to)
    .map(({ full_name }) => full_name);
}

function recordedSince(ctx: ServiceContext, { run }: RunDetail): PayrollWarnings['recorded_since'] {
  // The period fills the first two placeholders, inside the shared conditions, and the time of the
  // draft is the third. Repayments are left out.
  return ctx.db
    .prepare<PayrollWarnings['recorded_since'][number]>(
      `SELECT DISTINCT u.full_name, a.kind FROM payroll_adjustments a JOIN users u ON u.id = a.user_id
       WHERE ${IS_OPEN} AND a.kind <> 'repayment' AND ${IS_DUE} AND a.created_at > ?3
       ORDER BY u.full_name COLLATE NOCASE, a.kind`,
    )
    .all(run.period_from, run.period_to, run.created_at);
}

function givenSince({ drafted, people }: ReturnType<typeof payFactsOf>): PayrollWarnings['given_since'] {
  return people.flatMap(({ user_id, full_name, facts }) => {
    const drafts = drafted.get(user_id)?.components;
    // Compares code and value together, so a changed amount counts as missing on both sides.
    const lacksIn = (some: PayFacts['components'], others: PayFacts['components']) =>
      some.filter(({ code, value }) => !others.some((other) => other.code === code && other.value === value));
    const changed = drafts
      ? [...lacksIn(facts.components, drafts), ...lacksIn(drafts, facts.components)]
      : [];
    // A component that went from 5000 to 6000 is found twice, once in each direction, and named
    // once.
    return [...new Set(changed.map(({ name }) => name))].map((name) => ({ full_name, name }));
  });
}

/** Paid by the piece, with tasks that nobody has finished although their garment or batch is. */
function withOpenTasks(ctx: ServiceContext): string[] {
  // Looks at all open tasks, whatever the period. A task with neither an order line nor a batch
  // matches no condition, because the outer joins leave its stage and status null.
  return ctx.db
    .prepare<{ full_name: string }>(
      `SELECT DISTINCT u.full_name FROM worker_tasks t
       JOIN worker_profiles w ON w.user_id = t.user_id AND w.pay_model IN ('piece_rate', 'mixed')
       JOIN users u ON u.id = t.user_id
       LEFT JOIN atelier_order_lines l ON l.id = t.line_id LEFT JOIN production_batches b ON b.id = t.batch_id
       WHERE t.status IN ('assigned', 'started') AND t.deleted_at IS NULL
         AND (l.stage IN (?, ?) OR b.status = 'completed')
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(READY_STAGE, DELIVERED_STAGE)
    .map(({ full_name }) => full_name);
}

/**
 * Who would get something else for the period on the pay of its first day, or on today's, while nobody has said from which day
 * the new one counts.
 */
function withNewPay(
  ctx: ServiceContext,
  { run, drafted, period, people, partsOf }: ReturnType<typeof payFactsOf>,
): Person[] {
  const payThen = earlierPay(ctx);
  const payOf = payByDays(ctx);
  // The pay of the first day is the one in force when that day ends, so a change made during it
  // already counts.
  const firstDayEnds = endOf(ctx, run.period_from);
  return people
    .filter(({ facts, ...person }) => {
      const basis = drafted.get(person.user_id);
      if (!basis) return false;
      // Tasks, hours and other facts stay the same in each comparison, so a different amount can
      // come only from the terms or the parts of the period.
      const earnedOn = (terms: PayTerms, parts: PayFacts['parts']) =>
        grossPay(period, terms, { ...facts, parts }).amount;
      const earned = earnedOn(termsOf(basis, person), partsOf(person.user_id, basis.parts));
      const [first] = payOf(person.user_id, { from: run.period_from, to: run.period_to });
      // Once the period's first entry carries a `before`, the earlier pay isn't looked up and only
      // today's terms are compared.
      const before = first?.before ? undefined : payThen(person.user_id, firstDayEnds);
      // Take a raise from 100,000 to 120,000 for a full month. A draft made before it differs from
      // today's pay. One made after it equals today's pay but differs from that of the first day,
      // so both comparisons are needed.
      return (
        earnedOn(person, facts.parts) !== earned ||
        (before && earnedOn({ ...person, ...before }, undefined) !== earned)
      );
    })
    .map(({ user_id, full_name }) => ({ user_id, full_name }))
    .sort(byFullName);
}

function startedWithin({ run, lines }: RunDetail): PayrollWarnings['started_within'] {
  return lines.flatMap(({ full_name, detail }) => {
    // A missing start date becomes an empty text, which sorts before every day and so gives no
    // warning. Starting on the first day itself gives none either.
    const day = detail.basis?.start_date ?? '';
    return day > run.period_from && ['salary', 'mixed'].includes(detail.pay_model ?? '')
      ? { full_name, day }
      : [];
  });
}

/** Also whoever leaves in the next month, since their last pay may cover little, or has left lately. */
function leaversOwing(ctx: ServiceContext, { run, lines }: RunDetail): PayrollWarnings['leavers_owe'] {
  // Somebody who owes but has no line in the draft counts as getting nothing, so `covers_more` is
  // false for them.
  const netOf = new Map(lines.map(({ user_id, net }) => [user_id, net]));
  const counted = lines.flatMap(({ detail }) => detail.counted?.recoveries ?? []);
  // A negative amount gives something back and must not raise what is still owed, so it counts as
  // 0.
  const taken = new Map(counted.map(({ uuid, amount }) => [uuid, Math.max(0, amount)]));
  // For December the end date may lie from 1 October to 31 January. Null end dates match no range,
  // so people who are staying drop out.
  const owing = ctx.db
    .prepare<PayrollAdjustment>(
      `SELECT a.*, u.full_name, ${OWED} AS outstanding
       FROM worker_profiles w JOIN users u ON u.id = w.user_id JOIN payroll_adjustments a ON a.user_id = u.id
       WHERE w.end_date BETWEEN ? AND ? AND a.deleted_at IS NULL ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(addMonths(run.period_from, -2), addMonths(run.period_to, 1));
  return [...Map.groupBy(owing, ({ user_id }) => user_id)]
    .map(([user_id, own]) => ({
      full_name: own[0]!.full_name,
      amount: own.reduce((sum, { outstanding, ...adjustment }) => {
        // With 5000 outstanding and 2000 taken by this draft, 3000 goes on to `repayable`.
        const left = outstanding - (taken.get(adjustment.uuid) ?? 0);
        return sum + repayable(ctx, { ...adjustment, outstanding: left });
      }, 0),
      covers_more: (netOf.get(user_id) ?? 0) > 0,
    }))
    .filter(({ amount }) => amount > 0);
}

function leaversDeductions({ run, lines }: RunDetail): PayrollWarnings['leavers_deductions'] {
  return lines.flatMap(({ full_name, detail: { basis, counted } }) => {
    // Somebody whose last day is the last day of the period counts as a leaver too.
    if (!basis?.end_date || basis.end_date > run.period_to) return [];
    // Holds what stays open of each one-off after this run. One that the draft didn't count is
    // missing here and falls back to its full value: of 5000 with 2000 left the warning remains,
    // with 0 left it goes.
    const leftOf = new Map(counted?.components?.map(({ uuid, left }) => [uuid, left]));
    return (basis.components ?? [])
      .filter(({ kind, regular }) => kind === 'deduction' && !regular)
      .filter(({ uuid, value }) => (leftOf.get(uuid) ?? value) > 0)
      .map(({ name }) => ({ full_name, name }));
  });
}

/** Of the days since the last paid run. Its period may have ended with the day on which it was prepared. */
function skippedDays(ctx: ServiceContext, { from }: Period, last?: RunDetail): Period | null {
  // After a run up to 30 November, a period from 5 December skips the 1st to the 4th. When the
  // periods meet, or there is no earlier run, the range ends before it begins and nothing was
  // skipped.
  const days = { from: last ? addDays(last.run.period_to, 1) : from, to: addDays(from, -1) };
  if (days.to < days.from) return null;
  const { period, people } = readPayFacts(ctx, days);
  // Bonuses are taken out, so a bonus alone doesn't make these days look unpaid.
  const earned = people.some(
    ({ facts, ...person }) => grossPay(period, person, { ...facts, bonuses: [] }).amount > 0,
  );
  return earned ? days : null;
}

/**
 * `reason` is null for those whom a run can pay, and `day` is empty without a start date.
 * `is_salaried` means not purely hourly, piece rate or commission, so it also holds for mixed pay
 * and for people without an HR record, whose `pay_model` is empty.
 */
type Staff = Person & { reason: LeftOut | null; day: string; pay_model: string; is_salaried: boolean };

/**
 * Whoever belongs to the business in the period, by name, and why a run would not pay them. Somebody who left may be back
 * with nothing but their sign-in switched on again, and a start date may be just the day on which the record was made.
 * Neither holds up pay for what people did. Owners live on what the business earns, unless they have an HR record.
 */
function currentStaff(ctx: ServiceContext, { from, to }: Period): Staff[] {
  // Used both to choose people and to give the reason, which works because the placeholders are
  // numbered. Without an end date, somebody marked as left counts as gone before the period.
  const hasLeft = `u.is_active = 1 AND w.status = 'left' AND COALESCE(w.end_date, '') < ?1`;
  const rehired = 'u.id IN (SELECT value FROM json_each(?4))';
  const payThen = earlierPay(ctx);
  const periodEnds = endOf(ctx, to);
  // Their way of pay may have changed before the period is paid.
  const isSalaried = (person: Person & { pay_model: string }) =>
    [person, payThen(person.user_id, periodEnds)].some(
      (terms) => terms && !['hourly', 'piece_rate', 'commission'].includes(terms.pay_model),
    );
  // The first matching case gives the reason, so a missing record comes before all others. People
  // without a record are included only while `statutoryOn` holds, and never super admins. Anyone
  // marked as left needs an end date within or after the period, unless they can sign in again or
  // were rehired. The user name is cut with `substr` because an underscore stands for any
  // character in `LIKE`.
  return ctx.db
    .prepare<Omit<Staff, 'is_salaried'>>(
      `SELECT u.id AS user_id, u.full_name,
         CASE WHEN w.id IS NULL THEN 'no_record' WHEN ${hasLeft} THEN 'has_left'
           WHEN u.is_active = 0 AND w.end_date IS NULL THEN 'no_sign_in'
           WHEN w.start_date > ?2 AND NOT ${rehired} THEN 'starts_later' END AS reason,
         COALESCE(w.start_date, '') AS day, COALESCE(w.pay_model, '') AS pay_model
       FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
       WHERE u.deleted_at IS NULL AND substr(u.username, 1, 2) <> '__'
         AND (iif(w.id IS NULL, u.is_active AND ?3 AND u.id NOT IN (${SUPER_ADMINS}), w.status IS NOT 'left' OR w.end_date >= ?1)
             AND (COALESCE(w.start_date, '') <= ?2 OR u.is_active) AND COALESCE(w.end_date, ?1) >= ?1
           OR ${hasLeft} OR ${rehired})
       ORDER BY u.full_name COLLATE NOCASE`,
    )
    .all(from, to, statutoryOn(ctx) ? 1 : 0, JSON.stringify(rehiredSince(ctx, from, to)))
    .map((person) => ({ ...person, is_salaried: isSalaried(person) }));
}
