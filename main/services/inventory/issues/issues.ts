/*
 * Reads stock issues for the list, the counts and the single view, and writes nothing. The SQL
 * fragments are written against the alias `i` and go into one SELECT that the list and the single
 * read share. Whose turn an issue is gets worked out at query time from its status, the current
 * settings and its approval request, so a changed setting shows at once. `listIssues` and
 * `getIssue` check access themselves; `requireIssue`, `needsApproval` and `issueLines` do not.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import { SEES_COST } from '../../../../shared/permissions/seesCost.ts';
import type { ServiceContext } from '../../../context.ts';
import type { SqlParam } from '../../../db/driver.ts';
import { filters } from '../../../db/filters.ts';
import { contains } from '../../../db/like.ts';
import { paginate } from '../../../db/paginate.ts';
import { notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { maySee } from '../../../may.ts';
import { workflowFor } from '../../approvals/engine.ts';
import { trail } from '../../approvals/requests.ts';
import { beginningOf, endOf } from '../../settings/clock.ts';
import { carriedAt } from '../../settings/outlets.ts';
import { getSettings } from '../../settings/settings.ts';
import { ALLOWS_DECIMAL, fromStock, lineUnitSql } from '../units.ts';
import { assertSeesIssues, holds } from './access.ts';
import type { IssueCounts, IssueLine, IssueReturn, IssueRow, StockIssue } from './records.ts';

const overLines = (figure: string) => `(SELECT ${figure} FROM stock_issue_items l WHERE l.issue_id = i.id)`;
const nameOf = (column: string) => `(SELECT full_name FROM users WHERE id = i.${column})`;

/**
 * Before the hand-over the value counts what was asked for, afterwards what was issued: 10 asked
 * for at 150 give 1500, and 6 of them issued give 900. TOTAL gives 0 where there are no lines.
 */
const VALUE = overLines(
  'ROUND(TOTAL(iif(i.issued_at IS NULL, l.quantity_requested, l.quantity_issued) * l.unit_cost))',
);

/**
 * The destination is a LEFT JOIN because an issue to a department has no receiving warehouse; its
 * name then falls back to the department. The shortfall stays 0 until receipt, and rounding to 6
 * places removes floating-point residue.
 */
const ISSUES = `
  SELECT i.*, f.name AS from_warehouse_name, d.name AS to_warehouse_name,
    COALESCE(d.name, i.department, '') AS destination,
    COALESCE(${nameOf('collected_by')}, i.collector_name) AS collector,
    ${nameOf('requested_by')} AS requested_by_name, ${nameOf('approved_by')} AS approved_by_name,
    ${nameOf('issued_by')} AS issued_by_name, ${nameOf('received_by')} AS received_by_name,
    ${nameOf('decided_by')} AS decided_by_name,
    ${overLines('COUNT(*)')} AS item_count, ${VALUE} AS value,
    iif(i.status = 'received', ${overLines('ROUND(TOTAL(l.quantity_issued - l.quantity_received), 6)')}, 0) AS shortfall
  FROM stock_issues i
  JOIN warehouses f ON f.id = i.from_warehouse_id
  LEFT JOIN warehouses d ON d.id = i.to_warehouse_id`;

/**
 * Whose turn an issue is, as SQL on `i`: "to_approve", "to_issue", or else its status. An approval request that is
 * pending still has to be decided after its workflow was switched off.
 */
function stageSql(ctx: ServiceContext): { sql: string; params: SqlParam[] } {
  const workflow = workflowFor(ctx, 'stock_issue');
  // Approval starts at the higher of the workflow's own minimum and its lowest level: 1000 with
  // levels at 500 and 2000 gives 1000, with levels at 1500 and 2000 it gives 1500.
  const lowestValue =
    workflow &&
    Math.max(workflow.min_amount ?? 0, Math.min(...workflow.levels.map((level) => level.min_amount ?? 0)));
  // The parameters match the two placeholders in this order, so a caller must spread them at the
  // place where it inserts the SQL. An approved issue skips the value test, so a stricter setting
  // later does not send it back.
  return {
    sql: `CASE i.status
      WHEN 'requested' THEN iif(? OR ${VALUE} >= ? OR EXISTS (
        SELECT 1 FROM approval_requests
        WHERE area = 'stock_issue' AND entity_id = i.id AND status = 'pending' AND deleted_at IS NULL
      ), 'to_approve', 'to_issue')
      WHEN 'approved' THEN 'to_issue' ELSE i.status END`,
    params: [Number(getSettings(ctx.db).stock_issuing.require_approval), lowestValue],
  };
}

