/*
 * Lists, totals and exports the money from the three payment sources as one table. A shared filter
 * is built for each source and the resulting SELECTs are joined by `union`, so the page, its
 * totals and the export agree on which rows match. A page is read in two steps: a narrow query
 * finds the places in order, and `readRows` then fetches the full columns for those few rows.
 * Column names come from fixed lists, and values are passed as parameters.
 */
import { amountNotationOf } from '../../../shared/i18n/amountNotation.ts';
import type { ServiceContext } from '../../context.ts';
import { filters } from '../../db/filters.ts';
import { contains } from '../../db/like.ts';
import { pageOf } from '../../db/paginate.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { amountCell, type CsvFile, csvText } from '../../platform/csv.ts';
import { beginningOf, clockStamp, endOf } from '../settings/clock.ts';
import { getSettings } from '../settings/settings.ts';
import { ownerClause } from '../users/visibility.ts';
import {
  PAYMENT_COLUMNS,
  PAYMENT_SOURCES,
  type PaymentColumn,
  type PaymentSource,
} from './paymentSources.ts';
import type { PaymentListRow, PaymentPage } from './records.ts';

type PaymentsQuery = ChannelData<'payments.list'>;

const NEWEST_FIRST = 'created_at DESC, key DESC';

function paymentsFilter(ctx: ServiceContext, source: PaymentSource, query: PaymentsQuery) {
  const { columns } = source;
  // Starts from the source's own condition for what counts as money, and each `where` narrows it
  // further.
  const { conditions, params, where } = filters(source.included);
  // Limits the rows to those the person may see. It sits in the shared filter so that totals and
  // exports don't reveal what the list leaves out.
  const owner = ownerClause(ctx, 'payment', columns.user_id);
  where(owner.sql, ...owner.params);
  if (query.from) where('p.created_at >= ?', beginningOf(ctx, query.from));
  // The end is exclusive: with `to` as 2025-03-03, a payment at 23:59:59 on that day is in, and
  // one at midnight on the 4th is out.
  if (query.to) where('p.created_at < ?', endOf(ctx, query.to));
  if (query.customerId) where(source.ofCustomer, query.customerId);
  const wanted = [
    [columns.payment_method_id, query.paymentMethodId],
    [columns.status, query.status],
    [columns.user_id, query.userId],
    [columns.branch_id, query.branchId],
  ] as const;
  // An empty value sets no condition, so a `userId` of 0 doesn't filter by user.
  for (const [column, value] of wanted) if (value) where(`${column} = ?`, value);
  if (query.search?.trim()) {
    const { customer_name, reference, document_no, invoice_no } = columns;
    const others = [reference, document_no, invoice_no];
    where(...contains(query.search, { names: [customer_name], others }));
  }
  return { sql: conditions.join(' AND '), params };
}

function selectList(source: PaymentSource, names: readonly PaymentColumn[]): string {
  return names.map((name) => `${source.columns[name]} AS ${name}`).join(', ');
}

/** One SELECT for each source that the query asks for, as a UNION ALL. `select` gets the source's WHERE condition. */
function union(
  ctx: ServiceContext,
  query: PaymentsQuery,
  select: (source: PaymentSource, where: string) => string,
) {
  const parts = PAYMENT_SOURCES.filter(({ kind }) => !query.kind || kind === query.kind).map((source) => {
    const { sql, params } = paymentsFilter(ctx, source, query);
    return { sql: select(source, sql), params };
  });
  // Placeholders are positional, so the parameters must be joined in the same order as the
  // SELECTs.
  return {
    sql: parts.map(({ sql }) => sql).join(' UNION ALL '),
    params: parts.flatMap(({ params }) => params),
  };
}

function matchingRows(ctx: ServiceContext, query: PaymentsQuery, names: readonly PaymentColumn[]) {
  return union(ctx, query, (source, where) => {
    // The source names the index that suits the question: one customer's rows, or rows in the
    // order of their dates.
    const table = query.customerId ? source.byCustomer : source.byDate;
    return `SELECT ${selectList(source, names)} FROM ${table} WHERE ${where}`;
  });
}

