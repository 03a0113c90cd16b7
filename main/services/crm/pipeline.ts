/*
 * Sums up the leads by stage for the pipeline view. One grouped query supplies the counts and
 * values, from which the totals and win rate are derived in memory. Overdue follow-ups come from a
 * second query that has no owner condition.
 */
import { CRM_OPEN_STAGES, CRM_STAGES, type CrmStage } from '../../../shared/crm/crm.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { ownerClause } from '../users/visibility.ts';
import { OPEN_FOLLOW_UP } from './leads.ts';
import type { PipelineSummary } from './records.ts';

export function pipeline(
  ctx: ServiceContext,
  { owner_id }: ChannelData<'crm.pipeline'> = {},
): PipelineSummary {
  const { conditions, params, where } = filters('deleted_at IS NULL');
  const own = ownerClause(ctx, 'crm', 'owner_id');
  // Both owner conditions apply, so `owner_id` cannot widen what the person may see.
  where(own.sql, ...own.params);
  if (owner_id) where('owner_id = ?', owner_id);
  const rows = ctx.db
    .prepare<PipelineSummary['stages'][number]>(
      `SELECT stage, COUNT(*) AS count, TOTAL(value) AS value FROM crm_leads
       WHERE ${conditions.join(' AND ')} GROUP BY stage`,
    )
    .all(...params);
  // GROUP BY yields no row for a stage without leads, so zeros stand in and every stage is listed.
  const at = (stage: CrmStage) => rows.find((row) => row.stage === stage) ?? { stage, count: 0, value: 0 };
  const won = at('won');
  // Two won and one lost give 200 / 3, so 66.7; with none closed the rate is null instead of a
  // division by zero.
  const closed = won.count + at('lost').count;
  const overdue = ctx.db
    .prepare<{ count: number }>(
      `SELECT COUNT(*) AS count FROM crm_activities a WHERE ${OPEN_FOLLOW_UP} AND a.due_at <= ?`,
    )
    .get(now())!;
  return {
    stages: CRM_STAGES.map(at),
    open_value: CRM_OPEN_STAGES.reduce((sum, stage) => sum + at(stage).value, 0),
    won_value: won.value,
    win_rate: closed > 0 ? roundTo((won.count * 100) / closed, 1) : null,
    overdue_followups: overdue.count,
  };
}