/**
 * Asks the same stage expression as the list, so both agree on an issue. An unknown id gives
 * false.
 */
export function needsApproval(ctx: ServiceContext, id: number): boolean {
  const stage = stageSql(ctx);
  const sql = `SELECT 1 FROM stock_issues i WHERE i.id = ? AND ${stage.sql} = 'to_approve'`;
  return ctx.db.prepare(sql).get(id, ...stage.params) !== undefined;
}

const IS_OPEN = `i.status IN ('requested', 'approved', 'issued')`;

export function listIssues(
  ctx: ServiceContext,
  query: ChannelData<'stockIssues.list'> = {},
): PageResult<IssueRow> {
  assertSeesIssues(ctx);
  const { conditions, params, where } = filters('i.deleted_at IS NULL');
  const { status, warehouseId } = query;
  if (status === 'to_approve' || status === 'to_issue') {
    // `stage.params` goes before `status` because the placeholders inside the expression come
    // first.
    const stage = stageSql(ctx);
    where(`${IS_OPEN} AND ${stage.sql} = ?`, ...stage.params, status);
  } else if (status === 'open') where(IS_OPEN);
  // The plus keeps SQLite from the index on the status: nearly all issues are done, and it would sort them all by id.
  else if (status === 'done') where(`+i.status IN ('received', 'consumed')`);
  else if (status) where('i.status = ?', status);
  if (query.purpose) where('i.purpose = ?', query.purpose);
  // Matches the warehouse at either end, as giver or as receiver.
  if (warehouseId) where('? IN (i.from_warehouse_id, i.to_warehouse_id)', warehouseId);
  if (query.department) where('i.department = ?', query.department);
  if (query.from) where('i.created_at >= ?', beginningOf(ctx, query.from));
  if (query.to) where('i.created_at < ?', endOf(ctx, query.to));
  const search = query.search?.trim();
  if (search)
    where(...contains(search, { names: ['i.department', 'd.name'], others: ['i.issue_no', 'i.note'] }));
  const page = paginate<IssueRow>(ctx.db, `${ISSUES} WHERE ${conditions.join(' AND ')}`, params, {
    ...query,
    orderBy: 'i.id DESC',
  });
  return { ...page, rows: page.rows.map((issue) => forReader(ctx, issue)) };
}

/** What the goods cost in all reads 0 for whoever may not know what a piece costs. */
const forReader = (ctx: ServiceContext, issue: IssueRow): IssueRow =>
  maySee(ctx, ...SEES_COST) ? issue : { ...issue, value: 0 };

export function counts(ctx: ServiceContext): IssueCounts {
  const user = requireUser(ctx);
  const stage = stageSql(ctx);
  // An aggregate without GROUP BY returns a row even when no issue is open, which the `!` relies
  // on, and TOTAL makes the figures 0 where SUM would give NULL.
  const { to_approve, to_issue, in_transit } = ctx.db
    .prepare<Omit<IssueCounts, 'waiting'>>(
      `SELECT TOTAL(stage = 'to_approve') AS to_approve, TOTAL(stage = 'to_issue') AS to_issue,
         TOTAL(stage = 'issued') AS in_transit
       FROM (SELECT ${stage.sql} AS stage FROM stock_issues i WHERE ${IS_OPEN} AND i.deleted_at IS NULL)`,
    )
    .get(...stage.params)!;
  // Adds up the stages the user may act on: with 2 to approve and 3 to issue, someone who holds
  // only the issue permission gets 3.
  const waiting =
    (holds(user, 'inventory.issue.approve') ? to_approve : 0) +
    (holds(user, 'inventory.issue.issue') ? to_issue : 0) +
    (holds(user, 'inventory.issue.receive') ? in_transit : 0);
  return { to_approve, to_issue, in_transit, waiting };
}

