/** What the dashboard and the insights both read. A sale is `s`, a line of it `i`. */

import { addDays, daysBetween, dayWindow } from '../../../shared/days.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { GOODS_PRICE, STOCK_COST } from '../inventory/goods.ts';
import { CORRECTED_AT } from '../inventory/movements.ts';
import { TOOK_GOODS } from '../inventory/pace.ts';
import { type ClockDays, today } from '../settings/clock.ts';
import { selectOne } from './query.ts';
import type { Days, Period } from './records.ts';
import { during, localDay, localHour, onDays, Sql, sql } from './sql.ts';

/** The seven days up to today, unless the range says otherwise. */
export function periodOf(ctx: ServiceContext, range: Partial<Days> = {}): Period {
  const to = range.to ?? today(ctx);
  const from = range.from ?? addDays(to, -6);
  return { from, to, days: Math.max(1, daysBetween(from, to) + 1) };
}

export function daysEnding(to: string, days: number): Days {
  return { from: addDays(to, 1 - days), to };
}

export function periodBefore({ from, days }: Period): Days {
  return daysEnding(addDays(from, -1), days);
}

/** A sale counts in full on its day unless it was voided. */
export function salesOn(days: Days): Sql {
  return sql`${onDays('s.sale_date', days)} AND s.status <> 'voided'`;
}

/**
 * Parts of a repair go back on the shelf or stay in a job that is open again, and an order that came back whole has its cloth. The
 * next sale counts what they cost once more.
 */
const KEEPS_MATERIAL = sql`(i.source_kind = 'repair_job' AND r.restock
  OR i.source_kind = 'atelier_order' AND NOT EXISTS (
    SELECT 1 FROM sale_items o WHERE o.sale_id = i.sale_id AND o.source_uuid = i.source_uuid AND o.quantity > o.returned_quantity))`;

/** The tax in the refunds of these returns `r`, and what their sales had counted as the cost of what is the shop's again. */
export function undoneByReturns(ctx: ServiceContext, returns: Sql): { tax: number; cost: number } {
  const { tax, goods } = selectOne<{ tax: number; goods: number }>(
    ctx,
    sql`SELECT TOTAL(l.debit - l.credit) FILTER (WHERE l.posted_as = '2100') AS tax,
      TOTAL(l.debit - l.credit) FILTER (WHERE l.posted_as = '1200') AS goods
    FROM sale_returns r
    CROSS JOIN journal_entries e ON e.reference_type = 'sale_return' AND e.reference_id = r.id
    CROSS JOIN journal_lines l ON l.entry_id = e.id WHERE ${returns}`,
  );
  const { work } = selectOne<{ work: number }>(
    ctx,
    sql`SELECT TOTAL(ROUND(COALESCE(i.line_cost / i.quantity, i.cost_price) * l.quantity)) AS work
    FROM sale_returns r CROSS JOIN sale_return_items l ON l.return_id = r.id CROSS JOIN sale_items i ON i.id = l.sale_item_id
    WHERE ${returns} AND ${KEEPS_MATERIAL}`,
  );
  return { tax, cost: goods + work };
}

/** What was given back, and how much less was earned for it. */
export function refundsOf(ctx: ServiceContext, returns: Sql): { refunds: number; refunded_profit: number } {
  const { refunds } = selectOne<{ refunds: number }>(
    ctx,
    sql`SELECT TOTAL(refund_total) AS refunds FROM sale_returns r WHERE ${returns}`,
  );
  const { tax, cost } = undoneByReturns(ctx, returns);
  return { refunds, refunded_profit: refunds - tax - cost };
}

/**
 * What moved out of the expenses into the stock, for entries `e`: goods that were paid as an expense cost nothing until they are sold
 * or used.
 */
export function expensesInStock(ctx: ServiceContext, entries: Sql): number {
  const { amount } = selectOne<{ amount: number }>(
    ctx,
    sql`SELECT TOTAL(l.credit - l.debit) AS amount
    FROM journal_entries e CROSS JOIN journal_lines l ON l.entry_id = e.id
    WHERE e.reference_type = 'stock_value' AND l.posted_as = '5200' AND ${entries}`,
  );
  return amount;
}

