/*
 * Fills a shop with linked records, so that a report on any of these areas finds something to
 * show. Stock, purchases and sales go through the till, the buyer and the channels, which keep
 * their amounts in step. Simpler records are put straight into their tables, with only the columns
 * named that matter here. The order counts: the shift is opened before the first sale, and a
 * parent row exists before a child names its id.
 */
import type { SqlRow } from '../db/driver.ts';
import { now } from '../db/time.ts';
import { addRow } from './addRow.ts';
import { buyerOf } from './buyer.ts';
import type { Shop } from './shop.ts';
import { tillOf } from './till.ts';
import { today } from './today.ts';

/** At least one row for every report, all of them the owner's, in a shop with all modules. Returns the customer's id. */
export async function addReportRows(shop: Shop): Promise<number> {
  const [till, buyer] = [tillOf(shop), buyerOf(shop)];
  const user_id = till.personId('owner');
  // Answers the new row's id, which is why calls can be nested: the inner one runs first and makes
  // the parent.
  const add = (table: string, row: SqlRow = {}) => addRow(shop.db, table, row, true);
  await till.openShifts(['owner']);
  const category_id = add('categories', { parent_id: null });
  const customer_id = await till.customer();
  shop.db
    .prepare('UPDATE customers SET customer_group_id = ? WHERE id = ?')
    .run(add('customer_groups'), customer_id);

  // The reorder level of 50 is set here because the sales and the bundle below all rest on this
  // one product.
  const tea = await till.product({ category_id, reorder_level: 50 });
  const product_id = tea.id;
  await till.product({ opening_stock: 0 });
  await till.product({ category_id });
  await till.product({
    product_type: 'bundle',
    opening_stock: 0,
    bundle_items: [{ component_product_id: product_id, quantity: 2 }],
  });
  // Five at 500 make 2500 before tax. One of the five goes back, and the 100 paid below leaves the
  // order paid only in part.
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
  // One of the three sold comes back, so the sale is refunded only in part. The next sale is
  // voided whole.
  await till.refund(sold, [1]);
  await till.voidSale((await till.sell([till.line(tea)], [till.pay('cash', 1000)])).sale.id);

  add('stock_movements', { product_id, movement_type: 'damage', user_id });
  await shop.call('products.saveBatch', { product_id, batch_no: 'B1', quantity: 1, expiry_date: today() });
  add('stock_issue_items', { product_id, issue_id: add('stock_issues', { requested_by: user_id }) });
  add('expenses', { user_id });
  add('time_clock', { user_id, clock_in: now(), clock_out: now() });
  add('deliveries', { user_id });
  const held_sale_id = add('held_sales', { user_id, layby: 1 });
  // Neither applied to a sale nor refunded, so this money still belongs to the open layby.
  add('layby_payments', { held_sale_id, applied_sale_uuid: null, refunded_at: null });
  add('appointments', { staff_user_id: user_id });
  add('repair_job_parts', { job_id: add('repair_jobs', { technician_id: user_id }) });
  add('laundry_ticket_items', { ticket_id: add('laundry_tickets', { user_id }) });
  const order_id = add('restaurant_orders', { waiter_id: user_id });
  add('restaurant_order_items', { order_id });
  add('kitchen_tickets', { order_id });
  add('atelier_groups');
  // Two orders are needed: one delivered, and below an open one without a sale, to which the
  // payment belongs.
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
  add('worker_profiles', { user_id, end_date: null });
  // The run begins and ends today, so that a period which includes today covers it.
  add('payroll_lines', {
    user_id,
    run_id: add('payroll_runs', { status: 'posted', period_from: today(), period_to: today() }),
  });
  add('leave_requests', { user_id, status: 'approved' });
  return customer_id;
}
