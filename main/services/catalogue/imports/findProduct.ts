import {
  PRINTED,
  SHORTEST_PRINTED,
  scannedBarcode,
  withoutNumberFormat,
} from '../../../../shared/catalogue/barcodes.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid } from '../../../errors.ts';
import { foldCase, hasOtherName, isLeftOf } from '../../../platform/importRows.ts';
import { type GaveUpBarcode, hasOwnCode, isNumberedSku } from '../codes.ts';
import type { SheetLayout } from './layout.ts';
import { pacer } from './pacer.ts';
import { type SheetRow, spellings } from './sheet.ts';

/**
 * The row with the codes as its product has them. The file may write them in capitals, and a spreadsheet leaves only a
 * part: it saves "00123" as 123 and a long barcode as 4.00638E+12. The product may also come from such a file, and this
 * one have the whole code. Another product may well have the code 5 beside 005, so there the name has to be the same.
 */
export function withWholeCodes({ db }: ServiceContext, row: SheetRow): SheetRow {
  const [sku = '', barcode = '', name = ''] = [row.get('sku'), row.get('barcode'), row.get('name')];
  const isNamed = (found: { name: string }) => foldCase(found.name) === foldCase(name);
  const isMeant = (held: string, code: string) =>
    !name || foldCase(withoutNumberFormat(held)) === foldCase(withoutNumberFormat(code));
  const withSku = sku
    ? db
        .prepare<Pick<Tables['products'], 'name' | 'sku' | 'barcode'>>(
          `SELECT name, sku, barcode FROM products
           WHERE sku COLLATE NOCASE IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL
           ORDER BY sku <> ?, length(sku)`,
        )
        .all(codesLike(sku), sku)
    : [];
  const coded = withSku.find(isNamed) ?? withSku.find((found) => isMeant(found.sku!, sku));
  if (coded) {
    const whole = new Map(row).set('sku', coded.sku!);
    return isLeftOf(coded.barcode, barcode) ? whole.set('barcode', coded.barcode!) : whole;
  }
  const unknown = sku ? new Map(row).set('sku', withoutNumberFormat(sku)) : row;
  if (!barcode) return unknown;
  const withBarcode = db
    .prepare<{ held: string; is_main: number } & Pick<Tables['products'], 'name' | 'sku'>>(
      `SELECT held.barcode AS held, held.is_main, p.name, p.sku
       FROM (SELECT id, barcode, 1 AS is_main FROM products UNION ALL SELECT product_id, barcode, 0 FROM product_barcodes
         UNION ALL SELECT product_id, barcode, 0 FROM product_variants WHERE deleted_at IS NULL)
         held JOIN products p ON p.id = held.id
       WHERE held.barcode IN (SELECT value FROM json_each(?)) AND p.deleted_at IS NULL
       ORDER BY held.barcode <> ?, length(held.barcode)`,
    )
    .all(codesLike(barcode), barcode);
  const known =
    withBarcode.find(isNamed) ??
    withBarcode.find(({ held }) => barcode.length >= SHORTEST_PRINTED || isMeant(held, barcode));
  if (!known) {
    // Of a list without other codes, whose barcodes a spreadsheet has shortened, only the names tell.
    const named = db
      .prepare<{ barcode: string }>(
        'SELECT barcode FROM products WHERE name = ? COLLATE NOCASE AND barcode <> ? AND deleted_at IS NULL',
      )
      .all(name, '')
      .filter((found) => !sku && isLeftOf(found.barcode, barcode));
    return named.length === 1 ? new Map(unknown).set('barcode', named[0]!.barcode) : unknown;
  }
  if (known.held === barcode) return unknown;
  // A scanner reads the whole code, so the product gets it back.
  const isCut = known.is_main && known.sku && isLeftOf(barcode, known.held) && !PRINTED.test(known.held);
  return isCut ? new Map(row).set('sku', known.sku!) : new Map(unknown).set('barcode', known.held);
}

/**
 * As JSON, the code as a scanner reads it, in small letters and in capitals, those that it may be the rest of, and what may
 * be left of it.
 */
