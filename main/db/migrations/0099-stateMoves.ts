import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** The tables whose records people move from one state to another. */
// biome-ignore format: several tables a line
const MOVED = [
  'applicants', 'appointments', 'asset_repairs', 'atelier_fittings', 'crm_leads', 'deliveries', 'expense_requisitions',
  'gym_class_bookings', 'gym_memberships', 'invoices', 'job_openings', 'laundry_tickets', 'preorders', 'product_serials', 'production_batches', 'project_tasks',
  'projects', 'purchase_orders', 'repair_jobs', 'restaurant_order_items', 'restaurant_orders', 'stock_issues', 'worker_tasks',
];

/** When a record was moved last, so that an edit by a computer that hadn't heard of it doesn't take it back. */
export const stateMoves: Migration = {
  id: 99,
  name: 'state_moves',
  up(db) {
    for (const table of ['atelier_fittings', 'gym_class_bookings']) {
      addMissingColumns(db, table, { state_rank: 'INTEGER NOT NULL DEFAULT 0' });
      db.exec(`UPDATE ${table} SET state_rank = 1 WHERE status = 'cancelled'`);
    }
    for (const table of MOVED) {
      addMissingColumns(db, table, { state_since: 'TEXT' });
      const state = table === 'applicants' || table === 'crm_leads' ? 'stage' : 'status';
      // Nobody knows when. Any move from now on is later.
      db.exec(`UPDATE ${table} SET state_since = '0 ' || ${state}`);
    }
  },
};
