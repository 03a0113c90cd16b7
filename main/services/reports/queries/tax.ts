/*
 * Works out the tax on sales per rate and per month, and lists the taxed lines behind it. Sales of
 * the period, sales voided in it after their own month or before the period, and returned goods
 * are read separately. Each source fills some of the four sums in TaxSums, and addUp() merges the
 * rows of one key and takes the returned tax from the tax charged. stoodAfter() and voidedAfter()
 * belong together: a sale that the first keeps in its month must come back through the second in
 * the month of its void.
 */
import { addDays } from '../../../../shared/days.ts';
import { returnedShare } from '../../../../shared/sales/returns.ts';
import type { ServiceContext } from '../../../context.ts';
import { returnedOnce } from '../../../db/documentSums.ts';
import { allDays } from '../../settings/clock.ts';
import { type ReportQueries, type RunParams, select, sum } from '../query.ts';
import { during, localDay, onDays, optional, Sql, sql } from '../sql.ts';
import {
  countedReturns,
  NEWEST_SALE_FIRST,
  returnFilters,
  saleFilters,
  VOIDED_AT,
  voidDay,
} from './conditions.ts';

type Grouping = { month: string; tax_rate: number };
type TaxSums = Partial<Record<'taxable' | 'tax' | 'returned' | 'tax_returned', number>>;
/**
 * A line as the database gives it. `earlier` is a JSON array in a string, with the quantities
 * returned before from the same sale line.
 */
type ReturnedLine = Grouping &
  Record<'amount' | 'quantity' | 'sold' | 'tax_amount', number> & {
    tax_returned: number | null;
    earlier: string;
  };

/**
 * What is voided in a later month counts as in the ledger: its tax stays in the month of the sale, which may have been
 * declared by then, and comes back in the month of the void. So does that of goods which another computer had taken back
 * before: the void brings back the rest.
 */
const stoodAfter = (day: Sql, q: RunParams) =>
  sql`(s.status <> 'voided' OR ${voidDay(q)} > MIN(${q.to}, substr(${day}, 1, 7) || '-31'))`;
/**
 * A sale of 20 January voided on 10 February lies before 1 February, so it comes back in February.
 * Voided on 25 January, it is left out of a report on January by stoodAfter() and does not come
 * back here either. Where the period begins in mid-month, its first day is the bound instead.
 */
const voidedAfter = (day: Sql, q: RunParams) =>
  sql`s.status = 'voided' AND ${during(VOIDED_AT, q)} AND ${day} < MAX(${q.from}, substr(${voidDay(q)}, 1, 7) || '-01')`;

const SALE_DAY = sql`s.sale_date`;
const taxedSales = (q: RunParams) =>
  sql`${onDays('s.sale_date', q)} AND ${stoodAfter(SALE_DAY, q)} ${saleFilters(q)}`;
const salesVoidedLater = (q: RunParams) => sql`${voidedAfter(SALE_DAY, q)} ${saleFilters(q)}`;

/**
 * CROSS JOIN makes SQLite find the sales first and then their items.
 */
const linesOf = (sales: Sql) => sql`sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${sales}`;

/** The columns for what was sold, and for what came back. */
const SOLD = ['taxable', 'tax'] as const;
const BACK = ['returned', 'tax_returned'] as const;
/**
 * `before` includes the tax, so 690 with 129 of tax gives 561 as taxable. The pair of names
 * decides whether the sums count as sold or as returned. The arguments become SQL text and must be
 * column names.
 */
const sums = (before: string, tax: string, [taxable, taxed]: typeof SOLD | typeof BACK) =>
  new Sql(`SUM(${before} - ${tax}) AS ${taxable}, SUM(${tax}) AS ${taxed}`);

const AMOUNT_BACK = new Sql(returnedOnce('amount', 'line_total'));
const TAX_BACK = new Sql(returnedOnce('tax_amount', 'tax_amount'));

/**
 * The tax of a return is what the ledger has. Older returns don't say it: there it is worked out again from those before,
 * which another computer may not have heard of.
 */