/**
 * Checks no permission and returns the value unmasked, so a caller that shows the issue to a user
 * has to see to both.
 */
export function requireIssue(ctx: ServiceContext, id: number): IssueRow {
  const issue = ctx.db.prepare<IssueRow>(`${ISSUES} WHERE i.id = ? AND i.deleted_at IS NULL`).get(id);
  if (!issue) throw notFound(msg('errors.missing.stock_issue'));
  return issue;
}

export function getIssue(ctx: ServiceContext, id: number): StockIssue {
  // Comes before the lookup, so a reader without access is refused whether or not the id exists.
  assertSeesIssues(ctx);
  const issue = requireIssue(ctx, id);
  const returns = ctx.db
    .prepare<IssueReturn>(
      `SELECT r.*, u.full_name AS user_name, ${lineUnitSql('p', 'p')} AS unit
       FROM stock_issue_returns r JOIN products p ON p.id = r.product_id LEFT JOIN users u ON u.id = r.user_id
       WHERE r.issue_id = ? ORDER BY r.id`,
    )
    .all(id);
  return {
    ...forReader(ctx, issue),
    items: issueLines(ctx, issue),
    returns,
    needs_approval: needsApproval(ctx, id),
    approval: trail(ctx, 'stock_issue', id),
    not_sold_at_destination: notSoldAtDestination(ctx, issue),
  };
}

/**
 * Quantities are kept in the stock unit and converted here by the line's factor: 20 at factor 3
 * reads 6.666667. What is available is the present level in the giving store, not the one at the
 * time of the request.
 */
export function issueLines(ctx: ServiceContext, issue: IssueRow): IssueLine[] {
  return ctx.db
    .prepare<Omit<IssueLine, `${string}_in_unit`>>(
      `SELECT l.*, b.batch_no, COALESCE(v.sku, p.sku) AS sku, p.track_batches, p.track_serials, COALESCE(s.quantity, 0) AS available,
         ${lineUnitSql('l', 'p')} AS unit, ${lineUnitSql('p', 'p')} AS stock_unit,
         ${ALLOWS_DECIMAL} AS unit_allow_decimal
       FROM stock_issue_items l JOIN products p ON p.id = l.product_id
       LEFT JOIN product_variants v ON v.id = l.variant_id
       LEFT JOIN product_batches b ON b.id = l.batch_id
       LEFT JOIN inventory_levels s
         ON s.product_id = l.product_id AND s.variant_id = COALESCE(l.variant_id, 0) AND s.warehouse_id = ?
       WHERE l.issue_id = ? ORDER BY l.id`,
    )
    .all(issue.from_warehouse_id, issue.id)
    .map((line) => ({
      ...line,
      unit_factor: line.unit_factor || 1,
      requested_in_unit: fromStock(line.quantity_requested, line.unit_factor),
      issued_in_unit: fromStock(line.quantity_issued, line.unit_factor),
      received_in_unit: fromStock(line.quantity_received, line.unit_factor),
      returned_in_unit: fromStock(line.quantity_returned, line.unit_factor),
      available_in_unit: fromStock(line.available, line.unit_factor),
    }));
}

/**
 * Names a product once even if several lines hold it, for instance two of its variants, in the
 * order of its first line. An issue that is not for sale, or has no receiving warehouse, gives an
 * empty list.
 */
function notSoldAtDestination(ctx: ServiceContext, issue: IssueRow): StockIssue['not_sold_at_destination'] {
  if (issue.purpose !== 'sales' || !issue.to_warehouse_id) return [];
  const carried = carriedAt(ctx, 'p', issue.to_warehouse_id);
  return ctx.db
    .prepare<{ product_id: number; name: string }>(
      `SELECT p.id AS product_id, p.name FROM stock_issue_items l JOIN products p ON p.id = l.product_id
       WHERE l.issue_id = ? AND NOT ${carried.sql} GROUP BY p.id ORDER BY MIN(l.id)`,
    )
    .all(issue.id, ...carried.params);
}
