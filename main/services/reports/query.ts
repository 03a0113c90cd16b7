import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';
import type { ReportParams, ReportRow } from '../../../shared/reports/report.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { ClockDays } from '../settings/clock.ts';
import { ownerClause } from '../users/visibility.ts';
import { Sql } from './sql.ts';

/** The parameters of a run: scoped to the person, with the period and the limit filled in. */
export type RunParams = ReportParams & ClockDays & { limit: number };

export type QueryAnswer = ReportRow[] | { rows: ReportRow[]; meta: ReportRow };
export type ReportQuery = (ctx: ServiceContext, params: RunParams) => QueryAnswer;
export type ReportQueries = Readonly<Record<string, ReportQuery>>;

type Watcher = (db: ServiceContext['db'], query: Sql, read: () => ReportRow[]) => ReportRow[];
let watcher: Watcher | undefined;

export function select<Row = ReportRow>({ db }: ServiceContext, query: Sql): Row[] {
  const read = () => db.prepare<ReportRow>(query.text).all(...query.params);
  return (watcher ? watcher(db, query, read) : read()) as Row[];
}

/** Runs a report's query while `watch` stands between it and the database. */
export function watchSelects<Answer>(watch: Watcher, run: () => Answer): Answer {
  watcher = watch;
  try {
    return run();
  } finally {
    watcher = undefined;
  }
}

/** For an aggregate, which always has its one row. */
export function selectOne<Row = ReportRow>(ctx: ServiceContext, query: Sql): Row {
  return select<Row>(ctx, query)[0]!;
}

/** For records of another entity than the one that the run was scoped by. */
export function visibleTo(
  ctx: ServiceContext,
  entity: VisibilityEntityKey,
  column: string,
  options?: { orUnowned: boolean },
): Sql {
  const { sql, params } = ownerClause(ctx, entity, column, options);
  return new Sql(sql, params);
}

/** To one decimal; 0 when the whole is 0. */
export function percent(part: number, whole: number): number {
  return whole ? roundHalfUp((part * 1000) / whole) / 10 : 0;
}

/** What is not a number counts as 0. */
export function sum<Row>(rows: readonly Row[], key: keyof Row): number {
  return rows.reduce((total, row) => total + (Number(row[key]) || 0), 0);
}
