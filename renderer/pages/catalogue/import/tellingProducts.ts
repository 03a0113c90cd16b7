import type { ProductImportRow } from '../../../../main/services/catalogue/imports/records.ts';
import { taxInInclusive } from '../../../../shared/money.ts';

export type ChargedRow = ProductImportRow & Required<Pick<ProductImportRow, 'charged'>>;

const MOST = 4;

/** What stays of the price without its tax and the cost. */
export const profitOf = ({ charged: { price, tax_rate, cost_price } }: ChargedRow): number =>
  price - taxInInclusive(price, tax_rate) - cost_price;

/**
 * The goods of a file by their tax, and a few that show a misread column at once: the dearest of each tax, the one that earns least
 * for its price, and the first.
 */
export function tellingProducts(rows: readonly ProductImportRow[]) {
  const charged = rows.filter((row): row is ChargedRow => row.charged !== undefined);
  const taxes = [...Map.groupBy(charged, (row) => row.charged.tax_rate)].sort(
    ([, some], [, others]) => others.length - some.length,
  );
  const most = (of: readonly ChargedRow[], figure: (row: ChargedRow) => number) =>
    of.reduce((found, row) => (figure(row) > figure(found) ? row : found));
  const dearest = taxes.slice(0, MOST - 1).map(([, goods]) => most(goods, (row) => row.charged.price));
  const others =
    charged.length > 0
      ? [most(charged, (row) => -profitOf(row) / (row.charged.price || 1)), charged[0]!]
      : [];
  return {
    taxes: taxes.map(([rate, goods]) => ({ rate, count: goods.length })),
    examples: [...new Set([...dearest, ...others])].slice(0, MOST),
  };
}
