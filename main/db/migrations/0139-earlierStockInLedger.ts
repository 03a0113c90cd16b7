import type { Migration } from '../migrate.ts';

export const STOCK_TO_OPEN = 'open_stock';

/** Earlier versions posted no stock that a shop had opened or counted, only what it bought and sold. */
export const earlierStockInLedger: Migration = {
  id: 139,
  name: 'earlier_stock_in_ledger',
  up: (db) =>
    // The first version that posted it came with migration 96. A computer that joined later has older movements of the others.
    db.exec(`INSERT INTO sync_state (key) SELECT '${STOCK_TO_OPEN}' WHERE EXISTS (
      SELECT 1 FROM stock_movements WHERE created_at > (SELECT applied_at FROM schema_migrations WHERE id = 1)
        AND created_at < (SELECT applied_at FROM schema_migrations WHERE id = 96))`),
};
