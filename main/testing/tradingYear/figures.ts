/*
 * Checks a shop's books by computing the same amount in several independent ways and demanding
 * that the results be equal. The SQL constants sum journal lines or source records, and
 * `assertEverythingAgrees` sets them beside reports, statements and stored balances, throwing at
 * the first difference. It begins with the present balances from `balancesOf`, then goes back over
 * the month ends that `monthsOf` yields, and finishes with the closing statements. Ledger balances
 * are debit less credit, so what the shop owes is negative until its sign is turned.
 */
import assert from 'node:assert/strict';
import { addDays } from '../../../shared/days.ts';
import { DEBT_BUCKETS } from '../../../shared/receivables/credit.ts';
import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import { listAssets } from '../../services/banking/assets.ts';
import { DEPOSITS } from '../../services/dataReset/openAccounts.ts';
import { buildEndOfDay } from '../../services/endOfDay/summary.ts';
import { OWED_BY_STAFF } from '../../services/hr/pay/overpaid.ts';
import { accountTotals, balanceByNature } from '../../services/ledger/totals.ts';
import { sum } from '../../services/reports/query.ts';
import { runReport } from '../../services/reports/runReport.ts';
import { endOf } from '../../services/settings/clock.ts';
import { assertConsistent, looseBatches } from '../consistency.ts';
import type { Shop } from '../shop.ts';
import { tillOf } from '../till.ts';

/** What the drawers took in, as the ledger has it. Everything else that moves cash goes past them. */
const THROUGH_DRAWERS = `
  SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  JOIN accounts a ON a.id = l.account_id WHERE a.code = '1000' AND e.entry_date <= ?
    AND e.reference_type NOT IN ('cheque', 'fixed_asset')
    -- Most takings go to the bank after their drawer was counted.
    AND (e.reference_type <> 'banking' OR EXISTS (
      SELECT 1 FROM cash_movements WHERE reference_type = 'banking' AND reference_id = e.id))
    -- What the owner put in or took out by hand.
    AND NOT EXISTS (SELECT 1 FROM journal_lines o JOIN accounts c ON c.id = o.account_id WHERE o.entry_id = e.id AND c.code = '3000')
    AND NOT (e.reference_type IN ('expense', 'expense_reversal')
      AND e.reference_id IN (SELECT id FROM expenses WHERE shift_id IS NULL))`;
/**
 * Binds one moment twice. A shift closed exactly then still counts as open, which fits IN_DRAWERS,
 * where only shifts closed before it are summed. A shift without a closing time is not counted,
 * since a comparison with NULL is never true.
 */
const OPEN_SHIFTS = `SELECT COUNT(*) FROM cash_shifts WHERE opened_at < ?1 AND closed_at >= ?1`;
/** What the drawers took in, without what was put in or taken out by hand, which has no entry. */
const IN_DRAWERS = `
  SELECT (SELECT TOTAL(actual_cash - opening_float) FROM cash_shifts WHERE closed_at < ?1)
    - TOTAL(iif(m.kind = 'cash_in', m.amount, -m.amount))
  FROM cash_movements m JOIN cash_shifts s ON s.id = m.shift_id AND m.created_at <= s.closed_at AND s.closed_at < ?1
  WHERE m.kind <> 'float' AND m.reference_type IS NULL`;

/**
 * Sales, stock issues and repairs post exactly the cost of the goods that they move, and of the cloth in a dress. Voids
 * and returns are left out: the components of a set come back at what they cost by then.
 */
const STOCK_MOVED = `
  SELECT (SELECT TOTAL(ROUND(quantity * unit_cost)) FROM stock_movements
      WHERE reference_type IN ('stock_issue', 'repair_job'))
    -- Far above 0, a half is always rounded up.
    + (SELECT TOTAL(ROUND(after_quantity * unit_cost + 1e9) - ROUND(before_quantity * unit_cost + 1e9))
      FROM stock_movements WHERE movement_type = 'sale')
    - (SELECT TOTAL(ROUND(quantity * cost_price)) FROM sale_items WHERE source_kind = 'atelier_order')`;
/**
 * The ledger side of STOCK_MOVED. Goods that leave credit the account, so both figures are
 * negative: a sale that takes stock worth 500 down to 300 gives -200 in each.
 */
const STOCK_POSTED = `
  SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  JOIN accounts a ON a.id = l.account_id
  WHERE a.code = '1200' AND e.reference_type IN ('sale', 'stock_issue', 'repair_job_part')`;

