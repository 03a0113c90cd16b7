/*
 * Reports on what was sold: single sale lines, sums by product or category, the change against the
 * period before, and a ranking into classes. The sums are made in SQL over the sold lines, grouped
 * by product before any name is looked up, while margins, percentages and classes are added
 * afterwards in TypeScript. The SQL fragments refer to each other by column name, so `revenue`,
 * `tax` and `cost` have to keep their names throughout.
 */
import { addDays, daysBetween } from '../../../../shared/days.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { percent, type ReportQueries, type RunParams, select } from '../query.ts';
import { CASHIER, CASHIER_NAME, categoryName, lookUp, optional, pinned, type Sql, sql } from '../sql.ts';
import { countedSales, LINE_COST, NEWEST_SALE_FIRST, productFilters, soldLines } from './conditions.ts';

type LineSums = Record<'quantity' | 'revenue' | 'tax' | 'profit', number>;
type ProductSold = { product_id: number | null; name: string; quantity: number; revenue: number };

/**
 * Quantities may be fractions, and rounding the sum to 6 places removes the drift of floating
 * point: 0.1 + 0.2 comes out as 0.3.
 */
const SOLD = sql`ROUND(SUM(i.quantity), 6) AS quantity, SUM(i.line_total) AS revenue`;
const LINE_SUMS = sql`${SOLD}, SUM(i.discount_amount) AS discount, SUM(i.tax_amount) AS tax, SUM(${LINE_COST}) AS cost`;

/** Revenue includes tax, so that it adds up to the takings; profit and margin leave it out. */
const PROFIT = sql`, revenue - tax - cost AS profit`;

/**
 * The margin is the profit's part of the revenue without tax. Revenue 1100 with tax 100 and profit
 * 250 gives 250 out of 1000.
 */
function withMargin<Row extends LineSums>(row: Row) {
  return { ...row, margin: percent(row.profit, row.revenue - row.tax) };
}

/** The best sellers first, equal ones by name, as ids differ between computers. Lines without a product are grouped by their name. */
function productsSold<Row>(ctx: ServiceContext, q: RunParams, sums: Sql, more = sql``): Row[] {
  // The name shown is the product's present one, and the name on the line serves only where no
  // product is found. `more` goes straight after a column, so a fragment passed for it has to
  // begin with its own comma.
  return select<Row>(
    ctx,
    sql`SELECT sold.*, COALESCE(p.name, sold.line_name) AS name, p.sku ${more} FROM (
      SELECT i.product_id, i.name AS line_name, ${sums} FROM ${soldLines(q)}
      GROUP BY COALESCE(i.product_id, i.name)
    ) sold LEFT JOIN products p ON p.id = sold.product_id ORDER BY revenue DESC, name, p.sku LIMIT ${q.limit}`,
  );
}

