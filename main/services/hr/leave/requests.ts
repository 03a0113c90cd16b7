import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { filters } from '../../../db/filters.ts';
import { notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { ownerClause } from '../../users/visibility.ts';
import type { LeaveRequest } from './records.ts';

const REQUEST_SELECT = `
  SELECT r.*, u.full_name, t.name AS leave_type, t.colour, d.full_name AS decided_by_name
  FROM leave_requests r JOIN users u ON u.id = r.user_id JOIN leave_types t ON t.id = r.leave_type_id
  LEFT JOIN users d ON d.id = r.decided_by
  LEFT JOIN worker_profiles w ON w.user_id = r.user_id AND w.deleted_at IS NULL
  WHERE r.deleted_at IS NULL`;

/** The latest 1,000 that the reader may see: everybody's, or their own and those of the people they supervise. */
export function listRequests(
  ctx: ServiceContext,
  filter: ChannelData<'leave.requests'> = {},
): LeaveRequest[] {
  const visible = ownerClause(ctx, 'leave', 'r.user_id', { also: ['w.supervisor_id'] });
  const { conditions, params, where } = filters();
  where(visible.sql, ...visible.params);
  if (filter.status) where('r.status = ?', filter.status);
  if (filter.user_id) where('r.user_id = ?', filter.user_id);
  if (filter.from) where('r.end_date >= ?', filter.from);
  if (filter.to) where('r.start_date <= ?', filter.to);
  return ctx.db
    .prepare<LeaveRequest>(
      `${REQUEST_SELECT} AND ${conditions.join(' AND ')} ORDER BY r.start_date DESC, r.id DESC LIMIT 1000`,
    )
    .all(...params);
}

export function getRequest(ctx: ServiceContext, id: number): LeaveRequest {
  const request = ctx.db.prepare<LeaveRequest>(`${REQUEST_SELECT} AND r.id = ?`).get(id);
  if (!request) throw notFound(msg('errors.missing.leave_request'));
  return request;
}
