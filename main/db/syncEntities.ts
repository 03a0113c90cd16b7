import type { NodeSqliteDriver } from './driver.ts';
import type { TableName, Tables } from './tables.ts';

/**
 * A link from a child row that syncs through a uuid column of its own: whoever writes `column` also fills `via`. An
 * incoming row is useless when its `required` target is not on this device.
 */
export type SyncRef = { column: string; table: TableName; via: string; required: boolean };

/**
 * A table whose rows sync inside their parent's record, in the field `as`. `key` is the column with the parent's id.
 */
export type SyncChild = {
  table: TableName;
  key: string;
  as: string;
  refs: readonly SyncRef[];
  /** Computers add lines of their own while they are apart, so these are brought together one by one, by uuid. */
  merges: boolean;
  /** Its rows are only ever added, so those that the sender lacks are kept. */
  grows?: true;
  /**
   * Whoever takes the record to its next state takes these lines with it, though another computer changes or removes them:
   * to any, or to the one that is named.
   */
  staysWithState?: true | 'closed' | 'completed';
  /**
   * Nobody adds or removes such rows, but several people fill them in: as long as the record's state is the same, each row
   * stays as it was changed last.
   */
  filledIn?: true;
  /** They were set together with the record's `latest` or `ordered` columns, and stay with those. */
  staysWithColumns?: true;
  /**
   * Each of its rows is only there or not, and this column says which one it is. When it was added or removed has a time
   * of its own in the record's `details_at`, so two computers may change different ones.
   */
  each?: string;
};

/** A table that syncs between the devices of a business. Its name is also the entity's name. */
export type SyncEntity = {
  table: TableName;
  /** Incoming changes are applied in ascending order. */
  order: number;
  /** The `sync_state` key that must be "shared" for this entity to sync. */
  optional?: string;
  children: readonly SyncChild[];
  /** The sync server may not know this kind of record yet. */
  isNew?: true;
};

export const STATIONS_MODE_KEY = 'stations.mode';

type Declared = Omit<SyncEntity, 'order'>;

function entity(table: TableName, children: SyncChild[] = [], optional?: string): Declared {
  return { table, children, optional };
}

type Column<Table extends TableName> = keyof Tables[Table] & string;

function child<Table extends TableName>(
  table: Table,
  key: Column<Table>,
  as: string,
  refs: (SyncRef & { column: Column<Table>; via: Column<Table> })[] = [],
): SyncChild {
  return { table, key, as, refs, merges: false };
}

/** Lines that say what was moved or spent once the record has ended. */
function finalChild<Table extends TableName>(...declared: Parameters<typeof child<Table>>): SyncChild {
  return { ...child(...declared), staysWithState: true };
}

function mergedChild<Table extends TableName>(table: Table, key: Column<Table>, as: string): SyncChild {
  return { ...child(table, key, as), merges: true };
}

function optionalRef<Id extends string, Uuid extends string>(column: Id, table: TableName, via: Uuid) {
  return { column, table, via, required: false };
}

function requiredRef<Id extends string, Uuid extends string>(column: Id, table: TableName, via: Uuid) {
  return { column, table, via, required: true };
}

/**
 * Every synced table, in the order in which incoming records are applied: a table comes after those that it links to.
 * A table that is not listed here, as entity or child, never leaves the device.
 */
