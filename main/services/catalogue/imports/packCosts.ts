import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, invalid } from '../../../errors.ts';
import { findMatchingProductIds, withWholeCodes } from './findProduct.ts';
import type { SheetLayout } from './layout.ts';
import { areOfWholePacks, isCalled, isOtherUnit, measuredIn, type PackPrice, packSizeIn } from './packs.ts';
import { normaliseRow, parseAmount, type RawRow, type SheetRow } from './sheet.ts';

const SAMPLE = 50;

/** The price of a carton is none of a piece, and the pieces in stock are no cartons. */
export function assertSameUnit(
  ctx: ServiceContext,
  { name, unit_id }: { name: string; unit_id?: number | null },
  unit: string,
): void {
  if (unit && isOtherUnit(unit, name, namesOfUnit(ctx, unit_id)))
    throw invalid(msg('errors.import.unknown_pack', { unit }));
}

function namesOfUnit({ db }: ServiceContext, id: number | null | undefined) {
  const unit = db.prepare<Tables['units']>('SELECT * FROM units WHERE id = ?').get(id);
  return unit && [unit.name, unit.abbreviation];
}

/** How much of the goods a pack holds, in the unit in which they are kept; 0 where the row doesn't say. */
function packSizeOf(ctx: ServiceContext, row: SheetRow, unit_id?: number | null): number {
  const size = row.get('pack_size') ?? '';
  return measuredIn(size, namesOfUnit(ctx, unit_id) ?? [row.get('unit')]) || packSizeIn(size);
}

/** How many pieces the row gives the cost of. */
export function piecesPriced(
  ctx: ServiceContext,
  row: SheetRow,
  { costOfPack }: SheetLayout['notation'],
  unit_id?: number | null,
): number {
  return (costOfPack && packSizeOf(ctx, row, unit_id)) || 1;
}

/** Where the costs of packs are worked out for a piece, the "carton" beside them is no unit of the goods. */
export function withoutPackUnit(row: SheetRow, { costOfPack }: SheetLayout['notation']): SheetRow {
  const isPack = costOfPack && packSizeIn(row.get('pack_size') ?? '') > 1;
  return isPack && isOtherUnit(row.get('unit') ?? '', '') ? new Map(row).set('unit', '') : row;
}

/**
 * Whether the costs beside a column of pack sizes look like those of whole packs. The person may know better. Undefined where
 * the sizes leave nothing open, like "500 g" of goods that are kept in pieces.
 */
export function areCostsOfPacks(
  ctx: ServiceContext,
  rows: readonly RawRow[],
  layout: SheetLayout,
): boolean | undefined {
  const amountIn = (row: SheetRow, column: string) =>
    parseAmount(row.get(column) ?? '', layout.notation) || 0;

  function packPriceOf(row: SheetRow): PackPrice {
    const [id = 0] = findMatchingProductIds(ctx, withWholeCodes(ctx, row));
    const held = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
    return {
      price: amountIn(row, 'cost_price'),
      pieces: packSizeOf(ctx, row, held?.unit_id),
      known: held?.cost_price || amountIn(row, 'selling_price') || held?.selling_price || 0,
    };
  }

  const sizes = [...layout.columns].filter(([, column]) => column === 'pack_size');
  const sizeIn = (raw: RawRow) => sizes.map(([heading]) => String(raw[heading] ?? '')).join(' ');
  const counted = rows.filter((raw) => packSizeIn(sizeIn(raw)) > 1);
  const measured = rows.filter((raw) => /\d/.test(sizeIn(raw)));
  const prices = (counted.length > 0 ? counted : measured).slice(0, SAMPLE).flatMap((raw) => {
    try {
      return packPriceOf(normaliseRow(raw, layout.columns));
    } catch (failure) {
      // The check of this row tells what is wrong with it.
      if (failure instanceof AppError) return [];
      throw failure;
    }
  });
  return prices.some(({ pieces }) => pieces > 1) ? areOfWholePacks(prices) : undefined;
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
