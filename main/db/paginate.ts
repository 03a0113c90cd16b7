import type { PageRequest, PageResult } from '../../shared/paging.ts';
import type { NodeSqliteDriver, SqlParam } from './driver.ts';

export type PageOptions = PageRequest & {
  /** The default ORDER BY clause, without the keywords. */
  orderBy?: string;
};

const PLAIN_NAME = /^[A-Za-z_][A-Za-z0-9_]{0,63}$/;

/**
 * Counts the rows of a SELECT and returns one page, in the default order or sorted by the requested column. `baseSql`
 * has no ORDER BY, LIMIT or OFFSET.
 */
export function paginate<Row>(
  db: NodeSqliteDriver,
  baseSql: string,
  params: readonly SqlParam[],
  opts: PageOptions,
): PageResult<Row> {
  const { page, pageSize } = pageOf(opts);
  const total = countRows(db, baseSql, params);
  const cut = [...params, pageSize, (page - 1) * pageSize];
  const rows =
    sortedRows<Row>(db, baseSql, cut, opts) ??
    db
      .prepare<Row>(`${baseSql}${opts.orderBy ? ` ORDER BY ${opts.orderBy}` : ''} LIMIT ? OFFSET ?`)
      .all(...cut);
  return { rows, total, page, pageSize };
}

/** The requested page and page size, with defaults and limits applied. */
export function pageOf(opts: PageRequest): { page: number; pageSize: number } {
  return {
    page: Math.max(1, Math.floor(opts.page ?? 1)),
    pageSize: Math.min(500, Math.max(1, Math.floor(opts.pageSize ?? 50))),
  };
}

export function countRows(db: NodeSqliteDriver, baseSql: string, params: readonly SqlParam[]): number {
  return (
    db.prepare<{ total: number }>(`SELECT COUNT(*) AS total FROM (${baseSql})`).get(...params)?.total ?? 0
  );
}

/** Null when the request names no column of the list; the caller then uses the default order. */
function sortedRows<Row>(
  db: NodeSqliteDriver,
  baseSql: string,
  cut: SqlParam[],
  opts: PageOptions,
): Row[] | null {
  const { sort, orderBy } = opts;
  if (!sort || !PLAIN_NAME.test(sort)) return null;
  const direction = opts.dir === 'desc' ? 'DESC' : 'ASC';
  // LIMIT -1 keeps SQLite from dropping the inner order as useless.
  const ordered = orderBy ? `${baseSql} ORDER BY ${orderBy} LIMIT -1` : baseSql;
  const sql = `
    SELECT * FROM (SELECT list.*, ROW_NUMBER() OVER () AS row_place_ FROM (${ordered}) AS list)
    ORDER BY "${sort}" IS NULL, "${sort}" COLLATE NOCASE ${direction}, row_place_
    LIMIT ? OFFSET ?`;
  try {
    const rows = db.prepare<Row & { row_place_?: number }>(sql).all(...cut);
    for (const row of rows) delete row.row_place_;
    return rows;
  } catch {
    return null;
  }
}

/** The rows in the order of their ids; an id without a row is left out. */
export function inOrder<Row extends { id: number }>(ids: readonly number[], rows: readonly Row[]): Row[] {
  const byId = new Map(rows.map((row) => [row.id, row]));
  return ids.flatMap((id) => byId.get(id) ?? []);
}
