/*
 * Answers the customer list one page at a time and writes the same selection as a CSV file. Both
 * build their conditions with one filter function, so a filter added there reaches screen and
 * export alike. The list first settles which ids belong on the page and in what order, then loads
 * full rows for those ids alone, and adds debts only when the query asks for them. The export
 * skips paging and the chosen sort, and takes all matching customers by name.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import type { PageResult } from '../../../shared/paging.ts';
import { ageBalances, oldestDue } from '../../../shared/receivables/credit.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import {
  allIds,
  type LargeList,
  listPage,
  type OrderTerm,
  orderBy,
  pageIds,
  pageIdsOfQuery,
  selectFrom,
  slicePage,
} from '../../db/largeLists.ts';
import { columnNames } from '../../db/links.ts';
import { inOrder } from '../../db/paginate.ts';
import type { Tables } from '../../db/tables.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { amountCell, type CsvFile, csvText, phoneCell } from '../../platform/csv.ts';
import { exportColumns } from '../customFields/exportColumns.ts';
import { dayOf, today } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { BY_NAME_INDEX, matchesText, WITH_GROUP } from './customers.ts';
import { duplicateCustomers } from './duplicates.ts';
import { openingDebts } from './openingDebt.ts';
import type { CustomerListRow, CustomerRow } from './records.ts';

type Query = ChannelData<'customers.list'>;

/** Written like the condition of the partial index `idx_sales_open`, so that SQLite uses it. */
export const SALE_IS_OPEN = "balance_due > 0 AND status <> 'voided'";

/** The conditions that the list and its export share. Inactive customers stay in. */
function customerFilter({ search, withBalance, loyalty, groupId }: Query, duplicates?: readonly number[]) {
  // Each condition goes in together with its values, because the placeholders are filled by
  // position.
  const { conditions, params, where } = filters('c.deleted_at IS NULL', 'c.is_walk_in = 0');
  if (search?.trim()) where(...matchesText(search.trim()));
  // Strictly above zero, so customers with a credit in their favour are left out as well.
  if (withBalance) where('c.account_balance > 0');
  // Someone who has spent all their points still counts, through their transactions.
  if (loyalty) where('(c.loyalty_points <> 0 OR c.id IN (SELECT customer_id FROM loyalty_transactions))');
  if (groupId) where('c.customer_group_id = ?', groupId);
  // An empty array is truthy, so finding no duplicates gives an empty list, while `undefined`
  // leaves the filter out. The ids travel as one JSON value, however many there are.
  if (duplicates) where('c.id IN (SELECT value FROM json_each(?))', JSON.stringify(duplicates));
  return { conditions, params };
}

/** For the list of duplicates: whoever seems to be the same person stands together. */
function duplicateIds(ctx: ServiceContext, { duplicates }: Query): number[] | undefined {
  if (!duplicates) return undefined;
  // A customer found in two groups is kept once, at the first place.
  return [...new Set(duplicateCustomers(ctx).flat())];
}

/**
 * The ids are chosen from `customers` without a join, so the group is looked up here. A deleted
 * group yields NULL, just as in `WITH_GROUP`, and sorts like no group. The column is pasted into
 * the SQL, so pass only fixed names.
 */
const ofGroup = (column: string) =>
  `(SELECT ${column} FROM customer_groups WHERE id = c.customer_group_id AND deleted_at IS NULL) COLLATE NOCASE`;

/**
 * Sort names from the request, mapped to SQL. With `gaps`, empty values go last in both
 * directions; `oldest_due` lacks it, so ascending order starts with customers who have no open
 * sale. `INDEXED BY` makes SQLite refuse the query if the index can't serve it, so `SALE_IS_OPEN`
 * and the index must change together.
 */
const SORTS = new Map<string, Omit<OrderTerm, 'dir'>>([
  ['name', { by: 'c.name COLLATE NOCASE' }],
  ['balance', { by: 'c.account_balance' }],
  ['account_balance', { by: 'c.account_balance' }],
  ['points', { by: 'c.loyalty_points' }],
  ['loyalty_points', { by: 'c.loyalty_points' }],
  ['created', { by: 'c.created_at' }],
  ['group_name', { by: ofGroup('name'), gaps: true }],
  ['group_color', { by: ofGroup('color'), gaps: true }],
  [
    'oldest_due',
    {
      by: `(SELECT MIN(due_date) FROM sales INDEXED BY idx_sales_open WHERE customer_id = c.id AND ${SALE_IS_OPEN})`,
    },
  ],
]);

/** Any other column of the table sorts too, with empty values last. Other names are ignored. */
function orderOf(ctx: ServiceContext, { sort = '', dir }: Query): OrderTerm[] {
  // The name ends up inside the SQL text, so it must be a real column unless `SORTS` knows it.
  const isColumn = columnNames(ctx.db, 'customers').includes(sort);
  const term = SORTS.get(sort) ?? (isColumn && { by: `c.${sort} COLLATE NOCASE`, gaps: true });
  // Also settles ties: without a unique last term, customers with equal values could show up on
  // two pages or on none.
  const newestFirst = { by: 'c.id', dir: 'DESC' } as const;
  return term ? [{ ...term, dir: dir === 'desc' ? 'DESC' : 'ASC' }, newestFirst] : [newestFirst];
}