/** On how many days of a period the shop could sell: those before its first sale say nothing of a usual day. */
export function daysTraded(ctx: ServiceContext, { from, to }: Days): number {
  const { first } = selectOne<{ first: string | null }>(ctx, sql`SELECT MIN(sale_date) AS first FROM sales`);
  return Math.max(1, daysBetween(first && first > from ? first : from, to) + 1);
}

/** A FROM and a WHERE. CROSS JOIN keeps SQLite going from the period's sales outwards. */
export function linesOn(days: Days): Sql {
  return sql`sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${salesOn(days)}`;
}

export function saleHour(days: ClockDays): Sql {
  return sql`CAST(${localHour('s.created_at', days)} AS INTEGER)`;
}

/** The ids of the products that were sold or used up. */
export function productsUsed(days: ClockDays): Sql {
  return sql`SELECT product_id FROM stock_movements WHERE ${during('created_at', days)} AND ${new Sql(TOOK_GOODS)}
    GROUP BY +product_id HAVING SUM(quantity) < 0`;
}

/** For corrections of the stock `m`. None is entered before its day, which the index tells. */
export function correctedOn(days: ClockDays): Sql {
  const { start } = dayWindow(days.from, days.zone);
  return sql`m.created_at >= ${start} AND ${during(CORRECTED_AT, days)}`;
}

/** The day on which the product last left for a customer or for work. */
export function lastUsed(product: string, days: ClockDays): Sql {
  return sql`(SELECT ${localDay('created_at', days)} FROM stock_movements
    WHERE product_id = ${new Sql(product)} AND ${new Sql(TOOK_GOODS)} AND quantity < 0 ORDER BY created_at DESC LIMIT 1)`;
}

/** The stock of the product `p` in all warehouses. */
export const ON_HAND = sql`(SELECT ROUND(TOTAL(quantity), 6) FROM inventory_levels WHERE product_id = p.id)`;

export function owedByCustomers(ctx: ServiceContext): { total: number; customers: number } {
  return selectOne(
    ctx,
    sql`SELECT TOTAL(account_balance) AS total, COUNT(*) AS customers FROM customers
    WHERE account_balance > 0 AND deleted_at IS NULL`,
  );
}

export function owedToSuppliers(ctx: ServiceContext): { total: number; suppliers: number } {
  return selectOne(
    ctx,
    sql`SELECT TOTAL(balance) AS total, COUNT(*) AS suppliers FROM suppliers WHERE balance > 0 AND deleted_at IS NULL`,
  );
}

/** What the stock is worth, and how many products are low, in one pass. Stock that was oversold is worth nothing. */
export function stockPosition(ctx: ServiceContext): { cost: number; retail: number; low: number } {
  return selectOne(
    ctx,
    sql`SELECT ROUND(TOTAL(cost)) AS cost, ROUND(TOTAL(retail)) AS retail, TOTAL(low) AS low
    FROM (
      SELECT TOTAL(MAX(l.quantity, 0) * ${new Sql(STOCK_COST)}) AS cost,
        TOTAL(MAX(l.quantity, 0) * ${new Sql(GOODS_PRICE)}) AS retail,
        p.is_active AND p.track_stock AND p.reorder_level > 0 AND TOTAL(l.quantity) <= p.reorder_level + ${QUANTITY_EPSILON} AS low
      FROM products p LEFT JOIN inventory_levels l ON l.product_id = p.id
      LEFT JOIN product_variants v ON v.id = l.variant_id WHERE +p.deleted_at IS NULL GROUP BY p.id
    )`,
  );
}

export function countRows(ctx: ServiceContext, fromAndWhere: Sql): number {
  return selectOne<{ count: number }>(ctx, sql`SELECT COUNT(*) AS count FROM ${fromAndWhere}`).count;
}
