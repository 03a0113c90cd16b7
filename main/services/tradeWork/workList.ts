/** Paging for the lists of laundry tickets and repair jobs, whose table has the alias `w`. */

import type { PageRequest, PageResult } from '../../../shared/paging.ts';
import type { NodeSqliteDriver, SqlParam } from '../../db/driver.ts';
import {
  type Group,
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  type PageOfIds,
  type PageRange,
  pageIds,
  pageIdsByGroup,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { columnNames } from '../../db/links.ts';
import { inOrder } from '../../db/paginate.ts';

export type WorkList = {
  table: 'laundry_tickets' | 'repair_jobs';
  /** The SELECT of the rows, without a WHERE clause. */
  rows: string;
  /** The text that a search reads, besides the customer's name and phone. Worded as in the table's list index. */
  searched: string;
  /** Further sort keys whose value many rows share. */
  groupSorts: ReadonlyMap<string, GroupSort>;
};

type GroupSort = Omit<Group, 'dir'>;

export type WorkQuery = PageRequest & { search?: string; active?: boolean; status?: string };

const GROUP_SORTS = new Map<string, GroupSort>([
  ['status', { by: 'w.status', name: 'found.value' }],
  ['balance_due', { by: 'w.balance_due', name: 'found.value' }],
  [
    'customer_name',
    { by: 'w.customer_id', name: '(SELECT name FROM customers WHERE id = found.value) COLLATE NOCASE' },
  ],
]);

/** Worded as in the indexes of the whole history, which queries for open work must not use. */
export const ALL_WORK = 'w.deleted_at IS NULL AND w.id > 0';

/** Whether the list reads only open work or walks along an index: that takes less time than asking a worker. */
export function isQuickWorkList({ active, search, sort }: WorkQuery): boolean {
  return Boolean(active) || (!search?.trim() && !sort);
}

export function pageOfWork<Row extends { id: number }>(
  db: NodeSqliteDriver,
  work: WorkList,
  query: WorkQuery,
  filter: { conditions: readonly string[]; params: readonly SqlParam[] },
): PageResult<Row> {
  const search = query.search?.trim();
  const matching = search ? searchFor(work, search, query.active) : undefined;
  const { status } = query;
  // Along the index by status, a search would have to read the rows themselves.
  const inStatus = status ? [`${search ? '+' : ''}w.status = ?`] : [];
  const list = {
    from: `${work.table} w`,
    id: 'w.id',
    conditions: [...filter.conditions, ...inStatus, ...(matching ? [matching.sql] : [])],
    params: [...filter.params, ...(status ? [status] : []), ...(matching?.params ?? [])],
  };
  return listPage(
    query,
    (range) => findIds(db, work, query, list, range),
    (ids) => {
      const rows = db.prepare<Row>(`${work.rows} WHERE w.id IN (SELECT value FROM json_each(?))`);
      return inOrder(ids, rows.all(JSON.stringify(ids)));
    },
  );
}

/** Open work has few customers, which are looked up one by one; for all work it is quicker to read them all once. */
function searchFor({ searched }: WorkList, search: string, openOnly = false) {
  const [numbered, ...number] = contains(search, { others: [searched] });
  const [named, ...names] = contains(search, { names: ['c.name'], phones: ['c.phone'] });
  // The index leaves out the deleted ones, whose work is still found by their name.
  const customer = openOnly
    ? `EXISTS (SELECT 1 FROM customers c WHERE c.id = w.customer_id AND ${named})`
    : `+w.customer_id IN (
         SELECT id FROM customers c INDEXED BY idx_customers_search WHERE deleted_at IS NULL AND id > 0 AND ${named}
         UNION ALL SELECT id FROM customers c WHERE deleted_at IS NOT NULL AND ${named})`;
  return {
    sql: `(${numbered} OR ${customer})`,
    params: [...number, ...names, ...(openOnly ? [] : names)],
  };
}

/** Newest first. A sort key that is no column is ignored. */
function findIds(
  db: NodeSqliteDriver,
  work: WorkList,
  query: WorkQuery,
  list: LargeList,
  range: PageRange,
): PageOfIds {
  const { sort = '' } = query;
  const dir = query.dir === 'desc' ? 'DESC' : 'ASC';
  const group = work.groupSorts.get(sort) ?? GROUP_SORTS.get(sort);
  if (group) return pageIdsByGroup(db, list, { ...group, dir }, range);
  // Equal values follow in the same direction, because SQLite can walk an index only one way.
  const order: OrderTerm[] = columnNames(db, work.table).includes(sort)
    ? [
        { by: `w.${sort}`, dir, gaps: true },
        { by: 'w.id', dir },
      ]
    : [{ by: 'w.id', dir: 'DESC' }];
  // A search has to read every row anyway, so it finds and counts in one pass.
  return query.search?.trim()
    ? pageIdsOfQuery(db, `${selectFrom('w.id', list)} ORDER BY ${orderBy(order)}`, list.params, range)
    : pageIds(db, list, order, range);
}
