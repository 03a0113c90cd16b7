/*
 * Prepares records for merging between computers. Tables with a state get a rank, and the lines in
 * MERGED_LINES get uuids plus triggers that note in removed_lines which line left which record.
 * Loyalty movements then receive sync columns and uuids derived from their content. Products and
 * variants get a separate set cost, and sales get their own point totals, added up from the
 * loyalty movements.
 */
import { identityUuid } from '../identities.ts';
import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** The tables whose records reach a state that ends something. */
// biome-ignore format: several tables a line
const WITH_STATE = [
  'appointments', 'approval_requests', 'applicants', 'asset_assignments', 'asset_repairs', 'atelier_groups',
  'atelier_orders', 'cash_shifts', 'cheques', 'crm_activities', 'crm_campaigns', 'crm_leads', 'customers', 'deliveries',
  'deposit_receipts', 'dispense_orders', 'expense_requisitions', 'expenses', 'fixed_assets', 'gift_cards', 'gym_classes',
  'gym_memberships', 'hr_checklist_items', 'invoices', 'job_openings', 'laundry_tickets', 'leave_requests',
  'payroll_runs', 'performance_goals', 'performance_reviews', 'preorders', 'product_serials', 'production_batches',
  'project_tasks', 'projects', 'purchase_orders', 'repair_jobs', 'restaurant_order_items', 'restaurant_orders',
  'rework_log', 'sales', 'stock_counts', 'stock_issues', 'stock_transfers', 'support_requests', 'time_clock',
  'worker_tasks',
];

/** Lines that computers add to one record while they are apart, with the table and column of that record. */
const MERGED_LINES: readonly [table: string, parent: string, key: string][] = [
  ['approval_steps', 'approval_requests', 'request_id'],
  ['asset_maintenance_log', 'asset_maintenance', 'maintenance_id'],
  ['atelier_fittings', 'atelier_orders', 'order_id'],
  ['atelier_group_members', 'atelier_groups', 'group_id'],
  ['atelier_order_materials', 'atelier_orders', 'order_id'],
  ['atelier_payments', 'atelier_orders', 'order_id'],
  ['gym_class_bookings', 'gym_classes', 'class_id'],
  ['order_status_history', 'atelier_orders', 'order_id'],
  ['project_links', 'projects', 'project_id'],
  ['project_milestones', 'projects', 'project_id'],
  ['project_tasks', 'projects', 'project_id'],
  ['project_time_logs', 'projects', 'project_id'],
  ['repair_job_parts', 'repair_jobs', 'job_id'],
  ['restaurant_order_items', 'restaurant_orders', 'order_id'],
  ['stock_issue_returns', 'stock_issues', 'issue_id'],
];

/**
 * What two computers need to bring their copies of a record together: how far its state has come, which line is which,
 * and which lines were removed. A product keeps the cost that somebody set last beside its average cost. Movements of
 * points travel as records of their own, and a sale keeps its own points.
 */
