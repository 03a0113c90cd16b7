import type { PageRequest, PageResult } from '../../shared/paging.ts';
import type { NodeSqliteDriver, SqlParam } from './driver.ts';
import { pageOf } from './paginate.ts';

/**
 * Paging for very long lists, in two steps: find the ids of one page along an index that covers the filters and the
 * sort order, then read only those rows.
 */
export type LargeList = {
  /** The FROM clause with its joins, without the keyword. */
  from: string;
  conditions: readonly string[];
  params: readonly SqlParam[];
  /** The id column, with the alias that `from` uses. */
  id: string;
};

export type PageRange = { page: number; pageSize: number };
export type PageOfIds = { ids: number[]; total: number };

/**
 * One ORDER BY term. `gaps` marks a nullable column and sorts NULLs last; on other columns it would only slow the
 * query.
 */
export type OrderTerm = { by: string; dir: 'ASC' | 'DESC'; gaps?: boolean };

/** One page of a large list: `find` returns its ids, and `read` their rows in the same order. */
export function listPage<Row>(
  request: PageRequest,
  find: (range: PageRange) => PageOfIds,
  read: (ids: readonly number[]) => Row[],
): PageResult<Row> {
  const range = pageOf(request);
  const { ids, total } = find(range);
  return { rows: read(ids), total, ...range };
}

/** The count is cached until a table changes, so turning the page doesn't count again. */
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

/** OFFSET scans every row that it skips, so pages in the second half are read backwards from the end. */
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
  /** The SQL expression that groups are sorted by. It can use the group's value of `by` as `found.value`. */
  name: string;
  dir: 'ASC' | 'DESC';
};

/**
 * Like `pageIds`, for a sort key that many rows share, such as the category name: it skips whole groups by their
 * size. Groups without a name come last.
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

/**
 * One page of the `ids`, sorted by a figure that has to be worked out for every row, such as a product's stock. The latest
 * come first among equal ones. SQLite takes longer to sort 100,000 rows than to find them.
 */
export function pageIdsByFigure(
  ids: readonly number[],
  figureOf: (id: number) => number,
  dir: OrderTerm['dir'],
  { page, pageSize }: PageRange,
): PageOfIds {
  const total = ids.length;
  const [start, end] = [(page - 1) * pageSize, Math.min(page * pageSize, total)];
  if (start >= end) return { ids: [], total };

  const figures = Float64Array.from(ids, figureOf);
  const sorted = figures.toSorted();
  const ascending = dir === 'ASC';
  const [least, most] = ascending
    ? [sorted[start]!, sorted[end - 1]!]
    : [sorted[total - end]!, sorted[total - 1 - start]!];
  const near: { id: number; figure: number }[] = [];
  for (let row = 0; row < total; row += 1) {
    const figure = figures[row]!;
    if (figure >= least && figure <= most) near.push({ id: ids[row]!, figure });
  }
  near.sort((a, b) => (ascending ? a.figure - b.figure : b.figure - a.figure) || b.id - a.id);
  const before = ascending ? sorted.indexOf(least) : total - 1 - sorted.lastIndexOf(most);
  return { ids: near.slice(start - before, end - before).map(({ id }) => id), total };
}

/** Like `pageIds`, for a query that scans every row anyway, such as a search. `sql` selects all ids in order. */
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

/** The `id` column of the query's result. */
export function allIds(db: NodeSqliteDriver, sql: string, params: readonly SqlParam[]): number[] {
  // One JSON text, because passing 100,000 rows to JavaScript takes longer than finding them.
  const { found } = db
    .prepare<{ found: string }>(`SELECT json_group_array(id) AS found FROM (${sql})`)
    .get(...params)!;
  return JSON.parse(found);
}

export function selectFrom(what: string, { from, conditions }: LargeList): string {
  return `SELECT ${what} FROM ${from}${conditions.length > 0 ? ` WHERE ${conditions.join(' AND ')}` : ''}`;
}

/** The ORDER BY clause without the keywords. */
export function orderBy(order: readonly OrderTerm[], backwards = false): string {
  return order
    .map(({ by, dir, gaps }) => {
      const nulls = gaps ? (backwards ? ' NULLS FIRST' : ' NULLS LAST') : '';
      return `${by} ${(dir === 'ASC') === backwards ? 'DESC' : 'ASC'}${nulls}`;
    })
    .join(', ');
}
