/*
 * Checks the reports against a shop that is opened anew for each test. The tests record sales,
 * purchases and payments through the same channels as the program, then read the reports with
 * runReport() or over `reports.run`. Many of them compare one figure in several places, such as a
 * report, the dashboard, the ledger and a supplier's balance, because these must not drift apart.
 * Others cover who may see what, the limits on rows, and the exported file.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addDays, FIRST_DAY } from '../../../shared/days.ts';
import { availableReports } from '../../../shared/reports/access.ts';
import type { ReportParams } from '../../../shared/reports/report.ts';
import { insertRow } from '../../db/rows.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { recordSavedFiles } from '../../testing/savedFiles.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { type Till, tillOf } from '../../testing/till.ts';
import { today } from '../../testing/today.ts';
import { retail } from '../insights/sections/retail.ts';
import { summariseChange } from './auditWording.ts';
import { periodOf } from './businessFigures.ts';
import { reportFile } from './csv.ts';
import { runReport } from './runReport.ts';

let shop: Shop;
let till: Till;
// The owner's shift is opened here because the tests sell straight away. Modules not named here
// are off until a test turns them on, as the one on bounced cheques does.
beforeEach(async () => {
  shop = openShop({ modules: ['accounting', 'purchasing', 'suppliers'] });
  till = tillOf(shop);
  await till.openShifts(['owner']);
});
afterEach(() => shop.close());

/**
 * Sales are made at the real time and a report covers one day by default. This range takes in
 * whatever a test records, even when it runs over midnight.
 */
const always = { from: '2000-01-01', to: '2999-12-31' };
/**
 * The parameters come last, so a test can replace either end of the range.
 */
const run = (key: string, params: ReportParams = {}) => runReport(shop.ctx(), key, { ...always, ...params });

// The list and the run are checked apart: a report that is missing from the list must also be
// refused when its key is sent directly.
it('offers a report by its module and its exact permission, and runs no other', async () => {
  const keys = (...rights: Parameters<typeof availableReports>) =>
    availableReports(...rights).map(({ key }) => key);
  // Neither a wildcard over the reports nor a right without its module opens anything.
  expect(keys({}, ['reports.*'])).toEqual([]);
  expect(keys({}, ['payroll.view'])).toEqual([]);
  expect(keys({ production: true }, [], true)).toEqual(
    expect.arrayContaining(['fashion_costing', 'fashion_rework']),
  );
  // Not even the right to everything brings this report, although its module is on.
  expect(keys({ production: true }, ['*'])).not.toContain('fashion_pipeline');

  expect((await shop.call('reports.list')).at(-1)).toMatchObject({ key: 'activity_log', filters: [] });
  for (const channel of ['reports.run', 'reports.exportCsv'] as const) {
    // `activity_log` is in the list and still can't be run through these channels. `constructor`
    // is a name that plain objects inherit, so a careless lookup by key would find something
    // there.
    for (const key of ['activity_log', 'paye_schedule', 'constructor']) {
      await expect(shop.call(channel, { key })).rejects.toMatchObject({
        code: 'forbidden',
        details: { key },
      });
    }
  }
});

// The first product's price contains the tax and the second's doesn't. That shows which price the
// discount is measured against.
it('a discount’s rate is its share of the price that it comes off, on the dashboard too', async () => {
  const tax_rate_id = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 25 });
  const tea = await till.product({ tax_rate_id, tax_inclusive: true, selling_price: 1250 });
  const rice = await till.product({ tax_rate_id, tax_inclusive: false, selling_price: 1000 });
  await till.sell([till.line(tea, 1, { discount_amount: 250 })], [till.pay('cash', 1000)]);
  const undiscounted = till.line(tea);
  // The second product costs 1000 less 100, plus 25% tax, which is 1125. With the other at 1250
  // the sale comes to 2375.
  await till.sell([undiscounted, till.line(rice, 1, { discount_amount: 100 })], [till.pay('cash', 2375)]);
  // The prices before discounts are 1250, 1250 and 1000, together 3500, and 350 of that is 10%.
  // The undiscounted line counts as well, while the tax added on top does not.
  expect(run('discounts_given').rows).toMatchObject([{ subtotal: 3500, discount: 350, discount_rate: 10 }]);
  expect(await shop.call('dashboard.exceptions')).toMatchObject([{ discount_value: 350, discount_rate: 10 }]);
});

