import type { NodeSqliteDriver, SqlParam } from './driver.ts';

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

export type Cut = { page: number; pageSize: number };
export type PageOfIds = { ids: number[]; total: number };

/** One term of an order. It follows an index only as long as it says nothing of rows without a value. */
export type OrderTerm = { by: string; dir: 'ASC' | 'DESC' };

export function selectFrom(what: string, { from, conditions }: LargeList): string {
  return `SELECT ${what} FROM ${from}${conditions.length > 0 ? ` WHERE ${conditions.join(' AND ')}` : ''}`;
}

export function countList(db: NodeSqliteDriver, list: LargeList): number {
  const sql = selectFrom('COUNT(*) AS total', list);
  return db.prepare<{ total: number }>(sql).get(...list.params)!.total;
}

/** For an order that an index follows. */
export function cutIds(
  db: NodeSqliteDriver,
  list: LargeList,
  order: readonly OrderTerm[],
  { page, pageSize }: Cut,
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
  const terms = order.map(({ by, dir }) => `${by} ${(dir === 'ASC') === backwards ? 'DESC' : 'ASC'}`);
  const ids = db
    .prepare<{ id: number }>(
      `${selectFrom(`${list.id} AS id`, list)} ORDER BY ${terms.join(', ')} LIMIT ? OFFSET ?`,
    )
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
export function cutIdsByGroup(
  db: NodeSqliteDriver,
  list: LargeList,
  group: Group,
  { page, pageSize }: Cut,
): PageOfIds {
  const groups = db
    .prepare<{ value: SqlParam; size: number }>(
      `SELECT value, size FROM (${selectFrom(`${group.by} AS value, COUNT(*) AS size`, list)} GROUP BY 1) found
       ORDER BY ${group.name} ${group.dir} NULLS LAST, value`,
    )
    .all(...list.params);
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
 * The same where every row has to be looked at anyway, as for a search: all ids that the query gives as `id`, in
 * its order, are found at once and counted here.
 */
export function cutWhole(
  db: NodeSqliteDriver,
  sql: string,
  params: readonly SqlParam[],
  { page, pageSize }: Cut,
): PageOfIds {
  // As one text: handing over a hundred thousand rows would take longer than finding them.
  const { found } = db
    .prepare<{ found: string }>(`SELECT json_group_array(id) AS found FROM (${sql})`)
    .get(...params)!;
  const ids = JSON.parse(found) as number[];
  return { ids: ids.slice((page - 1) * pageSize, page * pageSize), total: ids.length };
}
