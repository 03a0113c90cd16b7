import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { APPT_SKU } from './serviceProducts.ts';

type Paid = Pick<Tables['appointments'], 'id' | 'service' | 'product_id' | 'price' | 'staff_user_id'>;

/**
 * While one computer charged these appointments, another may have changed what is done, by whom and for how much. What was
 * paid for stays, and is what a voided sale leaves to charge again. Its line names whose commission it is.
 */
export function keepWhatWasPaid(ctx: ServiceContext, ids: ReadonlySet<number>): void {
  const changed = ctx.db
    .prepare<Paid>(
      `SELECT a.id, i.name AS service, iif(p.sku = ?, NULL, p.id) AS product_id, i.unit_price AS price,
         COALESCE(i.staff_user_id, a.staff_user_id) AS staff_user_id
       FROM appointments a JOIN sale_items i ON i.sale_id = a.sale_id AND i.source_uuid = a.uuid
       JOIN products p ON p.id = i.product_id
       WHERE a.id IN (SELECT value FROM json_each(?)) AND (a.price <> i.unit_price OR a.service <> i.name
         OR a.staff_user_id <> i.staff_user_id)`,
    )
    .all(APPT_SKU, JSON.stringify([...ids]));
  // Whoever gave it for less is named in the audit log of the sale.
  for (const { id, ...paid } of changed)
    updateRow(ctx, 'appointments', id, { ...paid, list_price: null, approved_by: null });
}
