import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** The tables whose details don't go with the latest edit of the rest of the record. */
// biome-ignore format: several tables a line
const DETAILED = [
  'applicants', 'appointments', 'asset_repairs', 'atelier_groups', 'atelier_orders', 'crm_leads', 'customers',
  'fixed_assets', 'gym_classes', 'gym_memberships', 'job_openings', 'laundry_tickets', 'payroll_adjustments',
  'performance_goals', 'project_tasks', 'projects', 'repair_jobs', 'worker_tasks',
];

/** When somebody last changed the details of a record, so that another computer that only moves it on undoes none. */
export const detailsApart: Migration = {
  id: 100,
  name: 'details_apart',
  up(db) {
    for (const table of DETAILED) addMissingColumns(db, table, { details_at: 'TEXT' });
  },
};
