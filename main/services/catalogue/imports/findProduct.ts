import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid } from '../../../errors.ts';
import { isLeftOf } from '../../../platform/importRows.ts';
import type { GaveUpBarcode } from '../codes.ts';
import { foldCase, type SheetRow } from './sheet.ts';

/**
 * The row with the codes as its product has them. The file may write them in capitals, and a spreadsheet leaves only a
 * part: it saves "00123" as 123 and a long barcode as 4.00638E+12. Another product may well have the code 5 beside 005, so
 * there the name has to be the same.
 */
export function withWholeCodes({ db }: ServiceContext, row: SheetRow): SheetRow {
  const [sku = '', barcode = '', name = ''] = [row.get('sku'), row.get('barcode'), row.get('name')];
  const coded =
    sku &&
    db
      .prepare<Pick<Tables['products'], 'name' | 'sku' | 'barcode'>>(
        `SELECT name, sku, barcode FROM products
         WHERE sku COLLATE NOCASE IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL
         ORDER BY sku <> ?, length(sku)`,
      )
      .all(withLostZeros(sku), sku)
      .find(
        (found) => foldCase(found.sku!) === foldCase(sku) || !name || foldCase(found.name) === foldCase(name),
      );
  if (coded) {
    const whole = new Map(row).set('sku', coded.sku!);
    return isLeftOf(coded.barcode, barcode) ? whole.set('barcode', coded.barcode!) : whole;
  }
  const known =
    barcode &&
    db
      .prepare<{ barcode: string }>(
        `SELECT held.barcode FROM (SELECT id, barcode FROM products UNION ALL SELECT product_id, barcode FROM product_barcodes)
           held JOIN products p ON p.id = held.id
         WHERE held.barcode IN (SELECT value FROM json_each(?)) AND p.deleted_at IS NULL ORDER BY length(held.barcode)`,
      )
      .get(withLostZeros(barcode));
  return known ? new Map(row).set('barcode', known.barcode) : row;
}

/** As JSON, the code and those that it may be the rest of. */
function withLostZeros(code: string): string {
  const zeros = /^[1-9]\d*$/.test(code) ? 12 : 0;
  return JSON.stringify(Array.from({ length: zeros + 1 }, (_, lost) => '0'.repeat(lost) + code));
}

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
  const own = ids('WHERE p.barcode = ?', barcode).filter((id) => !gaveUp?.(id, barcode));
  if (own.length > 0) return own;
  const [extra] = extraBarcodes(ctx, barcode);
  if (!extra) return [];
  const count = extra.pack_quantity;
  if (count !== 1 && AMOUNTS.some((column) => row.get(column))) {
    throw invalid(msg('errors.import.price_of_pack', { barcode, count }));
  }
  return [extra.product_id];
}

/** What a row says of a pack in these columns would become the price of one piece. */
const AMOUNTS = [
  'cost_price',
  'selling_price',
  'wholesale_price',
  'minimum_price',
  'markup_amount',
  'margin_amount',
];

/**
 * Whether the barcode is a further one of the product. As its main barcode it would replace the one on the shelf, and a
 * pack would sell as one piece.
 */
export function isExtraBarcode(ctx: ServiceContext, productId: number, barcode: string): boolean {
  return extraBarcodes(ctx, barcode).some(({ product_id }) => product_id === productId);
}

function extraBarcodes({ db }: ServiceContext, barcode: string) {
  return db
    .prepare<Tables['product_barcodes']>(
      `SELECT e.* FROM product_barcodes e JOIN products p ON p.id = e.product_id
       WHERE e.barcode = ? AND p.deleted_at IS NULL ORDER BY p.id`,
    )
    .all(barcode);
}
