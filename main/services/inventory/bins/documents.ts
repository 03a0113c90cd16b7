import type { NodeSqliteDriver } from '../../../db/driver.ts';

/** The documents that take goods out of stock, by their tables. */
export const DOCUMENTS = {
  stock_transfers: { type: 'stock_transfer', number: 'transfer_no' },
  stock_issues: { type: 'stock_issue', number: 'issue_no' },
  supplier_returns: { type: 'supplier_return', number: 'return_no' },
  consignments: { type: 'consignment', number: 'consignment_no' },
  production_batches: { type: 'production_batch', number: 'batch_no' },
};
export type DocumentTable = keyof typeof DOCUMENTS;

/** Follows a document whose number another one has kept, or that gets its own back. */
export function followDocumentNumber(
  db: NodeSqliteDriver,
  _id: number,
  renamed: { from: unknown; to: unknown },
) {
  db.prepare('UPDATE pick_list_items SET leaves_with = ? WHERE leaves_with = ?').run(
    String(renamed.to),
    String(renamed.from),
  );
}
