/*
 * Merges three SQL queries over the same span of time, about finished tasks, rework and batch
 * materials, into one row per person. Each query result is grouped by user id, and the rows are
 * built from the tasks, so somebody with rework or material but no finished task is left out.
 * Earnings are blanked for readers who may not see that person's pay.
 */
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { roundHalfUp, roundTo } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { seesPayOf } from '../../users/auditedPay.ts';
import type { Period, WorkerProductivity } from './records.ts';

/**
 * One row per person and stage. `minutes` is an average while the other figures are totals, so it
 * can't be added up across stages, and `sum` below doesn't accept it.
 */
type StageWork = { user_id: number; full_name: string; stage: string } & Record<
  'tasks' | 'pieces' | 'earnings' | 'minutes' | 'with_due' | 'on_time',
  number
>;

/** Everybody who finished a task in the period, most pieces first. */
export function productivity(ctx: ServiceContext, { from, to }: Period): WorkerProductivity[] {
  // Bound in this order to the two placeholders of each query, which include the start and leave
  // out the end.
  const [start, end] = [beginningOf(ctx, from), endOf(ctx, to)];
  const byPerson = <Row>(sql: string) =>
    Map.groupBy(ctx.db.prepare<Row & { user_id: number }>(sql).all(start, end), (row) => row.user_id);

  // COUNT(t.due_at) skips tasks without a due time, and their comparison with NULL isn't true, so
  // they count neither as on time nor as late.
  const work = byPerson<StageWork>(
    `SELECT t.user_id, u.full_name, t.stage, COUNT(*) AS tasks, TOTAL(t.pieces) AS pieces, SUM(t.earnings) AS earnings,
       AVG(t.minutes) AS minutes, COUNT(t.due_at) AS with_due, COUNT(*) FILTER (WHERE t.finished_at <= t.due_at) AS on_time
     FROM worker_tasks t CROSS JOIN users u ON u.id = t.user_id
     WHERE t.finished_at >= ? AND t.finished_at < ? AND t.status = 'done' AND t.deleted_at IS NULL
     GROUP BY +t.user_id, t.stage`,
  );
  // Goes by the day the rework was logged, so it may concern pieces finished in an earlier period,
  // and the percentage can pass 100.
  const rework = byPerson<{ quantity: number }>(
    `SELECT responsible_user_id AS user_id, TOTAL(quantity) AS quantity FROM rework_log
     WHERE created_at >= ? AND created_at < ? AND deleted_at IS NULL GROUP BY responsible_user_id`,
  );
  const materials = byPerson<Record<'planned' | 'used' | 'wasted', number>>(
    `SELECT m.worker_id AS user_id, TOTAL(m.planned_qty) AS planned, TOTAL(m.issued_qty - m.returned_qty) AS used,
       TOTAL(m.wasted_qty) AS wasted
     FROM batch_materials m JOIN production_batches b ON b.id = m.batch_id
     WHERE b.cut_at >= ? AND b.cut_at < ? GROUP BY m.worker_id`,
  );

  return [...work]
    .map(([user_id, stages]) => {
      const sum = (figure: 'tasks' | 'pieces' | 'earnings' | 'with_due' | 'on_time') =>
        stages.reduce((total, stage) => total + stage[figure], 0);
      // With 40 pieces and 3 reworked, rework_percent is 300 / 40 = 7.5. Without pieces it is 0,
      // which avoids dividing by zero.
      const pieces = tidyQuantity(sum('pieces'));
      const reworked = rework.get(user_id)?.[0]?.quantity ?? 0;
      // Planned 20 and used 23 give a variance of 15, and using less than planned makes it
      // negative.
      const { planned = 0, used = 0, wasted = 0 } = materials.get(user_id)?.[0] ?? {};
      return {
        user_id,
        full_name: stages[0]?.full_name ?? '',
        pieces,
        tasks: sum('tasks'),
        on_time_percent: sum('with_due') ? roundHalfUp((sum('on_time') * 100) / sum('with_due')) : null,
        minutes_per_stage: Object.fromEntries(
          stages.map(({ stage, minutes }) => [stage, roundHalfUp(minutes)]),
        ),
        rework_percent: pieces ? roundTo((reworked * 100) / pieces, 1) : 0,
        material_variance_percent: planned ? roundTo(((used - planned) * 100) / planned, 1) : null,
        wasted: tidyQuantity(wasted),
        earnings: seesPayOf(ctx, user_id) ? sum('earnings') : null,
      };
    })
    .sort((a, b) => b.pieces - a.pieces);
}