// At 23%, a price of 690 holds 129.02 of tax and leaves 560.98. A cost of 400 makes the margin
// 28.7%; measured against the full price it would be 42%.
it('a margin leaves out the tax that the price contains, on the dashboard too', async () => {
  const tax_rate_id = insertRow(shop.ctx(), 'tax_rates', { name: 'VAT', rate: 23 });
  const taxed = { tax_rate_id, tax_inclusive: true };
  const tea = await till.product({ ...taxed, cost_price: 400, selling_price: 690, opening_stock: 10 });
  await till.sell([till.line(tea, 2)], [till.pay('cash', 1380)]);
  // Two pieces were sold and eight are left. Sales and stock must agree, because the margin per
  // piece is the same.
  for (const key of ['sales_by_category', 'sales_by_product', 'stock_valuation']) {
    expect(run(key).rows, key).toMatchObject([{ margin: 28.7 }]);
  }
  expect(retail(shop.ctx(), periodOf(shop.ctx())).lists).toMatchObject([
    { rows: [{ hint_msg: { params: { margin: 28.7 } } }] },
  ]);
  const bundle_items = [{ component_product_id: tea.id, quantity: 1 }];
  await till.product({
    ...taxed,
    selling_price: 690,
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items,
  });
  // The bundle's cost is that of its one component: 400 of 560.98 is 71.3%, which together with
  // the margin above makes 100.
  expect(run('recipe_coverage').rows).toMatchObject([{ cost: 400, cost_share: 71.3 }]);
});

it('covers one day and a thousand rows unless told otherwise, and never more than ten thousand', async () => {
  const meta = async (params?: ReportParams) =>
    (await shop.call('reports.run', { key: 'sales_list', params })).meta;
  // The day is read before and after the call, so the test also holds when midnight falls in
  // between.
  const before = today();
  const usual = await meta();
  expect([before, today()]).toContain(usual.to);
  expect(usual).toEqual({ from: usual.to, to: usual.to, limit: 1000, truncated: false });
  // With only an end given, the period is that single day. A limit that is too high is lowered
  // without an error.
  expect(await meta({ to: '2026-03-05', limit: 50_000 })).toMatchObject({
    from: '2026-03-05',
    limit: 10_000,
  });
  // A negative limit is refused, not raised to something usable.
  await expect(meta({ limit: -1 })).rejects.toMatchObject({ code: 'validation' });
});

it('keeps cost and profit from people who may not see them', async () => {
  await till.sell([till.line(await till.product())], [till.pay('cash', 1000)]);
  // The cashier's rights are replaced by a fixed set. `sale.view_all` is needed, since the sale
  // belongs to the owner and would otherwise be missing for the wrong reason.
  const ctx = shop.ctx('cashier');
  const user = { ...ctx.user!, permissions: ['reports.view', 'sale.view', 'sale.view_all'] };
  for (const key of [
    'sales_daily',
    'sales_list',
    'sale_lines',
    'sales_by_product',
    'stock_current',
    'fashion_revenue_style',
  ]) {
    const result = runReport({ ...ctx, user }, key, always);
    // Without a row, the next check would pass while proving nothing.
    expect(result.rows).toHaveLength(1);
    // The whole result is searched as text, so a cost hidden in the columns, totals or meta is
    // found as well as one in the rows.
    expect(JSON.stringify(result)).not.toMatch(/"(profit|cost|cost_price|margin|value)"/);
  }
});

// A name that begins with "=" and holds a comma tests two rules of the file at once: the
// apostrophe that stops a formula, and the quotes around a comma.
it('exports the chosen columns with plain amounts, disarms formulas, and audits only a saved file', async () => {
  await till.sell(
    [till.line(await till.product({ name: '=cmd, now', cost_price: 1250 }))],
    [till.pay('cash', 1000)],
  );
  // The file takes the columns in this order. `product_id` and the unknown `gone` must not appear
  // in it, and neither causes an error.
  const request = {
    key: 'sales_by_product',
    params: { ...always, columns: ['profit', 'product_id', 'gone', 'name'] },
  };
  const exports = () => till.value(`SELECT COUNT(*) FROM audit_logs WHERE action = 'reports.exported'`);
  // A person who closes the dialog has saved nothing, so no audit entry may follow, although the
  // rows were already counted.
  shop.platform.saveFile = async () => ({ path: null, cancelled: true });
  expect(await shop.call('reports.exportCsv', request)).toMatchObject({ cancelled: true, rows: 1 });
  expect(exports()).toBe(0);

  const files = recordSavedFiles(shop);
  await shop.call('reports.exportCsv', request);
  // Sold at 1000 with a cost of 1250, the loss is 250, written as -2.50. It begins with a minus
  // but is an amount, so it gets no apostrophe. The mark at the start tells a spreadsheet that the
  // text is Unicode.
  expect(files[0]!.text).toBe(`\uFEFFProfit,Product\n-2.50,"'=cmd, now"`);
  expect(exports()).toBe(1);
});

