import type { NodeSqliteDriver } from '../../db/driver.ts';

const HOURS = 3_600_000;

/**
 * When the computer was last used, if its clock has fallen back since, as by years after an empty battery. What it
 * recorded last then lies ahead, unless most of it was recorded since.
 */
export function clockFellBackFrom(db: NodeSqliteDriver): string | null {
  const { last, ahead, entries } = db
    .prepare<{ last: string | null; ahead: number; entries: number }>(
      `SELECT MAX(created_at) AS last, TOTAL(created_at > ?) AS ahead, COUNT(*) AS entries
       FROM (SELECT created_at FROM audit_logs ORDER BY id DESC LIMIT 500)`,
    )
    .get(new Date(Date.now() + 3 * HOURS).toISOString())!;
  return ahead * 2 > entries ? last : null;
}