function returnedLines(ctx: ServiceContext, q: RunParams): (Grouping & TaxSums)[] {
  // Both callers must provide the return as `r` and the sale as `s`. `of` is the day that the line
  // counts on, which is the day of the return or that of the void.
  const lines = (of: Sql, from: Sql, returns: Sql) =>
    select<ReturnedLine>(
      ctx,
      sql`SELECT substr(${of}, 1, 7) AS month, i.tax_rate, ${AMOUNT_BACK} AS amount, ${TAX_BACK} AS tax_returned,
        l.quantity, i.quantity AS sold, i.tax_amount,
        (SELECT json_group_array(e.quantity ORDER BY e.id)
         FROM sale_returns other CROSS JOIN sale_return_items e ON e.return_id = other.id
         WHERE other.sale_id = r.sale_id AND e.sale_item_id = i.id AND e.id < l.id) AS earlier
      FROM ${from} CROSS JOIN sale_return_items l ON l.return_id = r.id JOIN sale_items i ON i.id = l.sale_item_id
      WHERE ${returns}`,
    ).map(({ month, tax_rate, ...line }) => {
      // A stored tax of 0 is kept; only NULL leads to the calculation.
      const tax_returned =
        line.tax_returned ??
        returnedShare(line.tax_amount, line.sold, JSON.parse(line.earlier), line.quantity);
      return { month, tax_rate, returned: line.amount - tax_returned, tax_returned };
    });

  const day = localDay('r.created_at', q);
  // A sale voided in the period may have returns from long before it, so their day is read with
  // the bounds of all days.
  const dayBefore = localDay('r.created_at', allDays(ctx));
  const returned = sql`sale_returns r CROSS JOIN sales s ON s.id = r.sale_id`;
  const ofVoided = sql`sales s CROSS JOIN sale_returns r ON r.sale_id = s.id`;
  // A sale with 100 of tax, 40 of it returned in January, is voided in February. January has 100
  // less 40. In February the whole 100 comes back through the sale, and the -40 from here reduces
  // that to the 60 which were still open.
  return [
    ...lines(day, returned, sql`${countedReturns(q)} AND ${stoodAfter(day, q)}`),
    ...lines(voidDay(q), ofVoided, sql`${voidedAfter(dayBefore, q)} ${returnFilters(q)}`).map((line) => ({
      ...line,
      returned: -line.returned,
      tax_returned: -line.tax_returned,
    })),
  ];
}

/**
 * Rows lack the sums that their source doesn't know, and sum() counts those as 0. `tax_due` is
 * negative where more tax came back than was charged.
 */
function addUp<Key>(groups: Map<Key, TaxSums[]>) {
  return [...groups].map(([key, rows]) => {
    const [tax, tax_returned] = [sum(rows, 'tax'), sum(rows, 'tax_returned')];
    const [taxable, returned] = [sum(rows, 'taxable'), sum(rows, 'returned')];
    return [key, { taxable, tax, returned, tax_returned, tax_due: tax - tax_returned }] as const;
  });
}

export const taxQueries: ReportQueries = {
  tax_summary(ctx, q) {
    // Rates belong to the lines of a sale, so this report adds up lines, while tax_periods can use
    // the totals of the sales.
    const ofLines = (sales: Sql, columns: typeof SOLD | typeof BACK) =>
      select<TaxSums & Pick<Grouping, 'tax_rate'>>(
        ctx,
        sql`SELECT i.tax_rate, ${sums('i.line_total', 'i.tax_amount', columns)} FROM ${linesOf(sales)} GROUP BY i.tax_rate`,
      );
    const rows = [
      ...ofLines(taxedSales(q), SOLD),
      ...ofLines(salesVoidedLater(q), BACK),
      ...returnedLines(ctx, q),
    ];
    return addUp(Map.groupBy(rows, ({ tax_rate }) => tax_rate))
      .sort(([a], [b]) => b - a)
      .map(([tax_rate, sums]) => ({ tax_rate, ...sums }));
  },

  tax_periods(ctx, q) {
    // Grouping by day gives several rows for one month; addUp() joins them.
    const ofSales = (day: Sql, sales: Sql, columns: typeof SOLD | typeof BACK) =>
      select<TaxSums & Pick<Grouping, 'month'>>(
        ctx,
        sql`SELECT substr(${day}, 1, 7) AS month, ${sums('s.total', 's.tax_total', columns)}
        FROM sales s WHERE ${sales} GROUP BY ${day}`,
      );
    const rows = [
      ...ofSales(sql`s.sale_date`, taxedSales(q), SOLD),
      ...ofSales(voidDay(q), salesVoidedLater(q), BACK),
      ...returnedLines(ctx, q),
    ];
    return addUp(Map.groupBy(rows, ({ month }) => month))
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([month, sums]) => {
        const first = `${month}-01`;
        // 31 days after the first is always in the next month. From 2026-02-01 that is 2026-03-04,
        // whose month begins on 2026-03-01, and the day before is 2026-02-28.
        const last = addDays(`${addDays(first, 31).slice(0, 7)}-01`, -1);
        // Months at the edge are cut to the period: 10 February to 15 March gives 10 to 28
        // February and 1 to 15 March.
        return {
          month,
          ...sums,
          first_day: q.from.startsWith(month) ? q.from : first,
          last_day: q.to.startsWith(month) ? q.to : last,
        };
      });
  },

  // Only what was sold is listed. Returns and later voids are in the summaries but have no line
  // here.
  tax_lines: (ctx, q) =>
    select(
      ctx,
      sql`SELECT s.created_at, s.receipt_no, i.name, i.tax_rate, i.line_total - i.tax_amount AS taxable,
        i.tax_amount AS tax, i.line_total
      FROM ${linesOf(taxedSales(q))} ${optional(['i.tax_rate = ?', q.taxRate])}
      ORDER BY ${NEWEST_SALE_FIRST}, i.id LIMIT ${q.limit}`,
    ),
};
