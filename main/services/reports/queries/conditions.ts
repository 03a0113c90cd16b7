/** The filters that many reports share. A sale is `s`, a line of it `i`, a return `r`. */

import type { RunParams } from '../query.ts';
import {
  CASHIER,
  during,
  localDay,
  localHour,
  onDays,
  optional,
  pinned,
  REFUNDER,
  type Sql,
  sql,
} from '../sql.ts';

const PAID_WITH = 'EXISTS (SELECT 1 FROM sale_payments WHERE sale_id = s.id AND +payment_method_id = ?)';

export const saleHour = (q: RunParams) => sql`${localHour('s.created_at', q)} || ':00'`;

/** The plus keeps SQLite on the period's index, and off one that holds a person's sales of all years. */
export function saleFilters(q: RunParams): Sql {
  return optional(
    ['s.branch_id = ?', q.branchId],
    [`${CASHIER.text} = ?`, q.userId],
    ['s.customer_id = ?', q.customerId],
    [PAID_WITH, q.paymentMethodId],
    ['s.customer_id IN (SELECT id FROM customers WHERE customer_group_id = ?)', q.customerGroupId],
    [`${saleHour(q).text} = ?`, q.hour],
  );
}

/** As on the dashboard, a sale counts in full on its day unless it was voided, whatever came back later. */
export function countedSales(q: RunParams): Sql {
  const when = pinned('s.shift_id = ?', q.shiftId, onDays('s.sale_date', q));
  return sql`${when} AND s.status <> 'voided' ${saleFilters(q)}`;
}

export const VOIDED_AT = 'COALESCE(s.voided_at, s.created_at)';
/** Also of a sale that was voided after the period. */
export const voidDay = (q: RunParams) => localDay(VOIDED_AT, { ...q, to: '9999-12-31' });

export function productFilters(product: string, q: RunParams): Sql {
  return optional(
    [`+${product} = ?`, q.productId],
    [`+${product} IN (SELECT id FROM products WHERE category_id = ?)`, q.categoryId],
  );
}

/** A FROM and a WHERE for the lines of the counted sales. CROSS JOIN keeps SQLite going from the sales outwards. */
export function soldLines(q: RunParams): Sql {
  return sql`sales s CROSS JOIN sale_items i ON i.sale_id = s.id
    WHERE ${countedSales(q)} ${productFilters('i.product_id', q)}`;
}

/** Rounded for each line, like the sale's own cost. */
export const LINE_COST = sql`COALESCE(i.line_cost, ROUND(i.cost_price * i.quantity))`;

export const NEWEST_SALE_FIRST = sql`s.sale_date DESC, s.id DESC`;

/** A return counts on its own day, for the person who gave it. */
export function countedReturns(q: RunParams): Sql {
  return sql`${pinned('r.id = ?', q.returnId, during('r.created_at', q))} ${returnFilters(q)}`;
}

export function returnFilters(q: RunParams): Sql {
  return sql`AND r.deleted_at IS NULL ${optional(
    ['r.branch_id = ?', q.branchId],
    [`${REFUNDER.text} = ?`, q.userId],
    ['(SELECT customer_id FROM sales WHERE id = r.sale_id) = ?', q.customerId],
  )}`;
}
