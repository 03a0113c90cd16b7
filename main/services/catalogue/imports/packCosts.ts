import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, invalid } from '../../../errors.ts';
import { findMatchingProductIds, withWholeCodes } from './findProduct.ts';
import type { SheetLayout } from './layout.ts';
import { areOfWholePacks, isCalled, isOtherUnit, type PackPrice, packSizeIn } from './packs.ts';
import { normaliseRow, parseAmount, type RawRow, type SheetRow } from './sheet.ts';

const SAMPLE = 50;

/** The price of a carton is none of a piece, and the pieces in stock are no cartons. */
export function assertSameUnit(
  ctx: ServiceContext,
  { name, unit_id }: { name: string; unit_id?: number | null },
  unit: string,
): void {
  if (!unit) return;
  const own = ctx.db
    .prepare<Pick<Tables['units'], 'name' | 'abbreviation'>>(
      'SELECT name, abbreviation FROM units WHERE id = ?',
    )
    .get(unit_id);
  if (isOtherUnit(unit, name, own && [own.name, own.abbreviation]))
    throw invalid(msg('errors.import.unknown_pack', { unit }));
}

/** Where the costs of packs are worked out for a piece, the "carton" beside them is no unit of the goods. */
export function withoutPackUnit(row: SheetRow, { costOfPack }: SheetLayout['notation']): SheetRow {
  const isPack = costOfPack && packSizeIn(row.get('pack_size') ?? '') > 1;
  return isPack && isOtherUnit(row.get('unit') ?? '', '') ? new Map(row).set('unit', '') : row;
}

/** Whether the costs beside a column of pack sizes look like those of whole packs. The person may know better. */
export function areCostsOfPacks(ctx: ServiceContext, rows: readonly RawRow[], layout: SheetLayout): boolean {
  const amountIn = (row: SheetRow, column: string) =>
    parseAmount(row.get(column) ?? '', layout.notation) || 0;

  function packPriceOf(row: SheetRow): PackPrice {
    const [id = 0] = findMatchingProductIds(ctx, withWholeCodes(ctx, row));
    const held = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
    return {
      price: amountIn(row, 'cost_price'),
      pieces: packSizeIn(row.get('pack_size') ?? ''),
      known: held?.cost_price || amountIn(row, 'selling_price') || held?.selling_price || 0,
    };
  }

  const prices = rows.slice(0, SAMPLE).flatMap((raw) => {
    try {
      return packPriceOf(normaliseRow(raw, layout.columns));
    } catch (failure) {
      // The check of this row tells what is wrong with it.
      if (failure instanceof AppError) return [];
      throw failure;
    }
  });
  return areOfWholePacks(prices);
}

type Packing = {
  product_id: number;
  unit_id: number;
  name: string;
  abbreviation: string | null;
  factor: number;
};

/** Whether a packing unit is called so, also in the plural. */
export const isPacking =
  (word: string) =>
  ({ name, abbreviation }: Packing): boolean =>
    [name, abbreviation].some((unit) => isCalled(unit, word));

export function packingFinder({ db }: ServiceContext) {
  const packings = db
    .prepare<Packing>(
      `SELECT pu.product_id, pu.unit_id, u.name, u.abbreviation, pu.factor
       FROM product_units pu JOIN units u ON u.id = pu.unit_id WHERE u.deleted_at IS NULL ORDER BY pu.id`,
    )
    .all();
  const byProduct = Map.groupBy(packings, ({ product_id }) => product_id);
  return (product_id: number): readonly Packing[] => byProduct.get(product_id) ?? [];
}
