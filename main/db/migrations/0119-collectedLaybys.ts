import type { Migration } from '../migrate.ts';

/** After a restore, the sale that collected a lay-by comes back from the sync server under another id. */
export const collectedLaybys: Migration = {
  id: 119,
  name: 'collected_laybys',
  up: (db) =>
    db.exec(`
ALTER TABLE layby_payments ADD COLUMN applied_sale_uuid TEXT; -- the sale that counts it, which may not be here yet
UPDATE layby_payments SET applied_sale_uuid = (SELECT uuid FROM sales WHERE id = applied_sale_id);
ALTER TABLE layby_payments DROP COLUMN applied_sale_id;`),
};
