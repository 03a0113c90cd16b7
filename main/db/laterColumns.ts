/*
 * Brings a database that ran its migrations some time ago up to the columns that the same
 * migrations create now. A fixed list names each column with its type and, where old rows need
 * more than the default, an SQL expression that works out their value. The list is first compared
 * with the real database, then with an empty one in memory on which the same migrations have just
 * been run. What the first lacks and the second has is added and filled, one column at a time in
 * the order of the list. That order matters, because some expressions read a column that an
 * earlier entry adds.
 */
import { type NodeSqliteDriver, openDatabase } from './driver.ts';
import { pendingMigrations, runMigrations } from './migrate.ts';
import { RECEIPT_POSTED } from './migrations/0020-finance.ts';
import { MIGRATIONS } from './migrations/index.ts';

/** Columns that joined the migration of their table when some databases had run it already. */
const LATER_COLUMNS: readonly { table: string; column: string; type: string; fill?: string }[] = [
  { table: 'sales', column: 'paid_on_delivery', type: 'INTEGER' },
  { table: 'sale_items', column: 'own_discount', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'sale_items', column: 'line_cost', type: 'INTEGER' },
  { table: 'stock_movements', column: 'moved_at', type: 'TEXT' },
  { table: 'stock_counts', column: 'is_opening', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'stock_movements', column: 'sent_for', type: 'TEXT' },
  { table: 'cash_movements', column: 'entered_at', type: 'TEXT' },
  { table: 'cash_movements', column: 'expense_id', type: 'INTEGER' },
  { table: 'held_sales', column: 'order_type', type: 'TEXT' },
  { table: 'held_sales', column: 'sale_id', type: 'INTEGER' },
  { table: 'held_sales', column: 'quote_uuid', type: 'TEXT' },
  {
    table: 'layby_payments',
    column: 'branch_id',
    type: 'INTEGER',
    fill: `(SELECT e.branch_id FROM journal_entries e WHERE e.reference_type = 'layby'
      AND e.reference_id = held_sale_id AND e.created_at >= layby_payments.created_at ORDER BY e.id LIMIT 1)`,
  },
  {
    table: 'layby_payments',
    column: 'shift_uuid',
    type: 'TEXT',
    fill: `(SELECT h.uuid FROM cash_shifts h WHERE h.user_id = layby_payments.user_id
      AND layby_payments.created_at BETWEEN h.opened_at AND COALESCE(h.closed_at, '9999')
      AND (h.branch_id <> layby_payments.branch_id) IS NOT TRUE ORDER BY h.id DESC LIMIT 1)`,
  },
  { table: 'sale_returns', column: 'points_taken', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'sale_returns', column: 'points_given', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'sale_returns', column: 'store_refund', type: 'INTEGER', fill: '0' },
  { table: 'sale_returns', column: 'never_delivered', type: 'INTEGER' },
  { table: 'sale_return_items', column: 'tax_amount', type: 'INTEGER' },
  { table: 'journal_lines', column: 'posted_as', type: 'TEXT' },
  { table: 'journal_entries', column: 'no_drawer', type: 'INTEGER' },
  { table: 'dispense_records', column: 'dispense_order_id', type: 'INTEGER' },
  { table: 'dispense_records', column: 'variant_id', type: 'INTEGER' },
  { table: 'pick_list_items', column: 'sale_id', type: 'INTEGER' },
  { table: 'pick_list_items', column: 'sold_elsewhere', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'pick_list_items', column: 'serials_json', type: 'TEXT' },
  { table: 'pick_list_items', column: 'out_of_count', type: 'REAL NOT NULL DEFAULT 0' },
  {
    table: 'pick_list_items',
    column: 'leaves_with',
    type: 'TEXT',
    // A list that sent the goods itself took them out of stock, and not only out of a bin.
    fill: `(SELECT reference FROM pick_lists k WHERE k.id = pick_list_id AND status = 'dispatched' AND sale_id IS NULL
      AND NOT EXISTS (SELECT 1 FROM stock_movements m WHERE m.reference_type = 'pick_list' AND m.reference_id = k.id
        AND +m.product_id = pick_list_items.product_id AND m.bin_id IS NULL AND m.quantity < 0))`,
  },
  { table: 'woo_links', column: 'stock_hash', type: 'TEXT' },
  { table: 'woo_links', column: 'counted_at', type: 'TEXT' },
  { table: 'backups_log', column: 'device_id', type: 'TEXT' },
  { table: 'restaurant_order_items', column: 'variant_id', type: 'INTEGER' },
  { table: 'restaurant_order_items', column: 'share_of', type: 'TEXT' },
  { table: 'restaurant_order_items', column: 'changed_at', type: 'TEXT' },
  { table: 'restaurant_order_items', column: 'ordered_at', type: 'TEXT' },
  { table: 'restaurant_order_items', column: 'offers', type: 'TEXT' },
  { table: 'stock_transfer_items', column: 'serials_json', type: 'TEXT' },
  { table: 'product_serials', column: 'sale_item_id', type: 'INTEGER' },
  { table: 'stock_issue_items', column: 'serials_json', type: 'TEXT' },
  { table: 'goods_receipt_items', column: 'serials_json', type: 'TEXT' },
  { table: 'goods_receipt_items', column: 'tax_rate', type: 'REAL' },
  { table: 'repair_job_parts', column: 'serials_json', type: 'TEXT' },
  { table: 'repair_job_parts', column: 'list_price', type: 'INTEGER' },
  { table: 'repair_job_parts', column: 'approved_by', type: 'INTEGER' },
  { table: 'laundry_ticket_items', column: 'list_price', type: 'INTEGER' },
  { table: 'laundry_tickets', column: 'approved_by', type: 'INTEGER' },
  { table: 'appointments', column: 'list_price', type: 'INTEGER' },
  { table: 'appointments', column: 'approved_by', type: 'INTEGER' },
  { table: 'notifications', column: 'user_ids', type: 'TEXT' },
  { table: 'notification_outbox', column: 'customer_id', type: 'INTEGER' },
  { table: 'atelier_orders', column: 'gift_card_id', type: 'INTEGER REFERENCES gift_cards(id)' },
  { table: 'preorders', column: 'gift_card_id', type: 'INTEGER REFERENCES gift_cards(id)' },
  { table: 'restaurant_orders', column: 'moved_at', type: 'TEXT' },
  { table: 'restaurant_orders', column: 'left_tables', type: 'TEXT' },
  { table: 'payroll_adjustments', column: 'loan_uuid', type: 'TEXT' },
  { table: 'sales', column: 'held_no', type: 'TEXT' },
  { table: 'sales', column: 'credit_used', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'deposit_receipt_lines', column: 'released', type: 'INTEGER NOT NULL DEFAULT 0' },
  { table: 'deposit_receipt_lines', column: 'kept', type: 'INTEGER NOT NULL DEFAULT 0' },
  {
    table: 'laundry_tickets',
    column: 'piece_count',
    type: 'REAL NOT NULL DEFAULT 0',
    fill: '(SELECT ROUND(TOTAL(quantity), 6) FROM laundry_ticket_items WHERE ticket_id = laundry_tickets.id)',
  },
  ...['products', 'product_variants'].flatMap((table) => [
    { table, column: 'set_cost', type: 'INTEGER NOT NULL DEFAULT 0', fill: 'COALESCE(cost_price, 0)' },
    { table, column: 'cost_set_at', type: 'TEXT', fill: 'updated_at' },
  ]),
  { table: 'business_settings', column: 'details_at', type: 'TEXT' },
  { table: 'payroll_adjustments', column: 'details_at', type: 'TEXT' },
  { table: 'worker_tasks', column: 'details_at', type: 'TEXT' },
  { table: 'employee_components', column: 'details_at', type: 'TEXT' },
  { table: 'expenses', column: 'details_at', type: 'TEXT' },
  { table: 'printer_profiles', column: 'details_at', type: 'TEXT' },
  { table: 'label_templates', column: 'details_at', type: 'TEXT' },
  { table: 'employee_components', column: 'payroll_run_id', type: 'INTEGER' },
  { table: 'customers', column: 'state_rank', type: 'INTEGER NOT NULL DEFAULT 0' },
  {
    table: 'expenses',
    column: 'state_rank',
    type: 'INTEGER NOT NULL DEFAULT 0',
    fill: 'deleted_at IS NOT NULL',
  },
  { table: 'users', column: 'super_admin_until', type: 'TEXT' },
  { table: 'goods_receipts', column: 'total', type: 'INTEGER NOT NULL DEFAULT 0', fill: RECEIPT_POSTED },
  {
    table: 'goods_receipt_items',
    column: 'line_total',
    type: 'INTEGER NOT NULL DEFAULT 0',
    fill: `COALESCE((SELECT ROUND(l.line_total * goods_receipt_items.quantity / l.quantity)
      FROM purchase_order_items l WHERE l.id = purchase_order_item_id), 0)`,
  },
  {
    table: 'goods_receipt_items',
    column: 'tax_amount',
    type: 'INTEGER NOT NULL DEFAULT 0',
    fill: `COALESCE((SELECT ROUND(goods_receipt_items.line_total * l.tax_rate / (100 + l.tax_rate))
      FROM purchase_order_items l WHERE l.id = purchase_order_item_id), 0)`,
  },
  {
    table: 'fixed_assets',
    column: 'on_account',
    type: 'INTEGER NOT NULL DEFAULT 0',
    fill: `(SELECT TOTAL(l.credit) FROM journal_entries e JOIN journal_lines l ON l.entry_id = e.id
      WHERE e.reference_type = 'fixed_asset' AND e.reference_id = fixed_assets.id AND l.posted_as = '2000')`,
  },
  { table: 'consignment_reports', column: 'taken_back_at', type: 'TEXT' },
  { table: 'deliveries', column: 'goods_json', type: 'TEXT' },
  { table: 'consignment_lines', column: 'serials_json', type: 'TEXT' },
  { table: 'consignment_reports', column: 'serials_json', type: 'TEXT' },
  ...['gym_memberships', 'product_serials', 'production_batches'].map((table) => ({
    table,
    column: 'state_since',
    type: 'TEXT',
    fill: `'0 ' || status`,
  })),
];

