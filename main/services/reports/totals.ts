import type { ReportRow } from '../../../shared/reports/report.ts';
import { type QueryAnswer, sum, watchSelects } from './query.ts';
import type { Sql } from './sql.ts';

const MOST_ROWS_READ = 50_000;

type Totals = Record<string, number>;
type Read = { rows: number; totals: Totals };

/** Ends a second run of the query as soon as it has its sums. */
class Added {
  readonly totals: Totals;
  constructor(totals: Totals) {
    this.totals = totals;
  }
}

const totalsOf = (rows: readonly ReportRow[], keys: readonly string[]): Totals =>
  Object.fromEntries(keys.map((key) => [key, sum(rows, key)]));

const rowsOf = (answer: QueryAnswer): ReportRow[] => (Array.isArray(answer) ? answer : answer.rows);

/**
 * Runs a report's query, and adds up its columns. Where the limit cut off rows, `all` adds up the statement that found
 * them once more, without the limit. If a column is worked out only after that statement, it reads the rows instead,
 * and answers null where there are too many.
 */
export function runWithTotals(run: (limit: number) => QueryAnswer, limit: number, keys: readonly string[]) {
  const reads: Read[] = [];
  const answer = watchSelects(
    (_db, _query, read) => {
      const rows = read();
      const found = keys.filter((key) => rows[0] && key in rows[0]);
      reads.push({ rows: rows.length, totals: totalsOf(rows, found) });
      return rows;
    },
    () => run(limit),
  );
  const rows = rowsOf(answer);
  const shown = totalsOf(rows, keys);

  function all(): Totals | null {
    const source = reads.findLastIndex(
      (read) => read.rows === rows.length && keys.every((key) => read.totals[key] === shown[key]),
    );
    if (source === -1) {
      const found = rowsOf(run(MOST_ROWS_READ));
      return found.length < MOST_ROWS_READ ? totalsOf(found, keys) : null;
    }
    let place = 0;
    try {
      watchSelects(
        (db, query, read) => {
          if (place++ < source) return read();
          const { text, params } = unlimited(query);
          const sums = keys.map((key) => `TOTAL("${key}") AS "${key}"`);
          const added = db.prepare<Totals>(`SELECT ${sums.join(', ')} FROM (${text})`).get(...params)!;
          throw new Added({ ...added });
        },
        () => run(-1),
      );
    } catch (outcome) {
      if (outcome instanceof Added) return outcome.totals;
      throw outcome;
    }
    return null;
  }

  return { answer, shown, all };
}

/** Without a limit at its end, SQLite need not sort the rows to add them up. */
function unlimited({ text, params }: Sql): Pick<Sql, 'text' | 'params'> {
  const rest = text.replace(/\s+LIMIT \?\s*$/, '');
  return rest === text ? { text, params } : { text: rest, params: params.slice(0, -1) };
}
