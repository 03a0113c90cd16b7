import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { TableName } from '../../db/tables.ts';
import { takeBackDeletedExpenses } from '../expenses/expenses.ts';
import { bringBackWithStock } from '../inventory/deletedGoods.ts';
import { bringBackWithDebt } from '../ledger/deletedDebts.ts';
import type { Pass } from './pass.ts';
import { ARRIVED_DELETED, deleteState, stateEntries } from './state.ts';

type Ids = ReadonlyMap<string, ReadonlySet<number>>;

const AFTER_DELETION: { readonly [Table in TableName]?: (ctx: ServiceContext, ids: number[]) => void } = {
  customers: (ctx, ids) => bringBackWithDebt(ctx, 'customers', ids),
  expenses: takeBackDeletedExpenses,
  products: bringBackWithStock,
  suppliers: (ctx, ids) => bringBackWithDebt(ctx, 'suppliers', ids),
};
const TABLES = Object.keys(AFTER_DELETION);

const NOTE_DELETED = `INSERT OR IGNORE INTO sync_state (key)
  ${TABLES.map(
    (table) => `SELECT '${ARRIVED_DELETED}${table}:' || id FROM ${table}
      WHERE id IN (SELECT value FROM json_each(?1, '$.${table}')) AND deleted_at IS NOT NULL`,
  ).join('\n  UNION ALL ')}
  UNION ALL SELECT '${ARRIVED_DELETED}products:' || p.id FROM json_each(?1, '$.stock_movements')
    CROSS JOIN stock_movements m ON m.id = value JOIN products p ON p.id = m.product_id WHERE p.deleted_at IS NOT NULL`;

/** Notes the deleted records that arrived, or whose debts or stock did. */
export function noteDeleted(db: NodeSqliteDriver, arrived: Ids): void {
  const ids = [...TABLES, 'stock_movements'].map((table) => [table, [...(arrived.get(table) ?? [])]]);
  db.prepare(NOTE_DELETED).run(JSON.stringify(Object.fromEntries(ids)));
}

/**
 * Brings back those that owe or hold something, and takes an expense off the accounts, once nothing more is on its way:
 * news of a deletion may arrive before that of the payment or the stock movement which it followed.
 */
export function followDeletions({ ctx, write }: Pass): void {
  const noted = stateEntries(ctx.db, ARRIVED_DELETED);
  if (noted.length === 0) return;
  const idsOf = (table: string) => {
    const prefix = `${ARRIVED_DELETED}${table}:`;
    return noted
      .filter(({ key }) => key.startsWith(prefix))
      .map(({ key }) => Number(key.slice(prefix.length)));
  };
  write((changed) => {
    for (const [table, follow] of Object.entries(AFTER_DELETION)) {
      follow(ctx, idsOf(table));
      changed.add(table);
    }
    for (const { key } of noted) deleteState(ctx.db, key);
  });
}
