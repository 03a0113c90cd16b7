/*
 * Gathers one local day of trade into a single object: sales, tills, categories, payments,
 * deposits, expenses, profit, returns and shifts, with checks on top. The date first becomes a
 * Day, whose SQL conditions are spliced into the queries here, so that they agree on the window
 * and the branches. Totals for sales, expenses and returns are read before the rest because the
 * profit is worked out from them. The finished figures then go to the checks, and the worst
 * outcome of those becomes the status of the whole day.
 */
import { knownZone } from '../../../shared/days.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { EndOfDayConfig } from '../../../shared/reports/endOfDay.ts';
import type { ServiceContext } from '../../context.ts';
import { FORMER_IDS } from '../../db/madeHere.ts';
import { IS_MONEY } from '../receivables/paymentSources.ts';
import { expensesInStock, undoneByReturns } from '../reports/businessFigures.ts';
import { VOIDED_AT } from '../reports/queries/conditions.ts';
import { percent, select, selectOne } from '../reports/query.ts';
import {
  CASHIER,
  CASHIER_NAME,
  categoryName,
  lookUp,
  PAYMENTS_MADE,
  Sql,
  sql,
  userName,
} from '../reports/sql.ts';
import { computerNames } from '../settings/computerNames.ts';
import { getSettings } from '../settings/settings.ts';
import { type Moment, reconcile, worstStatus } from './checks.ts';
import { type Day, dayOf } from './day.ts';
import type { EndOfDayFigures, EndOfDaySummary } from './records.ts';

type Branch = EndOfDaySummary['branches'][number];

