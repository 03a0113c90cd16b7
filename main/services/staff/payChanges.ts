import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import { insertRow } from '../../db/rows.ts';
import { today } from '../settings/clock.ts';

type Terms = {
  monthly_salary: number;
  hourly_rate: number;
  stipend: number;
  is_apprentice: number;
  pay_model: string;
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
           COALESCE(u.commission_rate, 0) AS commission_rate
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

type TermsThen = { base: number; hourly_rate: number; commission_rate: number; pay_model: string };

/**
 * Answers what somebody earned at a moment, if that has changed since. Terms that pay nothing were only not entered yet.
 */
export function earlierPay({
  db,
}: Pick<ServiceContext, 'db'>): (userId: number, moment: string) => TermsThen | undefined {
  const then = (term: keyof Terms, now = `w.${term}`) => `COALESCE(e.details_json ->> '${term}', ${now})`;
  // Older entries lack some of the terms.
  const changes = db
    .prepare<{ user_id: number; created_at: string } & TermsThen>(
      `SELECT e.user_id, e.created_at, iif(${then('is_apprentice')}, ${then('stipend')}, e.details_json ->> 'from') AS base,
         ${then('hourly_rate')} AS hourly_rate, ${then('pay_model')} AS pay_model,
         ${then('commission_rate', 'u.commission_rate')} AS commission_rate
       FROM hr_events e JOIN worker_profiles w ON w.user_id = e.user_id JOIN users u ON u.id = w.user_id
       WHERE e.kind = 'pay_changed' AND e.deleted_at IS NULL ORDER BY e.created_at, e.id`,
    )
    .all()
    .filter(paysAnything);
  const ofPerson = Map.groupBy(changes, ({ user_id }) => user_id);
  return (userId, moment) => {
    const next = ofPerson.get(userId)?.find(({ created_at }) => created_at > moment);
    if (!next) return undefined;
    const { base, hourly_rate, commission_rate, pay_model } = next;
    return { base, hourly_rate, commission_rate, pay_model };
  };
}

function paysAnything({ pay_model, base, hourly_rate, commission_rate }: TermsThen): boolean {
  if (pay_model === 'hourly') return hourly_rate > 0;
  if (pay_model === 'commission') return commission_rate > 0;
  return pay_model === 'piece_rate' || base > 0 || (pay_model === 'mixed' && commission_rate > 0);
}
