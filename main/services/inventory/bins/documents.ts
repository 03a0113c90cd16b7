import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { levelKey } from './binStock.ts';
import type { PickLine, PickList } from './records.ts';

/** The documents that take goods out of stock, by their tables. */
export const DOCUMENTS = {
  stock_transfers: { type: 'stock_transfer', number: 'transfer_no' },
  stock_issues: { type: 'stock_issue', number: 'issue_no' },
  supplier_returns: { type: 'supplier_return', number: 'return_no' },
  consignments: { type: 'consignment', number: 'consignment_no' },
  production_batches: { type: 'production_batch', number: 'batch_no' },
};
export type DocumentTable = keyof typeof DOCUMENTS;

const TAKERS = Object.entries(DOCUMENTS)
  .map(([table, { type, number }]) => `SELECT '${type}' AS type, id FROM ${table} WHERE ${number} = ?4`)
  .join(' UNION ALL ');

/** When the sale or the document that a line leaves with last took such goods out of the warehouse. */
export function takenAt(ctx: ServiceContext, { warehouse_id }: PickList, line: PickLine): string | null {
  const taken = ctx.db.prepare<{ at: string | null }>(
    `SELECT MAX(m.created_at) AS at FROM (SELECT 'sale' AS type, ?5 AS id UNION ALL ${TAKERS}) d CROSS JOIN stock_movements m
       ON m.reference_type = d.type AND m.reference_id = d.id AND (d.type <> 'sale' OR m.movement_type = 'sale')
     WHERE +m.product_id = ?1 AND IFNULL(m.variant_id, 0) = ?2 AND +m.warehouse_id = ?3 AND m.quantity < 0`,
  );
  return taken.get(...levelKey({ ...line, warehouse_id }), line.leaves_with, line.sale_id)!.at;
}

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