/** One local day's figures with their checks, as they stand at the moment `at`. A long read. */
export function buildEndOfDay(
  ctx: ServiceContext,
  config: EndOfDayConfig,
  date: string,
  { at, syncs, computer }: Moment,
): EndOfDaySummary {
  const settings = getSettings(ctx.db);
  // The shop's own time zone decides where the day begins and ends, so a sale shortly after local
  // midnight belongs to the new day even if the UTC date has not changed yet.
  const day = dayOf(date, settings.timezone, config.branch_ids);
  const all = select<Branch>(
    ctx,
    sql`SELECT id, name FROM branches WHERE deleted_at IS NULL ORDER BY is_default DESC, name`,
  );
  // An empty list of ids stands for the whole shop. The filter keeps the order of the query, so
  // the default branch still comes first among the chosen ones, and the id of a deleted branch
  // matches nothing.
  const branches =
    config.branch_ids.length > 0 ? all.filter(({ id }) => config.branch_ids.includes(id)) : all;

  const summary = salesTotals(ctx, day);
  const expenses = expensesOf(ctx, day);
  const returns = returnsOf(ctx, day);
  // Returns give back tax and cost as well as revenue. Say sales come to 1,075 with 75 tax and a
  // cost of 600, and a return of 215 holds 15 tax and a cost of 120. Refunds are then 200, net
  // revenue 1,075 - 75 - 200 = 800, cost 480 and gross profit 320.
  const undone = undoneByReturns(ctx, day.made('r'));
  const refunds = returns.total - undone.tax;
  const net_revenue = summary.net - summary.tax - refunds;
  const cost = summary.cost - undone.cost;
  const gross_profit = net_revenue - cost;
  // This part is added back to the net profit below: a gross profit of 320 with expenses of 100,
  // of which 40 are in stock, leaves 260.
  const into_stock = expensesInStock(ctx, day.entries);
  // Sales stored under a former id are moved to the present computer's id, or one machine would
  // show up as several tills. Without a known computer the stored ids are grouped as they are.
  const till = computer
    ? sql`iif(s.device_id IN (${new Sql(FORMER_IDS)}), ${computer.device_id}, s.device_id)`
    : sql`s.device_id`;
  // Whether there are rows per branch depends on `all`, not on the chosen branches: a shop with
  // one branch gets none, while one branch picked out of three still gets its row. A till takes
  // the first name found: the computer's own, the latest in `lan_devices`, the one in the
  // settings, then its bare id. Without a computer the comparison is with NULL, which never holds,
  // so the search moves on. A shift belongs to the day if it overlaps it, so one open from 20:00
  // to 02:00 is listed on both days.
  const figures: EndOfDayFigures = {
    summary,
    by_branch: all.length > 1 ? branches.map((branch) => branchFigures(ctx, day, branch)) : [],
    by_till: salesBy(
      ctx,
      day,
      till,
      sql`iif(${till} = ${computer?.device_id ?? null}, ${computer?.name ?? null}, NULL),
        (SELECT name FROM lan_devices WHERE device_id = s.device_id ORDER BY id DESC LIMIT 1),
        (SELECT value FROM json_each(${JSON.stringify(computerNames(ctx.db))}) WHERE key = s.device_id), s.device_id`,
    ),
    categories: select<EndOfDayFigures['categories'][number]>(
      ctx,
      sql`SELECT ${categoryName('c.id')} AS name, ${SOLD}
      FROM ${LINES} LEFT JOIN products p ON p.id = i.product_id LEFT JOIN categories c ON c.id = p.category_id
      WHERE ${day.sales} GROUP BY c.id ORDER BY revenue DESC`,
    ).map((row) => ({ ...row, share: percent(row.revenue, summary.net) })),
    payments: select(
      ctx,
      sql`SELECT m.name, ${PAYMENTS_MADE} AS count, SUM(p.amount) AS amount
      FROM sales s CROSS JOIN sale_payments p ON p.sale_id = s.id CROSS JOIN payment_methods m ON m.id = p.payment_method_id
      WHERE ${day.sales} GROUP BY m.id ORDER BY amount DESC`,
    ),
    deposits: depositsOf(ctx, day),
    gift_cards: selectOne(
      ctx,
      sql`SELECT TOTAL(l.debit - l.credit) FILTER (WHERE l.posted_as = '1000') AS by_cash,
        TOTAL(l.debit - l.credit) FILTER (WHERE l.posted_as = '1010') AS by_bank
      FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
      WHERE ${day.entries} AND e.reference_type = 'gift_card'`,
    ),
    expenses,
    profit: {
      net_revenue,
      refunds,
      cost,
      gross_profit,
      expenses: expenses.total,
      into_stock,
      net_profit: gross_profit - expenses.total + into_stock,
    },
    cashiers: salesBy(ctx, day, CASHIER, CASHIER_NAME),
    products: select(
      ctx,
      // A line may be called after the variant or a guest's share of the dish.
      sql`SELECT COALESCE(${lookUp('products', 'i.product_id')}, i.name) AS name, ${SOLD}
      FROM ${LINES} WHERE ${day.sales}
      GROUP BY COALESCE(i.product_id, i.name) ORDER BY revenue DESC LIMIT ${config.top}`,
    ),
    returns,
    shifts: select(
      ctx,
      sql`SELECT COALESCE(${userName('h.user_id')}, '') AS name, h.opened_at, h.closed_at,
        h.expected_cash AS expected, h.actual_cash AS counted, h.difference
      FROM cash_shifts h
      WHERE h.opened_at < ${day.window.end} AND (h.closed_at IS NULL OR h.closed_at >= ${day.window.start}) AND ${day.live('h')}
      ORDER BY h.opened_at`,
    ),
    cash_outside_shifts: cashOutsideShifts(ctx, day),
  };
  // Needs the complete figures, since it holds them against the books of the same day; nothing may
  // change them afterwards.
  const checks = reconcile(ctx, day, figures, { at, syncs });
  // The configured sections are only passed on: the figures are worked out in full whichever are
  // chosen. A time zone that is not known is given as null.
  return {
    date,
    timezone: knownZone(settings.timezone) ?? null,
    window: day.window,
    business: settings.business_name,
    currency: settings.currency,
    decimals: settings.decimal_places,
    branches,
    sections: config.sections,
    ...figures,
    checks,
    status: worstStatus(checks),
  };
}

/**
 * In SQLite a CROSS JOIN fixes the order of the loops, so the sales of the day are found first and
 * their items after that. Queries that use this rely on the aliases `s` and `i`.
 */
const LINES = sql`sales s CROSS JOIN sale_items i ON i.sale_id = s.id`;
/**
 * Rounding to six places drops the residue of adding binary fractions: 0.1 + 0.2 becomes 0.3
 * again. SUM may be used here because a group has at least one row.
 */
const SOLD = sql`ROUND(SUM(i.quantity), 6) AS quantity, SUM(i.line_total) AS revenue`;