/**
 * Adds those that the migrations which this database has run would give it today. Call it before the pending ones, which may
 * read them and bring the rest. Returns whether any was missing.
 */
export function addLaterColumns(db: NodeSqliteDriver): boolean {
  // A column also counts as missing when its whole table doesn't exist yet, so this list can hold
  // columns that must not be added now. The comparison with the model below sorts those out.
  const missing = LATER_COLUMNS.filter((later) => !hasColumn(db, later));
  // Once a database has every listed column, a start ends here and is spared the cost of building
  // the model.
  if (missing.length === 0) return false;
  // Has to be worked out from the real database: the model starts empty, so everything would be
  // pending there.
  const pending = pendingMigrations(db, MIGRATIONS);
  // The model shows what the migrations already run would create today. Adding every missing
  // column without asking it would fail on a table that a pending migration has yet to create, and
  // a pending migration that adds a column itself would then find it there already.
  const model = openDatabase(':memory:');
  // The filter keeps the order of MIGRATIONS. It compares by object identity, so it relies on the
  // pending list holding the very objects of MIGRATIONS and not copies. For a new database all of
  // them are pending: the model stays empty, nothing is due and the result is false.
  runMigrations(
    model,
    MIGRATIONS.filter((migration) => !pending.includes(migration)),
  );
  // Filtering keeps the order of the list. On goods_receipt_items, for example, line_total has to
  // come before tax_amount, whose expression reads it.
  const due = missing.filter((later) => hasColumn(model, later));
  model.close();
  for (const { table, column, type, fill } of due) {
    // The column and its values belong together. If the column stayed without its values after a
    // failure, the next call would find it present, skip it and leave the old rows at their
    // default.
    db.transaction(() => {
      // SQLite can't bind names or types as parameters, so they are put into the text, which is
      // fine only because they come from the constant list. It also refuses a NOT NULL column
      // without a default other than NULL, so such entries need a DEFAULT even when they have a
      // fill.
      db.exec(`ALTER TABLE ${table} ADD COLUMN ${column} ${type}`);
      // Runs over every row, but only right after the column was added, so it can't overwrite
      // values entered later. The text '0' counts as a fill too, since only an empty or absent one
      // is skipped. For example, if 4 of 10 ordered units were received and the order line came to
      // 1000, line_total becomes 1000 * 4 / 10 = 400, and at a tax rate of 10 tax_amount becomes
      // 400 * 10 / 110, rounded to 36.
      if (fill) db.exec(`UPDATE ${table} SET ${column} = ${fill}`);
    });
  }
  // True only if a column was really added. One that waits for a pending migration doesn't count.
  return due.length > 0;
}

function hasColumn(db: NodeSqliteDriver, { table, column }: { table: string; column: string }): boolean {
  return db.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column) !== undefined;
}
