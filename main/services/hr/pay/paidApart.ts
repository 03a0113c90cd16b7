import { english } from '../../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../../context.ts';
import { isMadeHere } from '../../../db/madeHere.ts';
import type { Tables } from '../../../db/tables.ts';
import { notify } from '../../notifications/notifications.ts';

/** Paid runs `a` and `b` of some of the same days, of which `b` was paid later. */
const SAME_DAYS = `a.status = 'posted' AND b.status = 'posted' AND a.period_from <= b.period_to AND b.period_from <= a.period_to
  AND (a.posted_at, a.uuid) < (b.posted_at, b.uuid)`;

/** SQL for whether one of the `payroll_runs` was lately paid beside another. A computer that joins the business reads those of all years. */
export const PAID_APART = `(posted_at > DATE('now', '-30 days') AND EXISTS (SELECT 1 FROM payroll_runs a JOIN payroll_runs b
  ON ${SAME_DAYS} WHERE payroll_runs.id IN (a.id, b.id)))`;

type PaidTwice = Pick<Tables['payroll_runs'], 'id' | 'device_id'> & {
  uuid: string;
  first: string;
  second: string;
};

/** Only people know whether the wages left twice, so both runs stay until somebody withdraws one. */
export function reportRunsPaidApart(ctx: ServiceContext, runIds: readonly number[]): void {
  const runs = ctx.db.prepare<PaidTwice>(
    `SELECT b.id, b.uuid, b.device_id, a.run_no AS first, b.run_no AS second FROM payroll_runs a JOIN payroll_runs b ON ${SAME_DAYS}
     WHERE a.id IN (SELECT value FROM json_each(?1)) OR b.id IN (SELECT value FROM json_each(?1))`,
  );
  for (const { id, uuid, device_id, first, second } of runs.all(JSON.stringify(runIds)))
    notify(ctx, {
      kind: 'payroll_paid_twice',
      title: english('notifications.notice.wages_paid_twice', { first, second }),
      body: english('notifications.notice.wages_paid_twice_help'),
      level: 'warning',
      entity: 'payroll_run',
      entity_id: id,
      dedupe_key: `wages-paid-twice-${uuid}`,
      push: isMadeHere(ctx, device_id ?? ''),
    });
}
