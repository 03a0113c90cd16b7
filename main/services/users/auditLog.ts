import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import {
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  pageIds,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { inOrder } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { AuditEntry } from '../audit/records.ts';
import { ownerClause } from './visibility.ts';

type AuditQuery = ChannelData<'audit.list'>;

/** Sorts after every character, so `prefix + LAST_CHARACTER` ends the range of texts that begin with a prefix. */
const LAST_CHARACTER = '\u{10FFFF}';

const NEAR_PAGES = 100;

const SORTS = new Map<string, Omit<OrderTerm, 'dir'>>([
  ['created_at', { by: 'created_at' }],
  ['user_name', { by: 'user_name COLLATE NOCASE', gaps: true }],
  ['action', { by: 'action' }],
  ['entity', { by: 'entity COLLATE NOCASE', gaps: true }],
]);

/** Newest first. Who may not see everybody's entries sees their own. */
export function listAudit(ctx: ServiceContext, query: AuditQuery): PageResult<AuditEntry> {
  const { db } = ctx;
  const list = filteredLog(ctx, query);
  const order = orderOf(query);
  return listPage(
    query,
    (range) => {
      if (query.search)
        return pageIdsOfQuery(db, `${selectFrom('id', list)} ORDER BY ${orderBy(order)}`, list.params, range);
      return pageIds(db, list, order, range);
    },
    (ids) =>
      inOrder(
        ids,
        db
          .prepare<AuditEntry>('SELECT * FROM audit_logs WHERE id IN (SELECT value FROM json_each(?))')
          .all(JSON.stringify(ids)),
      ),
  );
}

/** In a long log, counting a part of it, sorting it or skipping far into it takes too long for the main thread. */
export function isLongAuditRead(ctx: ServiceContext, query: AuditQuery): boolean {
  return (
    Boolean(query.sort) || (query.page ?? 1) > NEAR_PAGES || filteredLog(ctx, query).conditions.length > 0
  );
}

/** Without any condition, SQLite counts the log by its pages rather than by its rows. */
function filteredLog(ctx: ServiceContext, { user_id, search, action, from, to }: AuditQuery): LargeList {
  const { conditions, params, where } = filters();
  const own = ownerClause(ctx, 'audit', 'user_id');
  if (own.params.length > 0) where(own.sql, ...own.params);
  if (user_id) where('user_id = ?', user_id);
  if (search) {
    const found = `%${search}%`;
    where(
      '(action LIKE ? OR entity LIKE ? OR entity_id LIKE ? OR user_name LIKE ?)',
      found,
      found,
      found,
      found,
    );
  }
  if (action) where('action >= ? AND action < ?', action, action + LAST_CHARACTER);
  if (from) where('created_at >= ?', from);
  if (to) where('created_at <= ?', `${to}T23:59:59.999Z`);
  return { from: 'audit_logs', id: 'id', conditions, params };
}

function orderOf({ sort = '', dir }: AuditQuery): OrderTerm[] {
  const term = SORTS.get(sort);
  const newestFirst = { by: 'id', dir: 'DESC' } as const;
  return term ? [{ ...term, dir: dir === 'desc' ? 'DESC' : 'ASC' }, newestFirst] : [newestFirst];
}