const DECLARED: Declared[] = [
  entity('organizations'),
  entity('custom_field_definitions'),
  entity('translation_overrides'),
  entity('business_settings'),
  entity('branches'),
  entity('warehouses'),
  entity('accounts'),
  entity('roles', [{ ...child('role_permissions', 'role_id', 'permissions'), each: 'permission_code' }]),
  entity('users', [
    { ...child('user_roles', 'user_id', 'roles'), staysWithColumns: true },
    { ...child('user_branches', 'user_id', 'branches'), staysWithColumns: true },
  ]),
  entity('departments'),
  entity('worker_profiles'),
  entity('pay_components'),
  entity('leave_types'),
  entity('public_holidays'),
  entity('job_openings'),
  entity('piece_rates'),
  entity('tax_rates'),
  entity('payment_methods'),
  entity('expense_categories'),
  entity('units'),
  entity('brands'),
  entity('categories'),
  entity(
    'stations',
    [
      child('station_categories', 'station_id', 'categories', [
        requiredRef('category_id', 'categories', 'category_uuid'),
      ]),
      child('station_users', 'station_id', 'users', [requiredRef('user_id', 'users', 'user_uuid')]),
      child('station_waiters', 'station_id', 'waiters', [requiredRef('user_id', 'users', 'user_uuid')]),
    ],
    STATIONS_MODE_KEY,
  ),
  entity('measurement_templates', [child('measurement_fields', 'template_id', 'fields')]),
  entity('collections'),
  entity('printer_profiles', [child('print_routes', 'printer_profile_id', 'routes')]),
  entity('modifier_groups', [
    child('modifier_options', 'group_id', 'options', [
      optionalRef('ingredient_product_id', 'products', 'ingredient_product_uuid'),
      optionalRef('ingredient_unit_id', 'units', 'ingredient_unit_uuid'),
    ]),
  ]),
  entity('products', [
    child('product_barcodes', 'product_id', 'barcodes'),
    child('product_bundle_items', 'bundle_product_id', 'components', [
      requiredRef('component_product_id', 'products', 'component_product_uuid'),
      optionalRef('unit_id', 'units', 'unit_uuid'),
    ]),
    child('product_units', 'product_id', 'units', [requiredRef('unit_id', 'units', 'unit_uuid')]),
    child('product_outlets', 'product_id', 'outlets', [
      requiredRef('warehouse_id', 'warehouses', 'warehouse_uuid'),
    ]),
    child('product_modifier_groups', 'product_id', 'modifier_groups', [
      requiredRef('group_id', 'modifier_groups', 'group_uuid'),
    ]),
  ]),
  { ...entity('product_files'), isNew: true },
  entity('product_variants'),
  entity('style_boms', [child('bom_items', 'bom_id', 'items'), child('bom_labour', 'bom_id', 'labour')]),
  entity('product_batches'),
  entity('promotions'),
  entity('lookbook_items'),
  entity('label_templates'),
  entity('customer_groups', [mergedChild('customer_group_prices', 'group_id', 'prices')]),
  entity('customers'),
  entity('suppliers'),
  entity('measurement_profiles'),
  entity('measurement_versions', [child('measurement_values', 'version_id', 'values')]),
  entity('cash_shifts'),
  entity('sales', [
    child('sale_items', 'sale_id', 'items'),
    { ...child('sale_payments', 'sale_id', 'payments'), grows: true },
  ]),
  entity('deposit_receipts', [
    mergedChild('deposit_receipt_lines', 'receipt_id', 'lines'),
    child('deposit_receipt_payments', 'receipt_id', 'payments'),
  ]),
  entity('customer_payments', [child('customer_payment_allocations', 'customer_payment_id', 'allocations')]),
  entity('sale_returns', [child('sale_return_items', 'return_id', 'items')]),
  { ...entity('loyalty_transactions'), isNew: true },
  entity('stock_movements'),
  entity('stock_transfers', [
    finalChild('stock_transfer_items', 'transfer_id', 'items', [
      optionalRef('unit_id', 'units', 'unit_uuid'),
    ]),
  ]),
  entity('stock_issues', [
    finalChild('stock_issue_items', 'issue_id', 'items', [optionalRef('unit_id', 'units', 'unit_uuid')]),
    mergedChild('stock_issue_returns', 'issue_id', 'returns'),
  ]),
  entity('stock_counts', [{ ...finalChild('stock_count_items', 'count_id', 'items'), filledIn: true }]),
  entity('purchase_orders', [
    finalChild('purchase_order_items', 'purchase_order_id', 'items', [
      optionalRef('unit_id', 'units', 'unit_uuid'),
    ]),
  ]),
  entity('supplier_payments'),
  entity('goods_receipts', [
    child('goods_receipt_items', 'goods_receipt_id', 'items', [optionalRef('unit_id', 'units', 'unit_uuid')]),
  ]),
  entity('supplier_returns', [child('supplier_return_items', 'return_id', 'items')]),
  entity('expenses', [child('expense_items', 'expense_id', 'items')]),
  entity('expense_requisitions', [finalChild('expense_requisition_items', 'requisition_id', 'items')]),
  entity('invoices', [{ ...child('invoice_items', 'invoice_id', 'items'), staysWithColumns: true }]),
  entity('approval_requests', [mergedChild('approval_steps', 'request_id', 'steps')]),
  entity('atelier_groups', [mergedChild('atelier_group_members', 'group_id', 'members')]),
  entity('atelier_orders', [
    { ...child('atelier_order_lines', 'order_id', 'lines'), staysWithColumns: true },
    mergedChild('order_status_history', 'order_id', 'history'),
    mergedChild('atelier_payments', 'order_id', 'payments'),
    mergedChild('atelier_order_materials', 'order_id', 'materials'),
    mergedChild('atelier_fittings', 'order_id', 'fittings'),
  ]),
  entity('production_batches', [
    { ...child('batch_outputs', 'batch_id', 'outputs'), staysWithState: 'completed' },
    mergedChild('batch_materials', 'batch_id', 'materials'),
  ]),
  entity('rework_log'),
  entity('worker_tasks'),
  entity('payroll_adjustments'),
  entity('payroll_runs', [child('payroll_lines', 'run_id', 'lines')]),
  entity('employee_components'),
  entity('payroll_remittances'),
  entity('payroll_openings'),
  entity('leave_requests'),
  entity('leave_adjustments'),
  entity('hr_events'),
  entity('hr_checklist_items'),
  entity('hr_documents'),
  entity('performance_goals'),
  entity('performance_reviews'),
  entity('feedback_notes'),
  entity('applicants'),
  entity('consignments', [
    child('consignment_lines', 'consignment_id', 'lines'),
    mergedChild('consignment_reports', 'consignment_id', 'reports'),
  ]),
  entity('preorders'),
  entity('fixed_assets', [mergedChild('asset_depreciation', 'asset_id', 'depreciation')]),
  entity('asset_maintenance', [mergedChild('asset_maintenance_log', 'maintenance_id', 'log')]),
  entity('asset_repairs'),
  entity('asset_assignments'),
  entity('asset_incidents'),
  entity('fuel_logs'),
  entity('atelier_attachments'),
  entity('restaurant_tables'),
  entity('restaurant_orders', [
    { ...mergedChild('restaurant_order_items', 'order_id', 'items'), staysWithState: 'closed' },
  ]),
  entity('laundry_tickets', [
    { ...child('laundry_ticket_items', 'ticket_id', 'items'), staysWithColumns: true },
  ]),
  entity('repair_jobs', [{ ...mergedChild('repair_job_parts', 'job_id', 'parts'), staysWithState: true }]),
  entity('dispense_orders'),
  entity('time_clock'),
  entity('projects', [
    mergedChild('project_milestones', 'project_id', 'milestones'),
    mergedChild('project_tasks', 'project_id', 'tasks'),
    mergedChild('project_time_logs', 'project_id', 'time_logs'),
    mergedChild('project_links', 'project_id', 'links'),
  ]),
  entity('deliveries'),
  entity('crm_leads'),
  entity('appointments'),
  entity('crm_activities'),
  entity('product_serials'),
  entity('crm_segments'),
  entity('crm_campaigns'),
  entity('gift_cards'),
  entity('gift_card_transactions'),
  entity('gym_plans'),
  entity('gym_memberships'),
  entity('support_requests'),
  entity('gym_checkins'),
  entity('reminder_templates'),
  entity('gym_classes', [mergedChild('gym_class_bookings', 'class_id', 'bookings')]),
  entity('bank_accounts'),
  entity('cheques'),
  entity('custom_field_values'),
  entity('expense_budgets'),
  entity('bank_reconciliations'),
  entity('journal_entries', [child('journal_lines', 'entry_id', 'lines')]),
];

