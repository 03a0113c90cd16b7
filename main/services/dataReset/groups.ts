/*
 * Decides which tables a reset may clear, which it keeps, and which rows of a cleared table stay
 * behind. The two lookup maps are built from RESET_GROUPS once, when the module loads, so a change
 * to that list reaches them and the key type by itself. The engine checks the requested keys here,
 * lists the groups of its plan in the order of RESET_GROUPS, and uses the same row conditions to
 * count what remains and to see whether a number series can restart. Conditions and table names
 * are joined into SQL as plain text, so they must come from the program's own lists and not from
 * input.
 */
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { TableName } from '../../db/tables.ts';

/**
 * RESET_GROUPS is checked against this with satisfies instead of being declared as it. A name that
 * isn't a TableName fails the type check, while the keys keep their literal types for
 * ResetGroupKey.
 */
type ResetGroup = { key: string; label: string; tables: readonly TableName[] };

/** What the owner can clear. A new table joins one of these groups, or `KEPT_TABLES` below. */
// biome-ignore format: several tables a line
export const RESET_GROUPS = [
  { key: 'sales', label: 'Sales, payments and gift cards', tables: [
    'sales', 'sale_items', 'sale_payments', 'deposit_receipts', 'deposit_receipt_lines',
    'deposit_receipt_payments', 'sale_returns', 'sale_return_items', 'held_sales', 'invoices',
    'invoice_items', 'layby_payments', 'customer_payments', 'customer_payment_allocations',
    'payment_reminders', 'loyalty_transactions', 'deliveries', 'dispense_records', 'dispense_orders',
    'preorders', 'consignments', 'consignment_lines', 'consignment_reports', 'gift_cards', 'gift_card_transactions',
    'gift_card_batches', 'request_keys',
  ] },
  { key: 'shifts', label: 'Shifts, cash and attendance', tables: [
    'cash_shifts', 'cash_movements', 'checklist_runs', 'time_clock',
  ] },
  { key: 'orders', label: 'Table orders and kitchen tickets', tables: [
    'restaurant_orders', 'restaurant_order_items', 'kitchen_tickets', 'qr_orders', 'waiter_shifts',
    'waiter_assignments', 'waiter_presence', 'waiter_alerts', 'waiter_log', 'waiter_nudges', 'waiter_pickups',
  ] },
  { key: 'jobs', label: 'Laundry, repairs and appointments', tables: [
    'laundry_tickets', 'laundry_ticket_items', 'laundry_status_history', 'repair_jobs', 'repair_job_parts',
    'repair_status_history', 'appointments',
  ] },
  { key: 'projects', label: 'Projects, tasks and time', tables: [
    'projects', 'project_milestones', 'project_tasks', 'project_time_logs', 'project_links',
  ] },
  { key: 'stock', label: 'Stock levels and movements', tables: [
    'product_batches', 'inventory_levels', 'stock_movements', 'stock_transfers', 'stock_transfer_items',
    'stock_counts', 'stock_count_items', 'warehouse_bin_stock', 'pick_lists', 'pick_list_items',
    'stock_issues', 'stock_issue_items', 'stock_issue_returns', 'product_serials',
  ] },
  { key: 'purchasing', label: 'Purchasing', tables: [
    'purchase_orders', 'purchase_order_items', 'goods_receipts', 'goods_receipt_items', 'supplier_payments',
    'supplier_returns', 'supplier_return_items',
  ] },
  { key: 'finance', label: 'Expenses and accounts', tables: [
    'expenses', 'expense_items', 'expense_requisitions', 'expense_requisition_items', 'expense_budgets',
    'journal_entries', 'journal_lines', 'bank_reconciliations', 'approval_requests', 'approval_steps',
  ] },
  { key: 'assets', label: 'Equipment and assets', tables: [
    'fixed_assets', 'asset_depreciation', 'asset_maintenance', 'asset_maintenance_log', 'asset_repairs',
    'asset_assignments', 'asset_incidents', 'fuel_logs',
  ] },
  { key: 'hr', label: 'HR records, leave, reviews and hiring', tables: [
    'employee_components', 'payroll_remittances', 'payroll_openings', 'leave_requests', 'leave_adjustments',
    'hr_events', 'hr_checklist_items', 'hr_documents', 'performance_goals', 'performance_reviews',
    'feedback_notes', 'job_openings', 'applicants',
  ] },
  { key: 'tailoring', label: 'Tailoring, production and payroll', tables: [
    'atelier_orders', 'atelier_order_lines', 'atelier_order_materials', 'atelier_fittings',
    'atelier_attachments', 'atelier_groups', 'atelier_group_members',
    'order_status_history', 'measurement_profiles', 'measurement_versions', 'measurement_values',
    'worker_tasks', 'payroll_runs', 'payroll_lines', 'payroll_adjustments', 'production_batches',
    'batch_outputs', 'batch_materials', 'rework_log',
  ] },
  { key: 'products', label: 'Products and catalogue', tables: [
    'products', 'product_barcodes', 'product_variants', 'product_bundle_items', 'product_units',
    'product_outlets', 'product_modifier_groups', 'modifier_groups', 'modifier_options', 'categories',
    'brands', 'promotions', 'station_categories', 'woo_links', 'laundry_services',
    'garment_types', 'laundry_prices', 'style_boms', 'bom_items', 'bom_labour', 'collections',
    'lookbook_items', 'piece_rates', 'product_files',
  ] },
  { key: 'floor', label: 'Floor plan and tables', tables: ['restaurant_sections', 'restaurant_tables'] },
  { key: 'customers', label: 'Customers', tables: ['customers', 'customer_groups'] },
  { key: 'crm', label: 'Leads, follow-ups and campaigns', tables: [
    'crm_leads', 'crm_activities', 'crm_segments', 'crm_campaigns',
  ] },
  { key: 'cheques', label: 'Cheques', tables: ['cheques'] },
  { key: 'gym', label: 'Members, memberships, visits and classes', tables: [
    'gym_plans', 'gym_memberships', 'gym_checkins', 'gym_classes', 'gym_class_bookings',
  ] },
  { key: 'suppliers', label: 'Suppliers', tables: ['suppliers'] },
  { key: 'staff', label: 'Staff accounts', tables: ['users'] },
  { key: 'activity', label: 'Activity log and messages', tables: [
    'audit_logs', 'notifications', 'notification_outbox', 'notification_state', 'print_jobs',
    'print_job_targets', 'webhook_deliveries', 'woo_jobs', 'woo_events', 'woo_webhook_receipts',
    'woo_conflicts', 'ai_conversations', 'ai_messages', 'ai_briefs', 'ai_proposals', 'ai_insights',
    'support_requests', 'report_runs',
  ] },
] as const satisfies readonly ResetGroup[];

