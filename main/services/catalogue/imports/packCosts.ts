import { isCostOfPack } from '../../../../shared/catalogue/importColumns.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError, invalid } from '../../../errors.ts';
import { findMatchingProductIds, withOwnCodes } from './findProduct.ts';
import type { SheetLayout } from './layout.ts';
import {
  areOfWholePacks,
  isCalled,
  isOfOther,
  isOtherUnit,
  measuredIn,
  mostForPiece,
  packSizeIn,
} from './packs.ts';
import { normaliseRow, type PricesOfPacks, parseAmount, type RawRow, type SheetRow } from './sheet.ts';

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

/** How much of the goods a pack holds, in the unit in which they are kept; 1 where the row doesn't say. */
export function piecesIn(ctx: ServiceContext, row: SheetRow, unit_id?: number | null): number {
  const size = row.get('pack_size') ?? '';
  return measuredIn(size, namesOfUnit(ctx, unit_id) ?? [row.get('unit')]) || packSizeIn(size) || 1;
}

/** Where what a row says of packs is worked out for a piece, the "carton" beside it is no unit of the goods. */
export function withoutPackUnit(row: SheetRow, { ofPacks }: SheetLayout['notation']): SheetRow {
  const isPack = Object.values(ofPacks ?? {}).some(Boolean) && packSizeIn(row.get('pack_size') ?? '') > 1;
  return isPack && isOtherUnit(row.get('unit') ?? '', '') ? new Map(row).set('unit', '') : row;
}

/**
 * Whether the prices beside a column of pack sizes look like those of whole packs, where the person hasn't said so. Undefined
 * where the sizes leave nothing open, like "500 g" of goods that are kept in pieces.
 */
export function pricesOfPacks(
  ctx: ServiceContext,
  rows: readonly RawRow[],
  layout: SheetLayout,
  said: PricesOfPacks,
): PricesOfPacks | undefined {
  const sizes = [...layout.columns].filter(([, column]) => column === 'pack_size');
  const sizeIn = (raw: RawRow) => sizes.map(([heading]) => String(raw[heading] ?? '')).join(' ');
  const counted = rows.filter((raw) => packSizeIn(sizeIn(raw)) > 1);
  const measured = rows.filter((raw) => /\d/.test(sizeIn(raw)));
  const packs = besideKnown(ctx, (counted.length > 0 ? counted : measured).slice(0, SAMPLE), layout);
  if (!packs.some(({ pieces }) => isOfOther(pieces))) return undefined;

  // A new product only tells whether it would sell below its cost.
  const known = packs.filter(({ held }) => held?.cost_price || held?.selling_price);
  const telling = known.length > 0 ? known : packs;
  const has = (column: keyof PricesOfPacks) => [...layout.columns.values()].includes(column);
  const isCostTold = isCostOfPack(layout.reading.columns.cost_price ?? '', true);
  const cost_price =
    said.cost_price ??
    (isCostTold ||
      areOfWholePacks(
        telling.map(({ cost, price, held, pieces }) => ({
          ...{ price: cost, pieces },
          most: mostForPiece(held?.cost_price ?? 0, pieces) || held?.selling_price || price,
        })),
      ));
  const selling_price =
    said.selling_price ??
    areOfWholePacks(
      telling.map(({ cost, price, held, pieces }) => ({
        ...{ price, pieces },
        most: mostForPiece(held?.selling_price ?? 0, pieces) || (cost_price ? cost : 0),
      })),
    ) ??
    false;
  return {
    ...(has('cost_price') && { cost_price }),
    ...(has('selling_price') && { selling_price }),
    ...(has('opening_stock') && { opening_stock: said.opening_stock ?? null }),
  };
}

/** The prices in these rows beside the goods that the shop knows, if it does. */
function besideKnown(ctx: ServiceContext, rows: readonly RawRow[], layout: SheetLayout) {
  const { columns, notation } = layout;
  return rows.flatMap((raw) => {
    try {
      const row = normaliseRow(raw, columns);
      const [id = 0] = findMatchingProductIds(ctx, withOwnCodes(ctx, row, layout));
      const held = ctx.db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id);
      const [cost, price] = (['cost_price', 'selling_price'] as const).map(
        (column) => parseAmount(row.get(column) ?? '', notation) || 0,
      ) as [number, number];
      return { cost, price, held, pieces: piecesIn(ctx, row, held?.unit_id) };
    } catch (failure) {
      // The check of this row tells what is wrong with it.
      if (failure instanceof AppError) return [];
      throw failure;
    }
  });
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