function codesLike(written: string): string {
  const code = withoutNumberFormat(written);
  const zeros = /^[1-9]\d*$/.test(code) ? 12 : 0;
  const whole = Array.from({ length: zeros }, (_, lost) => '0'.repeat(lost + 1) + code);
  const left = /^0+[1-9]\d*$/.test(code) ? [code.replace(/^0+/, '')] : [];
  return JSON.stringify([
    ...new Set([
      written,
      code,
      `${code}.0`,
      scannedBarcode(code),
      code.toLowerCase(),
      code.toUpperCase(),
      ...whole,
      ...left,
    ]),
  ]);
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
  if (!sku && !barcode) {
    const named = 'WHERE p.name COLLATE NOCASE IN (SELECT value FROM json_each(?))';
    return name ? ids(named, JSON.stringify(spellings(name))) : [];
  }
  const coded = sku ? ids('WHERE p.sku = ?', sku) : [];
  if (coded[0]) assertMeansNoOther(ctx, row, coded[0], gaveUp);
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

/**
 * The only product that a row with unknown codes names, unless it has other codes of its own: somebody has added the barcodes to a
 * list that was imported without them. An automatic SKU is no such code.
 */
export function findUncodedProductId(ctx: ServiceContext, row: SheetRow): number | undefined {
  const [id, another] = findMatchingProductIds(ctx, new Map([['name', row.get('name') ?? '']]));
  if (!id || another) return undefined;
  const held = ctx.db
    .prepare<Pick<Tables['products'], 'sku' | 'barcode'>>('SELECT sku, barcode FROM products WHERE id = ?')
    .get(id)!;
  const isOther =
    (row.get('barcode') && held.barcode) || (row.get('sku') && held.sku && !isNumberedSku(held.sku));
  return isOther ? undefined : id;
}

/**
 * Whether the file has a code of its own for goods that the shop knows by their name. They would be there twice. Where it has the
 * shop's code of others, those are new ones of the same name.
 */
export function hasCodesOfSupplier(ctx: ServiceContext, rows: readonly SheetRow[]): boolean {
  const find = (column: string, row: SheetRow) =>
    findMatchingProductIds(ctx, new Map([[column, row.get(column) ?? '']]));
  const found = rows.map((written) => {
    const row = withWholeCodes(ctx, written);
    const named = find('name', row);
    // A barcode that was cut here leads to the shop's code, which the file needn't have.
    const coded = find('sku', withWholeCodes(ctx, new Map(written).set('barcode', '')));
    const isUnknown = row.get('sku') && find('sku', row).length + find('barcode', row).length === 0;
    return {
      isOwn: coded.some((id) => named.includes(id)),
      isOther: isUnknown && named.length > 0 && !findUncodedProductId(ctx, new Map(row).set('barcode', '')),
    };
  });
  return found.some(({ isOther }) => isOther) && !found.some(({ isOwn }) => isOwn);
}

/** The row of a file with the codes by which its product is found. */
export const withOwnCodes = (
  ctx: ServiceContext,
  row: SheetRow,
  { isOfSupplier, hasOtherCodes }: Pick<SheetLayout, 'isOfSupplier' | 'hasOtherCodes'>,
): SheetRow => (isOfSupplier ? withoutCodeOfSupplier(ctx, row, hasOtherCodes) : withWholeCodes(ctx, row));

/**
 * A supplier's row with the codes as its product has them, and without the supplier's own. A barcode is the same everywhere, so it tells
 * what the row means before a code does. Where the shop doesn't have it, the name does.
 */
function withoutCodeOfSupplier(ctx: ServiceContext, written: SheetRow, hasOtherCodes = false): SheetRow {
  const row = withWholeCodes(ctx, written);
  const [sku = '', barcode = '', name = ''] = [row.get('sku'), written.get('barcode'), row.get('name')];
  if (!sku) return row;
  const [coded = 0] = findMatchingProductIds(ctx, new Map([['sku', sku]]));
  const scanned = findScanned(ctx, barcode);
  const named = findMatchingProductIds(ctx, new Map([['name', name]]));
  const isOther = scanned
    ? scanned !== coded
    : named.length > 0
      ? !named.includes(coded)
      : barcode && coded && (hasOtherCodes || isOfOtherBarcode(ctx, coded, name));
  return isOther ? withWholeCodes(ctx, new Map(written).set('sku', '')) : row;
}

const findScanned = (ctx: ServiceContext, barcode = ''): number | undefined =>
  barcode ? findMatchingProductIds(ctx, withWholeCodes(ctx, new Map([['barcode', barcode]])))[0] : undefined;

/**
 * Whose codes a supplier's list has. Goods that are known by their barcodes tell: here they have the same codes or others, unless theirs
 * are automatic. Else only the person knows, where most codes find goods with quite another name, or one that has no barcode does.
 */
export async function whoseCodes(
  ctx: ServiceContext,
  rows: readonly SheetRow[],
): Promise<'shop' | 'supplier' | 'unsure'> {
  const pause = pacer();
  const held = ctx.db.prepare<Pick<Tables['products'], 'name' | 'sku' | 'barcode'>>(
    'SELECT name, sku, barcode FROM products WHERE id = ?',
  );
  const known = { same: 0, others: 0 };
  const found = { same: 0, others: 0 };
  let byCodeAlone = 0;
  for (const written of rows) {
    const scanned = written.get('sku') && findScanned(ctx, written.get('barcode'));
    const row = withoutCodeOfSupplier(ctx, written);
    const [coded] = findMatchingProductIds(ctx, new Map([['sku', row.get('sku') ?? '']]));
    if (scanned && hasOwnCode(held.get(scanned)!)) known[scanned === coded ? 'same' : 'others'] += 1;
    const goods = coded && held.get(coded);
    if (goods) found[isCalledOtherwise(row, goods) ? 'others' : 'same'] += 1;
    // Pipes of another size have much the same name.
    if (goods && !written.get('barcode') && foldCase(goods.name) !== foldCase(row.get('name') ?? ''))
      byCodeAlone += 1;
    await pause();
  }
  if (known.others > known.same) return byCodeAlone > 0 ? 'unsure' : 'supplier';
  return found.others > 0 && found.others >= found.same ? 'unsure' : 'shop';
}

/** Whether goods have a barcode, which isn't that of the row, and another name too. */
function isOfOtherBarcode({ db }: ServiceContext, id: number, name: string): boolean {
  const held = db
    .prepare<Pick<Tables['products'], 'name' | 'barcode'>>('SELECT name, barcode FROM products WHERE id = ?')
    .get(id)!;
  return Boolean(held.barcode) && hasOtherName(held.name, name);
}

/**
 * A supplier's code 1001 may be that of other goods here, which would get the name and the prices of those in the list. These are
 * known by their barcode, or else by their name.
 */
function assertMeansNoOther(ctx: ServiceContext, row: SheetRow, id: number, gaveUp?: GaveUpBarcode): void {
  const [code = '', barcode = '', name = ''] = [row.get('sku'), row.get('barcode'), row.get('name')];
  const read = ctx.db.prepare<Pick<Tables['products'], 'name' | 'barcode'>>(
    'SELECT name, barcode FROM products WHERE id = ?',
  );
  const held = read.get(id)!;
  if (foldCase(held.name) === foldCase(name) || (barcode && held.barcode === barcode)) return;
  const scanned = withWholeCodes(ctx, new Map([['barcode', barcode]]));
  const cut = scanned.get('sku');
  const [other] = [cut ? new Map([['sku', cut]]) : scanned, new Map([['name', name]])].flatMap((wanted) =>
    findMatchingProductIds(ctx, wanted, gaveUp).slice(0, 1),
  );
  if (other && other !== id)
    throw invalid(
      msg('errors.import.code_of_other', { code, known: held.name, name: read.get(other)!.name }),
    );
}

/** Whether the product that a code has found may be another one than the row means. A barcode is the same everywhere. */
export function isCalledOtherwise(row: SheetRow, held: { name: string; barcode?: string | null }): boolean {
  const [sku, barcode, name = ''] = [row.get('sku'), row.get('barcode'), row.get('name')];
  const isSure = barcode && (!sku || scannedBarcode(barcode) === held.barcode);
  return !isSure && hasOtherName(held.name, name);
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

/** Whether a row has the barcode of a size or colour, which is no product of its own. */
export function isOfVariant({ db }: ServiceContext, row: SheetRow): boolean {
  const barcode = row.get('barcode');
  const variant = db.prepare(
    `SELECT 1 FROM product_variants v JOIN products p ON p.id = v.product_id
     WHERE v.barcode = ? AND v.deleted_at IS NULL AND p.deleted_at IS NULL`,
  );
  return Boolean(barcode && variant.get(barcode));
}

function extraBarcodes({ db }: ServiceContext, barcode: string) {
  return db
    .prepare<Tables['product_barcodes']>(
      `SELECT e.* FROM product_barcodes e JOIN products p ON p.id = e.product_id
       WHERE e.barcode = ? AND p.deleted_at IS NULL ORDER BY p.id`,
    )
    .all(barcode);
}