export const productSalesQueries: ReportQueries = {
  sale_lines(ctx, q) {
    // The rules for counted sales and the product filters belong to the period condition, the
    // alternative to a single sale's id. The cashier filter stands outside it and applies in both
    // cases.
    const ofPeriod = sql`${countedSales(q)} ${productFilters('i.product_id', q)}`;
    return select(
      ctx,
      sql`SELECT s.id AS sale_id, s.created_at, s.receipt_no, i.name, i.sku, i.quantity,
        i.returned_quantity, i.unit_price, i.discount_amount AS discount, i.tax_amount AS tax, i.line_total,
        i.line_total - i.tax_amount - ${LINE_COST} AS profit, ${CASHIER_NAME} AS cashier
      FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
      WHERE ${pinned('s.id = ?', q.saleId, ofPeriod)} ${optional([`${CASHIER.text} = ?`, q.userId])}
      ORDER BY ${NEWEST_SALE_FIRST}, i.id LIMIT ${q.limit}`,
    );
  },

  /** Added up by product first, so that each product's category is read once and not for every line. */
  sales_by_category: (ctx, q) =>
    select<LineSums>(
      ctx,
      sql`SELECT p.category_id, ${categoryName('p.category_id')} AS category,
        ROUND(SUM(quantity), 6) AS quantity, SUM(revenue) AS revenue, SUM(discount) AS discount, SUM(tax) AS tax,
        SUM(cost) AS cost, SUM(revenue - tax - cost) AS profit
      FROM (SELECT i.product_id, ${LINE_SUMS} FROM ${soldLines(q)} GROUP BY +i.product_id) sold
      LEFT JOIN products p ON p.id = sold.product_id GROUP BY p.category_id ORDER BY revenue DESC`,
    ).map(withMargin),

  // Profit is handed over as a column of the outer query, because revenue, tax and cost carry
  // those names only once the inner query has summed them.
  sales_by_product: (ctx, q) => productsSold<LineSums>(ctx, q, LINE_SUMS, PROFIT).map(withMargin),

  /** The largest changes either way are kept, and listed from the best to the worst. */
  trending_products(ctx, q) {
    // The period of equal length that ends the day before this one starts. From the 8th to the
    // 14th there are 6 days between, so the start moves back 7 days and the comparison runs from
    // the 1st to the 7th.
    const before = { from: addDays(q.from, -daysBetween(q.from, q.to) - 1), to: addDays(q.from, -1) };
    const isNow = sql`s.sale_date >= ${q.from}`;
    // Both periods are read in one pass and told apart by `isNow`. TOTAL gives 0 where SUM would
    // give NULL, so a product sold in only one of them still has a change. With changes of +50,
    // -80 and +10 and a limit of 2, the inner query keeps -80 and +50, and the outer one lists +50
    // first.
    const rows = select<ProductSold & { change: number; revenue_before: number }>(
      ctx,
      sql`
      SELECT sold.*, COALESCE(${lookUp('products', 'sold.product_id')}, sold.line_name) AS name FROM (
        SELECT *, revenue - revenue_before AS change FROM (
          SELECT i.product_id, i.name AS line_name,
            ROUND(TOTAL(i.quantity) FILTER (WHERE ${isNow}), 6) AS quantity,
            ROUND(TOTAL(i.quantity) FILTER (WHERE NOT ${isNow}), 6) AS quantity_before,
            TOTAL(i.line_total) FILTER (WHERE ${isNow}) AS revenue,
            TOTAL(i.line_total) FILTER (WHERE NOT ${isNow}) AS revenue_before
          FROM ${soldLines({ ...q, from: before.from })} GROUP BY COALESCE(i.product_id, i.name)
        ) ORDER BY ABS(change) DESC LIMIT ${q.limit}
      ) sold ORDER BY change DESC`,
    );
    // A product with no revenue before has nothing to be compared with, so its percentage is null.
    return {
      rows: rows.map((row) => ({
        ...row,
        change_percent: row.revenue_before ? percent(row.change, row.revenue_before) : null,
      })),
      meta: { compared_from: before.from, compared_to: before.to },
    };
  },

  abc_analysis(ctx, q) {
    // The window sum is taken inside the inner query, before the limit, so shares are of all the
    // revenue found and the last running share may stay below the whole.
    const ranked = sql`${SOLD}, SUM(SUM(i.line_total)) OVER () AS total`;
    let running = 0;
    // Relies on the rows arriving with the highest revenue first. Revenues of 700, 200 and 100
    // have 0, 0.7 and 0.9 of the total ahead of them and become A, A and B. If the total is 0,
    // every product is a C.
    return productsSold<ProductSold & { total: number }>(ctx, q, ranked).map(({ total, ...product }) => {
      // The product that crosses a line still belongs above it, so the best seller is always an A.
      const ahead = total ? tidyQuantity(running / total) : 1;
      // Added only after `ahead` was taken. The other way round, a best seller with 900 of 1000
      // would come out as a B.
      running += product.revenue;
      return {
        ...product,
        class: ahead < 0.8 ? 'A' : ahead < 0.95 ? 'B' : 'C',
        share: percent(product.revenue, total),
        running_share: percent(running, total),
      };
    });
  },
};