it('exports every line of a period, and names the file after it', async () => {
  const lines = [
    { account: '1000', debit: 1 },
    { account: '4000', credit: 1 },
  ];
  await shop.call('accounting.postManual', { memo: 'Takings', entry_date: '2026-02-03', lines });
  // The one line with a debit of 1 is repeated 10,000 times with zero amounts, so the entry stays
  // in balance. With the two original lines that makes 10,002, just over the most that a run on
  // the screen returns.
  shop.db.exec(`INSERT INTO journal_lines (entry_id, account_id, debit, credit)
    WITH RECURSIVE n (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM n WHERE n < 10000)
    SELECT entry_id, account_id, 0, 0 FROM journal_lines, n WHERE debit = 1`);
  const files = recordSavedFiles(shop);
  const params = { from: '2026-02-01', to: '2026-02-28' };
  expect(await shop.call('reports.exportCsv', { key: 'journal_entries', params })).toMatchObject({
    rows: 10_002,
  });
  // A period that starts on the first possible day has no real beginning, so its file name leaves
  // out the "from" part.
  await shop.call('reports.exportCsv', { key: 'journal_entries', params: { ...params, from: FIRST_DAY } });
  expect(files.map(({ name }) => name)).toEqual([
    'journal_entries-from-2026-02-01-to-2026-02-28.csv',
    'journal_entries-to-2026-02-28.csv',
  ]);
});

// One product is bought without batches, one with them, and the third is never bought. Each must
// be traced in its own way.
it('traces a sold item to its batch, or to the last delivery before the sale', async () => {
  const buyer = buyerOf(shop);
  const [plain, batched, unbought] = [
    await till.product({ opening_stock: 0 }),
    await till.product({ opening_stock: 0, track_batches: true }),
    await till.product(),
  ];
  // Both products arrive in one delivery. The supplier's name serves as the batch number, so the
  // expected rows show which delivery was found.
  async function deliver(supplier: string, unit_cost: number) {
    const items = [plain, batched].map(({ id }) => ({ product_id: id, quantity: 5, unit_cost }));
    const order = await buyer.order(items, { supplier_id: await buyer.supplier(supplier) });
    await buyer.receive(order, [5, { quantity: 5, batch_no: supplier }]);
    return order.supplier_id;
  }
  const supplierId = await deliver('First', 300);
  await deliver('Second', 400);
  await till.sell(
    [plain, batched, unbought].map((goods) => till.line(goods, 2)),
    [till.pay('cash', 6000)],
  );
  await deliver('Later', 500);
  // The third delivery is moved far beyond the sale. Within a test the two could otherwise fall in
  // the same moment.
  shop.db.exec(`UPDATE goods_receipts SET created_at = '2999' WHERE id = 3`);

  // Two pieces were sold at 1000 each. The plain product takes the cost of the second delivery,
  // 2000 less 800, and the batched one that of the oldest batch, 2000 less 600. The third has no
  // purchase price, but its profit is still worked out from the product's own cost.
  expect(run('item_trace').rows).toMatchObject([
    { supplier: 'Second', purchase_price: 400, profit: 1200, traced_by: 'Latest delivery before the sale' },
    { supplier: 'First', purchase_price: 300, profit: 1400, traced_by: 'Batch' },
    { supplier: null, purchase_price: null, profit: 800, traced_by: 'No delivery on record' },
  ]);
  // The supplier's other product doesn't show up, because its latest delivery came from someone
  // else.
  expect(run('item_trace', { supplierId }).rows).toMatchObject([{ batch_no: 'First' }]);

  // The first line empties a batch, and the second begins in the next one: a recall must find both.
  await till.sell(
    [till.line(batched, 1), till.line(batched, 4, { discount_amount: 400 })],
    [till.pay('cash', 4600)],
  );
  // Three pieces of the first batch were left. One goes to the first line and two to the second,
  // which takes two more from the next batch. Its discount of 400 is shared by quantity, 200 for
  // each part: 2000 - 200 - 600 is 1200, and 2000 - 200 - 800 is 1000.
  expect(run('item_trace').rows.slice(0, 3)).toMatchObject([
    { batch_no: 'First', quantity: 1, profit: 700 },
    { batch_no: 'First', quantity: 2, profit: 1200 },
    { batch_no: 'Second', quantity: 2, profit: 1000 },
  ]);
});

