import type { NodeSqliteDriver } from './driver.ts';
import { OF_AN_ACT } from './sameAct.ts';

/**
 * Indexes that keep lists and lookups quick in a large shop. They need no migration: every start creates missing
 * ones.
 */
const INDEXES = [
  // The outbox entries that the server refused, among however many wait.
  `idx_sync_queue_refused ON sync_queue (id) WHERE status <> 'synced' AND (attempts > 0 OR status <> 'pending')`,
  // A person's leave balances.
  'idx_leave_adjustments_user ON leave_adjustments (user_id, leave_year)',
  // Who is on the clock now.
  'idx_time_clock_open ON time_clock (user_id, clock_in) WHERE clock_out IS NULL AND deleted_at IS NULL',
  // The clock entries of a period, a person's payslips, and the workshop tasks that no run has paid yet.
  'idx_time_clock_day ON time_clock (clock_in, user_id, clock_out) WHERE deleted_at IS NULL',
  'idx_payroll_lines_user ON payroll_lines (user_id, run_id)',
  `idx_worker_tasks_unpaid ON worker_tasks (finished_at) WHERE status = 'done' AND payroll_run_id IS NULL`,
  // Products and stock levels in their default order, the sums of stock on hand, and the products that run low.
  `idx_products_in_order ON products (id, is_active, track_stock, reorder_level, deleted_at)
     WHERE deleted_at IS NULL`,
  // Stock levels by reorder level.
  `idx_products_stocked_reorder ON products (reorder_level, deleted_at, track_stock)
     WHERE deleted_at IS NULL AND track_stock = 1`,
  // Stock levels of one category, and by category.
  `idx_products_stocked_category ON products (category_id, deleted_at, track_stock)
     WHERE deleted_at IS NULL AND track_stock = 1`,
  // Stock levels searched, or sorted by name.
  `idx_products_stocked_name ON products (name COLLATE NOCASE, sku, barcode, deleted_at, track_stock)
     WHERE deleted_at IS NULL AND track_stock = 1`,
  // Paging through stock movements, also with several filters, or sorted by the level before or after. New movements
  // are added at its end: an index on either level would make every line of a sale write one more page.
  `idx_stock_movements_page ON stock_movements
     (id, warehouse_id, movement_type, user_id, before_quantity, after_quantity)`,
  // Stock movements in a date range.
  'idx_stock_movements_day ON stock_movements (created_at, warehouse_id, movement_type, user_id)',
  // Stock movements filtered or sorted by warehouse, type or user. These are partial indexes, used only by queries
  // that say "id > 0": otherwise SQLite would pick one for a report of a single day, and scan a warehouse's whole
  // history.
  'idx_stock_movements_warehouse ON stock_movements (warehouse_id) WHERE id > 0',
  'idx_stock_movements_type ON stock_movements (movement_type) WHERE id > 0',
  'idx_stock_movements_user ON stock_movements (user_id) WHERE id > 0',
  // Stock movements sorted by a column, or searched.
  'idx_stock_movements_quantity ON stock_movements (quantity) WHERE id > 0',
  'idx_stock_movements_note ON stock_movements (note COLLATE NOCASE, product_id) WHERE id > 0',
  // One product's movements, and its stock history without reading the table.
  `idx_stock_movements_of_product ON stock_movements
     (product_id, created_at, id, movement_type, quantity, warehouse_id, variant_id)`,
  // Those that may have been entered on a later day.
  `idx_stock_movements_late ON stock_movements (product_id)
     WHERE movement_type <> 'sale' AND (moved_at IS NOT NULL OR counted_at IS NOT NULL)`,
  // When somebody set the stock by hand.
  'idx_stock_movements_counted ON stock_movements (product_id, created_at) WHERE counted',
  // What a batch holds.
  'idx_stock_movements_batch ON stock_movements (batch_id, quantity) WHERE batch_id IS NOT NULL',
  // What pick lists sent of some goods for quotes, orders and parked carts that another computer may ring up.
  'idx_stock_movements_sent_for ON stock_movements (product_id, sent_for) WHERE sent_for IS NOT NULL',
  // What the bins hold of each product.
  'idx_bin_stock_goods ON warehouse_bin_stock (product_id, variant_id, bin_id, quantity)',
  // Stock movements sorted by product.
  'idx_products_every_name ON products (name COLLATE NOCASE) WHERE id > 0',

  // Customers searched, or listed by name, without reading the table. Only for queries that say "id > 0": for any
  // other, SQLite would walk it and fetch every row out of order.
  `idx_customers_search ON customers (name COLLATE NOCASE, phone, email, code, is_active, is_walk_in)
     WHERE deleted_at IS NULL AND id > 0`,
  'idx_customers_walk_in ON customers (is_walk_in) WHERE is_walk_in = 1',
  'idx_customers_deleted ON customers (deleted_at) WHERE deleted_at IS NOT NULL',
  // The customers who owe, their open sales by due date, and the reminder steps sent for each.
  `idx_customers_owing ON customers (id, account_balance, is_walk_in, reminders_opt_out, email, phone)
     WHERE account_balance > 0 AND deleted_at IS NULL`,
  'idx_sales_credit_used ON sales (customer_id) WHERE credit_used > 0',
  `idx_sales_open ON sales (customer_id, due_date, balance_due, status, source, user_id, paid_on_delivery)
     WHERE balance_due > 0 AND status <> 'voided'`,
  `idx_payment_reminders_steps ON payment_reminders (customer_id, sale_id, rule, dedupe_key) WHERE kind = 'auto'`,
  // The payments list: a page by date, and the totals of each method.
  'idx_sale_payments_created ON sale_payments (created_at, payment_method_id)',
  'idx_sale_payments_totals ON sale_payments (payment_method_id, created_at, amount)',
  'idx_customer_payments_totals ON customer_payments (payment_method_id, created_at, amount)',
  'idx_sale_returns_created ON sale_returns (created_at)',

  // The audit log of a person, a period or a kind of action, and sorted by them.
  'idx_audit_user ON audit_logs (user_id)',
  'idx_audit_time ON audit_logs (created_at)',
  'idx_audit_action ON audit_logs (action)',
  'idx_audit_person ON audit_logs (user_name COLLATE NOCASE)',
  'idx_audit_entity ON audit_logs (entity COLLATE NOCASE)',

  // The suppliers whose names a push may have to leave out.
  'idx_suppliers_name ON suppliers (name COLLATE NOCASE) WHERE deleted_at IS NULL',
  // The purchase orders of a period, newest first.
  'idx_purchase_orders_date ON purchase_orders (order_date)',
  // The payments made on a purchase order.
  'idx_supplier_payments_order ON supplier_payments (purchase_order_id) WHERE purchase_order_id IS NOT NULL',
  'idx_supplier_return_items_cut ON supplier_return_items (product_id) WHERE cost_cut <> 0 OR variant_cost_cut <> 0',

  // The expenses list and its total, and a month's spending by category.
  `idx_expenses_list ON expenses (expense_date, id, category_id, user_id, payment_method_id, amount)
     WHERE deleted_at IS NULL`,
  // What the reconciled lines of an account add up to.
  'idx_journal_lines_reconciled ON journal_lines (account_id, debit, credit) WHERE reconciled_at IS NOT NULL',

  // The event scan looks for the newest voided sale and the newest low-stock notification every minute.
  'idx_sales_voided ON sales (id) WHERE voided_at IS NOT NULL',
  // Online orders that are still to be sent, for whoever counts the shelves.
  `idx_sales_unsent ON sales (created_at) WHERE source = 'woocommerce' AND sent_at IS NULL`,
  `idx_notifications_low_stock ON notifications (id) WHERE kind = 'low_stock'`,
  // The messages of a report run.
  `idx_outbox_report_run ON notification_outbox (source_id) WHERE source = 'report_run'`,

  // Balances and statements: adds up each account without reading the journal's lines.
  'idx_journal_lines_sums ON journal_lines (account_id, entry_id, debit, credit)',
  // The sales of a period, and any page of the sales list, by cashier, status, day, balance and source. By the time of
  // the sale: another computer's get their ids here only when they arrive.
  'idx_sales_list ON sales (created_at, id, user_id, status, sale_date, balance_due, source)',
  // A receipt by its number in any letter case, and the sales list in that order.
  'idx_sales_receipt ON sales (receipt_no COLLATE NOCASE)',
  // The sale of a parked cart.
  'idx_sales_held ON sales (held_no COLLATE NOCASE) WHERE held_no IS NOT NULL',
  // The voids of a period.
  `idx_sales_void_time ON sales (COALESCE(voided_at, created_at)) WHERE status = 'voided'`,
  // The deposits on a piece of work, and the deliveries of a sale.
  'idx_deposit_lines_work ON deposit_receipt_lines (source_uuid)',
  // The sales that have counted a deposit on some work.
  'idx_sale_payments_work ON sale_payments (source_uuid) WHERE source_uuid IS NOT NULL',
  // The sales of a piece of work.
  'idx_sale_items_work ON sale_items (source_uuid) WHERE source_uuid IS NOT NULL',
  // What was sold of a kind of work, and with a promotion. Few lines are either, so most write no page for it.
  'idx_sale_items_kind ON sale_items (source_kind, source_id) WHERE source_kind IS NOT NULL',
  'idx_sale_items_promoted ON sale_items (promotion_id) WHERE promotion_id IS NOT NULL',
  'idx_deliveries_sale ON deliveries (sale_id)',
  // The deliveries that took only a part of their sale.
  'idx_deliveries_parts ON deliveries (sale_id) WHERE goods_json IS NOT NULL',
  // The returns and payments on account in a shift's report.
  'idx_sale_returns_shift ON sale_returns (shift_id)',
  'idx_customer_payments_shift ON customer_payments (shift_id)',
  // What a sale owes again after two computers took it off the debt.
  'idx_customer_payments_voids ON customer_payments (voids_uuid) WHERE voids_uuid IS NOT NULL',
  'idx_customer_payments_opening ON customer_payments (customer_id) WHERE is_opening = 1',
  'idx_customer_payments_charged ON customer_payments (sale_id) WHERE amount < 0',

  // The parts of a dish that was divided between bills.
  'idx_order_items_shares ON restaurant_order_items (share_of) WHERE share_of IS NOT NULL',
  // The kitchen ticket that a dish on another computer's bill names.
  'idx_kitchen_tickets_uuid ON kitchen_tickets (uuid) WHERE uuid IS NOT NULL',
  // A restaurant's live orders and open kitchen tickets, among years of finished ones, and its tickets by day.
  `idx_rorders_live ON restaurant_orders (id)
     WHERE status IN ('open', 'sent', 'preparing', 'ready', 'served', 'billing')`,
  `idx_kitchen_tickets_open ON kitchen_tickets (created_at) WHERE status <> 'completed'`,
  'idx_kitchen_tickets_day ON kitchen_tickets (created_at)',

  // In which branch guests were last seated at a table.
  `idx_rorders_seated ON restaurant_orders (table_id, id, branch_id) WHERE NOT ${OF_AN_ACT}`,

  // The open laundry tickets and repair jobs among years of finished ones.
  `idx_laundry_open ON laundry_tickets (id)
     WHERE deleted_at IS NULL AND status NOT IN ('collected', 'delivered', 'cancelled')`,
  `idx_repair_open ON repair_jobs (id) WHERE deleted_at IS NULL AND status NOT IN ('collected', 'cancelled')`,
  // A batch or a device by its number, which the assistant must not take for a phone number.
  'idx_product_batches_number ON product_batches (batch_no) WHERE batch_no IS NOT NULL',
  'idx_repair_jobs_serial ON repair_jobs (serial_no) WHERE serial_no IS NOT NULL',
  'idx_repair_jobs_imei ON repair_jobs (imei) WHERE imei IS NOT NULL',
  // Their whole history: filtered and searched, and in the order of each column.
  ...historyIndexes('laundry_tickets', 'id, status, user_id, customer_id, ticket_no', [
    'ticket_no',
    'expected_at',
    'piece_count',
  ]),
  ...historyIndexes(
    'repair_jobs',
    // One text is searched in two thirds of the time that five columns take.
    'id, status, technician_id, customer_id, concat_ws(char(31), job_no, serial_no, imei, model, brand)',
    ['job_no', 'technician_id'],
  ),

  // An atelier order or garment by its scanned code, in any letter case.
  'idx_atelier_orders_number ON atelier_orders (order_no COLLATE NOCASE)',
  'idx_atelier_lines_code ON atelier_order_lines (work_order_code COLLATE NOCASE)',
  // The atelier orders that owe money, those of a group, and an order's alterations and rework.
  'idx_atelier_orders_owing ON atelier_orders (order_date) WHERE balance_due > 0',
  'idx_atelier_orders_owing_sale ON atelier_orders (sale_id) WHERE balance_due > 0 AND sale_id IS NOT NULL',
  'idx_atelier_orders_group ON atelier_orders (group_id, customer_id) WHERE group_id IS NOT NULL',
  'idx_atelier_orders_parent ON atelier_orders (parent_order_id) WHERE parent_order_id IS NOT NULL',
  'idx_rework_order ON rework_log (order_id) WHERE order_id IS NOT NULL',

  // The histories of one machine.
  'idx_asset_maintenance_asset ON asset_maintenance (asset_id)',
  'idx_asset_maintenance_log ON asset_maintenance_log (maintenance_id)',
  'idx_fuel_logs_asset ON fuel_logs (asset_id, log_date)',

  // What the online store asks after every sale: what changed, and whose e-mail address an order carries.
  'idx_products_deleted_change ON products (updated_at) WHERE deleted_at IS NOT NULL',
  'idx_product_variants_change ON product_variants (updated_at)',
  'idx_product_batches_change ON product_batches (updated_at)',
  // Whether a row of an import names a size or colour.
  'idx_product_variants_code ON product_variants (sku COLLATE NOCASE)',
  'idx_customers_email ON customers (email COLLATE NOCASE) WHERE email IS NOT NULL',
  `idx_customers_email_change ON customers (updated_at) WHERE email <> '' AND is_walk_in = 0`,
  // The figures and filters of a store's activity log, and a product's open conflict.
  'idx_woo_events_kind ON woo_events (connection_id, event, created_at)',
  'idx_woo_events_level ON woo_events (connection_id, level)',
  'idx_woo_conflicts_product ON woo_conflicts (connection_id, status, local_id)',
  // What each customer has spent and when they last bought, without reading the sales. For the rules of a segment.
  'idx_sales_spending ON sales (customer_id, status, total, created_at) WHERE id > 0',
  // The leads that changed last, a lead's activities, the newest activities and the open follow-ups.
  'idx_crm_leads_changed ON crm_leads (updated_at) WHERE deleted_at IS NULL',
  'idx_crm_activities_lead ON crm_activities (lead_uuid, done_at, due_at) WHERE deleted_at IS NULL',
  'idx_crm_activities_created ON crm_activities (created_at) WHERE deleted_at IS NULL',
  `idx_crm_activities_open ON crm_activities (due_at)
     WHERE deleted_at IS NULL AND due_at IS NOT NULL AND done_at IS NULL`,

  // What the atelier's reminder scan and the owner's digest read every minute.
  'idx_customers_birthday ON customers (substr(birthday, 6, 5)) WHERE birthday IS NOT NULL',
  'idx_customers_anniversary ON customers (substr(anniversary, 6, 5)) WHERE anniversary IS NOT NULL',
  `idx_atelier_fittings_booked ON atelier_fittings (scheduled_at) WHERE status = 'booked'`,
  'idx_atelier_moves_day ON order_status_history (created_at, user_id) WHERE line_id IS NOT NULL',
  `idx_measurements_latest ON measurement_versions (profile_id, version_no, measured_at) WHERE deleted_at IS NULL`,

  // The gym: visits of one member and of a period, memberships waiting at the till, and each plan's members.
  `idx_gym_visits_member ON gym_checkins (customer_id, checked_in_at) WHERE outcome <> 'refused' AND deleted_at IS NULL`,
  `idx_gym_visits_at ON gym_checkins (checked_in_at) WHERE outcome <> 'refused' AND deleted_at IS NULL`,
  `idx_gym_memberships_pending ON gym_memberships (created_at) WHERE status = 'pending'`,
  `idx_gym_memberships_paused ON gym_memberships (customer_id, ends_on) WHERE status = 'frozen' AND deleted_at IS NULL`,
  `idx_gym_memberships_plan ON gym_memberships (plan_id, ends_on, customer_id) WHERE status = 'active' AND deleted_at IS NULL`,

  // Which memberships are running out, and whether their members have renewed, without reading the table.
  `idx_gym_memberships_running ON gym_memberships (ends_on, customer_id, membership_no, uuid, status, deleted_at)
     WHERE status = 'active' AND deleted_at IS NULL`,
  'idx_gym_memberships_member ON gym_memberships (customer_id, ends_on, starts_on, status, deleted_at)',

  // The pharmacy: its orders in the order of their list, the register, and the expiry desk.
  'idx_dispense_orders_list ON dispense_orders (status, id DESC) WHERE deleted_at IS NULL',
  'idx_dispense_records_product ON dispense_records (product_id, is_restricted, voided_at)',
  'idx_dispense_records_prescriber ON dispense_records (prescriber, is_restricted, voided_at)',
  'idx_dispense_records_order ON dispense_records (dispense_order_id)',
  // One text is searched in half the time that three columns take.
  `idx_dispense_records_live ON dispense_records
     (id, is_restricted, created_at, voided_at, product_id, prescription_no, prescriber, patient_name,
      concat_ws(char(31), prescription_no, prescriber, patient_name))
     WHERE voided_at IS NULL`,
  'idx_products_restricted ON products (id) WHERE is_restricted = 1 AND deleted_at IS NULL',

  // The appointments that the till may charge, and the services that can be booked.
  `idx_appointments_unpaid ON appointments (starts_at)
     WHERE deleted_at IS NULL AND sale_id IS NULL AND price > 0 AND status IN ('booked', 'arrived', 'done')`,
  `idx_products_services ON products (name COLLATE NOCASE) WHERE product_type = 'service' AND deleted_at IS NULL`,

  // A waiter's alerts in the order of their list, and the periods of the waiters' performance.
  `idx_waiter_alerts_listed ON waiter_alerts (user_id, acknowledged_at IS NULL, priority = 'high')`,
  'idx_waiter_alerts_open_tickets ON waiter_alerts (user_id, acknowledged_at, ticket_id)',
  'idx_waiter_alerts_day ON waiter_alerts (created_at)',
  'idx_waiter_pickups_day ON waiter_pickups (ready_at)',
  // The floor's activity log without its warnings, or only those, in the order of its list.
  `idx_waiter_log_listed ON waiter_log (level = 'info')`,

  // The task list in its order, with what it filters by; and the open tasks among years of finished ones.
  `idx_worker_tasks_list ON worker_tasks
     (status = 'done', due_at IS NULL, due_at, id DESC, user_id, finished_at, assigned_at, status) WHERE deleted_at IS NULL`,
  `idx_worker_tasks_open ON worker_tasks (status = 'done', due_at IS NULL, due_at, id DESC)
     WHERE deleted_at IS NULL AND status IN ('assigned', 'started')`,
  // A production batch's rework and quality checks.
  'idx_rework_log_batch ON rework_log (batch_id)',
  'idx_worker_tasks_batch ON worker_tasks (batch_id) WHERE batch_id IS NOT NULL',
  'idx_checklist_runs_reference ON checklist_runs (reference_id) WHERE reference_id IS NOT NULL',

  // Covering index for the products page and the search box: filters, sorts and counts without reading the table. Lists
  // show the newest first among equal ones: without "id DESC", SQLite would sort once for each name before the page.
  `idx_products_list ON products
     (name COLLATE NOCASE, id DESC, is_active, category_id, brand_id, selling_price, updated_at, sku, search_text)
     WHERE deleted_at IS NULL`,
  // The products page in its other sort orders. Many products share a price, so there "id DESC" would gain nothing.
  'idx_products_price ON products (selling_price, is_active) WHERE deleted_at IS NULL',
  'idx_products_cost ON products (cost_price, is_active) WHERE deleted_at IS NULL',
  'idx_products_code ON products (sku COLLATE NOCASE, id DESC, is_active) WHERE deleted_at IS NULL',
  'idx_products_change ON products (updated_at, id DESC, is_active) WHERE deleted_at IS NULL',
  'idx_products_reorder ON products (reorder_level, is_active) WHERE deleted_at IS NULL',
  'idx_products_by_category ON products (category_id, is_active) WHERE deleted_at IS NULL',
  'idx_products_by_brand ON products (brand_id, is_active) WHERE deleted_at IS NULL',
  // How many products each unit has.
  'idx_products_by_unit ON products (unit_id) WHERE deleted_at IS NULL AND id > 0',
  // Whether any goods are taxed at a rate.
  'idx_products_taxed ON products (tax_rate_id) WHERE tax_rate_id IS NOT NULL',
  // The highest automatic SKU, to work out the next one.
  `idx_products_number ON products (CAST(substr(sku, 5) AS INTEGER))
     WHERE substr(sku, 1, 5) BETWEEN 'SKU-0' AND 'SKU-9'`,
];