/** Tax collected, and tax paid on purchases, lie on one account. */
const TAX_POSTED = `
  SELECT TOTAL(l.credit - l.debit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  WHERE l.posted_as = '2100' AND e.entry_date BETWEEN ? AND ?`;

/** What was sold and taken back, without tax and discounts. */
const TURNOVER_POSTED = `
  SELECT TOTAL(l.credit - l.debit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  WHERE l.posted_as IN ('4000', '4200') AND e.reference_type IN ('sale', 'sale_reversal', 'sale_return')
    AND e.entry_date BETWEEN ? AND ?`;

/**
 * A reversal credits what its expense debited, so the two cancel out if both dates lie in the
 * period, and otherwise each counts in its own.
 */
const EXPENSES_POSTED = `
  SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  JOIN accounts a ON a.id = l.account_id
  WHERE a.type = 'expense' AND e.reference_type IN ('expense', 'expense_reversal') AND l.posted_as <> '6100'
    AND e.entry_date BETWEEN ? AND ?`;

/**
 * A payment debits what is owed and so counts as positive; a credit under the same reference types
 * lowers the sum.
 */
const SUPPLIERS_PAID = `
  SELECT TOTAL(l.debit - l.credit) FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  WHERE l.posted_as = '2000' AND e.reference_type IN ('supplier_payment', 'cheque') AND e.entry_date BETWEEN ? AND ?`;

/** Expenses of another day than the one on which a drawer pays them, which no supplier's statement has. */
const EXPENSES_OWED = `
  SELECT TOTAL(l.credit - l.debit) AS owed FROM journal_lines l JOIN journal_entries e ON e.id = l.entry_id
  WHERE l.posted_as = '2000' AND e.reference_type = 'cash_shift' AND e.entry_date <= ?`;

/** What the business owes and is owed, in the ledger and in the records. */
export function balancesOf(shop: Shop): Record<string, Record<string, number>> {
  const { value, ledger } = tillOf(shop);
  const balances = ledger();
  // An account without an entry in the ledger's result counts as 0. Credit balances are turned
  // with `0 - x` rather than `-x`, which would make -0 of an empty account.
  const balance = (code: string) => balances[code] ?? 0;
  const deposits = Object.entries(DEPOSITS).map(([name, sql]) => [name, value(sql)] as const);
  // Assets of another status are left out, so the figures agree only if nothing of those remains
  // on 1500 and 1510 together.
  const assets = listAssets(shop.ctx()).filter(({ status }) => status === 'active');
  return {
    [`What customers paid in advance (${deposits.join(', ')})`]: {
      ledger: 0 - balance('2200'),
      documents: deposits.reduce((held, [, amount]) => held + amount, 0),
    },
    'What customers owe': {
      ledger: balance('1100'),
      accounts: value('SELECT TOTAL(account_balance) FROM customers'),
    },
    'What suppliers are owed': {
      ledger: 0 - balance('2000'),
      accounts: value('SELECT TOTAL(balance) FROM suppliers'),
    },
    'What staff owe': {
      ledger: balance('1300'),
      loans: value(OWED_BY_STAFF),
    },
    'Fixed assets': { ledger: balance('1500') + balance('1510'), register: sum(assets, 'book_value') },
  };
}

