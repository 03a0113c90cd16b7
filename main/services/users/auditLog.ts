import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { paginate } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { AuditEntry } from '../audit/records.ts';
import { ownerClause } from './visibility.ts';

/** Newest first. Who may not see everybody's entries sees their own. */
export function listAudit(ctx: ServiceContext, query: ChannelData<'audit.list'>): PageResult<AuditEntry> {
  const { conditions, params, where } = filters();
  const own = ownerClause(ctx, 'audit', 'user_id');
  where(own.sql, ...own.params);
  if (query.user_id) where('user_id = ?', query.user_id);
  if (query.search) {
    const found = `%${query.search}%`;
    where(
      '(action LIKE ? OR entity LIKE ? OR entity_id LIKE ? OR user_name LIKE ?)',
      found,
      found,
      found,
      found,
    );
  }
  if (query.action) where('substr(action, 1, length(?)) = ?', query.action, query.action);
  if (query.from) where('created_at >= ?', query.from);
  if (query.to) where('created_at <= ?', `${query.to}T23:59:59.999Z`);
  return paginate(ctx.db, `SELECT * FROM audit_logs WHERE ${conditions.join(' AND ')}`, params, {
    ...query,
    orderBy: 'id DESC',
  });
}
