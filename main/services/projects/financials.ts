import { roundMoney } from '../../../shared/money.ts';
import type { ProjectLinkKind } from '../../../shared/projects/projects.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { requireProject } from './projects.ts';
import type { ProjectFinancials, ProjectTimeLog } from './records.ts';

const linked = (kind: ProjectLinkKind) => `uuid IN (SELECT record_uuid FROM links WHERE kind = '${kind}')`;

/** What a project made and cost. A sale that is linked both directly and through its quotation counts once. */
export function projectFinancials(ctx: ServiceContext, project_id: number): ProjectFinancials {
  const { budget } = requireProject(ctx, project_id);
  const { revenue, quoted, expenses } = ctx.db
    .prepare<{ revenue: number; quoted: number; expenses: number }>(
      `WITH links AS (SELECT kind, record_uuid FROM project_links WHERE project_id = ?),
         quotes AS (SELECT sale_id, status, total FROM invoices WHERE ${linked('invoice')} AND deleted_at IS NULL),
         sold AS (SELECT id FROM sales WHERE ${linked('sale')} UNION SELECT sale_id FROM quotes)
       SELECT
         (SELECT TOTAL(s.total - (SELECT TOTAL(refund_total) FROM sale_returns WHERE sale_id = s.id))
          FROM sold CROSS JOIN sales s ON s.id = sold.id
          WHERE s.status IN ('completed', 'partially_refunded', 'refunded')) AS revenue,
         (SELECT TOTAL(total) FROM quotes WHERE sale_id IS NULL AND status = 'sent') AS quoted,
         (SELECT TOTAL(amount) FROM expenses WHERE ${linked('expense')} AND deleted_at IS NULL) AS expenses`,
    )
    .get(project_id)!;
  const labour = labourOf(ctx, project_id);
  const costs = expenses + labour.labour_cost;
  return {
    project_id,
    revenue,
    quoted,
    expenses,
    ...labour,
    costs,
    profit: revenue - costs,
    budget,
    budget_used_pct: budget > 0 ? roundTo((costs * 100) / budget, 1) : null,
  };
}

/** Each log is rounded by itself, and costs the same whether it is billable or not. */
function labourOf(ctx: ServiceContext, projectId: number) {
  const logs = ctx.db
    .prepare<Pick<ProjectTimeLog, 'minutes' | 'hourly_rate' | 'billable'>>(
      'SELECT minutes, hourly_rate, billable FROM project_time_logs WHERE project_id = ?',
    )
    .all(projectId);
  const labour = { labour_cost: 0, labour_minutes: 0, billable_minutes: 0 };
  for (const { minutes, hourly_rate, billable } of logs) {
    labour.labour_cost += roundMoney((minutes * hourly_rate) / 60);
    labour.labour_minutes += minutes;
    if (billable) labour.billable_minutes += minutes;
  }
  return labour;
}
