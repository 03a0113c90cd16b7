import type { ServiceContext } from '../../context.ts';
import { SYNC_TABLES } from '../../db/syncEntities.ts';
import { isResetGroup } from './groups.ts';
import { markApplied, type UndoneReset } from './history.ts';
import { Marks } from './marking.ts';
import { closeOpenedAccounts } from './openAccounts.ts';
import { noteForSync } from './syncTraces.ts';

/** What a reset set to zero in records that stayed. */
const ZEROED = [
  {
    group: 'sales',
    rows: 'customers WHERE account_balance <> 0 OR loyalty_points <> 0 OR lifetime_points <> 0',
  },
  { group: 'sales', rows: 'atelier_orders WHERE paid <> 0' },
  { group: 'purchasing', rows: 'suppliers WHERE balance <> 0' },
] as const;

/**
 * A copy from before a reset is in use again: sends what the reset has cleared on the other computers too.
 * They have changed everything else since, so nothing else is sent. The sync engine queues the noted rows in slices.
 */
export function queueClearedAgain(ctx: ServiceContext, { reset_id, groups, opened }: UndoneReset): void {
  const { db } = ctx;
  // Listed once more, it would clear the records again.
  markApplied(ctx, reset_id);
  const marks = new Marks(ctx, groups.filter(isResetGroup));
  // What never reached the others is in the outbox of the copy.
  const note = (table: string, rows: string) =>
    noteForSync(db, table, `(SELECT * FROM ${rows}) WHERE server_version > 0`);
  for (const table of marks.tables()) {
    if (SYNC_TABLES.has(table)) note(table, marks.rows(table));
  }
  marks.discard();
  if (opened) closeOpenedAccounts(ctx, reset_id, opened);
  for (const { group, rows } of ZEROED) if (groups.includes(group)) note(rows.split(' ')[0]!, rows);
}