/** All money that changed hands with customers. The totals cover every matching row, voided sales included. */
export function listPayments(ctx: ServiceContext, query: PaymentsQuery): PaymentPage {
  requireUser(ctx);
  const { page, pageSize } = pageOf(query);
  // The groups also carry their counts, so the number of rows for paging needs no query of its
  // own.
  const by_method = totalsByMethod(ctx, query);
  const count = by_method.reduce((sum, method) => sum + method.count, 0);
  const amount = by_method.reduce((sum, method) => sum + method.amount, 0);

  // The name goes into the SQL as text, so it has to be one of the known columns. An unknown one
  // leaves `sort` undefined, and the list is then newest first.
  const sort = PAYMENT_COLUMNS.find((name) => name === query.sort);
  const dir = query.dir === 'desc' ? 'DESC' : 'ASC';
  // Equal values fall back to the date and then to the key, which is unique, so a row can't change
  // places between two pages.
  const order =
    sort === 'created_at'
      ? `created_at ${dir}, key DESC`
      : `${sort ? `${sort} COLLATE NOCASE ${dir} NULLS LAST, ` : ''}${NEWEST_FIRST}`;
  // A UNION can be sorted only by columns that it selects, so the sort column is added. The set
  // drops a name that would come twice, such as `created_at`.
  const found = matchingRows(ctx, query, [
    ...new Set(['key', 'kind', 'id', 'created_at', sort ?? 'id'] as const),
  ]);
  const places = ctx.db
    .prepare<Pick<PaymentListRow, 'key' | 'kind' | 'id'>>(`${found.sql} ORDER BY ${order} LIMIT ? OFFSET ?`)
    .all(...found.params, pageSize, (page - 1) * pageSize);
  return { rows: readRows(ctx, places), total: count, page, pageSize, totals: { amount, count, by_method } };
}

function readRows(
  ctx: ServiceContext,
  places: Pick<PaymentListRow, 'key' | 'kind' | 'id'>[],
): PaymentListRow[] {
  // Ids are unique only within a source, so each table is asked just for the ids of its own kind.
  const rows = PAYMENT_SOURCES.flatMap((source) =>
    ctx.db
      .prepare<PaymentListRow>(
        `SELECT ${selectList(source, PAYMENT_COLUMNS)} FROM ${source.table} WHERE p.id IN (SELECT value FROM json_each(?))`,
      )
      .all(JSON.stringify(places.filter(({ kind }) => kind === source.kind).map(({ id }) => id))),
  );
  // The rows come back grouped by source. Looking them up by key, such as `sale:7`, restores the
  // order of the places, and a place without a row is skipped.
  const byKey = new Map(rows.map((row) => [row.key, row]));
  return places.flatMap(({ key }) => byKey.get(key) ?? []);
}

/**
 * Sums within each source first and then across the sources. Payments without a method come under
 * an empty name, and methods with the same name share one line.
 */
function totalsByMethod(ctx: ServiceContext, query: PaymentsQuery): PaymentPage['totals']['by_method'] {
  const { sql, params } = union(
    ctx,
    query,
    ({ columns, table, byCustomer }, where) =>
      `SELECT ${columns.payment_method_id} AS method_id, SUM(${columns.amount}) AS amount, COUNT(*) AS count
       FROM ${query.customerId ? byCustomer : table} WHERE ${where} GROUP BY 1`,
  );
  return ctx.db
    .prepare<PaymentPage['totals']['by_method'][number]>(
      `SELECT COALESCE(m.name, '') AS method, SUM(amount) AS amount, SUM(count) AS count
       FROM (${sql}) LEFT JOIN payment_methods m ON m.id = method_id GROUP BY 1 ORDER BY 2 DESC, 1`,
    )
    .all(...params);
}

/**
 * Headings of the file and the list columns behind them, in the order of the file. The export puts
 * the date before them and the amount after.
 */
const CSV_COLUMNS = {
  kind: 'kind',
  document: 'document_no',
  invoice: 'invoice_no',
  customer: 'customer_name',
  method: 'method',
  reference: 'reference',
  cashier: 'cashier_name',
  branch: 'branch_name',
  status: 'status',
} as const;

export function exportPaymentsCsv(ctx: ServiceContext, query: PaymentsQuery): CsvFile {
  requireUser(ctx);
  const { decimals, decimalComma } = amountNotationOf(getSettings(ctx.db));
  const texts = Object.values(CSV_COLUMNS);
  // Page and sort of the query are ignored: the file has all matching rows. `key` is selected only
  // because the order needs it.
  const { sql, params } = matchingRows(ctx, query, ['created_at', ...texts, 'amount', 'key']);
  const lines = ctx.db
    .prepare<PaymentListRow>(`${sql} ORDER BY ${NEWEST_FIRST}`)
    .all(...params)
    .map((row) => [
      clockStamp(ctx, row.created_at),
      ...texts.map((name) => row[name]),
      amountCell(row.amount, decimals),
    ]);
  return {
    csv: csvText([['date', ...Object.keys(CSV_COLUMNS), 'amount'], ...lines], decimalComma),
    rows: lines.length,
  };
}
