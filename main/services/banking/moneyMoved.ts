import type { NodeSqliteDriver } from '../../db/driver.ts';

type Line = {
  account_id__uuid: string;
  posted_as: string;
  debit: number;
  credit: number;
  reconciled_at?: string | null;
};

const isOnStatement = (line: Line) => Boolean(line.reconciled_at);

/** What a sold asset fetched. One that was lost or scrapped leaves only its cost, its depreciation and a loss. */
const proceedsIn = (lines: readonly Line[]) =>
  lines.some((line) => line.posted_as === '1500' && line.credit > 0)
    ? lines.filter(({ posted_as, debit }) => debit > 0 && !['1510', '6200'].includes(posted_as))
    : [];

/**
 * Whether money has moved by this entry of which another computer's later copy says nothing. Both may have disposed of one
 * asset: what is on a bank's statement can't be otherwise, and one that was sold here was not lost there.
 */
export function hasMovedMoney(db: NodeSqliteDriver, entryId: number, copy: unknown): boolean {
  if (!Array.isArray(copy)) return false;
  const there: Line[] = copy;
  const here = db
    .prepare<Line>(
      `SELECT a.uuid AS account_id__uuid, l.posted_as, l.debit, l.credit, l.reconciled_at
       FROM journal_lines l JOIN accounts a ON a.id = l.account_id WHERE l.entry_id = ?`,
    )
    .all(entryId);
  const isThere = (line: Line) =>
    there.some(
      (other) =>
        other.account_id__uuid === line.account_id__uuid &&
        other.debit === line.debit &&
        other.credit === line.credit,
    );
  if (there.some(isOnStatement)) return false;
  const certain = here.filter(isOnStatement);
  if (certain.length > 0) return !certain.every(isThere);
  return proceedsIn(here).length > 0 && proceedsIn(there).length === 0;
}
