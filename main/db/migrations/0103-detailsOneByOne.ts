import type { Migration } from '../migrate.ts';
import { addMissingColumns, columnNames } from './syncColumns.ts';

/** What people change a piece at a time, on whichever computer they are. */
// biome-ignore format: several tables a line
const DETAILED = [
  'asset_maintenance', 'branches', 'categories', 'gym_plans', 'leave_types', 'modifier_groups',
  'organizations', 'pay_components', 'payment_methods', 'performance_reviews', 'product_batches',
  'product_variants', 'products', 'promotions', 'restaurant_orders', 'roles', 'stations', 'style_boms',
  'suppliers', 'tax_rates', 'time_clock', 'warehouses', 'worker_profiles',
];

/** Each detail of a record has a time of its own now, so the times of groups are no longer needed. */
export const detailsOneByOne: Migration = {
  id: 103,
  name: 'details_one_by_one',
  up(db) {
    for (const table of DETAILED) addMissingColumns(db, table, { details_at: 'TEXT' });
    const earlier = [
      ['users', 'profile_set_at'],
      ['customers', 'opt_out_set_at'],
    ] as const;
    for (const [table, column] of earlier)
      if (columnNames(db, table).has(column)) db.exec(`ALTER TABLE ${table} DROP COLUMN ${column}`);
  },
};