export const SYNC_ENTITIES: readonly SyncEntity[] = DECLARED.map((declared, order) => ({
  ...declared,
  order,
}));

const entities = new Map<string, SyncEntity>(SYNC_ENTITIES.map((entity) => [entity.table, entity]));

const parents = new Map<string, { parent: string; key: string; merges: boolean }>(
  SYNC_ENTITIES.flatMap(({ table: parent, children }) =>
    children.map(({ table, key, merges }) => [table, { parent, key, merges }] as const),
  ),
);

/** The tables that have entries of their own in the outbox. */
export const SYNC_TABLES: ReadonlySet<string> = new Set(entities.keys());

/** Every synced table, child tables included. */
export const SYNC_TOUCHED: ReadonlySet<string> = new Set([...entities.keys(), ...parents.keys()]);

export function syncEntity(table: string): SyncEntity | undefined {
  return entities.get(table);
}

/** The entity that carries a child table's rows, and the column that names the parent row. */
export function syncParent(table: string): { parent: string; key: string; merges: boolean } | undefined {
  return parents.get(table);
}

/** Whether this device syncs the entity: always, unless it is optional and switched off. */
export function entityShared(db: NodeSqliteDriver, table: string): boolean {
  const entity = entities.get(table);
  if (!entity?.optional) return entity !== undefined;
  const mode = db
    .prepare<{ value: string | null }>('SELECT value FROM sync_state WHERE key = ?')
    .get(entity.optional);
  return mode?.value === 'shared';
}
