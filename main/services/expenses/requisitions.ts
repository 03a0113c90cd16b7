/*
 * Reads requisitions as a filtered page, as a single record, or as the draft of an expense. The
 * list and the single read share one SELECT, so their rows have the same shape, and `withLines`
 * then attaches the items to the headings found. The expense draft builds on the single read and
 * adds the custom field answers, where the user may read them.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { paginate } from '../../db/paginate.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { valuesFor } from '../customFields/answers.ts';
import { ownerClause } from '../users/visibility.ts';
import { withLines } from './lines.ts';
import type { ExpenseDraft, RequisitionPage, RequisitionRow } from './records.ts';

type Heading = Omit<RequisitionRow, 'items'>;

/**
 * Left joins keep a requisition that nobody has decided yet: its `decided_by` matches no user, so
 * `decider_name` is null.
 */
const SELECT = `SELECT r.*, asker.full_name AS requester_name, decider.full_name AS decider_name, c.name AS category_name
  FROM expense_requisitions r
  LEFT JOIN users asker ON asker.id = r.requested_by
  LEFT JOIN users decider ON decider.id = r.decided_by
  LEFT JOIN expense_categories c ON c.id = r.category_id`;

export function listRequisitions(
  ctx: ServiceContext,
  query: ChannelData<'requisitions.list'>,
): RequisitionPage {
  const user = requireUser(ctx);
  const { conditions, params, where } = filters('r.deleted_at IS NULL');
  // The owner condition is always part of the query; search, status and `mine` can only narrow the
  // result further.
  const owner = ownerClause(ctx, 'requisition', 'r.requested_by');
  where(owner.sql, ...owner.params);
  if (query.search?.trim()) {
    where(...contains(query.search.trim(), { names: ['r.title'], others: ['r.reference_no', 'r.reason'] }));
  }
  if (query.status) where('r.status = ?', query.status);
  if (query.mine) where('r.requested_by = ?', user.id);

  const sql = `${SELECT} WHERE ${conditions.join(' AND ')}`;
  // `orderBy` comes after the spread, so nothing in the query can replace the newest-first order.
  const page = paginate<Heading>(ctx.db, sql, params, { ...query, orderBy: 'r.id DESC' });
  // Counted apart from the page, without its filters, so a list of rejected requisitions can still
  // report how many wait for a decision.
  const { awaiting } = ctx.db
    .prepare<{ awaiting: number }>(
      `SELECT COUNT(*) AS awaiting FROM expense_requisitions WHERE status = 'submitted' AND deleted_at IS NULL`,
    )
    .get()!;
  return { ...page, rows: withLines(ctx, 'expense_requisition_items', page.rows), awaiting };
}

export function getRequisition(ctx: ServiceContext, id: number): RequisitionRow {
  // `withLines` works on an array, so this reads with `all`. An unknown or deleted id gives an
  // empty array, and the destructured value is then undefined.
  const found = ctx.db.prepare<Heading>(`${SELECT} WHERE r.id = ? AND r.deleted_at IS NULL`).all(id);
  const [requisition] = withLines(ctx, 'expense_requisition_items', found);
  if (!requisition) throw notFound(msg('errors.missing.requisition'));
  return requisition;
}

/** The lines are only a starting point: the expense records what was really paid. */
export function requisitionAsExpense(ctx: ServiceContext, id: number): ExpenseDraft {
  const requisition = getRequisition(ctx, id);
  if (requisition.status !== 'approved') {
    throw invalid(msg('errors.requisitions.only_approved_requisition_spent_against'));
  }
  // Copies just the fields that an expense line starts from, leaving behind anything else the
  // stored line carries.
  const items = requisition.items.map(({ category_id, description, quantity, unit_amount }) => ({
    category_id,
    description,
    quantity,
    unit_amount,
  }));
  return { requisition, items, custom_fields: readableAnswers(ctx, requisition.uuid) };
}

/** Somebody may record spending without the right to see a requisition's custom fields. */
function readableAnswers(ctx: ServiceContext, uuid: string): ExpenseDraft['custom_fields'] {
  try {
    return valuesFor(ctx, 'expense_requisitions', uuid);
  } catch (error) {
    // An expected refusal gives an empty set of answers and the draft still opens; any other error
    // is passed on, so real failures are not hidden.
    if (error instanceof AppError) return {};
    throw error;
  }
}
