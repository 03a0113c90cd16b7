/*
 * Trades for three days in a test shop, then checks that figures reached by different routes are
 * the same. The same period is read through the reports, the dashboard, the insights, the end of
 * day, the shift reports and the ledger, and each group of figures goes to `agree`. All trading
 * comes before the first reading, because a sale made in between would show in some figures and
 * not in others.
 */
import { expect, onTestFinished, test } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import { eodConfig } from '../../../shared/reports/endOfDay.ts';
import type { ReportParams } from '../../../shared/reports/report.ts';
import { addRow } from '../../testing/addRow.ts';
import { today } from '../../testing/today.ts';
import { TradingShop } from '../../testing/tradingShop.ts';
import type { EndOfDaySummary } from '../endOfDay/records.ts';
import { buildEndOfDay } from '../endOfDay/summary.ts';
import { sum } from './query.ts';
import { runReport } from './runReport.ts';

test.each([20_260_101, 42])(
  'the dashboard, the reports, the end of day, the shifts and the ledger agree on trading days %i',
  async (seed) => {
    // The test may run across midnight, and the shop's day need not be the UTC day.
    const days = [-1, 0, 1, 2].map((offset) => addDays(today(), offset));
    // Four days in all: if today is 10 March, the period runs from 9 to 12 March.
    const period = { from: days[0]!, to: days.at(-1)! };
    const trading = new TradingShop(seed);
    const { shop, till } = trading;
    onTestFinished(() => shop.close());
    await shop.call('settings.update', { timezone: 'Africa/Lagos' });
    await trading.stockUp();
    for (let day = 0; day < 3; day++) await trading.tradeOneDay();
    // Gives the expenses a figure other than zero, which `agree` insists on, on a day inside the
    // period.
    addRow(shop.db, 'expenses', { amount: 4321, expense_date: days[1]! });
    // Trading varies with the seed, so this makes sure that the awkward cases did happen. Without
    // a void or a return, the figures below could agree without having been put to the test.
    expect([...trading.done.keys()]).toEqual(
      expect.arrayContaining([
        'void',
        'credit',
        'payment on account',
        'return by cash',
        'return by credit',
        'work handed over',
      ]),
    );

    // Reports are run directly here, without the IPC schema, and over the whole period unless a
    // parameter changes it.
    const report = (key: string, params: ReportParams = {}) =>
      runReport(shop.ctx(), key, { ...period, ...params });
    // Reads one column of a report's totals; a report without totals fails the test here.
    const total = (key: string, column: string, params?: ReportParams) =>
      report(key, params).totals![column]!;
    // The end of day knows single days only, so one is built for each day and `endOfDay` adds up
    // the figure asked for.
    const summaries = days.map((day) =>
      buildEndOfDay(shop.ctx(), eodConfig({}), day, { at: new Date(), syncs: false }),
    );
    const endOfDay = (figure: (summary: EndOfDaySummary) => number) =>
      sum(
        summaries.map((day) => ({ value: figure(day) })),
        'value',
      );
    // The shift reports are fetched for the shifts that this report lists, so a shift missing from
    // it would leave the shift figures short of the others.
    const shiftIds = report('shift_summary').rows.map(({ shift_id }) => Number(shift_id));
    const shifts = await Promise.all(shiftIds.map((id) => shop.call('cash.shiftReport', { id })));
    const ledger = till.ledger();
    const dashboard = await shop.call('dashboard.summary', period);
    const people = await shop.call('dashboard.exceptions', period);
    const insights = await shop.call('dashboard.insights', period);
    const salesPage = await shop.call('sales.summary', period);
    const pulse = (key: string) => insights.pulse.find((metric) => metric.key === key)!.value;
    // Takes the first figure as the measure for the rest. It must not be zero, since sources that
    // all found nothing would agree as well. Both sides are objects with the same keys, so a
    // failure shows by name which sources are off.
    const agree = (figures: Record<string, number>) => {
      const first = Object.values(figures)[0]!;
      expect(first).not.toBe(0);
      expect(figures).toEqual(Object.fromEntries(Object.keys(figures).map((source) => [source, first])));
    };

    // Honest days pass every check, whatever was paid on account or returned since.
    expect(summaries.flatMap(({ checks }) => checks.filter(({ status }) => status === 'error'))).toEqual([]);

    // What was sold, voided sales left out and returns not deducted. `rungUp` comes from the sales
    // that the test itself made, which ties the others to something outside the reports. The
    // column is called gross, net, total or revenue depending on the report, but the amount must
    // be one and the same.
    agree({
      rungUp: sum(
        trading.sales.map(({ sale }) => sale),
        'total',
      ),
      dashboard: dashboard.sales,
      dashboardDays: sum(dashboard.weekly, 'total'),
      dashboardHours: sum(dashboard.hourly, 'total'),
      dashboardCashiers: sum(dashboard.cashier_activity, 'total'),
      exceptions: sum(people, 'takings'),
      insights: pulse('sales'),
      daily: total('sales_daily', 'gross'),
      hourly: total('sales_hourly', 'net'),
      list: total('sales_list', 'total'),
      lines: total('sale_lines', 'line_total'),
      categories: total('sales_by_category', 'revenue'),
      products: total('sales_by_product', 'revenue'),
      ranked: total('abc_analysis', 'revenue'),
      trending: total('trending_products', 'revenue'),
      cashiers: total('sales_by_cashier', 'net'),
      customers: total('sales_by_customer', 'net'),
      groups: total('sales_by_customer_group', 'net'),
      shiftSummary: total('shift_summary', 'net'),
      shiftDrills: sum(
        shiftIds.map((shiftId) => report('sales_list', { shiftId }).totals ?? {}),
        'total',
      ),
      shiftReports: sum(
        shifts.map(({ sales }) => sales),
        'total',
      ),
      endOfDay: endOfDay(({ summary }) => summary.net),
    });
    // Profit before refunds and expenses; both come off further down.
    agree({
      dashboard: dashboard.gross_profit,
      salesPage: salesPage.profit!,
      insights: pulse('profit'),
      daily: total('sales_daily', 'profit'),
      lines: total('sale_lines', 'profit'),
      products: total('sales_by_product', 'profit'),
      endOfDay: endOfDay(({ summary }) => summary.profit),
    });
    agree({
      dashboard: dashboard.discounts,
      exceptions: sum(people, 'discount_value'),
      insights: pulse('discounts'),
      given: total('discounts_given', 'discount'),
      lines: total('discount_lines', 'discount'),
      shiftReports: sum(
        shifts.map(({ sales }) => sales),
        'discounts',
      ),
      endOfDay: endOfDay(({ summary }) => summary.discount),
    });
    // Payments made with a sale. Money that customers paid on account later is compared by itself
    // below, so this group reads `on_sales` and not `amount`.
    agree({
      dashboard: sum(dashboard.payment_mix, 'total'),
      byMethod: total('sales_by_payment', 'amount'),
      received: total('payments_received', 'on_sales'),
      shiftReports: sum(
        shifts.flatMap(({ byMethod }) => byMethod),
        'amount',
      ),
      endOfDay: endOfDay(({ payments }) => sum(payments, 'amount')),
    });
    // Here both kinds are together, as the list of payments does not part them.
    agree({ list: total('payments_list', 'amount'), byMethod: total('payments_received', 'amount') });
    agree({
      received: total('payments_received', 'on_account'),
      shiftReports: sum(
        shifts.flatMap(({ accountPayments }) => accountPayments),
        'amount',
      ),
      endOfDay: endOfDay(({ summary }) => summary.collected_on_account),
    });
    // Refunds by the day they were given, whoever made the sale. They are seen per return, per
    // returned line and per person.
    agree({
      exceptions: sum(people, 'refund_value'),
      insights: pulse('refunds'),
      returns: total('sales_returns', 'refund_total'),
      lines: total('return_lines', 'amount'),
      people: total('refunds_by_user', 'refund_total'),
      shiftReports: sum(
        shifts.flatMap(({ refundList }) => refundList),
        'amount',
      ),
      endOfDay: endOfDay(({ returns }) => returns.total),
    });
    agree({
      exceptions: sum(people, 'void_value'),
      voids: total('voided_sales', 'total'),
      shiftReports: sum(
        shifts.map(({ voided }) => voided),
        'total',
      ),
      endOfDay: endOfDay(({ returns }) => returns.voided_total),
    });
    // The expected cash of each drawer is added up from the rows, not from the report's totals.
    agree({
      drawers: sum(shifts, 'expectedCash'),
      shiftSummary: sum(report('shift_summary').rows, 'expected_cash'),
    });
    agree({
      shiftReports: sum(
        shifts.map(({ deposits }) => deposits),
        'total',
      ),
      endOfDay: endOfDay(({ deposits }) => deposits.total),
    });
    // This is the stock as it stands now, so the period has no part in it.
    agree({ dashboard: dashboard.stock_value.cost, valuation: total('stock_valuation', 'value') });
    agree({
      dashboard: dashboard.expenses,
      insights: pulse('expenses'),
      expenses: total('expenses', 'amount'),
      endOfDay: endOfDay(({ expenses }) => expenses.total),
    });
    // The dashboard gives no net profit to compare, so it is worked out here. With a gross profit
    // of 1,000, 150 lost to refunds and 300 in expenses, the others have to say 550.
    agree({
      dashboard: dashboard.gross_profit - dashboard.refunded_profit - dashboard.expenses,
      insights: pulse('net'),
      endOfDay: endOfDay(({ profit }) => profit.net_profit),
    });
    // Tax owed is a credit balance, which the ledger shows as negative, hence the sign.
    agree({
      ledger: -ledger[2100]!,
      rates: total('tax_summary', 'tax_due'),
      months: total('tax_periods', 'tax_due'),
    });
    agree({
      ledger: ledger[1000]!,
      closing: Number(report('general_ledger', { accountCode: '1000' }).meta.closing),
    });
    // What customers owe in the ledger must equal the closing balances of their statements, so a
    // posting that belongs to none of these customers would show up as a difference.
    agree({
      ledger: ledger[1100]!,
      statements: sum(
        trading.customers.map((customerId) => report('contact_statement', { customerId }).meta),
        'closing',
      ),
    });
    // The balance due on the invoices must also follow from their totals less what was paid.
    agree({
      owing: total('customer_invoices', 'balance_due'),
      unpaid: total('customer_invoices', 'total') - total('customer_invoices', 'paid'),
    });
    // Debits come from one report and credits from another, so this checks double entry and both
    // reports at once. The high limit keeps the journal from being cut short.
    agree({
      debits: total('trial_balance', 'debit'),
      credits: total('journal_entries', 'credit', { limit: 10_000 }),
    });
  },
);
