import type { ServiceContext } from '../../../context.ts';
import type { GaveUpBarcode } from '../codes.ts';
import type { SheetRow } from './sheet.ts';

/**
 * The ids of the products that a row may mean, best match first. An unknown code means a new product. Only a row
 * without any code is matched by name, and then every product of that name is returned.
 */
export function findMatchingProductIds(ctx: ServiceContext, row: SheetRow, gaveUp?: GaveUpBarcode): number[] {
  const [sku, barcode, name] = [row.get('sku'), row.get('barcode'), row.get('name')];
  const ids = (sql: string, text: string) =>
    ctx.db
      .prepare<{ id: number }>(`SELECT p.id FROM products p ${sql} AND p.deleted_at IS NULL ORDER BY p.id`)
      .all(text)
      .map(({ id }) => id);
  if (!sku && !barcode) return name ? ids('WHERE p.name = ? COLLATE NOCASE', name) : [];
  const coded = sku ? ids('WHERE p.sku = ?', sku) : [];
  if (coded.length > 0 || !barcode) return coded;
  return [
    ...ids('WHERE p.barcode = ?', barcode).filter((id) => !gaveUp?.(id, barcode)),
    ...ids('JOIN product_barcodes e ON e.product_id = p.id WHERE e.barcode = ?', barcode),
  ];
}