it('keeps unpaid purchases and the statement in step with the supplier’s balance', async () => {
  const buyer = buyerOf(shop);
  const [{ product_id }, supplier_id] = [await buyer.product(), await buyer.supplier()];
  // With the tax, the first order comes to 1100 and the second to 2200.
  const order = (unit_cost: number) =>
    buyer.order([{ product_id, quantity: 10, unit_cost, tax_rate: 10 }], { supplier_id });
  const [older, newer] = [await order(100), await order(200)];
  // It came last month and is entered today, as in the ledger: what was owed then stays as it was reported.
  const last = addDays(today(), -40);
  await buyer.receive(older, [10], { received_on: last });
  // The goods arrived on that day but were entered later, so a statement up to it must still close
  // at 0.
  expect(run('contact_statement', { supplierId: supplier_id, to: last }).meta).toMatchObject({ closing: 0 });
  await buyer.receive(newer, [5]);
  await buyer.sendBack(newer, [1]);
  await shop.call('purchasing.pay', { supplier_id, amount: 400 });

  // The payment names no order and goes to the older one: 1100 less 400 is 700. For the newer,
  // four pieces remain after the return, at 220 each with tax, which is 880.
  expect(run('payables').rows.map(({ balance_due }) => balance_due)).toEqual([700, 880]);
  const listed = await shop.call('purchasing.list', { supplierId: supplier_id });
  expect(listed.rows.map(({ owed, paid }) => [owed, paid])).toEqual([
    [880, 0],
    [700, 400],
  ]);
  // This total is what was ordered, 1100 and 2200, and not just what arrived.
  expect(run('purchases_by_supplier').rows[0]).toMatchObject({ total: 3300, paid: 400 });
  // 700 and 880 are 1580. The last line of the statement must end at the same sum.
  expect(run('supplier_balances').totals).toEqual({ balance: 1580 });
  expect(run('contact_statement', { supplierId: supplier_id }).rows.at(-1)).toMatchObject({ balance: 1580 });
  // Ten pieces at 100 and four at 200 are 1800 before tax. The piece that was sent back has
  // lowered both sums.
  expect(run('purchase_tax').rows).toEqual([{ tax_rate: 10, taxable: 1800, tax: 180 }]);
  expect(run('purchase_lines').rows[0]).toMatchObject({ previous_cost: 100, change_percent: 100 });
  expect(run('warehouse_movements').rows[0]).toMatchObject({ moved: 5, from_place: 'Supplier 2' });
});

it('an order that came in two deliveries is due with the older one until that is paid', async () => {
  const buyer = buyerOf(shop);
  const { id: supplier_id } = await shop.call('suppliers.save', { name: 'Mill', credit_days: 30 });
  const line = { ...(await buyer.product()), quantity: 10, unit_cost: 100 };
  const order = await buyer.order([line], { supplier_id });
  // With 30 days of credit, goods received 40 days ago are 10 days overdue. These six pieces cost
  // 600, and the four that come today cost 400.
  await buyer.receive(order, [6], { received_on: addDays(today(), -40) });
  await buyer.receive(order, [4]);
  const pay = (amount: number) => shop.call('purchasing.pay', { supplier_id, amount });
  await pay(100);
  // One row stands for the whole order, 1000 less 100, with the due date of the older delivery.
  expect(run('payables').rows).toMatchObject([{ balance_due: 900, days_overdue: 10 }]);
  await pay(500);
  // The payments now reach 600, which settles the older delivery. What is left takes the date of
  // the newer one.
  expect(run('payables').rows).toMatchObject([{ balance_due: 400, due_date: addDays(today(), 30) }]);
  // The second invoice has tax, which the order lacked.
  const [, second] = (await shop.call('purchasing.get', { id: order.id })).receipts;
  await shop.call('purchasing.correctPrices', {
    ...{ purchase_order_id: order.id, goods_receipt_id: second!.id, reason: 'Invoice 2' },
    items: [{ item_id: order.items[0]!.id, tax_rate: 10 }],
  });
  // The 10% applies only to the second delivery, so 400 becomes 440. The date doesn't move,
  // although the price was corrected afterwards.
  expect(run('payables').rows).toMatchObject([{ balance_due: 440, due_date: addDays(today(), 30) }]);
});

