import type { NodeSqliteDriver } from '../../db/driver.ts';
import { ensureIndexes } from '../../db/indexes.ts';
import { addLaterColumns } from '../../db/laterColumns.ts';
import { type AppliedMigration, pendingMigrations, runMigrations } from '../../db/migrate.ts';
import { MIGRATIONS } from '../../db/migrations/index.ts';
import { setOffCredit } from '../customers/balance.ts';
import { askForNewColumns, schemaBefore } from '../sync/newColumns.ts';

/** Brings a database up to this version of the program. */
export function upgradeDatabase(db: NodeSqliteDriver): { applied: AppliedMigration[]; current: number } {
  const before = schemaBefore(db, pendingMigrations(db, MIGRATIONS).length > 0);
  const completed = addLaterColumns(db);
  const result = runMigrations(db, MIGRATIONS);
  const upgraded = completed || result.applied.length > 0 || before?.resumes;
  ensureIndexes(db);
  // Earlier versions left sales open that credit on the account has paid.
  if (upgraded) setOffCredit(db);
  if (upgraded && before) askForNewColumns(db, before);
  return result;
}
