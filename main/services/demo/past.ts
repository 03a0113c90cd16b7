import type { ServiceContext } from '../../context.ts';
import type { TableName } from '../../db/tables.ts';
import { dayOf } from '../settings/clock.ts';

/** What a sale or an order writes, with the column that holds its day. */
const RECORDS: readonly { table: TableName; day?: string }[] = [
  { table: 'sales', day: 'sale_date' },
  { table: 'sale_payments' },
  { table: 'loyalty_transactions' },
  { table: 'stock_movements' },
  { table: 'deposit_receipts' },
  { table: 'deposit_receipt_payments' },
  { table: 'atelier_payments' },
  { table: 'journal_entries', day: 'entry_date' },
];

/** Runs `work` and dates back what it wrote. The outbox reads the rows at the commit, so it gets the same dates. */
export function inThePast<T>(ctx: ServiceContext, at: string, work: () => T): T {
  const { db } = ctx;
  const last = RECORDS.map(
    ({ table }) => db.prepare<{ id: number }>(`SELECT IFNULL(MAX(id), 0) AS id FROM ${table}`).get()!.id,
  );
  const result = work();
  for (const [index, { table, day }] of RECORDS.entries()) {
    db.prepare(`UPDATE ${table} SET created_at = ? WHERE id > ?`).run(at, last[index]);
    if (day) db.prepare(`UPDATE ${table} SET ${day} = ? WHERE id > ?`).run(dayOf(ctx, at), last[index]);
  }
  return result;
}
