import { dayWindow } from '../../../shared/days.ts';
import { ONLINE_STORE } from '../../../shared/reports/seller.ts';
import type { SqlParam } from '../../db/driver.ts';
import { type ClockDays, localDay as localDaySql, localHour as localHourSql } from '../settings/clock.ts';
import type { Days } from './records.ts';

/** A part of a query with the values of its placeholders. */
export class Sql {
  readonly text: string;
  readonly params: readonly SqlParam[];

  constructor(text: string, params: readonly SqlParam[] = []) {
    this.text = text;
    this.params = params;
  }
}

/** Binds every value and splices every `Sql` in, so that reports can share conditions without counting placeholders. */
export function sql(parts: TemplateStringsArray, ...values: (Sql | SqlParam)[]): Sql {
  const spliced = values.map((value) => (value instanceof Sql ? value : new Sql('?', [value])));
  return new Sql(
    parts.reduce((text, part, index) => text + spliced[index - 1]!.text + part),
    spliced.flatMap(({ params }) => params),
  );
}

export function joinSql(parts: readonly Sql[], separator: string): Sql {
  return new Sql(
    parts.map(({ text }) => text).join(separator),
    parts.flatMap(({ params }) => params),
  );
}

/** " AND condition" for each filter that has a value; 0 is one. Each condition has one placeholder. */
export function optional(
  ...filters: (readonly [condition: string, value: string | number | undefined])[]
): Sql {
  return joinSql(
    filters.flatMap(([condition, value]) =>
      value === undefined || value === '' ? [] : new Sql(` AND ${condition}`, [value]),
    ),
    '',
  );
}

/** A drill into one record shows all of it, whatever the period and the other filters. */
export function pinned(condition: string, id: number | undefined, otherwise: Sql): Sql {
  return id === undefined ? otherwise : new Sql(condition, [id]);
}

/** For a column of days or of times on the wall clock, along its index. "~" sorts after the time that follows a day. */
export function onDays(column: string, { from, to }: Days): Sql {
  return new Sql(`${column} >= ? AND ${column} < ?`, [from, `${to}~`]);
}

/** For a column of stored moments, along its index. */
export function during(column: string, { from, to, zone }: ClockDays): Sql {
  return new Sql(`${column} >= ? AND ${column} < ?`, [dayWindow(from, zone).start, dayWindow(to, zone).end]);
}

/** The day of a stored moment, for grouping. */
export function localDay(column: string, days: ClockDays): Sql {
  return new Sql(localDaySql(column, days));
}

/** The hour of a stored moment, from '00' to '23'. */
export function localHour(column: string, days: ClockDays): Sql {
  return new Sql(localHourSql(column, days));
}

export function oneOf(column: string, values: readonly string[]): Sql {
  return new Sql(`${column} IN (${values.map(() => '?').join(', ')})`, values);
}

/** A column of the row that an id names. As a subquery it is read only for the rows that the limit leaves. */
export function lookUp(table: string, id: string, column = 'name'): Sql {
  return new Sql(`(SELECT ${column} FROM ${table} WHERE id = ${id})`);
}

/** What the goods of a row `of` are called: their product, and their variant where there is one. */
export function goodsNameOf(of: string): Sql {
  const [product, variant] = [
    lookUp('products', `${of}.product_id`),
    lookUp('product_variants', `${of}.variant_id`),
  ];
  return sql`${product} || COALESCE(' · ' || ${variant}, '')`;
}

export function userName(id: string): Sql {
  return lookUp('users', id, 'full_name');
}

/**
 * Whoever rang up the sale `s`. An online order names who connected the store, which is no sale of theirs: it has the id 0 and the
 * name of the store.
 */
export const CASHIER = new Sql(`iif(s.source IS 'woocommerce', 0, s.user_id)`);
export const CASHIER_NAME = sql`iif(s.source IS 'woocommerce', ${ONLINE_STORE}, ${userName('s.user_id')})`;

/** The same for a return `r`: what the store itself has paid back goes by the person of its order. */
const IS_BACK_ONLINE = `EXISTS (SELECT 1 FROM sales o JOIN payment_methods m ON m.id = r.refund_method_id
  WHERE o.id = r.sale_id AND o.source = 'woocommerce' AND o.user_id = r.user_id AND m.code = 'woocommerce')`;
export const REFUNDER = new Sql(`iif(${IS_BACK_ONLINE}, 0, r.user_id)`);
export const REFUNDER_NAME = sql`iif(${new Sql(IS_BACK_ONLINE)}, ${ONLINE_STORE}, ${userName('r.user_id')})`;

export function customerName(id: string): Sql {
  return sql`COALESCE(${lookUp('customers', id)}, 'Walk-in')`;
}

export function categoryName(id: string): Sql {
  return sql`COALESCE(${lookUp('categories', id)}, 'Uncategorised')`;
}

export function minutesBetween(start: string, end: string): Sql {
  return new Sql(`(unixepoch(${end}) - unixepoch(${start})) / 60.0`);
}

/**
 * What the goods of a sale `s` cost before anything came off, in the prices that its discounts come off: with the tax
 * where they contain it, which the stored subtotal leaves out.
 */
export const FULL_PRICE = sql`(SELECT SUM(ROUND(unit_price * quantity)) FROM sale_items WHERE sale_id = s.id)`;

/** How many payments `p` were made. A return takes a deposit off its sale as a payment below 0. */
export const PAYMENTS_MADE = sql`COUNT(*) FILTER (WHERE p.amount > 0)`;
