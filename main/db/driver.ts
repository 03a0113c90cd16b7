import { AsyncLocalStorage } from 'node:async_hooks';
import { closeSync, existsSync, fdatasync, openSync, writeFileSync } from 'node:fs';
import { backup, constants, DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';
import { promisify, types } from 'node:util';

import { tempPathFor, writeFileAtomicWith } from '../files.ts';
import { countParameters } from './parameters.ts';

export type SqlValue = string | number | null | Uint8Array;
export type SqlParam = SqlValue | boolean | Date | bigint | undefined;
export type SqlRow = Record<string, SqlValue>;

export type RunResult = { changes: number; lastInsertRowid: number };

/** One prepared SQL text. Parameters are positional; `Row` names what a result row holds. */
export type Statement<Row> = {
  run(...params: SqlParam[]): RunResult;
  get(...params: SqlParam[]): Row | undefined;
  all(...params: SqlParam[]): Row[];
};

/** Any value but a promise. A function that passes its callback on to `transaction` declares `T extends NotPromise`. */
// biome-ignore lint/suspicious/noConfusingVoidType: a callback may return nothing
export type NotPromise = void | null | string | number | boolean | bigint | (object & { then?: never });

const ASYNC_TRANSACTION = 'A transaction cannot be async: what follows an await would run outside it';

const MAX_CACHED_STATEMENTS = 500;
/** Cache keys can come from user input, so the cache needs a size limit. */
const MAX_CACHED_RESULTS = 2000;

/**
 * The tables that a statement reads and writes, including through triggers and cascades. SQLite reports them on
 * prepare.
 */
type Touched = { reads: Set<string>; writes: Set<string>; schema: boolean };

type Remembered = { value: unknown; tables: ReadonlySet<string>; at: number };

type AfterCommit = () => unknown;

/** When this process last wrote to a database. */
let lastWrite = 0;

// Bound here, since tests stop the clock later.
const elapsed = performance.now.bind(performance);

/**
 * The times of rows tell what happened first, such as whether goods left before their shelf was counted. So no transaction
 * begins in the millisecond of an earlier write. A commit to a disk mostly takes longer anyway.
 */
function awaitNextMillisecond(): void {
  const until = elapsed() + 1;
  while (Date.now() === lastWrite && elapsed() < until);
}

/** When a transaction began: what changed by then, and how many writes were kept. */
type Moment = { clock: number; kept: number };

/**
 * The database connection. All calls are synchronous, and no transaction spans an `await`.
 *
 * It tracks when each table last changed, so that `remember` can cache a result until a table that it read is
 * written.
 */
export class NodeSqliteDriver {
  readonly path: string;
  /** Receives errors of `afterCommit` callbacks, which are too late to fail the request. */
  onLateFailure: (error: unknown) => void = (error) => console.error(error);
  /** Called after every statement that writes, so it must be quick. */
  onWrite = () => {};

  #connection: DatabaseSync;
  #cache = new Map<string, CachedStatement>();
  #depth = 0;
  #txn = 0;
  #commitHooks: (() => void)[] = [];
  #afterCommit: AfterCommit[] = [];
  #afterEnd: AfterCommit[] = [];
  /** What interrupted a joined function, whose first half must not be committed, and how deep that was. */
  #unfinished: { error: unknown; depth: number } | null = null;

  /** What each running request still has to store with its first write. */
  #firstWrites = new AsyncLocalStorage<{ store: (() => void) | null }>();

  #preparing: Touched | null = null;
  #clock = 0;
  #kept = 0;
  #changedAt = new Map<string, number>();
  #allChangedAt = 0;
  #remembered = new Map<unknown, Remembered>();
  #reading: Set<string> | null = null;

  constructor(path: string, connection: DatabaseSync) {
    this.path = path;
    this.#connection = connection;
    connection.setAuthorizer((action, table) => {
      if (this.#preparing) recordAccess(this.#preparing, action, table);
      return constants.SQLITE_OK;
    });
  }

  exec(sql: string): void {
    const touched = this.#trackTables(() => this.#connection.exec(sql));
    this.#changed(touched.writes);
    if (touched.schema) this._changedSchema();
  }

  prepare<Row = SqlRow>(sql: string): Statement<Row> {
    let statement = this.#cache.get(sql);
    if (!statement) {
      let prepared: StatementSync | undefined;
      const touched = this.#trackTables(() => {
        prepared = this.#connection.prepare(sql);
      });
      statement = new CachedStatement(prepared!, touched, this);
      if (this.#cache.size > MAX_CACHED_STATEMENTS) this.#cache.clear();
      this.#cache.set(sql, statement);
    }
    return statement as Statement<unknown> as Statement<Row>;
  }

  inTransaction(): boolean {
    return this.#depth > 0;
  }

  /** The number of the current outermost transaction, or of the last one. */
  transactionId(): number {
    return this.#txn;
  }

  /** Grows with every statement that writes, and falls back when that is rolled back. */
  writeCount(): number {
    return this.#kept;
  }

  /** Differs after every write to another table than these. */
  lastWriteBeside(tables: ReadonlySet<string>): number {
    let last = this.#allChangedAt;
    for (const [table, at] of this.#changedAt) if (at > last && !tables.has(table)) last = at;
    return last;
  }

  /** Runs `fn` just before the outermost transaction commits; it can still fail that transaction. */
  beforeCommit(fn: () => void): void {
    if (this.#depth === 0) fn();
    else this.#commitHooks.push(fn);
  }

  /**
   * Runs `fn` after the outermost transaction commits, and never if the transaction or savepoint that registered it
   * is rolled back. Use it for every side effect outside the database: printers, messages, broadcasts.
   */
  afterCommit(fn: AfterCommit): void {
    if (this.#depth === 0) this.#runAfterCommit([fn]);
    else this.#afterCommit.push(fn);
  }

  /** Runs `fn` once the outermost transaction has ended, also when it was rolled back: for a record of what failed. */
  afterEnd(fn: () => void): void {
    if (this.#depth === 0) fn();
    else this.#afterEnd.push(fn);
  }

  /**
   * Runs `fn`, and `store` in the same transaction as the first write of `fn` that is committed. If `store` throws,
   * that write fails.
   */
  async storeWithFirstWrite<T>(store: () => void, fn: () => Promise<T>): Promise<T> {
    const first: { store: (() => void) | null } = { store };
    try {
      return await this.#firstWrites.run(first, fn);
    } finally {
      // Work that `fn` has left running is no part of it.
      first.store = null;
    }
  }

  /** Commits when `fn` returns and rolls back when it throws. Nested calls are savepoints. */
  transaction<T extends NotPromise>(fn: () => T): T {
    if (types.isAsyncFunction(fn)) throw new TypeError(ASYNC_TRANSACTION);
    const run = () => {
      const result = fn();
      if (!types.isPromise(result)) return result;
      result.catch(this.onLateFailure);
      throw new TypeError(ASYNC_TRANSACTION);
    };
    return this.#depth === 0 ? this.#outermost(run) : this.#savepoint(run);
  }

  /**
   * Runs `fn` in the caller's transaction, or in one of its own. That is quicker than a savepoint, for which SQLite
   * copies each page before it changes. The transaction can't commit once `fn` has thrown, even if the error is caught.
   */
  join<T extends NotPromise>(fn: () => T): T {
    if (this.#depth === 0) return this.transaction(fn);
    try {
      return fn();
    } catch (error) {
      this.#unfinished ??= { error, depth: this.#depth };
      throw error;
    }
  }

  /** Runs `fn` with everything that could still refuse it when it commits, and keeps nothing of it. */
  withoutTrace<T extends NotPromise>(fn: () => T): T {
    const nothingIsKept = new Error('Nothing is kept');
    const outer = this.#commitHooks;
    this.#commitHooks = [];
    let result!: T;
    try {
      this.transaction(() => {
        result = fn();
        this.#runCommitHooks();
        throw nothingIsKept;
      });
    } catch (error) {
      if (error !== nothingIsKept) throw error;
    } finally {
      this.#commitHooks = outer;
    }
    return result;
  }

  /**
   * Caches the result of `read()` until a table that it read changes. `read` must depend only on the database and the
   * key. The result is shared, so don't mutate it.
   */
  remember<T>(key: unknown, read: () => T): T {
    const known = this.#remembered.get(key);
    if (known && this.#isFresh(known)) {
      if (this.#reading) for (const table of known.tables) this.#reading.add(table);
      return known.value as T;
    }
    const outer = this.#reading;
    const tables = new Set<string>();
    const at = this.#clock;
    this.#reading = tables;
    try {
      const value = read();
      if (this.#remembered.size >= MAX_CACHED_RESULTS) this.#remembered.clear();
      this.#remembered.set(key, { value, tables, at });
      return value;
    } finally {
      this.#reading = outer;
      if (outer) for (const table of tables) outer.add(table);
    }
  }

  /**
   * Writes a consistent copy of the database to a new file without blocking other work. The file gets its name only
   * once it is complete and flushed.
   */
  async backupTo(destPath: string): Promise<void> {
    if (existsSync(destPath)) throw new Error(`There is already a file at ${destPath}`);
    const unfinished = tempPathFor(destPath);
    // Whoever can read a copy can read the people's PINs out of it.
    writeFileSync(unfinished, '', { mode: 0o600 });
    await writeFileAtomicWith(unfinished, destPath, () => copyDatabase(this.path, unfinished));
  }

  /** Runs reads that all see the same moment, without keeping other connections from writing. */
  snapshot<T>(read: () => T): T {
    this.#run('BEGIN');
    this.#depth = 1;
    const before = this.#now();
    try {
      return read();
    } finally {
      this.#depth = 0;
      this.#rollBack(before, 'ROLLBACK');
    }
  }

  close(): void {
    this.#cache.clear();
    this.#remembered.clear();
    this.#connection.close();
  }

  /** Whether a statement that writes needs a transaction, since something is to be stored with it. */
  _needsTransaction(writes: ReadonlySet<string>): boolean {
    return writes.size > 0 && this.#depth === 0 && !!this.#firstWrites.getStore()?.store;
  }

  /** Called by the statements of this handle. */
  _wrote(tables: ReadonlySet<string>): void {
    this.#changed(tables);
  }

  /** Called by the statements of this handle. */
  _read(tables: ReadonlySet<string>): void {
    if (this.#reading) for (const table of tables) this.#reading.add(table);
  }

  /** After a schema change, a cached statement may touch other tables than were recorded for it. */
  _changedSchema(): void {
    this.#cache.clear();
    this.#allChangedAt = ++this.#clock;
  }

  #outermost<T>(fn: () => T): T {
    this.#txn += 1;
    awaitNextMillisecond();
    this.#run('BEGIN IMMEDIATE');
    this.#depth = 1;
    const before = this.#now();
    let late: AfterCommit[] = [];
    try {
      const result = fn();
      this.#runCommitHooks();
      const first = this.#kept === before.kept ? undefined : this.#firstWrites.getStore();
      first?.store?.();
      this.#run('COMMIT');
      if (first) first.store = null;
      late = this.#afterCommit;
      return result;
    } catch (error) {
      this.#rollBack(before, 'ROLLBACK');
      throw error;
    } finally {
      this.#depth = 0;
      late = [...late, ...this.#afterEnd];
      this.#commitHooks = [];
      this.#afterCommit = [];
      this.#afterEnd = [];
      this.#runAfterCommit(late);
    }
  }

  #savepoint<T>(fn: () => T): T {
    const name = `sp_${this.#depth}`;
    const asked = this.#afterCommit.length;
    this.#run(`SAVEPOINT ${name}`);
    this.#depth += 1;
    const before = this.#now();
    try {
      const result = fn();
      this.#assertFinished();
      this.#run(`RELEASE SAVEPOINT ${name}`);
      return result;
    } catch (error) {
      this.#afterCommit.length = asked;
      this.#rollBack(before, `ROLLBACK TO SAVEPOINT ${name}`, `RELEASE SAVEPOINT ${name}`);
      throw error;
    } finally {
      this.#depth -= 1;
    }
  }

  /** A hook may add others. */
  #runCommitHooks(): void {
    for (let i = 0; i < this.#commitHooks.length; i++) this.#commitHooks[i]!();
    this.#assertFinished();
  }

  #assertFinished(): void {
    if (this.#unfinished) throw this.#unfinished.error;
  }

  #run(sql: string): void {
    this.prepare(sql).run();
  }

  #now(): Moment {
    return { clock: this.#clock, kept: this.#kept };
  }

  /** SQLite may already have rolled back by itself (on a full disk), so an error here is ignored. */
  #rollBack(before: Moment, ...commands: string[]): void {
    // One that was interrupted further out is still half written.
    if (this.#unfinished && this.#unfinished.depth >= this.#depth) this.#unfinished = null;
    this.#kept = before.kept;
    // What was read since then may hold values that are gone now.
    const now = ++this.#clock;
    for (const [table, at] of this.#changedAt) if (at > before.clock) this.#changedAt.set(table, now);
    if (this.#allChangedAt > before.clock) this.#allChangedAt = now;
    for (const sql of commands) {
      try {
        this.#run(sql);
      } catch {}
    }
  }

  #runAfterCommit(work: AfterCommit[]): void {
    for (const fn of work) {
      try {
        const answer = fn();
        if (answer instanceof Promise) answer.catch(this.onLateFailure);
      } catch (error) {
        this.onLateFailure(error);
      }
    }
  }

  #trackTables(prepare: () => void): Touched {
    const touched: Touched = { reads: new Set(), writes: new Set(), schema: false };
    const outer = this.#preparing;
    this.#preparing = touched;
    try {
      prepare();
    } finally {
      this.#preparing = outer;
    }
    return touched;
  }

  #changed(tables: ReadonlySet<string>): void {
    if (tables.size === 0) return;
    lastWrite = Date.now();
    const now = ++this.#clock;
    this.#kept += 1;
    for (const table of tables) this.#changedAt.set(table, now);
    this.onWrite();
  }

  #isFresh(known: Remembered): boolean {
    if (known.at === this.#clock) return true;
    if (this.#allChangedAt > known.at) return false;
    for (const table of known.tables) if ((this.#changedAt.get(table) ?? 0) > known.at) return false;
    known.at = this.#clock;
    return true;
  }
}

/** Pages copied per step, and how many may be unflushed. */
const COPY_PAGES = 256;
const MAX_UNFLUSHED_PAGES = 1024;

/**
 * Uses its own connection, because the live one would wait for the copy at every statement. One read transaction
 * keeps the copy consistent while sales go on.
 */
async function copyDatabase(path: string, destPath: string): Promise<void> {
  const source = new DatabaseSync(path, { timeout: 5000 });
  let dest: number | undefined;
  let flushing: Promise<void> | undefined;
  try {
    source.exec('BEGIN');
    source.prepare('SELECT COUNT(*) FROM sqlite_master').get();
    let flushed = 0;
    await backup(source, destPath, {
      rate: COPY_PAGES,
      progress({ totalPages, remainingPages }) {
        const copied = totalPages - remainingPages;
        if (flushing || copied - flushed < MAX_UNFLUSHED_PAGES) return;
        // Flush as we go: one large flush at the end would keep the next sale waiting for the disk.
        dest ??= openSync(destPath, 'r+');
        flushed = copied;
        // A failure can be ignored: SQLite flushes the whole file again at the end, and reports that one.
        flushing = flushData(dest)
          .catch(() => {})
          .then(() => {
            flushing = undefined;
          });
      },
    });
  } finally {
    await flushing;
    if (dest !== undefined) closeSync(dest);
    source.close();
  }
  disableWal(destPath);
}

const flushData = promisify(fdatasync);

/** Without a write-ahead log the copy is a single file, which also opens from a read-only disk. */
function disableWal(path: string): void {
  const copy = new DatabaseSync(path);
  try {
    copy.exec('PRAGMA journal_mode = DELETE');
  } finally {
    copy.close();
  }
}

class CachedStatement implements Statement<unknown> {
  #statement: StatementSync;
  #parameterCount: number;
  #touched: Touched;
  #driver: NodeSqliteDriver;

  constructor(statement: StatementSync, touched: Touched, driver: NodeSqliteDriver) {
    this.#statement = statement;
    this.#parameterCount = countParameters(statement.sourceSQL);
    this.#touched = touched;
    this.#driver = driver;
  }

  run(...params: SqlParam[]): RunResult {
    // SQLite would store it, but JavaScript could not read it back, which breaks every list with that row.
    for (let i = 0; i < params.length; i++) {
      const value = params[i];
      if (typeof value === 'number' && Math.abs(value) > Number.MAX_SAFE_INTEGER) {
        throw new RangeError('A number is too large for the database');
      }
    }
    if (this.#driver._needsTransaction(this.#touched.writes)) {
      return this.#driver.transaction(() => this.run(...params));
    }
    const { changes, lastInsertRowid } = this.#statement.run(...this.#bind(params));
    this.#reportTables(Number(changes) > 0);
    return { changes: Number(changes), lastInsertRowid: Number(lastInsertRowid) };
  }

  get(...params: SqlParam[]): unknown {
    if (this.#driver._needsTransaction(this.#touched.writes)) {
      return this.#driver.transaction(() => this.get(...params) as NotPromise);
    }
    const row = this.#statement.get(...this.#bind(params));
    this.#reportTables(row !== undefined);
    return row;
  }

  all(...params: SqlParam[]): unknown[] {
    if (this.#driver._needsTransaction(this.#touched.writes)) {
      return this.#driver.transaction(() => this.all(...params));
    }
    const rows = this.#statement.all(...this.#bind(params));
    this.#reportTables(rows.length > 0);
    return rows;
  }

  /** SQLite itself would read a missing value as NULL. */
  #bind(params: SqlParam[]): SQLInputValue[] {
    if (params.length !== this.#parameterCount) {
      throw new RangeError(
        `Expected ${this.#parameterCount} values but got ${params.length}: ${this.#statement.sourceSQL}`,
      );
    }
    return toSqlValues(params);
  }

  /** A write that met no row changed nothing: many look each minute for what is due. */
  #reportTables(changed: boolean): void {
    if (changed && this.#touched.writes.size > 0) this.#driver._wrote(this.#touched.writes);
    this.#driver._read(this.#touched.reads);
    if (this.#touched.schema) this.#driver._changedSchema();
  }
}

function toSqlValues(params: SqlParam[]): SQLInputValue[] {
  for (let i = 0; i < params.length; i++) {
    const value = params[i];
    if (value === undefined) params[i] = null;
    else if (typeof value === 'boolean') params[i] = value ? 1 : 0;
    else if (value instanceof Date) params[i] = value.toISOString();
  }
  return params as SQLInputValue[];
}

function recordAccess(touched: Touched, action: number, table: string | null): void {
  switch (action) {
    case constants.SQLITE_READ:
      if (table) touched.reads.add(table);
      return;
    case constants.SQLITE_INSERT:
    case constants.SQLITE_UPDATE:
    case constants.SQLITE_DELETE:
      if (table) touched.writes.add(table);
      return;
    case constants.SQLITE_SELECT:
    case constants.SQLITE_FUNCTION:
    case constants.SQLITE_PRAGMA:
    case constants.SQLITE_TRANSACTION:
    case constants.SQLITE_SAVEPOINT:
    case constants.SQLITE_RECURSIVE:
      return;
    default:
      touched.schema = true;
  }
}

export function openDatabase(path: string, opts: { readOnly?: boolean } = {}): NodeSqliteDriver {
  const connection = new DatabaseSync(path, {
    readOnly: opts.readOnly ?? false,
    enableForeignKeyConstraints: !opts.readOnly,
  });
  if (opts.readOnly) return new NodeSqliteDriver(path, connection);
  try {
    // FULL: a committed sale survives a power cut. In a large shop, a sale touches more pages than SQLite's usual 2 MB hold.
    for (const pragma of [
      // First, since the others wait for a lock as well.
      'busy_timeout = 5000',
      'journal_mode = WAL',
      'foreign_keys = ON',
      'synchronous = FULL',
      'temp_store = MEMORY',
      'cache_size = -4000',
    ]) {
      connection.exec(`PRAGMA ${pragma}`);
    }
    return new NodeSqliteDriver(path, connection);
  } catch (error) {
    try {
      connection.close();
    } catch {}
    throw error;
  }
}

/** The result of an integrity check. */
export type IntegrityResult = {
  ok: boolean;
  message: string;
  /** The file could not be read to its end for a reason that says nothing of the data. */
  unfinished?: true;
};