// One customer owes for goods, and the other paid and then took a credit. Their balances have
// opposite signs and must not be set off against each other without a trace.
it('debts less the credit on accounts are what the ledger has, and goods that only lower a debt are paid back by no method', async () => {
  const [debtor, creditor] = [await till.customer({ name: 'Ben' }), await till.customer({ name: 'Ann' })];
  const tea = await till.product();
  const owed = await till.sell([till.line(tea, 5)], [], { customer_id: debtor });
  const paid = await till.sell([till.line(tea, 2)], [till.pay('cash', 2000)], { customer_id: creditor });
  // Cash is asked for, but nothing had been paid for this sale. The return therefore only lowers
  // the debt, and the report shows no method and a payout of 0.
  await till.refund(owed, [1], { refund_method_id: till.methodId('cash') });
  await till.refund(paid, [1], { refund_method_id: till.methodId('credit') });
  expect(run('sales_returns').rows).toMatchObject([
    { customer: 'Ann', method: 'Customer Account', payout: 1000 },
    { customer: 'Ben', method: null, payout: 0 },
  ]);
  // A deleted customer still has a credit of 1000, which the report must go on showing.
  await shop.call('customers.delete', { id: creditor });
  const debts = run('receivables');
  expect(debts.rows).toMatchObject([
    { customer: 'Ben', b0_30: 4000, balance: 4000, in_credit: 0 },
    { customer: 'Ann', b0_30: 0, balance: 0, in_credit: 1000 },
  ]);
  expect(debts.totals).toMatchObject({ balance: 4000, in_credit: 1000 });
  // The ledger keeps debts and credits in one account: 4000 less 1000 is 3000.
  expect(till.ledger()[1100]).toBe(3000);
});

it('shows a purchase as unpaid again once its refund or a bounced cheque left it so', async () => {
  const buyer = buyerOf(shop);
  const { product_id } = await buyer.product();
  // It is spread into both refunds and payments. `refund: true` stands beside it in the call where
  // the money comes back.
  const pay = { payment_method_id: null, amount: 200 };
  const unpaid = () => run('payables').rows.map(({ balance_due }) => balance_due);

  // Two pieces go back, the supplier refunds them, and then sends others.
  const exchanged = await buyer.order([{ product_id, quantity: 12, unit_cost: 100 }]);
  await buyer.receive(exchanged, [10]);
  await shop.call('purchasing.pay', {
    supplier_id: exchanged.supplier_id,
    purchase_order_id: exchanged.id,
    amount: 1000,
  });
  await buyer.sendBack(exchanged, [2]);
  await shop.call('purchasing.pay', { supplier_id: exchanged.supplier_id, refund: true, ...pay });
  // Ten pieces were paid with 1000. Two went back and their 200 were refunded, so nothing is open.
  expect(unpaid()).toEqual([]);
  await buyer.receive(exchanged, [2]);
  // The replacements are new goods at 200, and the earlier payment no longer covers them.
  expect(unpaid()).toEqual([200]);
  await shop.call('purchasing.pay', { supplier_id: exchanged.supplier_id, ...pay });

  // The supplier refunds two pieces that a cheque had paid, which then bounces.
  const order = await buyer.order([{ product_id, quantity: 10, unit_cost: 100 }]);
  const { supplier_id } = order;
  await buyer.receive(order, [10]);
  // Cheques are off in the shop as it is opened. A bank account also needs an account in the
  // ledger, so that is created first.
  await shop.call('settings.update', { modules: { cheques: true } });
  await shop.call('accounting.saveAccount', { code: '1020', name: 'Current account', type: 'asset' });
  const bank = await shop.call('cheques.saveBankAccount', { name: 'Main', ledger_code: '1020' });
  const { id } = await shop.call('cheques.record', {
    direction: 'issued',
    supplier_id,
    amount: 1000,
    cheque_no: '1',
    bank_account_id: bank.id,
  });
  await buyer.sendBack(order, [2]);
  await shop.call('purchasing.pay', { supplier_id, refund: true, ...pay });
  expect(unpaid()).toEqual([]);
  await shop.call('cheques.bounce', { id, reason: 'No funds' });
  // Eight pieces worth 800 were kept, the cheque's 1000 are gone, and the supplier has paid out
  // 200. Together that is 1000 owed.
  expect(buyer.balance(order)).toBe(1000);
  expect(unpaid()).toEqual([1000]);
  // The bounced cheque counts as nothing paid, which leaves only the refund of 200. The supplier's
  // own page has to show the same.
  expect(run('supplier_payments', { supplierId: supplier_id }).totals).toMatchObject({ amount: -200 });
  expect(await shop.call('suppliers.get', { id: supplier_id })).toMatchObject({ summary: { paid: -200 } });
});

