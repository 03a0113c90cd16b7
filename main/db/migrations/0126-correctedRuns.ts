import { fold } from '../../../shared/fold.ts';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';

type Named = { reason: string; created_at: string };

/** Bonuses and deductions named the payroll that they correct only in their reason, as people had typed it. */
export const correctedRuns: Migration = {
  id: 126,
  name: 'corrected_runs',
  up(db) {
    db.exec(`ALTER TABLE payroll_adjustments
ADD COLUMN corrects_uuid TEXT; -- for a bonus or deduction, the payroll that it puts right`);
    linkCorrections(db);
  },
};

/** Call it also for what arrives from computers that have an older version, or had one when they sent it. */
export function linkCorrections(db: NodeSqliteDriver): void {
  const unlinked = db
    .prepare<Named & { id: number }>(
      `SELECT id, reason, created_at FROM payroll_adjustments
       WHERE corrects_uuid IS NULL AND kind IN ('bonus', 'deduction') AND reason <> ''`,
    )
    .all();
  if (unlinked.length === 0) return;
  const runNamed = runsByName(db);
  const link = db.prepare('UPDATE payroll_adjustments SET corrects_uuid = ? WHERE id = ?');
  for (const { id, ...correction } of unlinked) {
    const uuid = runNamed(correction);
    if (uuid) link.run(uuid, id);
  }
}

/** People also type PAY-00012 as "pay 00012". */
const lettersAndDigits = (text: string) => fold(latinDigits(text)).replace(/[^\p{L}\p{N}]/gu, '');

/** Finds the uuid of the payroll that a reason names. */
export function runsByName(db: NodeSqliteDriver): (correction: Named) => string | undefined {
  const runs = db
    .prepare<{ uuid: string; run_no: string; created_at: string; posted_at: string | null }>(
      'SELECT uuid, run_no, created_at, posted_at FROM payroll_runs ORDER BY length(run_no) DESC, id DESC',
    )
    .all()
    .map((run) => ({ ...run, typed: lettersAndDigits(run.run_no) }));
  // When two computers have given away one number, one of the runs gets a suffix. The reason may be older than that, but
  // only a run that had been paid can have been corrected.
  return ({ reason, created_at }) => {
    const text = lettersAndDigits(reason);
    const named = runs.find(({ typed }) => text.includes(typed));
    const earlier = runs.filter(
      (run) => named && `${run.run_no}-`.startsWith(`${named.run_no}-`) && run.created_at <= created_at,
    );
    return (earlier.findLast(({ posted_at }) => posted_at && posted_at <= created_at) ?? earlier.at(-1))
      ?.uuid;
  };
}
