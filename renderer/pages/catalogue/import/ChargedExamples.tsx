/*
 * Renders a small table of example products from an import, with price, tax, cost, profit and
 * stock, under a line that counts the rows by tax rate. Both the examples and the counts are
 * picked by tellingProducts; this component only formats them.
 */
import type { ProductImportRow } from '../../../../main/services/catalogue/imports/records.ts';
import { taxInInclusive } from '../../../../shared/money.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Table } from '../../../kit/index.ts';
import { profitOf, tellingProducts } from './tellingProducts.ts';

/** Shows a few goods of a file as the till will sell them, where whoever knows them sees a misread column at once. */
export function ChargedExamples({ rows }: { rows: readonly ProductImportRow[] }) {
  const { t } = useT();
  const { taxes, examples } = tellingProducts(rows);
  // With no example to show, the line of tax rates is left out as well, not just the table.
  if (examples.length === 0) return null;
  // A rate of 20 found in 35 rows reads as the label with 20%, then 35. A rate of 0 gets the words
  // for no tax instead of 0%.
  const taxText = (rate: number) =>
    rate > 0 ? `${t('products.form.tax_rate')} ${number(rate)}%` : t('products.form.no_tax');
  return (
    <div>
      <p>
        {t('products.import.examples')}{' '}
        <strong>{taxes.map(({ rate, count }) => `${taxText(rate)}: ${number(count)}`).join(' · ')}</strong>
      </p>
      <Table aria-label={t('products.import.examples')} data-sort-managed="">
        <thead>
          <tr>
            <th>{t('products.bulk.column.product')}</th>
            <th className="num">{t('products.import.customer_pays')}</th>
            <th className="num">{t('products.form.tax_rate')}</th>
            <th className="num">{t('products.form.cost_price')}</th>
            <th className="num">{t('reports.eod.profit')}</th>
            <th className="num">{t('products.form.opening_stock')}</th>
          </tr>
        </thead>
        <tbody>
          {examples.map((row) => {
            // These are the amounts under charged, not the texts of the file's cells. The tax
            // shown beside the rate is the part contained in the price, so it isn't to be added to
            // it.
            const { price, tax_rate, cost_price } = row.charged;
            // A dash means that the row gives no stock at all, while a stock of 0 is shown as a
            // number.
            return (
              <tr key={row.row}>
                <td>{row.name}</td>
                <td className="num">
                  <strong>{money(price)}</strong>
                </td>
                <td className="num">
                  {tax_rate > 0
                    ? `${number(tax_rate)}% · ${money(taxInInclusive(price, tax_rate))}`
                    : t('products.form.no_tax')}
                </td>
                <td className="num">{money(cost_price)}</td>
                <td className="num">{money(profitOf(row))}</td>
                <td className="num">{row.stock === undefined ? '—' : number(row.stock)}</td>
              </tr>
            );
          })}
        </tbody>
      </Table>
    </div>
  );
}
