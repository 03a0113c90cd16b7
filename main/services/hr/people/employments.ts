import { coveredWithin, type Employment } from '../../../../shared/hr/employment.ts';
import type { ServiceContext } from '../../../context.ts';

/** What people worked here before they left and were hired again. Their profile has only the present employment. */
export function earlierEmployments({ db }: Pick<ServiceContext, 'db'>): Map<number, Employment[]> {
  const rows = db
    .prepare<Employment & { user_id: number }>(
      `SELECT user_id, details_json ->> 'start_date' AS start_date, details_json ->> 'end_date' AS end_date
       FROM hr_events WHERE kind = 'rehired' AND deleted_at IS NULL AND details_json ->> 'end_date' IS NOT NULL`,
    )
    .all();
  return Map.groupBy(rows, ({ user_id }) => user_id);
}

/** Who was employed in a period, left and has been hired again since. */
export function rehiredSince(ctx: Pick<ServiceContext, 'db'>, from: string, to: string): number[] {
  return [...earlierEmployments(ctx)]
    .filter(([, employments]) => coveredWithin(employments, from, to).length > 0)
    .map(([userId]) => userId);
}