export function listCustomers(ctx: ServiceContext, query: Query): PageResult<CustomerListRow> {
  const duplicates = duplicateIds(ctx, query);
  const { conditions, params } = customerFilter(query, duplicates);
  // The index has none of the other filters' columns.
  if (query.sort === 'name' && !query.withBalance && !query.loyalty && !query.groupId && !duplicates)
    conditions.push(BY_NAME_INDEX);
  const list: LargeList = { from: 'customers c', id: 'c.id', conditions, params };
  const order = orderOf(ctx, query);
  return listPage(
    query,
    (range) => {
      // Without a chosen sort the order of the duplicate groups is kept, which SQL would lose. The
      // query only tells which of them pass the other filters, and the page is cut afterwards.
      if (duplicates && !query.sort) {
        const found = new Set(allIds(ctx.db, selectFrom('c.id', list), list.params));
        return slicePage(
          duplicates.filter((id) => found.has(id)),
          range,
        );
      }
      // Counting the matches of a search would take as long as finding them all.
      return query.search?.trim()
        ? pageIdsOfQuery(ctx.db, `${selectFrom('c.id', list)} ORDER BY ${orderBy(order)}`, list.params, range)
        : pageIds(ctx.db, list, order, range);
    },
    (ids) => {
      const rows = ctx.db
        .prepare<CustomerRow>(`${WITH_GROUP} WHERE c.id IN (SELECT value FROM json_each(?))`)
        .all(JSON.stringify(ids));
      // `IN` returns rows in no promised order, so they are put back in the order of the ids.
      return inOrder(ids, query.withBalance || query.ageing ? withDebts(ctx, rows) : rows);
    },
  );
}

/**
 * Reads the open sales of all customers on the page in one query, then shares them out by
 * customer. Someone without open sales gets an empty list and an overdue sum of 0.
 */
function withDebts(ctx: ServiceContext, customers: CustomerRow[]): CustomerListRow[] {
  const day = today(ctx);
  const sales = ctx.db
    .prepare<Pick<Tables['sales'], 'customer_id' | 'sale_date' | 'due_date' | 'balance_due'>>(
      `SELECT customer_id, sale_date, due_date, balance_due FROM sales
       WHERE customer_id IN (SELECT value FROM json_each(?)) AND ${SALE_IS_OPEN}`,
    )
    .all(JSON.stringify(customers.map(({ id }) => id)));
  const byCustomer = Map.groupBy(sales, (sale) => sale.customer_id);
  const before = openingDebts(
    ctx,
    customers.map(({ id }) => id),
  );
  return customers.map((customer) => {
    const open = byCustomer.get(customer.id) ?? [];
    // A sale due today is not overdue yet, nor is one without a due date. With 1000 due yesterday
    // and 2000 due later, `overdue` is 1000.
    const overdue = open.filter((sale) => sale.due_date && sale.due_date < day);
    return {
      ...customer,
      ageing: ageBalances(open, customer.account_balance, day, before.get(customer.id)),
      oldest_due: oldestDue(open),
      overdue: overdue.reduce((sum, sale) => sum + sale.balance_due, 0),
    };
  });
}

// biome-ignore format: one row of the file
const CSV_HEADINGS = ['Code', 'Name', 'Phone', 'Email', 'Address', 'Birthday', 'Group', 'Loyalty points', 'Balance owed',
  'Credit limit', 'Customer since'];

export function exportCustomersCsv(ctx: ServiceContext, query: Query): CsvFile {
  requireUser(ctx);
  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  const { conditions, params } = customerFilter(query, duplicateIds(ctx, query));
  const customers = ctx.db
    .prepare<CustomerRow>(`${WITH_GROUP} WHERE ${conditions.join(' AND ')} ORDER BY c.name, c.id`)
    .all(...params);
  // Loaded once for all exported customers, then picked out per line by `uuid`.
  const custom = exportColumns(
    ctx,
    'customers',
    customers.map(({ uuid }) => uuid),
    decimals,
  );
  // The cells must keep the order of `CSV_HEADINGS`, with the custom fields after them as in
  // `headings`; nothing else ties a value to its column.
  const lines = customers.map((customer) => [
    customer.code,
    customer.name,
    phoneCell(customer.phone),
    customer.email,
    customer.address,
    customer.birthday,
    customer.group_name,
    customer.loyalty_points,
    amountCell(customer.account_balance, decimals),
    amountCell(customer.credit_limit, decimals),
    dayOf(ctx, customer.created_at),
    ...custom.csvCells(customer.uuid),
  ]);
  const headings = [...CSV_HEADINGS, ...custom.columns.map(({ label }) => label)];
  // `rows` leaves out the heading line, so an export without matches reports 0.
  return { csv: csvText([headings, ...lines], decimalComma), rows: customers.length };
}