export const mergedRecords: Migration = {
  id: 87,
  name: 'merged_records',
  up(db) {
    // Existing rows start at rank 0, whatever state they are in.
    for (const table of WITH_STATE)
      addMissingColumns(db, table, { state_rank: 'INTEGER NOT NULL DEFAULT 0' });

    // The key lets a line be noted once for each record it left, and the triggers' INSERT OR
    // IGNORE passes over a repeat. The triggers look up the record's uuid in the parent table, so
    // nothing is noted when the parent row is already gone.
    db.exec(`CREATE TABLE removed_lines (
      line_uuid TEXT NOT NULL, -- of a line that was deleted, or moved to another record
      record_uuid TEXT NOT NULL,
      PRIMARY KEY (record_uuid, line_uuid)
    )`);
    for (const [table, parent, key] of MERGED_LINES) {
      // Two computers that hold the same lines give them the same uuids.
      db.exec(`
        ALTER TABLE ${table} ADD COLUMN uuid TEXT;
        UPDATE ${table} AS line SET uuid = (SELECT uuid FROM ${parent} WHERE id = line.${key}) || ':' ||
          (SELECT COUNT(*) FROM ${table} WHERE ${key} = line.${key} AND id < line.id);
        CREATE UNIQUE INDEX idx_${table}_uuid ON ${table} (uuid);
        CREATE TRIGGER ${table}_removed AFTER DELETE ON ${table} WHEN OLD.uuid IS NOT NULL BEGIN
          INSERT OR IGNORE INTO removed_lines SELECT OLD.uuid, uuid FROM ${parent} WHERE id = OLD.${key};
        END;
        CREATE TRIGGER ${table}_moved AFTER UPDATE OF ${key} ON ${table}
        WHEN OLD.uuid IS NOT NULL AND OLD.${key} <> NEW.${key} BEGIN
          INSERT OR IGNORE INTO removed_lines SELECT OLD.uuid, uuid FROM ${parent} WHERE id = OLD.${key};
          -- A line that comes back is a new one, or the others would take it for the one that left.
          UPDATE ${table} SET uuid = NULL WHERE id = NEW.id AND EXISTS (
            SELECT 1 FROM removed_lines WHERE line_uuid = OLD.uuid
              AND record_uuid = (SELECT uuid FROM ${parent} WHERE id = NEW.${key}));
        END;
      `);
    }

    addMissingColumns(db, 'loyalty_transactions', {
      uuid: 'TEXT',
      updated_at: 'TEXT',
      deleted_at: 'TEXT',
      sync_status: `TEXT NOT NULL DEFAULT 'synced'`,
      server_version: 'INTEGER NOT NULL DEFAULT 0',
      device_id: 'TEXT',
      branch_id: 'INTEGER',
      created_by_user_id: 'INTEGER',
      updated_by_user_id: 'INTEGER',
    });
    // Copies created_at instead of the current time, so the date does not depend on when a
    // computer upgrades.
    const name = db.prepare('UPDATE loyalty_transactions SET uuid = ?, updated_at = created_at WHERE id = ?');
    for (const row of db.prepare('SELECT * FROM loyalty_transactions').all()) {
      // The id is part of the identity, so two equal movements of one customer at the same moment
      // still get different uuids.
      const identity = [row.id, row.customer_id, row.kind, row.points, row.created_at];
      name.run(identityUuid('loyalty_transactions', identity), row.id);
    }
    db.exec('CREATE UNIQUE INDEX idx_loyalty_transactions_uuid ON loyalty_transactions (uuid)');

    for (const table of ['products', 'product_variants']) {
      addMissingColumns(db, table, { set_cost: 'INTEGER NOT NULL DEFAULT 0', cost_set_at: 'TEXT' });
      // The present cost becomes the set cost, dated by the last change to the row. A NULL
      // cost_price turns into 0, as set_cost is NOT NULL.
      db.exec(`UPDATE ${table} SET set_cost = COALESCE(cost_price, 0), cost_set_at = updated_at`);
    }

    addMissingColumns(db, 'sales', {
      points_earned: 'INTEGER NOT NULL DEFAULT 0',
      points_redeemed: 'INTEGER NOT NULL DEFAULT 0',
    });
    // Builds the subquery for one kind of movement. ABS drops the sign, so redemptions that add up
    // to -50 count as 50, and COALESCE turns the NULL that SUM gives for no rows into 0.
    const pointsOf = (kind: string) =>
      `COALESCE((SELECT ABS(SUM(points)) FROM loyalty_transactions
        WHERE reference_type = 'sale' AND reference_id = sales.id AND kind = '${kind}'), 0)`;
    // Sales without movements are skipped and keep the default of 0. A sale that earned 10 and 5
    // and redeemed 50 ends up with 15 and 50.
    db.exec(`UPDATE sales SET points_earned = ${pointsOf('earn')}, points_redeemed = ${pointsOf('redeem')}
      WHERE id IN (SELECT reference_id FROM loyalty_transactions WHERE reference_type = 'sale')`);
  },
};