// A phone number and a text are used because both begin with a sign that a spreadsheet may read as
// a formula.
it('offers a product’s custom fields as extra columns, to those who may see them', async () => {
  for (const [label, field_type] of [
    ['Maker', 'phone'],
    ['Origin', 'text'],
  ] as const) {
    const field_key = label.toLowerCase();
    await shop.call('customFields.saveDefinition', { module: 'products', label, field_key, field_type });
  }
  const buyer = buyerOf(shop);
  const custom_fields = { maker: '+33 1 23 45 67 89', origin: '=Kano' };
  const { product_id } = await buyer.product({ custom_fields });
  // The report lists purchases, so the product needs an order before its fields can appear in a
  // row.
  await buyer.order([{ product_id, quantity: 1, unit_cost: 100 }]);
  const { columns, rows } = run('product_purchases');
  expect(columns.at(-1)).toMatchObject({ key: 'cf_origin', label: 'Origin', optional: true });
  expect(rows).toMatchObject([{ cf_origin: '=Kano' }]);
  // Without a signed-in person both custom fields are gone, not just their values.
  expect(runReport(shop.ctx(null), 'product_purchases', always).columns).toHaveLength(columns.length - 2);
  const chosen = { ...always, columns: ['cf_maker', 'cf_origin'] };
  // The phone number keeps its plus without an apostrophe because of its field type. The text that
  // begins with "=" gets one.
  expect(reportFile(shop.ctx(), 'product_purchases', chosen, {}).csv).toContain("\n+33 1 23 45 67 89,'=Kano");
});

// The entries lie just outside and exactly on both ends of February, so a bound that is off by one
// day changes a figure.
it('carries an account’s balance into its ledger, and closes it at the period’s end whatever the limit', async () => {
  for (const [entry_date, amount] of [
    ['2026-01-31', 100],
    ['2026-02-01', 20],
    ['2026-02-28', 3],
    ['2026-03-01', 5000],
  ] as const) {
    const lines = [
      { account: '1000', debit: amount },
      { account: '4000', credit: amount },
    ];
    await shop.call('accounting.postManual', { memo: 'Takings', entry_date, lines });
  }
  const february = { from: '2026-02-01', to: '2026-02-28', accountCode: '4000' };
  // The 100 from January are carried in, giving 120 and then 123. The 5000 of 1 March stay out.
  // The account grows by credits, so its balance is positive.
  expect(run('general_ledger', february).rows.map(({ balance }) => balance)).toEqual([120, 123]);
  // The limit shortens the rows but not the sum: closing stays at 123 though only the row with 120
  // is returned.
  expect(run('general_ledger', { ...february, limit: 1 }).meta).toMatchObject({
    opening: 100,
    closing: 123,
    truncated: true,
  });
});

// Lists and nulls are left out, 125 minutes become hours and minutes, and underscores turn into
// spaces. A JSON string stands for itself, and text that is not JSON must not throw.
it.each([
  [
    '{"total":1250,"items":[1],"note":null,"minutes":125,"receipt_no":"S-1"}',
    'total: $1250 · worked: 2 h 5 min · receipt no: S-1',
  ],
  ['"text"', 'text'],
  ['not json', ''],
])('summarises the change %s', (json, summary) => {
  expect(summariseChange(json, (amount) => `$${amount}`)).toBe(summary);
});
