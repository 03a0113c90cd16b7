import type { ServiceContext } from '../../context.ts';
import type { TableName } from '../../db/tables.ts';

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
export function inThePast<T>({ db }: ServiceContext, at: string, work: () => T): T {
  const last = RECORDS.map(
    ({ table }) => db.prepare<{ id: number }>(`SELECT IFNULL(MAX(id), 0) AS id FROM ${table}`).get()!.id,
  );
  const result = work();
  for (const [index, { table, day }] of RECORDS.entries()) {
    const columns = day ? `created_at = ?1, ${day} = substr(?1, 1, 10)` : 'created_at = ?1';
    db.prepare(`UPDATE ${table} SET ${columns} WHERE id > ?2`).run(at, last[index]);
  }
  return result;
}
