import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import {
  countList,
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  type PageOfIds,
  type PageRange,
  pageIds,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { inOrder } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { AuditEntry } from '../audit/records.ts';
import { beginningOf, endOf } from '../settings/clock.ts';
import { hidesPay } from './auditedPay.ts';
import { ownerClause } from './visibility.ts';

type AuditQuery = ChannelData<'audit.list'>;

/** Sorts after every character, so `prefix + LAST_CHARACTER` ends the range of texts that begin with a prefix. */
const LAST_CHARACTER = '\u{10FFFF}';

/**
 * The distinct actions of a range, hopping along their index. Given single actions, SQLite reads only the newest
 * entries of each; given the range itself, it would sort all of them.
 */
const ACTIONS_BETWEEN = `
  WITH RECURSIVE found (name) AS (
    SELECT MIN(action) FROM audit_logs WHERE action >= ? AND action < ?
    UNION ALL
    SELECT (SELECT MIN(action) FROM audit_logs WHERE action > name AND action < ?) FROM found WHERE name IS NOT NULL)
  SELECT name FROM found WHERE name IS NOT NULL`;

/** Columns that a few names fill. Each has an index of its own. */
const NAMES = new Map([
  ['user_name', 'user_name COLLATE NOCASE'],
  ['entity', 'entity COLLATE NOCASE'],
]);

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
      const total = countList(db, list);
      const names = list.conditions.length === 0 && NAMES.get(query.sort ?? '');
      if (names) return { ids: idsByName(db, names, query.dir === 'desc', range), total };
      const counted = list.conditions.length === 0 && !query.sort && pageWithoutGaps(ctx, total, range);
      return counted || pageIds(db, list, order, range, total);
    },
    (ids) =>
      inOrder(
        ids,
        db
          .prepare<AuditEntry>('SELECT * FROM audit_logs WHERE id IN (SELECT value FROM json_each(?))')
          .all(JSON.stringify(ids))
          .map((entry) =>
            hidesPay(ctx, entry.action) ? { ...entry, before_json: null, after_json: null } : entry,
          ),
      ),
  );
}

/** In a long log, counting a part of it or sorting it takes too long for the main thread. */
export function isLongAuditRead(ctx: ServiceContext, query: AuditQuery): boolean {
  return Boolean(query.sort) || filteredLog(ctx, query).conditions.length > 0;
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
  if (action)
    where(`action IN (${ACTIONS_BETWEEN})`, action, action + LAST_CHARACTER, action + LAST_CHARACTER);
  if (from) where('created_at >= ?', beginningOf(ctx, from));
  if (to) where('created_at < ?', endOf(ctx, to));
  return { from: 'audit_logs', id: 'id', conditions, params };
}

function orderOf({ sort = '', dir }: AuditQuery): OrderTerm[] {
  const term = SORTS.get(sort);
  const newestFirst = { by: 'id', dir: 'DESC' } as const;
  return term ? [{ ...term, dir: dir === 'desc' ? 'DESC' : 'ASC' }, newestFirst] : [newestFirst];
}

/** While no entry is missing, the ids of a page follow from the newest one, however far back the page lies. */
function pageWithoutGaps(
  { db }: ServiceContext,
  total: number,
  { page, pageSize }: PageRange,
): PageOfIds | null {
  const { oldest, newest } = db
    .prepare<{ oldest: number; newest: number }>(
      'SELECT (SELECT MIN(id) FROM audit_logs) AS oldest, (SELECT MAX(id) FROM audit_logs) AS newest',
    )
    .get()!;
  if (newest - oldest + 1 !== total) return null;
  const first = newest - (page - 1) * pageSize;
  const ids = Array.from({ length: pageSize }, (_, place) => first - place).filter((id) => id >= oldest);
  return { ids, total };
}

/**
 * The entries of each name after the other, newest first, and those without a name last. Sorting a long log would read
 * all of it for every page.
 */
function idsByName(
  db: NodeSqliteDriver,
  column: string,
  descending: boolean,
  { page, pageSize }: PageRange,
): number[] {
  const [first, next] = descending ? ['MAX', '<'] : ['MIN', '>'];
  const names = db
    .prepare<{ name: string | null }>(
      `WITH RECURSIVE found (name) AS (
         SELECT ${first}(${column}) FROM audit_logs
         UNION ALL
         SELECT (SELECT ${first}(${column}) FROM audit_logs WHERE ${column} ${next} name)
         FROM found WHERE name IS NOT NULL)
       SELECT name FROM found`,
    )
    .all();
  const size = db.prepare<{ size: number }>(`SELECT COUNT(*) AS size FROM audit_logs WHERE ${column} IS ?`);
  const entries = db.prepare<{ id: number }>(
    `SELECT id FROM audit_logs WHERE ${column} IS ? ORDER BY id DESC LIMIT ? OFFSET ?`,
  );
  const ids: number[] = [];
  let skip = (page - 1) * pageSize;
  for (const { name } of names) {
    if (ids.length === pageSize) break;
    const skipped = skip > 0 ? Math.min(skip, size.get(name)!.size) : 0;
    ids.push(...entries.all(name, pageSize - ids.length, skip).map(({ id }) => id));
    skip -= skipped;
  }
  return ids;
}