/** The ledger of one shop, from its first day to `day`, beside its documents, its stock, its drawers and its reports. */
export async function assertEverythingAgrees(shop: Shop, from: string, day: string): Promise<void> {
  const { value, ledger } = tillOf(shop);
  assertConsistent(shop.db);
  assert.deepEqual(looseBatches(shop.db), []);

  // Compares without tolerance, so a difference of a single unit fails. NaN fails too, as it
  // equals nothing, not even itself. The message lists all the figures, to show which one stands
  // apart.
  const agree = (what: string, figures: Record<string, number>) => {
    const [first, ...others] = Object.values(figures);
    assert.ok(
      others.every((figure) => figure === first),
      `${what} on ${day}: ${JSON.stringify(figures)}`,
    );
  };
  const balances = ledger();
  const balance = (code: string) => balances[code] ?? 0;
  // Without dates a report covers the whole period. `total` may hand on undefined for them,
  // because a default parameter then still applies.
  const report = (key: string, since = from, to = day) =>
    runReport(shop.ctx(), key, { from: since, to, limit: 10_000 });
  const total = (key: string, column: string, since?: string, to?: string) =>
    report(key, since, to).totals?.[column] ?? 0;

  for (const [what, figures] of Object.entries(balancesOf(shop))) agree(what, figures);
  // What was sent or declared a week ago still holds, whatever was voided or returned since.
  const months = monthsOf(from, day);
  // The set drops repeated dates, since the last month ends on `day` itself. For 2024-01-01 to
  // 2024-03-10 it holds 31 January, 29 February, 10 March and 3 March.
  for (const on of new Set([...months.map(([, last]) => last), addDays(day, -7), day])) {
    const owed = (code: string) => accountTotals(shop.ctx(), { to: on, code })[0]!;
    // `table` and `balance` become part of the SQL text, and `table` may even carry a WHERE
    // clause, so they must stay literals written in this function.
    const statements = (who: 'customerId' | 'supplierId', table: string, balance: string) => {
      const parties = shop.db
        .prepare<{ id: number; name: string; balance: number }>(
          `SELECT id, name, ${balance} AS balance FROM ${table}`,
        )
        .all();
      const closings = parties.map(({ id, name, balance }) => {
        const { closing } = runReport(shop.ctx(), 'contact_statement', { from, to: on, [who]: id }).meta;
        // The stored balance is the present one, so it can be held against a statement only on the
        // last day. For earlier dates just the sum of the closings is compared with the ledger.
        if (on === day) agree(`The account of ${name}`, { statement: Number(closing), balance });
        return { closing: Number(closing) };
      });
      return sum(closings, 'closing');
    };
    agree(`The statements of customers up to ${on}`, {
      ledger: balanceByNature('asset', owed('1100')),
      statements: statements('customerId', 'customers WHERE is_walk_in = 0', 'account_balance'),
    });
    // If the account stands at 900 and 100 of it came from drawers paying expenses of another day,
    // the statements must add up to 800.
    agree(`The statements of suppliers up to ${on}`, {
      ledger:
        balanceByNature('liability', owed('2000')) -
        shop.db.prepare<{ owed: number }>(EXPENSES_OWED).get(on)!.owed,
      statements: statements('supplierId', 'suppliers', 'balance'),
    });
  }
  // The report keeps credit in a column of its own: 300 owed and 50 in credit must match a ledger
  // balance of 250.
  agree('What customers owe', {
    ledger: balance('1100'),
    report: total('receivables', 'balance') - total('receivables', 'in_credit'),
  });
  // Once the customer and the balance are taken out, `ages` holds the remaining columns, of which
  // only the buckets are added up.
  for (const { customer, balance, ...ages } of report('receivables').rows)
    agree(`The ages of what ${customer} owes`, {
      balance: Number(balance),
      ages: DEBT_BUCKETS.reduce((owed, bucket) => owed + Number(ages[bucket]), 0),
    });
  // Subtracting turns the credit balances round: -120 and -30 give 150 due.
  agree('Payroll taxes', {
    ledger: ['2410', '2420', '2430', '2440'].reduce((owed, code) => owed - balance(code), 0),
    due: sum(await shop.call('payroll.remittancesDue'), 'outstanding'),
  });
  for (const [, on] of months) {
    const end = endOf(shop.ctx(), on);
    // A restored backup may open a shift again that was closed by then.
    if (value(OPEN_SHIFTS, end) === 0)
      agree(`Cash in the drawers up to ${on}`, {
        ledger: value(THROUGH_DRAWERS, on),
        shifts: value(IN_DRAWERS, end),
      });
  }
  // Neither query has a date limit, so this covers all movements on record.
  agree('The cost of goods that moved', { ledger: value(STOCK_POSTED), movements: value(STOCK_MOVED) });
  // The whole period comes first, then each month, because an amount dated in the wrong month
  // would cancel out in the total.
  for (const [since, to] of [[from, day] as const, ...months]) {
    const period = `from ${since} to ${to}`;
    agree(`Expenses ${period}`, {
      ledger: value(EXPENSES_POSTED, since, to),
      report: total('expenses', 'amount', since, to),
    });
    agree(`Payments to suppliers ${period}`, {
      ledger: value(SUPPLIERS_PAID, since, to),
      report: total('supplier_payments', 'amount', since, to),
    });
    // The ledger figure is already net of tax paid on purchases, so that is taken off both
    // reports: 700 collected and 200 paid must leave 500 everywhere.
    const purchases = total('purchase_tax', 'tax', since, to);
    agree(`Tax ${period}`, {
      ledger: value(TAX_POSTED, since, to),
      rates: total('tax_summary', 'tax_due', since, to) - purchases,
      months: total('tax_periods', 'tax_due', since, to) - purchases,
    });
    // Returns are debited in the ledger but stand in a separate column of the reports: 1,000 sold
    // and 150 returned make 850.
    agree(`Turnover ${period}`, {
      ledger: value(TURNOVER_POSTED, since, to),
      rates: total('tax_summary', 'taxable', since, to) - total('tax_summary', 'returned', since, to),
      months: total('tax_periods', 'taxable', since, to) - total('tax_periods', 'returned', since, to),
    });
  }

  const endOfDayOf = (params = {}) =>
    buildEndOfDay(shop.ctx(), eodConfig(params), day, { at: new Date(), syncs: false });
  const endOfDay = endOfDayOf();
  // Builds the same summary once for each branch that the whole one lists, so that the parts can
  // be added up.
  const branches = endOfDay.branches.map(({ id }) => endOfDayOf({ branch_ids: [id] }));
  agree('The branches at the end of the day', {
    whole: endOfDay.profit.net_profit + endOfDay.deposits.total,
    parts: branches.reduce((sum, { profit, deposits }) => sum + profit.net_profit + deposits.total, 0),
  });
  // Comparing with an empty list, rather than counting, puts the failed checks themselves into the
  // error message. Checks of any other status may remain.
  assert.deepEqual(
    endOfDay.checks.filter(({ status }) => status === 'error'),
    [],
  );

  const trial = await shop.call('accounting.trialBalance', { to: day });
  agree('The trial balance', { debits: sum(trial, 'debit'), credits: sum(trial, 'credit') });
  const profit = await shop.call('accounting.profitLoss', { from, to: day });
  const sheet = await shop.call('accounting.balanceSheet', { to: day });
  agree('The balance sheet', {
    assets: sheet.totalAssets,
    claims: sheet.totalLiabilities + sheet.totalEquity,
  });
  // Equity less what was paid in is what was earned since the first entry, so `from` must not be
  // later than the first profit or loss. Equity of 1,500 with 1,000 paid in means a profit of 500.
  agree('Profit', { statement: profit.netProfit, balanceSheet: sheet.totalEquity - equityPaidIn(balance) });

  // The first query has no dates while the reports do, so every sale that is not voided must lie
  // between `from` and `day`.
  agree('Takings', {
    sales: value(`SELECT TOTAL(total) FROM sales WHERE status <> 'voided'`),
    daily: total('sales_daily', 'gross'),
    list: total('sales_list', 'total'),
    products: total('sales_by_product', 'revenue'),
    // What was sold online went through no drawer.
    shifts:
      total('shift_summary', 'net') +
      value(`SELECT TOTAL(total) FROM sales WHERE source = 'woocommerce' AND status <> 'voided'`),
  });
}

