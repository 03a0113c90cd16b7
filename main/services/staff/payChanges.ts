import { addDays } from '../../../shared/days.ts';
import type { PayRates } from '../../../shared/hr/payroll/payLine.ts';
import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { beginningOf, today } from '../settings/clock.ts';
import type { StaffPeriod } from './records.ts';

type Terms = {
  monthly_salary: number;
  hourly_rate: number;
  stipend: number;
  is_apprentice: number;
  pay_model: string;
  day_hours: number | null;
  commission_rate: number;
};

/**
 * Runs a change of what a person earns, and keeps in their history what they earned before, since a month may turn out to
 * be unpaid much later.
 */
export function notePayChange<T extends NotPromise>(
  ctx: ServiceContext,
  user_id: number,
  change: () => T,
): T {
  const readTerms = () =>
    ctx.db
      .prepare<Terms>(
        `SELECT w.monthly_salary, w.hourly_rate, w.stipend, w.is_apprentice, COALESCE(NULLIF(w.pay_model, ''), 'salary') AS pay_model,
           w.day_hours, COALESCE(u.commission_rate, 0) AS commission_rate
         FROM worker_profiles w JOIN users u ON u.id = w.user_id WHERE w.user_id = ?`,
      )
      .get(user_id);
  return ctx.db.transaction(() => {
    const before = readTerms();
    const result = change();
    const after = readTerms();
    if (before && after && JSON.stringify(before) !== JSON.stringify(after)) {
      const { monthly_salary: from, ...others } = before;
      insertRow(ctx, 'hr_events', {
        user_id,
        kind: 'pay_changed',
        event_date: today(ctx),
        details_json: JSON.stringify({ from, to: after.monthly_salary, ...others }),
        recorded_by: ctx.user?.id,
      });
    }
    return result;
  });
}

/** What somebody earned until it was changed. `since` is the day from which the new pay counts, if somebody has said it. */
type PayChange = PayRates & { user_id: number; created_at: string; since: string | null };

/** The latest first. Terms that pay nothing were only not entered yet. */
function payChanges({ db }: Pick<ServiceContext, 'db'>): Map<number, PayChange[]> {
  const then = (term: keyof Terms, now = `w.${term}`) => `COALESCE(e.details_json ->> '${term}', ${now})`;
  // Older entries lack some of the terms.
  const changes = db
    .prepare<PayChange>(
      `SELECT e.user_id, e.created_at, e.details_json ->> 'since' AS since,
         iif(${then('is_apprentice')}, ${then('stipend')}, e.details_json ->> 'from') AS base,
         ${then('hourly_rate')} AS hourly_rate, ${then('pay_model')} AS pay_model,
         ${then('commission_rate', 'u.commission_rate')} AS commission_rate,
         iif(json_type(e.details_json, '$.day_hours') IS NULL, w.day_hours, e.details_json ->> 'day_hours') AS day_hours
       FROM hr_events e JOIN worker_profiles w ON w.user_id = e.user_id JOIN users u ON u.id = w.user_id
       WHERE e.kind = 'pay_changed' AND e.deleted_at IS NULL ORDER BY e.created_at DESC, e.id DESC`,
    )
    .all()
    .filter(paysAnything);
  return Map.groupBy(changes, ({ user_id }) => user_id);
}

/** What somebody earned before the latest changes, as far back as those are later. */
function payBefore(changes: readonly PayChange[] = [], isLater: (change: PayChange) => boolean) {
  const earlier = changes.findIndex((change) => !isLater(change));
  const first = (earlier < 0 ? changes : changes.slice(0, earlier)).at(-1);
  if (!first) return undefined;
  const { base, hourly_rate, day_hours, commission_rate, pay_model } = first;
  return { base, hourly_rate, day_hours, commission_rate, pay_model };
}

/** Answers what somebody earned at a moment, if that has changed since. */
export function earlierPay(
  ctx: Pick<ServiceContext, 'db'>,
): (userId: number, moment: string) => PayRates | undefined {
  const changes = payChanges(ctx);
  return (userId, moment) =>
    payBefore(
      changes.get(userId),
      ({ since, created_at }) => (since ? beginningOf(ctx, since) : created_at) >= moment,
    );
}

/**
 * The parts of a period in which somebody's pay was the same, as far as it was said from which day a new one counts. The
 * others count for all of it, unless they are later than a `moment`.
 */
export function payByDays(ctx: Pick<ServiceContext, 'db'>, moment = '9999') {
  const changes = payChanges(ctx);
  return (userId: number, { from, to }: StaffPeriod): (StaffPeriod & { before?: PayRates })[] => {
    const own = changes.get(userId);
    const days = own?.flatMap(({ since }) => (since && since > from && since <= to ? since : [])) ?? [];
    const starts = [from, ...new Set(days)].sort();
    return starts.map((start, at) => ({
      from: start,
      to: at + 1 < starts.length ? addDays(starts[at + 1]!, -1) : to,
      before: payBefore(own, ({ since, created_at }) => (since ? since > start : created_at >= moment)),
    }));
  };
}

/** Answers from which day somebody's latest new pay counts, if that was said. */
export function newPayStart(ctx: Pick<ServiceContext, 'db'>): (userId: number) => string | null {
  const changes = payChanges(ctx);
  return (userId) => changes.get(userId)?.[0]?.since ?? null;
}

/** Says from which day the pay counts that somebody was given since a moment, or corrects the day that was said last. */
export function setPayStart(
  ctx: ServiceContext,
  { user_id, day, moment }: { user_id: number; day: string; moment: string },
): void {
  const changes = ctx.db
    .prepare<{ id: number; details_json: string }>(
      `SELECT id, details_json FROM (
         SELECT *, details_json ->> 'since' AS since,
           FIRST_VALUE(details_json ->> 'since') OVER (ORDER BY created_at DESC, id DESC) AS said
         FROM hr_events WHERE user_id = ? AND kind = 'pay_changed' AND deleted_at IS NULL
       ) WHERE since IS said AND (said IS NOT NULL OR created_at >= ?)`,
    )
    .all(user_id, moment);
  for (const { id, details_json } of changes) {
    const details = { ...JSON.parse(details_json), since: day };
    updateRow(ctx, 'hr_events', id, { event_date: day, details_json: JSON.stringify(details) });
  }
}

function paysAnything({ pay_model, base, hourly_rate, commission_rate }: PayRates): boolean {
  if (pay_model === 'hourly') return hourly_rate > 0;
  if (pay_model === 'commission') return commission_rate > 0;
  return pay_model === 'piece_rate' || base > 0 || (pay_model === 'mixed' && commission_rate > 0);
}
