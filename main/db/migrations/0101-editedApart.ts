import type { Migration } from '../migrate.ts';

const DETAILED = ['atelier_fittings', 'customer_group_prices', 'project_milestones', 'users'];

/**
 * What else another computer's later change of the record undid: lines that people change one by one, the prices of a
 * customer group, and what somebody may do here and how they sign in.
 */
export const editedApart: Migration = {
  id: 101,
  name: 'edited_apart',
  up(db) {
    for (const table of DETAILED) db.exec(`ALTER TABLE ${table} ADD COLUMN details_at TEXT`);
    db.exec(`
      ALTER TABLE users ADD COLUMN rights_set_at TEXT;
      ALTER TABLE users ADD COLUMN super_admin_until TEXT; -- when somebody took that role from them
      ALTER TABLE customer_groups ADD COLUMN state_rank INTEGER NOT NULL DEFAULT 0;
      UPDATE customer_groups SET state_rank = 1 WHERE deleted_at IS NOT NULL;
      ALTER TABLE customer_group_prices ADD COLUMN uuid TEXT;
      -- Two computers that hold the same prices give them the same uuids.
      UPDATE customer_group_prices AS line SET uuid = (SELECT uuid FROM customer_groups WHERE id = line.group_id) || ':' ||
        (SELECT uuid FROM products WHERE id = line.product_id);
      CREATE UNIQUE INDEX idx_customer_group_prices_uuid ON customer_group_prices (uuid);
      CREATE TRIGGER customer_group_prices_removed AFTER DELETE ON customer_group_prices WHEN OLD.uuid IS NOT NULL BEGIN
        INSERT OR IGNORE INTO removed_lines SELECT OLD.uuid, uuid FROM customer_groups WHERE id = OLD.group_id;
      END;
    `);
  },
};
