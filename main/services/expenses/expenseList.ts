/*
 * Answers one page of expenses with the number and the sum of everything that matches. The filters
 * are built once and serve both the totals and the page, so the two agree on which expenses count.
 * A page is fetched in two steps: first the ordered ids of the range, then the full rows, with
 * names and split lines, for those ids alone.
 */
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { type LargeList, listPage, type OrderTerm, pageIds, selectFrom } from '../../db/largeLists.ts';
import { contains } from '../../db/like.ts';
import { inOrder } from '../../db/paginate.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { ownerClause } from '../users/visibility.ts';
import { withLines } from './lines.ts';
import type { ExpensePage, ExpenseRow } from './records.ts';

type Query = ChannelData<'expenses.list'>;

const CATEGORY_NAME = '(SELECT name FROM expense_categories WHERE id = e.category_id)';
const USER_NAME = '(SELECT full_name FROM users WHERE id = e.user_id)';
const METHOD_NAME = '(SELECT name FROM payment_methods WHERE id = e.payment_method_id)';

/**
 * Only these keys reach ORDER BY; an unknown sort is ignored and the default order stands. Terms
 * marked with gaps can be null, such as the method name of an expense without a method.
 */
const SORTS = new Map<string, Omit<OrderTerm, 'dir'>>([
  ['category_name', { by: `${CATEGORY_NAME} COLLATE NOCASE`, gaps: true }],
  ['user_name', { by: `${USER_NAME} COLLATE NOCASE`, gaps: true }],
  ['method_name', { by: `${METHOD_NAME} COLLATE NOCASE`, gaps: true }],
  ['description', { by: 'e.description COLLATE NOCASE', gaps: true }],
  ...['expense_date', 'reference_no', 'amount', 'created_at', 'updated_at'].map(
    (column) => [column, { by: `e.${column}` }] as const,
  ),
]);

export function listExpenses(ctx: ServiceContext, query: Query = {}): ExpensePage {
  const list = matchingExpenses(ctx, query);
  const order: OrderTerm[] = [
    { by: 'e.expense_date', dir: 'DESC' },
    { by: 'e.id', dir: 'DESC' },
  ];
  // The chosen column goes in front. Date and id stay behind it to settle ties, so that pages
  // neither repeat nor skip rows.
  const sort = SORTS.get(query.sort ?? '');
  if (sort) order.unshift({ ...sort, dir: query.dir === 'desc' ? 'DESC' : 'ASC' });
  // TOTAL gives 0 where SUM would give null for an empty result.
  const { total, sum } = ctx.db
    .prepare<{ total: number; sum: number }>(selectFrom('COUNT(*) AS total, TOTAL(e.amount) AS sum', list))
    .get(...list.params)!;
  const page = listPage(
    query,
    (range) => pageIds(ctx.db, list, order, range, total),
    (ids) => readExpenses(ctx, ids),
  );
  return { ...page, sum };
}

function readExpenses(ctx: ServiceContext, ids: readonly number[]): ExpenseRow[] {
  const rows = ctx.db
    .prepare<Omit<ExpenseRow, 'items'>>(
      `SELECT e.*, ${CATEGORY_NAME} AS category_name, ${USER_NAME} AS user_name, ${METHOD_NAME} AS method_name
       FROM expenses e WHERE e.id IN (SELECT value FROM json_each(?))`,
    )
    .all(JSON.stringify(ids));
  // IN promises no order, so the rows are put back in the order of the ids.
  return withLines(ctx, 'expense_items', inOrder(ids, rows));
}

function matchingExpenses(ctx: ServiceContext, { search, from, to, categoryId }: Query): LargeList {
  const { conditions, params, where } = filters('e.deleted_at IS NULL');
  const owner = ownerClause(ctx, 'expense', 'e.user_id');
  where(owner.sql, ...owner.params);
  if (search?.trim()) {
    const [found, ...texts] = contains(search.trim(), {
      names: ['e.description'],
      others: ['e.reference_no'],
    });
    const [inCategory, ...categories] = contains(search.trim(), { names: ['name'] });
    // Parameters follow their placeholders: the expense's own texts first, then the category's.
    where(
      `(${found} OR e.category_id IN (SELECT id FROM expense_categories WHERE ${inCategory}))`,
      ...texts,
      ...categories,
    );
  }
  if (from) where('e.expense_date >= ?', from);
  if (to) where('e.expense_date <= ?', to);
  if (categoryId) {
    // A split expense matches by any of its lines, and then counts with its full amount.
    where(
      '(e.category_id = ? OR e.id IN (SELECT expense_id FROM expense_items WHERE category_id = ?))',
      categoryId,
      categoryId,
    );
  }
  return { from: 'expenses e', id: 'e.id', conditions, params };
}
