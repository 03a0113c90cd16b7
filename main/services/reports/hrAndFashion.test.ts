/*
 * Checks the HR and fashion reports from end to end: rows go straight into a shop's database, a
 * report is run by its key, and its figures are compared with ones worked out by hand. The shop is
 * opened anew before a test and closed after it, so no figure depends on another test's rows. The
 * usual period is March 2026, with rows just inside and outside it to show where it ends. Within a
 * test the order matters, since later checks also see the rows added before them.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { addDays } from '../../../shared/days.ts';
import type { ReportParams } from '../../../shared/reports/report.ts';
import type { SqlRow } from '../../db/driver.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { today } from '../../testing/today.ts';
import { storeEmployee } from '../hr/people/saveEmployee.ts';
import { setSetting } from '../settings/options.ts';
import { runReport } from './runReport.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

const add = (table: string, row: SqlRow = {}) => addRow(shop.db, table, row);
const march = (key: string, params: ReportParams = {}) =>
  runReport(shop.ctx(), key, { from: '2026-03-01', to: '2026-03-31', ...params });
const IN_MARCH = '2026-03-10T09:00:00.000Z';

it('adds up the posted pay runs that end in the period, by person and by department', () => {
  const [ada, bola] = [add('users', { full_name: 'Ada' }), add('users', { full_name: 'Bola' })];
  add('worker_profiles', {
    user_id: ada,
    tax_state: 'Lagos',
    department_id: add('departments', { name: 'Shop' }),
  });
  const pay = {
    salary: 800,
    gross: 1000,
    tax: 100,
    pension_employee: 80,
    voluntary_pension: 5,
    pension_employer: 100,
    housing_fund: 20,
    deductions: 10,
    net: 785,
  };
  // Both ends of the period count, so the runs of 1 and 31 March are in, while 1 April and the
  // draft are out. The sums below are twice those of one run.
  for (const [status, period_to] of [
    ['posted', '2026-03-01'],
    ['posted', '2026-03-31'],
    ['posted', '2026-04-01'],
    ['draft', '2026-03-15'],
  ] as const) {
    const run_id = add('payroll_runs', { status, period_to });
    add('payroll_lines', { run_id, user_id: ada, ...pay });
    add('payroll_lines', { run_id, user_id: bola, gross: 300, net: 300 });
    // Somebody paid by the hour who didn't work.
    add('payroll_lines', { run_id, user_id: add('users') });
  }
  // Two people in two runs make 4, as the empty line counts for nobody. Gross is 2 × (1000 + 300),
  // the employee's pension 2 × (80 + 5) with the voluntary part in it, and net 2 × (785 + 300).
  expect(march('payroll_summary').totals).toMatchObject({
    people: 4,
    gross: 2600,
    pension_employee: 170,
    net: 2170,
  });
  expect(march('paye_schedule').rows).toMatchObject([
    { full_name: 'Bola', tax_state: null, gross: 600 },
    { full_name: 'Ada', tax: 200 },
  ]);
  expect(march('pension_schedule').rows).toMatchObject([
    { employee: 160, voluntary: 10, employer: 200, total: 370 },
  ]);
  expect(march('nhf_schedule').rows).toMatchObject([{ basic: 1600, housing_fund: 40 }]);
  // Cost is gross plus the employer's pension less deductions: 2 × (1000 + 100 − 10) = 2180. Two
  // rows come back despite the limit of 1, so the limit must not cut off departments.
  expect(march('payroll_by_department', { limit: 1 }).rows).toMatchObject([
    { department: 'Shop', people: 1, cost: 2180 },
    { department: 'No department', cost: 600 },
  ]);
});

it('leaves a paid month with the department in which somebody worked then', () => {
  const department = (name: string) => add('departments', { name });
  const user_id = add('users');
  add('worker_profiles', { user_id, department_id: department('Kitchen') });
  const run_id = add('payroll_runs', {
    status: 'posted',
    period_from: '2026-03-01',
    period_to: '2026-03-31',
  });
  add('payroll_lines', { run_id, user_id, gross: 300 });
  // The moves come after the run and go through storeEmployee, not a plain update, so that
  // whatever it records about them is there for the report. With two moves, Bar is as wrong an
  // answer as Office.
  for (const name of ['Bar', 'Office'])
    storeEmployee(shop.ctx(), { user_id, department_id: department(name) });
  expect(march('payroll_by_department').rows).toMatchObject([{ department: 'Kitchen', cost: 300 }]);
});

it('shows a month that was paid before its end as soon as it is paid', () => {
  const day = today();
  const [period_from, period_to] = [addDays(day, -25), addDays(day, 5)];
  const run_id = add('payroll_runs', { status: 'posted', period_from, period_to });
  add('payroll_lines', { run_id, user_id: add('users'), gross: 300, tax: 30 });
  const tax = (to: string) =>
    runReport(shop.ctx(), 'paye_schedule', { from: period_from, to }).rows.map((row) => row.tax);
  // A period up to yesterday leaves the run out, and one up to today has it, though the run ends 5
  // days later.
  expect([addDays(day, -1), day, period_to].map(tax)).toEqual([[], [30], [30]]);
});

it('counts heads, turnover and leave in the business’s own leave year', () => {
  const user_id = add('users');
  add('worker_profiles', { user_id, status: 'probation', start_date: '2025-10-01' });
  add('worker_profiles', { user_id: add('users'), status: 'left', end_date: '2026-03-31' });
  expect(march('headcount')).toMatchObject({
    totals: { headcount: 1, left_count: 1, new_starters: 1 },
    meta: { turnover_percent: 50 },
  });

  setSetting(shop.db, 'hr', { leave_year_start_month: 4 });
  // Takes the days off the leave types that the shop already has, so that only the type added next
  // gives an entitlement.
  shop.db.exec('UPDATE leave_types SET days_per_year = 0');
  const leave = { user_id, leave_type_id: add('leave_types', { days_per_year: 20 }) };
  add('leave_adjustments', { ...leave, leave_year: 2025, days: 2 });
  add('leave_requests', {
    ...leave,
    status: 'approved',
    start_date: '2026-02-27',
    end_date: '2026-03-03',
    days: 3,
  });
  add('leave_requests', {
    ...leave,
    status: 'pending',
    start_date: '2026-03-31',
    end_date: '2026-03-31',
    days: 0.5,
  });
  add('leave_requests', {
    ...leave,
    status: 'approved',
    start_date: '2026-04-01',
    end_date: '2026-04-01',
    days: 1,
  });
  // March 2026 is the last month of leave year 2025. A start on 1 October leaves 6 of its 12
  // months, so 20 days become 10, and the adjustment makes 12. Less 3 taken and 0.5 pending, 8.5
  // remain.
  expect(march('leave_balances').rows).toMatchObject([
    { entitled: 12, taken: 3, pending: 0.5, remaining: 8.5 },
  ]);
  expect(march('leave_taken').totals).toEqual({ days: 3 });
});

it('judges orders by their due time, ages their debts and counts a group without its cancelled members', () => {
  const customer_id = add('customers');
  const order = (row: SqlRow) => add('atelier_orders', { customer_id, order_date: IN_MARCH, ...row });
  for (const expected_at of [IN_MARCH, null, '2026-03-09T09:00:00.000Z'])
    order({ status: 'delivered', delivered_at: IN_MARCH, expected_at });
  // An order delivered exactly when it was due is on time, and so is one without a due time. Only
  // the one due a day earlier is late, which is 1 of 3.
  expect(march('fashion_late_rate').rows).toEqual([
    { week: '2026-W10', delivered: 3, on_time: 2, late: 1, late_rate: 33.3 },
  ]);

  const daysAgo = (days: number) => `${addDays(today(), -days)}T00:00:00.000Z`;
  const young = order({ order_date: daysAgo(10), balance_due: 100, total: 150, stage: 'ready' });
  order({ order_date: daysAgo(95), expected_at: daysAgo(1), balance_due: 20, stage: 'cutting' });
  const cancelled = order({ status: 'cancelled', balance_due: 7 });
  expect(march('fashion_debtors').rows).toMatchObject([{ orders: 2, b0: 100, b31: 0, b91: 20, total: 120 }]);
  expect(march('fashion_pipeline', { from: addDays(today(), -99), to: today() })).toMatchObject({
    rows: [{ risk: 'Late', stage: 'Cutting' }, { risk: 'On time' }],
    meta: { late: 1 },
  });

  const group_id = add('atelier_groups');
  // The null gives a member without an order: id = NULL matches no row, so the update changes
  // nothing. The loop has to follow the debtors check, which expects both debts under one
  // customer, because it hands the orders to new ones.
  for (const orderId of [young, cancelled, null]) {
    const member = add('customers');
    add('atelier_group_members', { group_id, customer_id: member });
    shop.db
      .prepare('UPDATE atelier_orders SET group_id = ?, customer_id = ? WHERE id = ?')
      .run(group_id, member, orderId);
  }
  expect(march('fashion_groups').rows).toMatchObject([
    { members: 2, paid_in_full: 0, ready: 1, total: 150, owing: 100 },
  ]);
});

it('splits revenue by stream, and tells returning clients from new ones', () => {
  const [regular, newcomer] = [add('customers'), add('customers')];
  const source_ref_id = add('atelier_orders', {
    uuid: 'family-order',
    customer_id: regular,
    order_date: '2025-05-01',
    order_type: 'aso_ebi',
  });
  function sell(unit_price: number, sale: SqlRow, sku?: string) {
    const sale_id = add('sales', { sale_date: '2026-03-10', total: unit_price, ...sale });
    const work = sale.source_ref_id && { source_kind: 'atelier_order', source_uuid: 'family-order' };
    const product_id = add('products', sku ? { sku } : {});
    add('sale_items', { sale_id, quantity: 1, unit_price, line_total: unit_price, product_id, ...work });
  }
  sell(500, { source: 'atelier', source_ref_id, customer_id: regular });
  sell(100, { source: 'atelier', source_ref_id }, 'ATL-STORAGE');
  // Two orders that were paid together.
  sell(0, { source: 'pos', source_ref_id, customer_id: regular });
  sell(250, { customer_id: regular });
  sell(150, { customer_id: newcomer });
  sell(999, { customer_id: newcomer, status: 'voided' });
  expect(march('fashion_revenue_stream').rows).toEqual([
    { stream: 'Group orders', amount: 500, share: 50 },
    { stream: 'Ready-to-wear', amount: 400, share: 40 },
    { stream: 'Storage fees', amount: 100, share: 10 },
  ]);
  // The regular's two lifetime visits are the order of May 2025 and the sale of 250. The sales
  // that paid for the order add neither visits nor spending here. One returning client out of two
  // makes 50.
  expect(march('fashion_retention')).toMatchObject({
    rows: [
      { returning: 'Returning', visits: 1, lifetime_visits: 2, spent: 250 },
      { returning: 'New', spent: 150 },
    ],
    meta: { repeat_rate: 50 },
  });
});

it('costs a style through its sub-assembly, and follows a batch’s materials, yield and failed checks', () => {
  const fabric = add('products', { name: 'Ankara', cost_price: 1000, material_kind: 'fabric' });
  const [collar, dress] = [
    add('products', { name: 'Collar' }),
    add('products', { name: 'Dress', selling_price: 24_000 }),
  ];
  add('bom_items', {
    bom_id: add('style_boms', { product_id: collar, overhead_percent: 0 }),
    component_product_id: fabric,
    quantity: 2.5,
  });
  const bom_id = add('style_boms', {
    product_id: dress,
    embellishment_cost: 1000,
    packaging_cost: 500,
    overhead_percent: 15,
    target_margin_percent: 40,
  });
  add('bom_items', { bom_id, component_product_id: fabric, quantity: 5, wastage_percent: 10 });
  add('bom_items', { bom_id, component_product_id: collar, quantity: 1 });
  add('bom_labour', { bom_id, rate: 3000 });
  // Materials are 5 × 1.1 × 1000 = 5500 of fabric and 2500 for the collar. Labour makes it 11,000,
  // on which 15% overhead is 1650; embellishment and packaging add 1500 without overhead. The
  // suggested price is 14,150 ÷ 0.6, and the 9850 earned at 24,000 is 41% of the price and 69.6%
  // of the cost.
  expect(march('fashion_costing').rows[1]).toMatchObject({
    materials: 8000,
    unit_cost: 14_150,
    suggested_price: 23_583,
    margin: 41,
    markup: 69.6,
  });

  const batch = {
    product_id: dress,
    created_at: IN_MARCH,
    planned_qty: 100,
    produced_qty: 95,
    estimated_cost: 1050,
    material_cost: 900,
    overhead_cost: 300,
  };
  const batch_id = add('production_batches', { ...batch, status: 'completed' });
  add('production_batches', { ...batch, status: 'sewing' });
  // The batch still in sewing shows a yield of 0 whatever its produced_qty says. The estimate for
  // one piece is over the planned number and not the produced one: 1050 ÷ 100, shown as 10.
  expect(march('fashion_batch_yield').rows).toMatchObject([{ yield: 0 }, { yield: 95, estimated_unit: 10 }]);
  // Overhead joins the actual cost only once the batch is completed: 900 + 300 = 1200, which is
  // 150 or 14.3% over the estimate.
  expect(march('fashion_estimate_actual').rows).toMatchObject([
    { actual: 900 },
    { actual: 1200, difference_percent: 14.3 },
  ]);

  add('batch_materials', {
    batch_id,
    product_id: fabric,
    planned_qty: 10,
    issued_qty: 12,
    returned_qty: 1,
    wasted_qty: 0.55,
  });
  const lining = add('products', { name: 'Lining', cost_price: 500 });
  for (const [product_id, kind, quantity] of [
    [fabric, 'fabric', 3],
    [fabric, 'return', 1],
    [lining, 'trim', 2],
  ] as const)
    add('atelier_order_materials', { product_id, kind, quantity, created_at: IN_MARCH });
  // Batches used 12 − 1 = 11, which is 10% over the planned 10, and 0.55 of 11 is 5% waste.
  // Bespoke work took 3 less the 1 returned, so 13 in all at 1000 make 13,000.
  expect(march('fashion_material_usage').rows).toMatchObject([
    { batches: 11, bespoke: 2, variance: 10, waste_rate: 5, value: 13_000 },
    { material: 'Lining', bespoke: 2, value: 1000 },
  ]);

  const items_json = JSON.stringify([
    { label: 'Seams', ok: false },
    { label: 'Hem', ok: true },
    { label: 'Zips', ok: false },
  ]);
  add('checklist_runs', {
    reference_type: 'production_batch',
    reference_id: batch_id,
    passed: 0,
    items_json,
    created_at: IN_MARCH,
  });
  expect(march('fashion_rework')).toMatchObject({
    rows: [{ reason: 'Seams, Zips' }],
    meta: { rework: 0, qc_failures: 1 },
  });
});

it('sums a worker’s output and pay, and a machine’s running costs', () => {
  const user_id = add('users');
  const task = { user_id, status: 'done', finished_at: IN_MARCH, pieces: 4, earnings: 100 };
  for (const due_at of [IN_MARCH, '2026-03-01', null]) add('worker_tasks', { ...task, due_at });
  add('rework_log', { responsible_user_id: user_id, quantity: 3, created_at: IN_MARCH });
  const run_id = add('payroll_runs', {
    status: 'posted',
    period_from: '2026-03-01',
    period_to: '2026-03-31',
  });
  add('payroll_lines', { run_id, user_id, piece_earnings: 300, net: 280 });
  // One of the two tasks with a due time was on time; the task without one is left out of the
  // rate, unlike an order in the late rate. Rework is 3 of 12 pieces. The whole month's pay shows
  // although only one day was asked for.
  expect(march('fashion_productivity', { from: '2026-03-10', to: '2026-03-10' }).rows).toMatchObject([
    { pieces: 12, tasks: 3, on_time: 50, rework: 25, earned: 300, paid_net: 280 },
  ]);
  // These two permissions replace the cashier's own, and neither is about pay, so the field itself
  // has to be missing, not just empty.
  const supervisor = { ...shop.ctx('cashier').user!, permissions: ['reports.view', 'workforce.view'] };
  const { rows } = runReport({ ...shop.ctx(), user: supervisor }, 'fashion_productivity', {
    from: '2026-03-10',
  });
  expect(rows[0]).not.toHaveProperty('paid_net');

  const asset_id = add('fixed_assets', { cost: 9000 });
  add('fixed_assets', { asset_type: 'iron' });
  add('asset_depreciation', { asset_id, amount: 1500 });
  add('asset_repairs', {
    asset_id,
    reported_at: IN_MARCH,
    resolved_at: IN_MARCH,
    cost: 70,
    downtime_hours: 2.5,
  });
  add('fuel_logs', { asset_id, log_date: '2026-03-31', cost: 100, hours_run: 3 });
  expect(march('fashion_assets').rows[0]).toMatchObject({
    type: 'Other',
    with: 'Workshop',
    book_value: 7500,
  });
  // The iron has neither repairs nor fuel and gets no row. Fuel per hour is 100 ÷ 3, rounded to
  // 33.
  expect(march('fashion_maintenance').rows).toMatchObject([
    { downtime_hours: 2.5, fuel_per_hour: 33, total: 170 },
  ]);
});
