import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';

const BALANCES = { customers: 'account_balance', suppliers: 'balance' } as const;

/**
 * A deleted customer who owes something again comes back with the debt, which nobody would see otherwise, and so does a
 * supplier who is owed something.
 */
export function bringBackWithDebt(
  ctx: ServiceContext,
  table: keyof typeof BALANCES,
  ids: Iterable<number>,
): void {
  const deleted = ctx.db
    .prepare<{ id: number; name: string }>(
      `SELECT id, name FROM ${table} WHERE id IN (SELECT value FROM json_each(?))
         AND deleted_at IS NOT NULL AND ${BALANCES[table]} > 0`,
    )
    .all(JSON.stringify([...ids]));
  for (const party of deleted) bringBack(ctx, table, party);
}

export function bringBack(
  ctx: ServiceContext,
  table: keyof typeof BALANCES,
  { id, name }: { id: number; name: string },
): void {
  updateRow(ctx, table, id, { deleted_at: null, is_active: true });
  audit(ctx, `${table}.restored`, table, id, null, { name });
}
