import type { NodeSqliteDriver } from '../../db/driver.ts';

type Line = { account_id__uuid: string; debit: number; credit: number; reconciled_at?: string | null };

/**
 * Whether a bank statement has a line of this entry that another computer's copy lacks. Both may have sold one asset, each
 * for an amount of its own, and only what the bank has confirmed can be right. Where both were reconciled, nothing tells.
 */
export function isOnStatement(db: NodeSqliteDriver, entryId: number, copy: unknown): boolean {
  if (!Array.isArray(copy) || copy.some((line: Line) => line.reconciled_at)) return false;
  return db
    .prepare<Line>(
      `SELECT a.uuid AS account_id__uuid, l.debit, l.credit FROM journal_lines l JOIN accounts a ON a.id = l.account_id
       WHERE l.entry_id = ? AND l.reconciled_at IS NOT NULL`,
    )
    .all(entryId)
    .some(
      (line) =>
        !copy.some(
          (other: Line) =>
            other.account_id__uuid === line.account_id__uuid &&
            other.debit === line.debit &&
            other.credit === line.credit,
        ),
    );
}