/** What a month's tax return says. Whatever is voided, returned or entered later belongs to a later one. */
export function taxReturn(shop: Shop, month: string) {
  // No month has more than 31 days, so 31 days after its first is always in the next one:
  // 2024-02-01 leads to 2024-03-03, and the day before 2024-03-01 gives 29 February.
  const nextMonth = addDays(`${month}-01`, 31).slice(0, 7);
  const days = { from: `${month}-01`, to: addDays(`${nextMonth}-01`, -1) };
  return ['tax_summary', 'purchase_tax'].map((key) => runReport(shop.ctx(), key, days).rows);
}

/**
 * Both accounts carry credit balances, so -1,000 and 0 give 1,000.
 */
function equityPaidIn(balance: (code: string) => number): number {
  return 0 - balance('3000') - balance('3100');
}

/** The first and last day of each month of a period, also of those that were closed long ago. */
function monthsOf(from: string, to: string): (readonly [string, string])[] {
  const months: (readonly [string, string])[] = [];
  // Dates written as YYYY-MM-DD sort as text in the order of time. If `from` is after `to`, the
  // list stays empty.
  for (let first = from; first <= to; ) {
    const next = `${addDays(`${first.slice(0, 7)}-01`, 31).slice(0, 7)}-01`;
    // The earlier of the month's end and `to` closes the span, and only the first may begin
    // mid-month: 2024-01-15 to 2024-02-10 gives 15 to 31 January, then 1 to 10 February.
    months.push([first, [addDays(next, -1), to].sort()[0]!]);
    first = next;
  }
  return months;
}
