import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { today } from '../settings/clock.ts';

type Rates = Pick<Tables['worker_profiles'], 'monthly_salary' | 'hourly_rate' | 'stipend'>;

/** Keeps in a person's history what they earned before, since a month may turn out to be unpaid much later. */
export function notePayChange(ctx: ServiceContext, user_id: number, before: Rates, after: Rates): void {
  const { monthly_salary: from, hourly_rate, stipend } = before;
  if (from === after.monthly_salary && hourly_rate === after.hourly_rate && stipend === after.stipend) return;
  insertRow(ctx, 'hr_events', {
    user_id,
    kind: 'pay_changed',
    event_date: today(ctx),
    details_json: JSON.stringify({ from, to: after.monthly_salary, hourly_rate, stipend }),
    recorded_by: ctx.user?.id,
  });
}

/** What those whose pay has changed since a day earned on it. Rates of 0 were only not entered yet. */
export function payOn(
  { db }: Pick<ServiceContext, 'db'>,
  day: string,
): Map<number, { base?: number; hourly_rate?: number }> {
  const changes = db
    .prepare<{ user_id: number; base: number | null; hourly_rate: number | null }>(
      `SELECT e.user_id, e.details_json ->> iif(w.is_apprentice, 'stipend', 'from') AS base,
         e.details_json ->> 'hourly_rate' AS hourly_rate
       FROM hr_events e JOIN worker_profiles w ON w.user_id = e.user_id
       WHERE e.kind = 'pay_changed' AND e.deleted_at IS NULL AND e.event_date > ?
       ORDER BY e.event_date DESC, e.created_at DESC, e.id DESC`,
    )
    .all(day);
  const paid = new Map<number, { base?: number; hourly_rate?: number }>();
  for (const { user_id, base, hourly_rate } of changes)
    paid.set(user_id, { ...paid.get(user_id), ...(base && { base }), ...(hourly_rate && { hourly_rate }) });
  return paid;
}
