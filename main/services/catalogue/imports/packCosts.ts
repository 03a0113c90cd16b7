import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { AppError } from '../../../errors.ts';
import { findMatchingProductIds, withWholeCodes } from './findProduct.ts';
import type { SheetLayout } from './layout.ts';
import { areOfWholePacks, type PackPrice, packSizeIn } from './packs.ts';
import { normaliseRow, parseAmount, type RawRow, type SheetRow } from './sheet.ts';

const SAMPLE = 50;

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