/** Gross sales less discounts plus tax are the total. The stored subtotals leave out the tax of full prices. */
function salesTotals(ctx: ServiceContext, day: Day): EndOfDayFigures['summary'] {
  // TOTAL gives 0 where SUM would give NULL, so a day without sales still has numbers. Gross is
  // worked back from the total: 1,075 with 75 tax and 100 discount is 1,100 gross. Walk-in
  // customers are not counted as customers. Payments on account sit in a subquery of their own,
  // because a join would multiply them by the sales.
  const sums = selectOne<Omit<EndOfDayFigures['summary'], 'profit' | 'average'>>(
    ctx,
    sql`SELECT COUNT(*) AS transactions,
      TOTAL(s.total - s.tax_total + s.discount_total) AS gross, TOTAL(s.discount_total) AS discount, TOTAL(s.tax_total) AS tax, TOTAL(s.total) AS net,
      TOTAL(s.cost_total) AS cost, TOTAL(s.paid_total) AS paid, TOTAL(s.balance_due) AS owing,
      COUNT(DISTINCT s.customer_id) FILTER (WHERE ${lookUp('customers', 's.customer_id', 'is_walk_in')} = 0) AS customers,
      (SELECT TOTAL(p.amount) FROM customer_payments p WHERE ${day.made('p')}
        AND ${new Sql(IS_MONEY)}) AS collected_on_account
    FROM sales s WHERE ${day.sales}`,
  );
  // A day without sales would divide zero by zero and give NaN.
  const average = sums.transactions ? roundMoney(sums.net / sums.transactions) : 0;
  // This profit does not know of returns. With the sales above it is 1,075 - 75 - 600 = 400, and
  // only the profit section of the caller takes it down to 320.
  return { ...sums, profit: sums.net - sums.tax - sums.cost, average };
}

/**
 * One row for each value of `group`, best seller first. The unary plus leaves the value alone but
 * keeps SQLite from using an index on that column for the grouping, which would lead it away from
 * the day's sales. `names` is read from some row of the group, so it must hold for the whole
 * group; that is why a till's name is tested against the merged id.
 */
function salesBy(ctx: ServiceContext, day: Day, group: Sql, names: Sql): EndOfDayFigures['cashiers'] {
  return select(
    ctx,
    sql`SELECT COALESCE(${names}, '') AS name, COUNT(*) AS transactions, SUM(s.total) AS net
    FROM sales s WHERE ${day.sales} GROUP BY +${group} ORDER BY net DESC`,
  );
}

function branchFigures(
  ctx: ServiceContext,
  day: Day,
  { id, name }: Branch,
): EndOfDayFigures['by_branch'][number] {
  // An aggregate without GROUP BY yields a row even when nothing matches, so a quiet branch is
  // listed with zeros. Expenses are summed apart from the sales so that neither multiplies the
  // other.
  return selectOne(
    ctx,
    sql`SELECT ${name} AS name, COUNT(*) AS transactions, TOTAL(s.total) AS net,
      (SELECT TOTAL(e.amount) FROM expenses e WHERE ${day.expenses} AND e.branch_id = ${id}) AS expenses
    FROM sales s WHERE ${day.sales} AND s.branch_id = ${id}`,
  );
}

/** Money held for a customer: deposits on work, and what was paid on lay-bys. */
function depositsOf(ctx: ServiceContext, day: Day): EndOfDayFigures['deposits'] {
  // A receipt has one row for each way it was paid, and its uuid ties these together. Voided
  // receipts and refunded lay-by payments drop out, as that money is no longer held.
  const taken = sql`(
    SELECT r.uuid AS payment, p.payment_method_id, p.amount
    FROM deposit_receipts r JOIN deposit_receipt_payments p ON p.receipt_id = r.id
    WHERE ${day.made('r')} AND r.legacy = 0 AND r.status <> 'voided'
    UNION ALL SELECT l.id, l.payment_method_id, l.amount FROM layby_payments l
    WHERE ${day.during('l.created_at')} AND ${day.inBranches('l')} AND l.refunded_at IS NULL)`;
  // A deposit of 5,000 paid as 3,000 cash and 2,000 by transfer counts as one here and once under
  // both methods, so the counts by method can add up to more than this one. The amounts do agree.
  return {
    ...selectOne<{ count: number; total: number }>(
      ctx,
      sql`SELECT COUNT(DISTINCT payment) AS count, TOTAL(amount) AS total FROM ${taken}`,
    ),
    by_method: select(
      ctx,
      sql`SELECT m.name, COUNT(DISTINCT payment) AS count, SUM(amount) AS amount
      FROM ${taken} JOIN payment_methods m ON m.id = payment_method_id GROUP BY m.id ORDER BY amount DESC`,
    ),
  };
}