/**
 * A union of the literal keys, which grows with the list. Without "as const" there it would widen
 * to string, and a misspelt key in a check such as chosen.has('sales') would compile.
 */
export type ResetGroupKey = (typeof RESET_GROUPS)[number]['key'];

/** The tables that no group clears. They lose only the rows that cannot outlive a cleared row. */
// biome-ignore format: several tables a line
export const KEPT_TABLES: readonly TableName[] = [
  // How the business is set up
  'organizations', 'branches', 'warehouses', 'warehouse_bins', 'roles', 'permissions', 'role_permissions',
  'payment_methods', 'tax_rates', 'units', 'accounts', 'bank_accounts', 'expense_categories', 'settings',
  'business_settings', 'document_sequences', 'custom_field_definitions', 'translation_overrides',
  'printer_profiles', 'print_routes', 'label_templates', 'stations', 'station_printers',
  'measurement_templates', 'measurement_fields', 'reminder_templates', 'departments', 'pay_components',
  'leave_types', 'public_holidays', 'report_schedules', 'notification_transports', 'webhooks',
  'woo_connections', 'ai_insight_tuning',
  // Rows that go with their user or their record
  'user_roles', 'user_branches', 'user_totp', 'biometric_enrollments', 'worker_profiles', 'waiter_profiles',
  'station_users', 'station_waiters', 'push_devices', 'push_preferences', 'platform_notice_views',
  'custom_field_values', 'customer_group_prices', 'atelier_payments',
  // The program's own housekeeping
  'sync_queue', 'sync_state', 'removed_lines', 'devices', 'lan_devices', 'backups_log', 'platform_notices',
  'platform_notice_receipts',
];

