import type { PageRequest, PageResult } from '../../shared/paging.ts';
import type { NodeSqliteDriver, SqlParam } from './driver.ts';
import { pageOf } from './paginate.ts';

/**
 * Lists of very many rows are cut first and read later: the ids of one page are found along an index that holds
 * whatever the list filters and sorts by, and only then are those rows read.
 */
export type LargeList = {
  /** The listed table with what is joined to it, without the word FROM. */
  from: string;
  conditions: readonly string[];
  params: readonly SqlParam[];
  /** The id of the listed table, as `from` names it. */
  id: string;
};

export type PageRange = { page: number; pageSize: number };
export type PageOfIds = { ids: number[]; total: number };

/** One term of an order. `gaps`: some rows have no value, and come last. Saying so of others would slow them down. */
export type OrderTerm = { by: string; dir: 'ASC' | 'DESC'; gaps?: boolean };

/** One page of a large list: `find` cuts its ids out, and `read` gives their rows in the same order. */
export function listPage<Row>(
  request: PageRequest,
  find: (range: PageRange) => PageOfIds,
  read: (ids: readonly number[]) => Row[],
): PageResult<Row> {
  const range = pageOf(request);
  const { ids, total } = find(range);
  return { rows: read(ids), total, ...range };
}

/** Whoever pages through a list should not have it counted again for every page. */
export function countList(db: NodeSqliteDriver, list: LargeList): number {
  const sql = selectFrom('COUNT(*) AS total', list);
  const count = () => db.prepare<{ total: number }>(sql).get(...list.params)!.total;
  return db.remember(sql + JSON.stringify(list.params), count);
}

export function pageIds(
  db: NodeSqliteDriver,
  list: LargeList,
  order: readonly OrderTerm[],
  { page, pageSize }: PageRange,
  total = countList(db, list),
): PageOfIds {
  return { ids: idsBetween(db, list, order, total, (page - 1) * pageSize, pageSize), total };
}

/** SQLite walks over every row that it skips, so what lies near the end is counted from there. */
function idsBetween(
  db: NodeSqliteDriver,
  list: LargeList,
  order: readonly OrderTerm[],
  total: number,
  before: number,
  most: number,
): number[] {
  const size = Math.min(most, total - before);
  if (size <= 0) return [];
  const after = total - before - size;
  const backwards = after < before;
  const sql = `${selectFrom(`${list.id} AS id`, list)} ORDER BY ${orderBy(order, backwards)} LIMIT ? OFFSET ?`;
  const ids = db
    .prepare<{ id: number }>(sql)
    .all(...list.params, size, backwards ? after : before)
    .map(({ id }) => id);
  return backwards ? ids.reverse() : ids;
}

export type Group = {
  by: string;
  /** What a group is sorted by; its value of `by` is at hand as `found.value`. */
  name: string;
  dir: 'ASC' | 'DESC';
};

/**
 * The same for a list sorted by something that many rows share, such as the name of their category: whole groups
 * are skipped by their size. Groups without a name come last.
 */
export function pageIdsByGroup(
  db: NodeSqliteDriver,
  list: LargeList,
  group: Group,
  { page, pageSize }: PageRange,
): PageOfIds {
  const sql = `
    SELECT value, size FROM (${selectFrom(`${group.by} AS value, COUNT(*) AS size`, list)} GROUP BY 1) found
    ORDER BY ${group.name} ${group.dir} NULLS LAST, value`;
  const groups = db.remember(sql + JSON.stringify(list.params), () =>
    db.prepare<{ value: SqlParam; size: number }>(sql).all(...list.params),
  );
  const ids: number[] = [];
  let total = 0;
  let skip = (page - 1) * pageSize;
  for (const { value, size } of groups) {
    total += size;
    if (ids.length < pageSize && skip < size) {
      const members = {
        ...list,
        conditions: [...list.conditions, `${group.by} IS ?`],
        params: [...list.params, value],
      };
      const newestFirst = [{ by: list.id, dir: 'DESC' }] as const;
      ids.push(...idsBetween(db, members, newestFirst, size, skip, pageSize - ids.length));
    }
    skip = Math.max(0, skip - size);
  }
  return { ids, total };
}

/** The same where every row has to be looked at anyway, as for a search: the query gives all ids, in its order. */
export function pageIdsOfQuery(
  db: NodeSqliteDriver,
  sql: string,
  params: readonly SqlParam[],
  range: PageRange,
): PageOfIds {
  return slicePage(allIds(db, sql, params), range);
}

export function slicePage(ids: readonly number[], { page, pageSize }: PageRange): PageOfIds {
  return { ids: ids.slice((page - 1) * pageSize, page * pageSize), total: ids.length };
}

/** Whatever the query gives as `id`. */
export function allIds(db: NodeSqliteDriver, sql: string, params: readonly SqlParam[]): number[] {
  // As one text: handing over a hundred thousand rows would take longer than finding them.
  const { found } = db
    .prepare<{ found: string }>(`SELECT json_group_array(id) AS found FROM (${sql})`)
    .get(...params)!;
  return JSON.parse(found);
}

export function selectFrom(what: string, { from, conditions }: LargeList): string {
  return `SELECT ${what} FROM ${from}${conditions.length > 0 ? ` WHERE ${conditions.join(' AND ')}` : ''}`;
}

/** The order without the words ORDER BY. */
export function orderBy(order: readonly OrderTerm[], backwards = false): string {
  return order
    .map(({ by, dir, gaps }) => {
      const nulls = gaps ? (backwards ? ' NULLS FIRST' : ' NULLS LAST') : '';
      return `${by} ${(dir === 'ASC') === backwards ? 'DESC' : 'ASC'}${nulls}`;
    })
    .join(', ');
}