function expensesOf(ctx: ServiceContext, day: Day): EndOfDayFigures['expenses'] {
  // This fragment ends in its WHERE, so what follows it may only group, sort or limit.
  const categorised = sql`expenses e JOIN expense_categories c ON c.id = e.category_id WHERE ${day.expenses}`;
  // NULLIF turns an empty description into NULL, so that the reference number can take its place
  // in the list of the largest.
  return {
    ...selectOne<{ count: number; total: number }>(
      ctx,
      sql`SELECT COUNT(*) AS count, TOTAL(e.amount) AS total FROM expenses e WHERE ${day.expenses}`,
    ),
    by_category: select(
      ctx,
      sql`SELECT c.name, COUNT(*) AS count, SUM(e.amount) AS amount
      FROM ${categorised} GROUP BY c.id ORDER BY amount DESC`,
    ),
    largest: select(
      ctx,
      sql`SELECT COALESCE(NULLIF(e.description, ''), e.reference_no, '') AS description,
        c.name AS category, e.amount
      FROM ${categorised} ORDER BY e.amount DESC LIMIT 5`,
    ),
  };
}

/**
 * Cash that somebody took from a customer, or gave back, without a shift that expects it. Only the audit log knows who
 * voided a sale: the sale names whoever approved that.
 */
function cashOutsideShifts(ctx: ServiceContext, day: Day): EndOfDayFigures['cash_outside_shifts'] {
  // Money taken is positive and money given back negative. Grouping by the sign as well keeps the
  // two apart: somebody who took 500 and paid out 200 gets two rows, not one of 300. Sorting by
  // the absolute amount lets a large payout rank with a large receipt. A return without a refund
  // method counts as cash. The audit log stores ids as text, hence the casts.
  return select(
    ctx,
    sql`SELECT COALESCE(${userName('c.user_id')}, '') AS name, SUM(c.amount) AS amount
    FROM (
      SELECT p.user_id, p.amount FROM customer_payments p JOIN payment_methods m ON m.id = p.payment_method_id
      WHERE ${day.made('p')} AND p.shift_id IS NULL AND m.kind = 'cash'
      UNION ALL
      SELECT r.user_id, -r.payout FROM sale_returns r LEFT JOIN payment_methods m ON m.id = r.refund_method_id
      WHERE ${day.made('r')} AND r.shift_id IS NULL AND r.payout > 0 AND COALESCE(m.kind, 'cash') = 'cash'
      UNION ALL
      SELECT a.user_id, -(a.after_json ->> 'cash_outside_shifts') FROM sales s
      CROSS JOIN audit_logs a ON a.entity = 'sale' AND a.entity_id = CAST(s.id AS TEXT) AND a.action = 'sale.voided'
      WHERE s.status = 'voided' AND ${day.during(VOIDED_AT)} AND ${day.inBranches('s')}
        AND a.after_json ->> 'cash_outside_shifts' > 0
      UNION ALL
      SELECT a.user_id, -(a.after_json ->> 'cash_outside_shifts') FROM deposit_receipts d
      CROSS JOIN audit_logs a ON a.entity = 'deposit_receipt' AND a.entity_id = CAST(d.id AS TEXT) AND a.action = 'deposit.voided'
      WHERE d.status = 'voided' AND ${day.during('d.voided_at')} AND ${day.inBranches('d')}
        AND a.after_json ->> 'cash_outside_shifts' > 0
      UNION ALL
      SELECT a.user_id, -(a.after_json ->> 'cash_outside_shifts') FROM audit_logs a
      CROSS JOIN layby_payments l ON l.id = a.after_json ->> 'payment_id'
      WHERE a.action = 'layby.payment_voided' AND ${day.during('a.created_at')} AND ${day.inBranches('l')}
      UNION ALL
      SELECT a.user_id, -(a.after_json ->> 'cash_outside_shifts') FROM audit_logs a
      WHERE a.action = 'giftcard.voided' AND ${day.during('a.created_at')} AND ${day.inBranches('a')}
        AND a.after_json ->> 'cash_outside_shifts' > 0
    ) c GROUP BY c.user_id, c.amount > 0 ORDER BY ABS(SUM(c.amount)) DESC`,
  );
}

function returnsOf(ctx: ServiceContext, day: Day): EndOfDayFigures['returns'] {
  // Both subqueries give exactly one row, so joining them without a condition gives one row too,
  // with zeros on a day that has neither. A void counts on the day it was made: a sale of Monday
  // voided on Tuesday is in Tuesday's figures.
  return selectOne(
    ctx,
    sql`SELECT * FROM
    (SELECT COUNT(*) AS count, TOTAL(r.refund_total) AS total FROM sale_returns r WHERE ${day.made('r')}),
    (SELECT COUNT(*) AS voids, TOTAL(s.total) AS voided_total FROM sales s
     WHERE s.status = 'voided' AND ${day.during(VOIDED_AT)} AND ${day.inBranches('s')})`,
  );
}
