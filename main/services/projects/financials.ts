import { roundMoney } from '../../../shared/money.ts';
import { SEES_COST } from '../../../shared/permissions/seesCost.ts';
import type { ProjectLinkKind } from '../../../shared/projects/projects.ts';
import { roundTo } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { maySee } from '../../may.ts';
import { requireProject } from './projects.ts';
import type { ProjectFinancials, ProjectTimeLog } from './records.ts';

const linked = (kind: ProjectLinkKind) => `uuid IN (SELECT record_uuid FROM links WHERE kind = '${kind}')`;

/** What came back of a line, found through its sale. */
const back = (
  sum: string,
) => `(SELECT TOTAL(${sum}) FROM sale_returns r CROSS JOIN sale_return_items l ON l.return_id = r.id
  WHERE r.sale_id = i.sale_id AND l.sale_item_id = i.id)`;

/** What a line's goods cost that aren't back in stock. The hours behind a service are in the time logs. */
const GOODS_COST = `iif(i.source_kind IS NULL AND p.product_type = 'service', 0,
  COALESCE(i.line_cost, i.cost_price * i.quantity) * (1 - ${back('l.quantity * r.restock')} / i.quantity))`;

/**
 * What a project made and cost. A sale that is linked both directly and through its quotation counts once. As in the
 * reports, revenue has its tax, and profit leaves it out.
 */
export function projectFinancials(ctx: ServiceContext, project_id: number): ProjectFinancials {
  const { budget } = requireProject(ctx, project_id);
  const { revenue, tax, goods_cost, quoted, expenses } = ctx.db
    .prepare<Record<'revenue' | 'tax' | 'goods_cost' | 'quoted' | 'expenses', number>>(
      `WITH links AS (SELECT kind, record_uuid FROM project_links WHERE project_id = ?),
         quotes AS (SELECT sale_id, status, total FROM invoices WHERE ${linked('invoice')} AND deleted_at IS NULL),
         linked_sales AS (SELECT id FROM sales WHERE ${linked('sale')} UNION SELECT sale_id FROM quotes),
         sold AS (SELECT s.id, s.total FROM linked_sales CROSS JOIN sales s ON s.id = linked_sales.id
           WHERE s.status IN ('completed', 'partially_refunded', 'refunded')),
         lines AS (SELECT i.tax_amount - ${back('l.tax_amount')} AS tax,
             ROUND(${GOODS_COST}) AS cost
           FROM sold CROSS JOIN sale_items i ON i.sale_id = sold.id LEFT JOIN products p ON p.id = i.product_id)
       SELECT
         (SELECT TOTAL(total - (SELECT TOTAL(refund_total) FROM sale_returns WHERE sale_id = sold.id))
          FROM sold) AS revenue,
         (SELECT TOTAL(tax) FROM lines) AS tax,
         (SELECT TOTAL(cost) FROM lines) AS goods_cost,
         (SELECT TOTAL(total) FROM quotes WHERE sale_id IS NULL AND status = 'sent') AS quoted,
         (SELECT TOTAL(amount) FROM expenses WHERE ${linked('expense')} AND deleted_at IS NULL) AS expenses`,
    )
    .get(project_id)!;
  const labour = labourOf(ctx, project_id);
  const costs = expenses + labour.labour_cost;
  const seesCost = maySee(ctx, ...SEES_COST);
  return {
    project_id,
    revenue,
    tax,
    goods_cost: seesCost ? goods_cost : null,
    quoted,
    expenses,
    ...labour,
    costs,
    profit: seesCost ? revenue - tax - goods_cost - costs : null,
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
