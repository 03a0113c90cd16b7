/*
 * Prepares modifier groups for syncing and restaurant orders for merging, splitting and moving.
 * The schema comes first, then the permissions, then each existing group gets a uuid that its
 * product links copy. Last, the groups and the products that use them are put in the outbox
 * through a context made up for the purpose. The order matters, because each data step reads
 * columns that an earlier step added or filled.
 */
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import type { Migration } from '../migrate.ts';
import { enqueueRow } from '../outbox.ts';
import { now, uuid } from '../time.ts';
import { addPermissions, grantToHolders } from './permissions.ts';

/** Menu options travel between tills; restaurant orders can be merged, split and moved. */
export const tableService: Migration = {
  id: 38,
  name: 'table_service',
  up(db) {
    // The later steps write to uuid, group_uuid and ingredient_product_uuid, which exist only
    // after this.
    db.exec(SCHEMA);
    addPermissions(db, 'Restaurant', {
      'restaurant.merge': 'Merge orders into one bill',
      'restaurant.split': 'Split an order into separate bills',
      'restaurant.transfer': 'Move an order to another table',
    });
    grantToHolders(db, ['restaurant.use'], 'restaurant.merge', 'restaurant.split', 'restaurant.transfer');
    // Groups must have their uuids before sendMenus queues them.
    nameGroupsAlike(db);
    sendMenus(db);
  },
};

function nameGroupsAlike(db: NodeSqliteDriver): void {
  // One timestamp serves the whole run, so all existing groups share the same created_at and
  // updated_at.
  const moment = now();
  const name = db.prepare('UPDATE modifier_groups SET uuid = ?, created_at = ?, updated_at = ? WHERE id = ?');
  // all() reads the ids into memory first, so the updates do not change a table that is still
  // being read.
  for (const { id } of db.prepare<{ id: number }>('SELECT id FROM modifier_groups').all()) {
    name.run(uuid(), moment, moment, id);
  }
  // Runs after the loop, or the links would copy empty uuids. An option without an ingredient
  // matches no product and keeps NULL.
  db.exec(`
    CREATE UNIQUE INDEX idx_modifier_groups_uuid ON modifier_groups (uuid);
    UPDATE product_modifier_groups
    SET group_uuid = (SELECT uuid FROM modifier_groups WHERE id = product_modifier_groups.group_id);
    UPDATE modifier_options
    SET ingredient_product_uuid = (SELECT uuid FROM products WHERE id = modifier_options.ingredient_product_id);
  `);
}

/** The other tills have never heard of this shop's options. */
function sendMenus(db: NodeSqliteDriver): void {
  // No one is signed in during a migration, so the context that enqueueRow takes is built by hand,
  // without user, branch or origin.
  const ctx: ServiceContext = {
    db,
    user: null,
    branchId: null,
    deviceId: 'migration',
    origin: { device: null, ip: null },
  };
  // The column deleted_at was added moments ago and is still empty, so at this point the filter
  // lets every group through.
  const groups = db.prepare<{ id: number }>(
    'SELECT id FROM modifier_groups WHERE deleted_at IS NULL ORDER BY id',
  );
  // A product linked to three groups has three rows here; DISTINCT queues it once.
  const products = db.prepare<{ id: number }>(
    'SELECT DISTINCT product_id AS id FROM product_modifier_groups ORDER BY product_id',
  );
  // Groups are queued ahead of the products that link to them.
  for (const { id } of groups.all()) enqueueRow(ctx, 'modifier_groups', id);
  for (const { id } of products.all()) enqueueRow(ctx, 'products', id);
}

/**
 * SQLite cannot drop a foreign key from an existing column, so modifier_options is copied into a
 * new table that takes over its name. The copy keeps the ids. Dropping the old table also drops
 * its index, which is why the index is created again. The uuid of a group gets its unique index
 * later, since ALTER TABLE cannot add a UNIQUE column.
 */
const SCHEMA = `
ALTER TABLE modifier_groups ADD COLUMN uuid TEXT;
ALTER TABLE modifier_groups ADD COLUMN created_at TEXT;
ALTER TABLE modifier_groups ADD COLUMN updated_at TEXT;
ALTER TABLE modifier_groups ADD COLUMN deleted_at TEXT;
ALTER TABLE modifier_groups ADD COLUMN sync_status TEXT NOT NULL DEFAULT 'pending';
ALTER TABLE modifier_groups ADD COLUMN server_version INTEGER NOT NULL DEFAULT 0;
ALTER TABLE modifier_groups ADD COLUMN device_id TEXT;
ALTER TABLE modifier_groups ADD COLUMN branch_id INTEGER;

-- The ingredient is no foreign key any more, so that an option may arrive before the product that it uses.
CREATE TABLE modifier_options_rebuilt (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  group_id INTEGER NOT NULL REFERENCES modifier_groups(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  price INTEGER NOT NULL DEFAULT 0,
  ingredient_product_id INTEGER,
  ingredient_product_uuid TEXT,
  ingredient_quantity REAL NOT NULL DEFAULT 0,
  is_default INTEGER NOT NULL DEFAULT 0,
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0
);
INSERT INTO modifier_options_rebuilt
  (id, group_id, name, price, ingredient_product_id, ingredient_quantity, is_default, is_active, sort_order)
SELECT id, group_id, name, price, ingredient_product_id, ingredient_quantity, is_default, is_active, sort_order
FROM modifier_options;
DROP TABLE modifier_options;
ALTER TABLE modifier_options_rebuilt RENAME TO modifier_options;
CREATE INDEX idx_modifier_options_group ON modifier_options (group_id, sort_order);

ALTER TABLE product_modifier_groups ADD COLUMN group_uuid TEXT;
ALTER TABLE restaurant_orders ADD COLUMN merged_into_order_id INTEGER REFERENCES restaurant_orders(id);
ALTER TABLE restaurant_order_items ADD COLUMN share_label TEXT; -- which share of a split bill
ALTER TABLE restaurant_order_items ADD COLUMN share_of TEXT; -- the uuid of the line that was divided
ALTER TABLE restaurant_order_items ADD COLUMN changed_at TEXT; -- when somebody last changed it after ordering
CREATE INDEX IF NOT EXISTS idx_rorders_table ON restaurant_orders (table_id, status);
CREATE INDEX IF NOT EXISTS idx_grn_items_product_batch ON goods_receipt_items (product_id, batch_id);
`;
