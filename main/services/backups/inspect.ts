import { existsSync, rmSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { errorsBackupCheck as TEXTS } from '../../../shared/locales/en/errors/backupCheck.ts';

import type { IntegrityResult } from '../../db/driver.ts';
import { saysNothingOfTheData } from '../../sqliteErrors.ts';
import { rebuildIndexes, restoringPath } from './rebuild.ts';

/**
 * What can be looked into: the live database quickly, from end to end for damage, or also for links to missing
 * records, and a copy that may replace it. `rebuild` makes such a copy of one whose indexes are damaged, and names the
 * records that may be missing or out of date in it, one a line. Reading a whole file takes long, so these run in a
 * process of their own (see inspection.ts).
 */
const INSPECTIONS = {
  quick: (file: string) => readOnly(file, quickCheck),
  damage: (file: string) => readOnly(file, damageCheck),
  thorough: (file: string) => readOnly(file, thoroughCheck),
  copy: inspectCopy,
  rebuild: (file: string) =>
    readCopy(file, () => {
      const doubtful = rebuildIndexes(file, restoringPath(file));
      return { ok: doubtful !== null, message: (doubtful ?? []).join('\n') };
    }),
} satisfies Record<string, (file: string) => IntegrityResult>;

export type InspectionKind = keyof typeof INSPECTIONS;

export function isInspectionKind(name: string | undefined): name is InspectionKind {
  return name !== undefined && Object.hasOwn(INSPECTIONS, name);
}

export function inspect(kind: InspectionKind, file: string): IntegrityResult {
  try {
    return INSPECTIONS[kind](file);
  } catch (error) {
    return {
      ok: false,
      message: (error instanceof Error && error.message) || TEXTS['errors.stored.backup_not_read'],
      ...(saysNothingOfTheData(error) && { unfinished: true }),
    };
  }
}

/** An ordinary connection that is told not to write: a read-only one can't always open a write-ahead log. */
function readOnly<T>(file: string, read: (connection: DatabaseSync) => T, timeout = 5000): T {
  const connection = new DatabaseSync(file, { timeout });
  try {
    connection.exec('PRAGMA query_only = ON');
    return read(connection);
  } finally {
    connection.close();
  }
}

function quickCheck(connection: DatabaseSync): IntegrityResult {
  const problems = checkRows(connection, 'quick_check');
  return { ok: problems.length === 1 && problems[0] === 'ok', message: problems[0] ?? 'unknown' };
}

/**
 * Whether the file can be worked with. A link to a missing record is no damage: refusing the file for it would cost
 * the shop every sale since an older backup.
 */
function damageCheck(connection: DatabaseSync): IntegrityResult {
  const problems = checkRows(connection, 'integrity_check');
  const ok = problems.length === 1 && problems[0] === 'ok';
  return { ok, message: problems.slice(0, 5).join('; ') || 'unknown' };
}

function thoroughCheck(connection: DatabaseSync): IntegrityResult {
  const damage = damageCheck(connection);
  if (!damage.ok) return damage;
  const dangling = connection.prepare('PRAGMA foreign_key_check').all().length;
  return dangling === 0
    ? { ok: true, message: 'ok' }
    : { ok: false, message: `${dangling} foreign key violations` };
}

/** One line for each problem. */
function checkRows(connection: DatabaseSync, check: 'quick_check' | 'integrity_check'): string[] {
  return connection
    .prepare(`PRAGMA ${check}`)
    .all()
    .flatMap((row) => String(row[check]).split('\n'))
    .filter((line) => !line.startsWith('*** in database'));
}

function inspectCopy(file: string): IntegrityResult {
  if (!existsSync(file)) return { ok: false, message: TEXTS['errors.stored.backup_gone'] };
  const check = (connection: DatabaseSync) => {
    const { ok, message } = damageCheck(connection);
    if (!ok)
      return { ok, message: TEXTS['errors.stored.backup_damaged'].replace('{problem}', () => message) };
    const version = count(connection, 'SELECT COALESCE(MAX(id), 0) AS n FROM schema_migrations');
    const sales = count(connection, 'SELECT COUNT(*) AS n FROM sales');
    return {
      ok,
      message: TEXTS['errors.stored.backup_valid']
        .replace('{version}', String(version))
        .replace('{sales}', String(sales)),
    };
  };
  return readCopy(file, check, 5000);
}

/** A copy is one file: what looking into it leaves beside it goes again. */
export function readCopy<T>(file: string, read: (connection: DatabaseSync) => T, timeout = 300): T {
  const ownLog = existsSync(`${file}-wal`);
  try {
    return readOnly(file, read, timeout);
  } finally {
    if (!ownLog) for (const end of ['-wal', '-shm']) rmSync(`${file}${end}`, { force: true });
  }
}

function count(connection: DatabaseSync, sql: string): number {
  return Number(connection.prepare(sql).get()?.n);
}
