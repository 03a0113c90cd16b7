import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { UnnumberedLine } from './records.ts';
import { sellSerials } from './serials.ts';

/** Nobody picks a numbered unit when an online order comes in. Whoever sends the parcel says later which one left. */

/** The lines of online sales that took units of this product, alone or in a set, whose numbers are not on record. */
export function linesWithoutSerials(
  ctx: ServiceContext,
  { product_id }: { product_id: number },
): UnnumberedLine[] {
  return ctx.db
    .prepare<UnnumberedLine>(
      `WITH holding (id, units) AS (
         SELECT ?1, 1 UNION ALL
         SELECT bundle_product_id, quantity FROM product_bundle_items WHERE component_product_id = ?1
       )
       SELECT i.id AS sale_item_id, s.id AS sale_id, s.customer_id, s.receipt_no, c.name AS customer_name,
         iif(i.product_id = ?1, i.variant_id, NULL) AS variant_id
       FROM holding h CROSS JOIN sale_items i ON i.product_id = h.id JOIN sales s ON s.id = i.sale_id
       LEFT JOIN customers c ON c.id = s.customer_id
       WHERE s.source = 'woocommerce' AND s.status <> 'voided' AND (i.quantity - i.returned_quantity) * h.units >
         (SELECT COUNT(*) FROM product_serials u
          WHERE u.sale_item_id = i.id AND u.product_id = ?1 AND u.status = 'sold' AND u.deleted_at IS NULL)
       ORDER BY s.id DESC LIMIT 100`,
    )
    .all(product_id);
}

export function recordSentSerial(
  ctx: ServiceContext,
  { product_id, serial, sale_item_id }: ChannelData<'serials.recordSent'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const line = linesWithoutSerials(ctx, { product_id }).find((one) => one.sale_item_id === sale_item_id);
    if (!line) throw notFound(msg('errors.missing.sale_item'));
    sellSerials(ctx, { ...line, product_id, quantity: 1, serials: [serial], name: serial });
    audit(ctx, 'serials.sent', 'sale', line.sale_id, null, { product_id, serial });
  });
}