/**
 * Indexes of earlier versions and migrations that one above replaces. Each would cost every sale up to a page a line.
 */
const REPLACED = [
  // By `idx_sales_list`.
  'idx_sales_created',
  'idx_stock_movements_product',
  'idx_stock_movements_history',
  'idx_stock_movements_list',
  'idx_stock_movements_before',
  'idx_stock_movements_after',
  'idx_inventory_levels_stock',
  // By `idx_products_in_order`.
  'idx_products_stocked',
  // By `idx_bin_stock_goods`.
  'idx_bin_stock_product',
  'idx_sale_items_source',
  'idx_sale_items_promotion',
  // By `idx_journal_lines_sums` and `idx_sale_payments_totals`.
  'idx_journal_lines_account',
  'idx_sale_payments_method',
  // By the tickets' own `piece_count`.
  'idx_laundry_items_pieces',
];

function historyIndexes(table: string, filtered: string, sorted: readonly string[]): string[] {
  const index = (name: string, columns: string) =>
    `idx_${table}_${name} ON ${table} (${columns}) WHERE deleted_at IS NULL AND id > 0`;
  const orders = [...sorted, 'customer_id', 'status', 'balance_due', 'received_at', 'updated_at'];
  // Without "deleted_at" among the columns, SQLite would still read the rows to test it.
  return [
    index('list', `${filtered}, deleted_at`),
    ...orders.map((column) => index(column, `${column}, id, deleted_at`)),
  ];
}

export function ensureIndexes(db: NodeSqliteDriver): void {
  const stored = new Map(
    db
      .prepare<{ name: string; sql: string }>(
        `SELECT name, sql FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL`,
      )
      .all()
      .map(({ name, sql }) => [name, sql]),
  );
  for (const index of INDEXES) {
    const name = index.slice(0, index.indexOf(' '));
    const wanted = `CREATE INDEX ${index}`;
    if (stored.get(name) === wanted) continue;
    // An index of an earlier version may have the name but other columns.
    if (stored.has(name)) db.exec(`DROP INDEX ${name}`);
    db.exec(wanted);
  }
  for (const name of REPLACED) if (stored.has(name)) db.exec(`DROP INDEX ${name}`);
}
