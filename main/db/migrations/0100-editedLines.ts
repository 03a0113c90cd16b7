import type { Migration } from '../migrate.ts';

/** Lines that people change one by one, while another computer sends the rest of their record. */
const EDITED = ['atelier_fittings', 'customer_group_prices', 'project_milestones', 'project_tasks'];

/**
 * When somebody last changed a line, so that a copy of its record that hadn't heard of it doesn't take that back. The
 * prices of a customer group are brought together one by one too.
 */
export const editedLines: Migration = {
  id: 100,
  name: 'edited_lines',
  up(db) {
    for (const table of EDITED) db.exec(`ALTER TABLE ${table} ADD COLUMN changed_at TEXT`);
    db.exec(`
      ALTER TABLE users ADD COLUMN rights_set_at TEXT;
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
