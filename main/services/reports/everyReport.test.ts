import { afterAll, beforeAll, expect, it } from 'vitest';

import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { COMPARES_PEOPLE } from '../../../shared/reports/access.ts';
import { findReport, REPORT_DEFINITIONS } from '../../../shared/reports/catalogue/index.ts';
import { drillFor } from '../../../shared/reports/drill.ts';
import { FILTER_PARAMS, type ReportParams, type ValueFilter } from '../../../shared/reports/report.ts';
import type { SqlRow } from '../../db/driver.ts';
import { now, today } from '../../db/time.ts';
import { reportParams } from '../../ipc/schemas/reports.ts';
import { addRow } from '../../testing/addRow.ts';
import { buyerOf } from '../../testing/buyer.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { REPORT_QUERIES } from './queries/index.ts';
import { runReport } from './runReport.ts';

let shop: Shop;
let customerId: number;
const period = { from: '2025-01-01', to: '2999-12-31' };

/** At least one row for every report, all of them the owner's. */
beforeAll(async () => {
  shop = openShop({ modules: MODULE_KEYS });
  const [till, buyer] = [tillOf(shop), buyerOf(shop)];
  const user_id = till.personId('owner');
  const add = (table: string, row: SqlRow = {}) => addRow(shop.db, table, row, true);
  await till.openShifts(['owner']);
  const category_id = add('categories', { parent_id: null });
  const customer_id = await till.customer();
  customerId = customer_id;
  shop.db
    .prepare('UPDATE customers SET customer_group_id = ? WHERE id = ?')
    .run(add('customer_groups'), customer_id);

  const tea = await till.product({ category_id, reorder_level: 50 });
  const product_id = tea.id;
  await till.product({ opening_stock: 0 });
  await till.product({ category_id });
  await till.product({
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items: [{ component_product_id: product_id, quantity: 2 }],
  });
  const order = await buyer.order([{ product_id, quantity: 5, unit_cost: 500, tax_rate: 10 }]);
  await buyer.receive(order, [5]);
  await buyer.sendBack(order, [1]);
  await shop.call('purchasing.pay', {
    supplier_id: order.supplier_id,
    purchase_order_id: order.id,
    amount: 100,
  });
  const sold = await till.sell(
    [till.line(tea, 3, { discount_percent: 10, tax_rate: 10 })],
    [till.pay('cash', 500)],
    { customer_id },
  );
  await till.refund(sold, [1]);
  await till.voidSale((await till.sell([till.line(tea)], [till.pay('cash', 1000)])).sale.id);

  add('stock_movements', { product_id, movement_type: 'damage', user_id });
  add('product_batches', { product_id, quantity: 1, expiry_date: today() });
  add('stock_issue_items', { product_id, issue_id: add('stock_issues', { requested_by: user_id }) });
  add('expenses', { user_id });
  add('time_clock', { user_id, clock_in: now(), clock_out: now() });
  add('deliveries', { user_id });
  add('held_sales', { user_id, layby: 1 });
  add('appointments', { staff_user_id: user_id });
  add('repair_job_parts', { job_id: add('repair_jobs', { technician_id: user_id }) });
  add('laundry_ticket_items', { ticket_id: add('laundry_tickets', { user_id }) });
  const order_id = add('restaurant_orders', { waiter_id: user_id });
  add('restaurant_order_items', { order_id });
  add('kitchen_tickets', { order_id });
  add('atelier_groups');
  add('atelier_orders', { customer_id, status: 'delivered', sales_rep_id: user_id });
  add('atelier_payments', {
    user_id,
    order_id: add('atelier_orders', { customer_id, status: 'open', sales_rep_id: user_id, sale_id: null }),
  });
  add('style_boms', { product_id });
  add('batch_materials', {
    batch_id: add('production_batches'),
    product_id: add('products', { track_stock: 0 }),
  });
  add('worker_tasks', { user_id, status: 'done' });
  add('rework_log');
  add('fuel_logs', { asset_id: add('fixed_assets') });
  add('worker_profiles', { user_id });
  add('payroll_lines', { user_id, run_id: add('payroll_runs', { status: 'posted', period_to: today() }) });
  add('leave_requests', { user_id, status: 'approved' });
}, 60_000);
afterAll(() => shop.close());

const run = (key: string, params: ReportParams = {}, ctx = shop.ctx()) =>
  runReport(
    ctx,
    key,
    reportParams().parse({ ...period, ...(key === 'contact_statement' && { customerId }), ...params }),
  );

it('has a query for every report and a report for every query', () => {
  expect(REPORT_DEFINITIONS.map(({ key }) => key).sort()).toEqual([...REPORT_QUERIES.keys()].sort());
});

it.each(REPORT_DEFINITIONS)('$key fills its columns, and obeys its filters and its limit', (definition) => {
  const { key, filters } = definition;
  const { rows, columns } = run(key);
  expect(rows.length).toBeGreaterThan(0);
  expect(columns.filter((column) => rows.some((row) => row[column.key] === undefined))).toEqual([]);

  for (const filter of filters.filter((name): name is ValueFilter => Object.hasOwn(FILTER_PARAMS, name))) {
    const nothing = filter === 'account' || filter === 'movement' ? 'none' : 999_999;
    const narrowed = run(key, {
      ...(key === 'contact_statement' && { customerId: undefined }),
      [FILTER_PARAMS[filter]]: nothing,
    });
    expect(narrowed.rows, filter).not.toEqual(rows);
  }
  if (filters.includes('limit'))
    expect(run(key, { limit: 1 })).toMatchObject({ rows: { length: 1 }, meta: { truncated: true } });
  if (filters.includes('date'))
    expect(run(key, { from: '2001-01-01', to: '2001-01-02' }).rows).not.toEqual(rows);
});

it.each(REPORT_DEFINITIONS.filter(({ drills }) => drills))('$key drills down to rows', (definition) => {
  const { rows } = run(definition.key);
  for (const { column } of definition.drills!) {
    const targets = rows.flatMap(
      (row) => drillFor(definition, column, row, (key) => Boolean(findReport(key))) ?? [],
    );
    expect(
      targets.some(({ report, params }) => run(report, params).rows.length > 0),
      column,
    ).toBe(true);
    for (const { report, params } of targets) {
      // A parameter that the schema drops, or that the target ignores, would show everything.
      const nothing = Object.entries(params).map(([name, value]) => [
        name,
        typeof value === 'number' ? 999_999 : ['from', 'to'].includes(name) ? '2001-01-01' : 'none',
      ]);
      expect(run(report, Object.fromEntries(nothing)).rows, `${column} to ${report}`).toEqual([]);
    }
  }
});

it('shows people who see only their own records nothing of a colleague’s, whomever they ask for', () => {
  const cashier = shop.ctx('cashier');
  const ctx = { ...cashier, user: { ...cashier.user!, permissions: ['reports.view'] } };
  const userId = shop.ctx().user!.id;
  const guardedByQuery = ['deliveries', 'repair_parts', 'laundry_items', 'purchase_sale', 'fashion_pipeline'];
  for (const { key, filters, group } of REPORT_DEFINITIONS) {
    if (COMPARES_PEOPLE.has(key)) {
      expect(() => run(key, {}, ctx)).toThrow(
        expect.objectContaining({ code: 'forbidden', details: { key } }),
      );
    } else if (filters.includes('user') || guardedByQuery.includes(key)) {
      const { rows } = run(key, { userId }, ctx);
      // A statement lists its accounts also when nothing was posted to them.
      expect(group === 'Accounting' ? rows.filter((row) => row.amount || row.debit) : rows, key).toEqual([]);
    }
  }
});
