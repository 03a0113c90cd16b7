/*
 * Reads leave requests for the person who is signed in. The list and the single request share one
 * SELECT, and each row then passes through the same step, which works out whether this reader may
 * decide it and drops the supervisor's id that was fetched for that purpose.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { may } from '../../../may.ts';
import { ownerClause, seesAll } from '../../users/visibility.ts';
import { self } from '../access.ts';
import type { LeaveRequest } from './records.ts';

/**
 * The left joins keep requests that nobody has decided and those of people without a worker
 * profile. The text ends inside its WHERE, so callers add their conditions with AND.
 */
const REQUEST_SELECT = `
  SELECT r.*, w.supervisor_id, u.full_name, t.name AS leave_type, t.colour, d.full_name AS decided_by_name
  FROM leave_requests r JOIN users u ON u.id = r.user_id JOIN leave_types t ON t.id = r.leave_type_id
  LEFT JOIN users d ON d.id = r.decided_by
  LEFT JOIN worker_profiles w ON w.user_id = r.user_id AND w.deleted_at IS NULL
  WHERE r.deleted_at IS NULL`;

type StoredRequest = Omit<LeaveRequest, 'may_decide'> & { supervisor_id: number | null };

/** The latest 1,000 that the reader may see: everybody's, or their own and those of the people they supervise. */
export function listRequests(
  ctx: ServiceContext,
  filter: ChannelData<'leave.requests'> = {},
): LeaveRequest[] {
  const visible = ownerClause(ctx, 'leave', 'r.user_id', { also: ['w.supervisor_id'] });
  const { conditions, params, where } = filters();
  // This condition is set whatever the filter holds, so the list joined below is never empty and
  // the SQL never ends in a bare AND.
  where(visible.sql, ...visible.params);
  if (filter.status) where('r.status = ?', filter.status);
  if (filter.user_id) where('r.user_id = ?', filter.user_id);
  // The period filter looks for overlap: from 8 March to 10 March also finds leave from 6 to 8
  // March.
  if (filter.from) where('r.end_date >= ?', filter.from);
  if (filter.to) where('r.start_date <= ?', filter.to);
  return ctx.db
    .prepare<StoredRequest>(
      `${REQUEST_SELECT} AND ${conditions.join(' AND ')} ORDER BY r.start_date DESC, r.id DESC LIMIT 1000`,
    )
    .all(...params)
    .map((request) => forReader(ctx, request));
}

export function getRequest(ctx: ServiceContext, id: number): LeaveRequest {
  const request = ctx.db.prepare<StoredRequest>(`${REQUEST_SELECT} AND r.id = ?`).get(id);
  if (!request) throw notFound(msg('errors.missing.leave_request'));
  return forReader(ctx, request);
}

function forReader(ctx: ServiceContext, { supervisor_id, ...request }: StoredRequest): LeaveRequest {
  return { ...request, may_decide: mayDecide(ctx, request.user_id, supervisor_id) };
}

/** Never one's own leave. Otherwise the person's supervisor may, and an approver who sees everybody's requests. */
export function mayDecide(ctx: ServiceContext, userId: number, supervisorId: number | null): boolean {
  // This comes first so that neither being entered as one's own supervisor nor the right to
  // approve lets somebody decide their own leave.
  if (self(ctx, userId)) return false;
  return self(ctx, supervisorId) || (may(ctx, 'leave.approve') && seesAll(ctx, 'leave'));
}
