import type { PageResult } from '../../../shared/paging.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlParam } from '../../db/driver.ts';
import { filters } from '../../db/filters.ts';
import {
  countList,
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  pageIds,
  pageIdsOfQuery,
  selectFrom,
} from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { columnNames } from '../../db/links.ts';
import { inOrder } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { onlyOwner } from '../users/visibility.ts';
import { OPEN_AT_ANY_TILL, SALE_COLUMNS, SALES_WITH_NAMES } from './queries.ts';
import type { SaleListRow, SalesSummary } from './records.ts';

/** The sales list and its summary. They mostly run in a worker thread, so `today` is passed in. */

export type SalesQuery = NonNullable<ChannelData<'sales.list'>>;

const VOIDED = `s.status = 'voided'`;
const NOT_VOIDED = `s.status <> 'voided'`;
const OWING = `s.balance_due > 0 AND ${NOT_VOIDED}`;
const ONLINE_OWING = `s.source = 'woocommerce' AND ${OWING}`;
const LATE = `(COALESCE(s.due_date, '') <> '' AND s.due_date < ?)`;

const PAYMENT_STATES = new Map([
  ['paid', `s.balance_due <= 0 AND ${NOT_VOIDED}`],
  ['owing', OWING],
  ['overdue', `${OWING} AND ${LATE}`],
  ['part_paid', `${OWING} AND s.paid_total > 0 AND NOT ${LATE}`],
  ['unpaid', `${OWING} AND s.paid_total <= 0 AND NOT ${LATE}`],
  ['due', `${OWING} AND (s.paid_total <= 0 OR ${LATE})`],
]);

/** The condition on `sales s` for a payment state, or null for a word that is none. */
function paymentStateSql(state: string, today: string): { sql: string; params: SqlParam[] } | null {
  const sql = PAYMENT_STATES.get(state);
  return sql ? { sql, params: sql.includes(LATE) ? [today] : [] } : null;
}

/** The sales that a query means, of those that the person may see. */
export function salesFilter(ctx: ServiceContext, query: SalesQuery, today: string): LargeList {
  const { conditions, params, where } = filters();
  const owner = onlyOwner(ctx, 'sale');
  // The plus keeps SQLite off the cashier's index, through which it would read every sale that they ever made.
  // Online orders that are still to be paid wait for whoever is at the till. What else is open there can be looked up.
  const search = query.search?.trim();
  const others = search ? OPEN_AT_ANY_TILL : ONLINE_OWING;
  if (owner !== null) where(`(+s.user_id = ? OR (${others}))`, owner);
  if (query.from) where('s.sale_date >= ?', query.from);
  if (query.to) where('s.sale_date <= ?', query.to);
  if (query.status) where('s.status = ?', query.status);
  if (query.customerId) where('s.customer_id = ?', query.customerId);
  if (query.userId) where('+s.user_id = ?', query.userId);
  if (query.source) where('s.source = ?', query.source);
  const payment = paymentStateSql(query.payment ?? '', today);
  if (payment) where(payment.sql, ...payment.params);
  if (search) {
    const [inSale, ...texts] = contains(search, { others: ['s.receipt_no', 's.note'] });
    const [named, ...names] = contains(search, { names: ['name'], phones: ['phone'] });
    where(`(${inSale} OR +s.customer_id IN (SELECT id FROM customers WHERE ${named}))`, ...texts, ...names);
  }
  return { from: 'sales s', conditions, params, id: 's.id' };
}

/** Whoever sees all their sales, or all that are paid, needs no look at each: indexes know the few others. */
function countSales(ctx: ServiceContext, query: SalesQuery, list: LargeList): number {
  const count = (condition?: string, ...params: SqlParam[]) =>
    countList(ctx.db, { ...list, conditions: condition ? [condition] : [], params });
  if (list.conditions.length === 1) {
    const owner = onlyOwner(ctx, 'sale');
    if (owner !== null)
      return count('s.user_id = ?', owner) + count(`${ONLINE_OWING} AND s.user_id IS NOT ?`, owner);
    if (query.payment === 'paid') return count() - count(OWING) - count(VOIDED);
  }
  return countList(ctx.db, list);
}

const ITEM_COUNT = '(SELECT COUNT(*) FROM sale_items i WHERE i.sale_id = s.id)';

