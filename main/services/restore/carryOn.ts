import { accessSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';

import { openDatabase } from '../../db/driver.ts';
import { cartWithUuids } from '../../db/heldSales.ts';
import { TAKES_PLACE_OF } from '../../db/madeHere.ts';
import { attachLive, isSameBusiness, sharedColumns } from '../../db/sharedColumns.ts';
import { highestNumberIn } from '../catalogue/codes.ts';
import { CHOICE_OPTION } from '../cloud/cloudServices.ts';
import { noteChangedSince, WENT_ON_ALONE } from '../customers/changedSinceBackup.ts';
import { RECEIVER_KEY } from '../onlineStore/webhooks/receiver.ts';
import { TOKEN_SECTION } from '../restaurant/qr/tokens.ts';
import { OWN_SECTIONS } from '../settings/sharing.ts';
import { PULL_CURSOR } from '../sync/state.ts';
import { goOnFromCopyAlone } from './copyAlone.ts';
import { upgradeDatabase } from './upgradeDatabase.ts';

const STEPS = [
  keepCounting,
  keepSentMessages,
  keepPeople,
  keepReaders,
  keepOwnSettings,
  keepTransports,
  keepPrintedCodes,
  keepDrawers,
  noteChangedSince,
  keepHeldSales,
  keepDispatched,
];

/**
 * For a copy that is about to replace `live`: what goes on from where the business is now, whichever of its computers
 * made the copy. One of an older version is brought up to date first, since its upgrade gives roles rights that they
 * may have lost again. `isComplete` when nothing was recorded after the copy, so that no number has been given out since.
 */
export function carryOn(copy: string, live: string, { isComplete = false } = {}): void {
  // Opening a copy that is gone by now would make an empty one.
  accessSync(copy);
  const older = openDatabase(copy);
  try {
    upgradeDatabase(older);
  } finally {
    older.close();
  }
  const db = new DatabaseSync(copy);
  let counted = false;
  try {
    attachLive(db, live);
    if (!isSameBusiness(db)) return;
    for (const keep of STEPS) {
      // Each by itself: what a damaged database can't tell any more takes nothing back of the steps before.
      db.exec('BEGIN');
      keep(db);
      db.exec('COMMIT');
      counted ||= keep === keepCounting;
    }
  } finally {
    db.close();
    if (!counted && !isComplete) goOnFromCopyAlone(copy);
  }
}

/** Receipts, messages and labels of what is lost are out there. Their numbers must not come to mean something else. */
function keepCounting(db: DatabaseSync): void {
  db.exec(`
    UPDATE main.sqlite_sequence SET seq = l.seq FROM live.sqlite_sequence l
      WHERE l.name = main.sqlite_sequence.name AND l.seq > main.sqlite_sequence.seq;
    INSERT INTO main.sqlite_sequence (name, seq) SELECT name, seq FROM live.sqlite_sequence
      WHERE name IN (SELECT name FROM main.sqlite_schema) AND name NOT IN (SELECT name FROM main.sqlite_sequence);
    INSERT INTO main.document_sequences (key, year, prefix, next_value, padding, yearly)
      SELECT key, year, prefix, next_value, padding, yearly FROM live.document_sequences
      UNION ALL SELECT 'sku', 0, 'SKU', number + 1, 6, 0 FROM (${highestNumberIn('live.products')}) WHERE number > 0
      ON CONFLICT (key, year) DO UPDATE SET next_value = MAX(next_value, excluded.next_value)`);
}

/** Nobody gets one twice, also where it still waited in the copy. */
function keepSentMessages(db: DatabaseSync): void {
  takeOver(db, 'notification_outbox', 'dedupe_key', {
    rows: `status IN ('sent', 'sending')`,
    where: `notification_outbox.status <> 'sent'`,
  });
}

/**
 * Who works here, what they may do and how they sign in stays as it is now. As it was, it would let in those who have
 * been switched off since, give others their former rights back, and lock out whoever is newer than the copy. Only
 * another computer's copy may know of a later change.
 */
function keepPeople(db: DatabaseSync): void {
  // Somebody may work in a branch that was opened since.
  const newer = `uuid NOT IN (SELECT uuid FROM main.branches) AND id IN (SELECT branch_id FROM live.user_branches)`;
  keepUnsent(db, 'branches', `SELECT uuid FROM live.branches WHERE ${newer}`);
  takeOver(db, 'branches', 'uuid', { rows: newer, where: 'FALSE' });
  for (const table of ['roles', 'users']) {
    takeOver(db, table, 'uuid', { where: `excluded.updated_at >= ${table}.updated_at` });
    db.exec(`CREATE TEMP TABLE same_${table} AS SELECT uuid, l.id AS then_id, c.id, l.updated_at = c.updated_at AS kept
      FROM live.${table} l JOIN main.${table} c USING (uuid)`);
    keepUnsent(db, table, `SELECT uuid FROM same_${table} WHERE kept`);
  }
  db.exec(`
    DELETE FROM main.role_permissions WHERE role_id IN (SELECT id FROM same_roles WHERE kept);
    INSERT INTO main.role_permissions (role_id, permission_code)
      SELECT r.id, permission_code FROM live.role_permissions JOIN same_roles r ON then_id = role_id AND kept;
    DELETE FROM main.user_roles WHERE user_id IN (SELECT id FROM same_users WHERE kept);
    INSERT INTO main.user_roles (user_id, role_id)
      SELECT u.id, r.id FROM live.user_roles JOIN same_users u ON u.then_id = user_id AND u.kept
      JOIN same_roles r ON r.then_id = role_id;
    DELETE FROM main.user_branches WHERE user_id IN (SELECT id FROM same_users WHERE kept);
    INSERT OR IGNORE INTO main.user_branches (user_id, branch_id)
      SELECT u.id, COALESCE(c.id, b.branch_id) FROM live.user_branches b JOIN same_users u ON then_id = user_id AND kept
      LEFT JOIN live.branches l ON l.id = b.branch_id LEFT JOIN main.branches c ON c.uuid = l.uuid`);
  for (const table of ['user_totp', 'biometric_enrollments']) {
    const columns = withoutId(sharedColumns(db, table)).filter((column) => column !== 'user_id');
    db.exec(`DELETE FROM main.${table} WHERE user_id IN (SELECT id FROM same_users WHERE kept);
      INSERT INTO main.${table} (user_id, ${columns}) SELECT u.id, ${columns.map((column) => `l.${column}`)}
        FROM live.${table} l JOIN same_users u ON then_id = user_id AND kept`);
  }
}

/**
 * Reports go to those who get them now, and webhooks and online stores that were stopped stay so: a partner or an employee
 * who has left would hear of the business again. A schedule that was deleted comes back switched off. The copy may also be
 * the newer one, as when somebody had only looked something up in an old backup, and have schedules that were never here.
 */
function keepReaders(db: DatabaseSync): void {
  const isLater = (table: string, now: string) => `${now}.updated_at >= ${table}.updated_at`;
  db.exec(`UPDATE main.report_schedules SET is_active = 0
    WHERE (id, created_at) NOT IN (SELECT id, created_at FROM live.report_schedules)
      AND id <= (SELECT seq FROM live.sqlite_sequence WHERE name = 'report_schedules')`);
  for (const table of ['report_schedules', 'webhooks'])
    takeOver(db, table, 'id', { where: isLater(table, 'excluded') });
  db.exec(`UPDATE main.woo_connections SET is_active = l.is_active, deleted_at = l.deleted_at
    FROM live.woo_connections l WHERE l.uuid = woo_connections.uuid AND ${isLater('woo_connections', 'l')}`);
}

/** Otherwise this computer would go back to the backup folder and the servers of then, and lose sight of newer backups. */
function keepOwnSettings(db: DatabaseSync): void {
  const sections = OWN_SECTIONS.map((section) => `'${section}', value -> '${section}'`).join(', ');
  const options = [CHOICE_OPTION, RECEIVER_KEY, WENT_ON_ALONE].map((key) => `'${key}'`).join(', ');
  // A section that is missing here is taken out of the copy, and has its usual values again.
  db.exec(`
    UPDATE main.settings SET value = json_patch(main.settings.value, own.sections)
      FROM (SELECT json_object(${sections}) AS sections FROM live.settings WHERE key = 'app' AND json_valid(value)) own
      WHERE key = 'app' AND json_valid(main.settings.value);
    -- Another computer of a business that syncs goes on by itself, unless this one has taken its place already.
    DELETE FROM main.sync_state WHERE key = '${TAKES_PLACE_OF}'
      AND EXISTS (SELECT 1 FROM live.sync_state WHERE key = '${PULL_CURSOR}') AND value NOT IN
      (SELECT id.value FROM live.sync_state replaced, json_each(replaced.value) id WHERE replaced.key = 'device.replaced');
    DELETE FROM main.settings WHERE key IN (${options});
    INSERT INTO main.settings (key, value, updated_at)
      SELECT key, value, updated_at FROM live.settings WHERE key IN (${options})`);
}

/**
 * Messages leave by today's accounts, and online stores are reached with today's keys. What another computer has sealed could
 * not be read here.
 */
function keepTransports(db: DatabaseSync): void {
  takeOver(db, 'notification_transports', 'channel', { where: 'TRUE' });
  db.exec(`UPDATE main.woo_connections SET key_cipher = l.key_cipher, secret_cipher = l.secret_cipher,
      webhook_secret_cipher = l.webhook_secret_cipher
    FROM live.woo_connections l WHERE l.uuid = woo_connections.uuid`);
}

/** The codes on the tables and at the counter are printed, and guests go on scanning them. */
function keepPrintedCodes(db: DatabaseSync): void {
  const printed = `section GLOB '${TOKEN_SECTION}*'`;
  takeOver(db, 'business_settings', 'section', { rows: printed, where: 'FALSE' });
  keepUnsent(db, 'business_settings', `SELECT uuid FROM live.business_settings WHERE ${printed}`);
}

/**
 * The sales of a shift that the sync server knows come back from there, and its sums too, but not what moved in the drawer:
 * the sums would go on from those of the copy, and cash that moves before the first sync would be lost among the higher
 * ones that arrive. What the movements belong to has other ids when it comes back. A shift that was opened since stays
 * open, or its cashier would open a second one for the same drawer before it comes back, and one that was counted since
 * takes no more cash.
 */
function keepDrawers(db: DatabaseSync): void {
  const moved = (kinds: string) =>
    `(SELECT TOTAL(amount) FROM main.cash_movements WHERE shift_id = cash_shifts.id AND kind IN (${kinds}))`;
  const counted = `sync_status = 'synced' AND uuid IN (SELECT uuid FROM main.cash_shifts)`;
  takeOver(db, 'cash_shifts', 'uuid', {
    rows: `server_version > 0 AND (status = 'open' OR ${counted})`,
    where: `excluded.status = 'closed' AND cash_shifts.status = 'open'`,
  });
  db.exec(`
    INSERT INTO main.cash_movements (shift_id, user_id, kind, amount, reason, created_at)
      SELECT c.id, u.id, m.kind, m.amount, m.reason, m.created_at
      FROM live.cash_movements m JOIN live.cash_shifts l ON l.id = m.shift_id JOIN main.cash_shifts c USING (uuid)
      LEFT JOIN live.users p ON p.id = m.user_id LEFT JOIN main.users u ON u.uuid = p.uuid
      WHERE l.server_version > 0 AND (c.id, m.kind, m.amount, m.created_at) NOT IN
        (SELECT shift_id, kind, amount, created_at FROM main.cash_movements)
      ORDER BY m.id;
    UPDATE main.cash_shifts SET
        cash_in = MAX(cash_shifts.cash_in, l.cash_in, ${moved(`'cash_in'`)}),
        cash_out = MAX(cash_shifts.cash_out, l.cash_out, ${moved(`'cash_out', 'expense', 'petty_cash'`)}),
        cash_refunded = MAX(cash_shifts.cash_refunded, l.cash_refunded, ${moved(`'refund'`)})
      FROM live.cash_shifts l WHERE l.uuid = cash_shifts.uuid AND l.server_version > 0`);
}

/**
 * Lay-bys and parked carts stay on their computer, but what was paid on them and their sales come back from the sync server.
 * So those that have nothing left to send go on as they are now.
 */
function keepHeldSales(db: DatabaseSync): void {
  if (!isOwnAndSyncs(db)) return;
  db.exec(`CREATE TEMP TABLE known_held AS SELECT held_sale_id AS id FROM live.layby_payments
    EXCEPT SELECT reference_id FROM live.journal_entries WHERE reference_type = 'layby' AND server_version = 0
    EXCEPT SELECT held_sale_id FROM live.layby_payments JOIN live.sales ON uuid = applied_sale_uuid
      WHERE server_version = 0
    UNION SELECT id FROM live.held_sales WHERE layby = 0 AND sale_id IS NULL;
    DELETE FROM main.held_sales WHERE layby = 0 AND id NOT IN (SELECT h.id FROM live.held_sales h
      JOIN live.sales s ON s.id = h.sale_id WHERE s.server_version = 0);
    -- The rest of a new customer comes back too.
    INSERT INTO main.customers (uuid, code, name, phone, sync_status, created_at, updated_at)
      SELECT uuid, code, name, phone, 'synced', created_at, updated_at FROM live.customers
      WHERE uuid NOT IN (SELECT uuid FROM main.customers)
        AND id IN (SELECT customer_id FROM live.held_sales JOIN known_held USING (id));
    DELETE FROM main.held_sales
      WHERE id IN (SELECT id FROM known_held) AND id NOT IN (SELECT id FROM live.held_sales)`);
  takeOver(db, 'held_sales', 'id', { rows: 'id IN (SELECT id FROM known_held)', where: 'TRUE' });
  takeOver(db, 'layby_payments', 'id', {
    rows: 'held_sale_id IN (SELECT id FROM known_held)',
    where: 'TRUE',
  });
  // Goods that are newer than the copy get other ids when they come back.
  db.exec(`UPDATE main.held_sales SET cart_json = ${cartWithUuids('live')}
      WHERE id IN (SELECT id FROM known_held);
    -- The rest of these comes back too, but not which lay-by they belong to.
    INSERT OR IGNORE INTO main.journal_entries
        (uuid, entry_no, entry_date, memo, reference_type, reference_id, sync_status, created_at, updated_at)
      SELECT uuid, entry_no, entry_date, memo, reference_type, reference_id, 'synced', created_at, updated_at
      FROM live.journal_entries WHERE reference_type = 'layby' AND reference_id IN (SELECT id FROM known_held)`);
}

/** What a pick list has sent since is taken out of stock by the sync server's movements, so it must not be sent again. */
function keepDispatched(db: DatabaseSync): void {
  if (!isOwnAndSyncs(db)) return;
  db.exec(`CREATE TEMP TABLE sent_since AS
      SELECT id FROM live.pick_lists l JOIN main.pick_lists c USING (id) WHERE l.status = 'dispatched' AND c.status <> l.status
      EXCEPT SELECT reference_id FROM live.stock_movements WHERE reference_type = 'pick_list' AND server_version = 0;
    UPDATE main.inventory_levels AS level SET reserved = MAX(0, ROUND(reserved - picked, 6)) FROM (
        SELECT warehouse_id, product_id, IFNULL(variant_id, 0) AS variant_id, SUM(picked_quantity) AS picked
        FROM main.pick_list_items i JOIN main.pick_lists k ON k.id = pick_list_id JOIN sent_since ON sent_since.id = k.id
        WHERE sale_id IS NULL OR sold_elsewhere GROUP BY 1, 2, 3) sent
      WHERE (level.warehouse_id, level.product_id, level.variant_id) = (sent.warehouse_id, sent.product_id, sent.variant_id);
    DELETE FROM main.pick_list_items WHERE pick_list_id IN (SELECT id FROM sent_since)`);
  takeOver(db, 'pick_lists', 'id', { rows: 'id IN (SELECT id FROM sent_since)', where: 'TRUE' });
  takeOver(db, 'pick_list_items', 'id', {
    rows: 'pick_list_id IN (SELECT id FROM sent_since) AND product_id IN (SELECT id FROM main.products)',
    where: 'TRUE',
  });
}

/** What stays on its computer has ids that mean something else in another one's copy. */
function isOwnAndSyncs(db: DatabaseSync): boolean {
  const own = db.prepare(`SELECT 1 FROM main.sync_state JOIN live.sync_state own USING (key, value)
    JOIN live.sync_state sync ON sync.key = '${PULL_CURSOR}' AND sync.value > 0 WHERE own.key = 'device.self'`);
  return own.get() !== undefined;
}

/** Where rows that are brought over link to others, whose ids differ in another computer's copy. */
const LINKS: Partial<Record<string, string>> = {
  branch_id: 'branches',
  created_by_user_id: 'users',
  customer_id: 'customers',
  payment_method_id: 'payment_methods',
  updated_by_user_id: 'users',
  user_id: 'users',
};

/**
 * Brings `rows` into the copy, where they replace those of the same `key` that `where` names. Both keep their ids, and new
 * ones get theirs here, unless it is the key.
 */
function takeOver(
  db: DatabaseSync,
  table: string,
  key: string,
  { rows = 'TRUE', where }: { rows?: string; where: string },
): void {
  const columns = withoutId(sharedColumns(db, table));
  if (key === 'id') columns.push(key);
  const values = columns.map((column) => {
    const target = LINKS[column];
    return target
      ? `(SELECT c.id FROM live.${target} l JOIN main.${target} c USING (uuid) WHERE l.id = taken.${column})`
      : column;
  });
  db.exec(`INSERT OR IGNORE INTO main.${table} (${columns}) SELECT ${values} FROM live.${table} AS taken WHERE ${rows}
    ON CONFLICT (${key}) DO UPDATE SET ${columns.map((column) => `${column} = excluded.${column}`)} WHERE ${where}`);
}

/** What the other computers haven't heard of yet. */
function keepUnsent(db: DatabaseSync, entity: string, uuids: string): void {
  const columns = withoutId(sharedColumns(db, 'sync_queue'));
  const kept = `entity = '${entity}' AND entity_uuid IN (${uuids})`;
  db.exec(`DELETE FROM main.sync_queue WHERE ${kept};
    INSERT OR IGNORE INTO main.sync_queue (${columns}) SELECT ${columns} FROM live.sync_queue WHERE ${kept}`);
}

const withoutId = (columns: string) => columns.split(', ').filter((column) => column && column !== 'id');