/**
 * The key type is string so that unchecked input can be looked up. An unknown key gives undefined,
 * which remainingRows relies on to skip it.
 */
export const GROUP_BY_KEY: ReadonlyMap<string, ResetGroup> = new Map(
  RESET_GROUPS.map((group) => [group.key, group]),
);

/**
 * The way back from a table to its group: 'sale_items' gives 'sales'. A table listed in two groups
 * would keep only the later one, and the plan would count its rows there. Kept tables have no
 * entry, so rows of theirs that go along, such as the user_roles of a deleted user, count in the
 * plan's total but under no group.
 */
export const GROUP_OF_TABLE: ReadonlyMap<string, ResetGroupKey> = new Map(
  RESET_GROUPS.flatMap(({ key, tables }) => tables.map((table) => [table, key] as const)),
);

/**
 * As a type guard it serves twice in run: first to find a key to refuse, then as the filter that
 * turns the strings into ResetGroupKey values. By then the filter drops nothing.
 */
export function isResetGroup(key: string): key is ResetGroupKey {
  // The match is exact, so 'Sales' is refused. A Map holds only what was put in, so names that
  // objects inherit, such as 'constructor', are refused too.
  return GROUP_BY_KEY.has(key);
}

/** Whoever may reset the data is an owner, so nobody can delete themselves. */
export const OWNER_ROLE_IDS = `SELECT id FROM roles WHERE code = 'super_admin'
  UNION SELECT role_id FROM role_permissions WHERE permission_code = '*'`;

/**
 * Fits only where the bare id is that of a user, as in a query on users. KEEP_ROWS spares rows by
 * this condition and the engine counts owners by it before and after a reset, so both always mean
 * the same people. A manager whose own role holds '*' counts as much as a super_admin.
 */
export const IS_OWNER = `id IN (SELECT user_id FROM user_roles WHERE role_id IN (${OWNER_ROLE_IDS}))`;

/** The tables that are cleared only in part, each with the condition for the rows that stay. */
export const KEEP_ROWS: ReadonlyMap<string, string> = new Map([
  ['customers', 'is_walk_in = 1'],
  ['users', IS_OWNER],
  // Owners clear the sales that they made to try the program, when the debts from their notebook are in it already.
  ['customer_payments', 'is_opening = 1'],
  // The store's orders whose sales are cleared would come in again.
  ['woo_links', `entity = 'order'`],
]);

/** The FROM clause of the rows that go when a table is cleared. */
export function clearableRows(table: string): string {
  // Undefined for a table without a condition, which is then cleared completely.
  const kept = KEEP_ROWS.get(table);
  // For 'customers' this gives "customers WHERE NOT (is_walk_in = 1)", for 'sales' just "sales".
  // The brackets make NOT cover the whole condition, even one with OR in it. Where the condition
  // is NULL, NOT leaves it NULL, so that row stays and isn't counted. The result may already hold
  // a WHERE, so a caller can't add another.
  return kept ? `${table} WHERE NOT (${kept})` : table;
}

/**
 * Takes whatever may follow FROM: a bare table, the result of clearableRows, or a table with its
 * own WHERE. The plan, the snapshot of system data and the checks after the deletions all count
 * through it.
 */
export function countRows(db: NodeSqliteDriver, from: string): number {
  // COUNT(*) without grouping returns one row even for an empty table, with n = 0. The fallback
  // only covers the undefined that get may return by its type; a table that doesn't exist throws
  // instead of counting as 0.
  return db.prepare<{ n: number }>(`SELECT COUNT(*) AS n FROM ${from}`).get()?.n ?? 0;
}