const SORTS = new Map<string, Omit<OrderTerm, 'dir'>>([
  ['receipt_no', { by: 's.receipt_no COLLATE NOCASE' }],
  ['created_at', { by: 's.created_at' }],
  ['item_count', { by: ITEM_COUNT }],
  [
    'customer_name',
    { by: '(SELECT name FROM customers WHERE id = s.customer_id) COLLATE NOCASE', gaps: true },
  ],
  ['cashier_name', { by: '(SELECT full_name FROM users WHERE id = s.user_id) COLLATE NOCASE', gaps: true }],
]);

/** The latest first. A name that is no column is ignored. */
function orderOf(ctx: ServiceContext, { sort = '', dir }: SalesQuery): OrderTerm[] {
  const byId = { by: 's.id', dir: 'DESC' } as const;
  const isColumn = sort !== '' && columnNames(ctx.db, 'sales').includes(sort);
  const term = SORTS.get(sort) ?? (isColumn && { by: `s.${sort} COLLATE NOCASE`, gaps: true });
  return term
    ? [{ ...term, dir: dir === 'desc' ? 'DESC' : 'ASC' }, byId]
    : [{ by: 's.created_at', dir: 'DESC' }, byId];
}

/** Whether the list only walks along an index: that takes less time than handing it to a worker. */
export function isQuickList(ctx: ServiceContext, query: SalesQuery, today: string): boolean {
  const indexed = !query.sort || query.sort === 'receipt_no' || query.sort === 'created_at';
  return indexed && salesFilter(ctx, query, today).conditions.length === 0;
}

export function listSales(ctx: ServiceContext, query: SalesQuery, today: string): PageResult<SaleListRow> {
  const { db } = ctx;
  const list = salesFilter(ctx, query, today);
  const order = orderOf(ctx, query);
  return listPage(
    query,
    // A search has to read every sale anyway, so it finds and counts in one pass. The unary plus has SQLite read them as
    // they lie in the table: in the order of an index, that takes nearly twice as long.
    (range) =>
      query.search?.trim()
        ? pageIdsOfQuery(db, `${selectFrom('s.id', list)} ORDER BY +${orderBy(order)}`, list.params, range)
        : pageIds(db, list, order, range, countSales(ctx, query, list)),
    (ids) => {
      const rows = db.prepare<SaleListRow>(
        `SELECT ${SALE_COLUMNS}, ${ITEM_COUNT} AS item_count FROM ${SALES_WITH_NAMES}
         WHERE s.id IN (SELECT value FROM json_each(?))`,
      );
      return inOrder(ids, rows.all(JSON.stringify(ids)));
    },
  );
}

export function salesSummary(
  ctx: ServiceContext,
  query: SalesQuery,
  today: string,
  withProfit: boolean,
): SalesSummary {
  const list = salesFilter(ctx, query, today);
  const where = [NOT_VOIDED, ...list.conditions].join(' AND ');
  const partPaid = `s.balance_due > 0 AND s.paid_total > 0 AND NOT ${LATE}`;
  const sums = ctx.db
    .prepare<
      Record<
        | 'count'
        | 'value'
        | 'profit'
        | 'owing'
        | 'owingValue'
        | 'owed'
        | 'part'
        | 'partValue'
        | 'partOwed'
        | 'overdue',
        number
      >
    >(
      `SELECT COUNT(*) AS count, TOTAL(s.total) AS value, TOTAL(s.total - s.tax_total - s.cost_total) AS profit,
         COUNT(*) FILTER (WHERE s.balance_due > 0) AS owing,
         TOTAL(s.total) FILTER (WHERE s.balance_due > 0) AS owingValue,
         TOTAL(s.balance_due) FILTER (WHERE s.balance_due > 0) AS owed,
         COUNT(*) FILTER (WHERE ${partPaid}) AS part,
         TOTAL(s.total) FILTER (WHERE ${partPaid}) AS partValue,
         TOTAL(s.balance_due) FILTER (WHERE ${partPaid}) AS partOwed,
         COUNT(*) FILTER (WHERE s.balance_due > 0 AND ${LATE}) AS overdue
       FROM sales s WHERE ${where}`,
    )
    .get(today, today, today, today, ...list.params)!;
  return {
    total: { count: sums.count, value: sums.value },
    paid: { count: sums.count - sums.owing, value: sums.value - sums.owingValue },
    part_paid: { count: sums.part, value: sums.partValue, owed: sums.partOwed },
    due: { count: sums.owing - sums.part, owed: sums.owed - sums.partOwed, overdue: sums.overdue },
    profit: withProfit ? sums.profit : null,
  };
}
