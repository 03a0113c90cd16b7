/*
 * A database driver that notes each statement in `steps`, in the order of the calls, before the
 * real driver runs it. `exec` notes its text at once; a prepared statement is noted at each `run`,
 * `get` or `all`, with the parameters of that call, so preparing alone leaves no step.
 */
import type { SQLInputValue } from 'node:sqlite';

import { NodeSqliteDriver, type SqlParam, type Statement } from '../../main/db/driver.ts';

export type Step = { sql: string; params?: SQLInputValue[] };

/** Records the SQL that passes through it, for the migrations bench. A replay is no floor: it repeats our waste. */
export class Recorder extends NodeSqliteDriver {
  readonly steps: Step[] = [];

  override exec(sql: string): void {
    // Noted before it runs, so a statement that throws is in the list too.
    this.steps.push({ sql });
    super.exec(sql);
  }

  override prepare<Row>(sql: string): Statement<Row> {
    const statement = super.prepare<Row>(sql);
    const noted =
      <Answer>(call: (...params: SqlParam[]) => Answer) =>
      (...params: SqlParam[]) => {
        this.steps.push({ sql, params: params.map(plain) });
        return call(...params);
      };
    return {
      run: noted((...params) => statement.run(...params)),
      get: noted((...params) => statement.get(...params)),
      all: noted((...params) => statement.all(...params)),
    };
  }
}

/**
 * Turns a parameter into a value that `node:sqlite` can bind: undefined becomes null, true becomes
 * 1, and a date becomes its ISO text in UTC.
 */
function plain(value: SqlParam): SQLInputValue {
  if (value === undefined) return null;
  if (typeof value === 'boolean') return value ? 1 : 0;
  return value instanceof Date ? value.toISOString() : value;
}
