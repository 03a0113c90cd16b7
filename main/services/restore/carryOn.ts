import { DatabaseSync } from 'node:sqlite';

import { sharedColumns } from '../../db/sharedColumns.ts';

/** For an earlier copy of this computer's database that is about to replace it: what goes on from where it is now. */
export function carryOn(copy: string, live: string): void {
  const db = new DatabaseSync(copy);
  try {
    db.prepare('ATTACH ? AS live').run(live);
    db.exec('BEGIN');
    keepCounting(db);
    keepSentMessages(db);
    keepPeople(db);
    db.exec('COMMIT');
  } finally {
    db.close();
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
      SELECT key, year, prefix, next_value, padding, yearly FROM live.document_sequences WHERE TRUE
      ON CONFLICT (key, year) DO UPDATE SET next_value = MAX(next_value, excluded.next_value)`);
}

/** Nobody gets one twice, also where it still waited in the copy. */
function keepSentMessages(db: DatabaseSync): void {
  const columns = sharedColumns(db, 'notification_outbox');
  db.exec(`INSERT OR REPLACE INTO main.notification_outbox (${columns})
    SELECT ${columns} FROM live.notification_outbox WHERE status IN ('sent', 'sending')
      AND dedupe_key NOT IN (SELECT dedupe_key FROM main.notification_outbox WHERE status = 'sent')`);
}

/**
 * Who works here, what they may do and how they sign in stays as it is now. As it was, it would let in those who have
 * been switched off since, give others their former rights back, and lock out whoever is newer than the copy.
 */
function keepPeople(db: DatabaseSync): void {
  // A new installation has none yet, and those of another business have no place in this one.
  if (!db.prepare('SELECT 1 FROM main.users JOIN live.users USING (uuid)').get()) return;
  for (const table of ['roles', 'users']) {
    const columns = withoutId(sharedColumns(db, table));
    const update = columns.map((column) => `${column} = excluded.${column}`);
    db.exec(`INSERT OR IGNORE INTO main.${table} (${columns}) SELECT ${columns} FROM live.${table} WHERE TRUE
      ON CONFLICT (uuid) DO UPDATE SET ${update}`);
    keepUnsent(db, table);
  }
  db.exec(`
    CREATE TEMP TABLE kept_roles AS SELECT l.id AS then_id, c.id FROM live.roles l JOIN main.roles c USING (uuid);
    CREATE TEMP TABLE kept_users AS SELECT l.id AS then_id, c.id FROM live.users l JOIN main.users c USING (uuid);
    DELETE FROM main.role_permissions WHERE role_id IN (SELECT id FROM kept_roles);
    INSERT INTO main.role_permissions (role_id, permission_code)
      SELECT r.id, permission_code FROM live.role_permissions JOIN kept_roles r ON then_id = role_id;
    DELETE FROM main.user_roles WHERE user_id IN (SELECT id FROM kept_users);
    INSERT INTO main.user_roles (user_id, role_id)
      SELECT u.id, r.id FROM live.user_roles JOIN kept_users u ON u.then_id = user_id
      JOIN kept_roles r ON r.then_id = role_id;
    DELETE FROM main.user_branches WHERE user_id IN (SELECT id FROM kept_users);
    INSERT OR IGNORE INTO main.user_branches (user_id, branch_id)
      SELECT u.id, COALESCE(c.id, b.branch_id) FROM live.user_branches b JOIN kept_users u ON then_id = user_id
      LEFT JOIN live.branches l ON l.id = b.branch_id LEFT JOIN main.branches c ON c.uuid = l.uuid`);
  // A copy from an older version has no two-step or fingerprint sign-in yet.
  for (const table of ['user_totp', 'biometric_enrollments']) {
    const columns = withoutId(sharedColumns(db, table)).filter((column) => column !== 'user_id');
    if (columns.length === 0) continue;
    db.exec(`DELETE FROM main.${table} WHERE user_id IN (SELECT id FROM kept_users);
      INSERT INTO main.${table} (user_id, ${columns})
        SELECT u.id, ${columns.map((column) => `l.${column}`)} FROM live.${table} l JOIN kept_users u ON then_id = user_id`);
  }
}

/** What the other computers haven't heard of yet. */
function keepUnsent(db: DatabaseSync, entity: string): void {
  const columns = withoutId(sharedColumns(db, 'sync_queue'));
  db.exec(`DELETE FROM main.sync_queue WHERE entity = '${entity}' AND entity_uuid IN (SELECT uuid FROM live.${entity});
    INSERT OR IGNORE INTO main.sync_queue (${columns}) SELECT ${columns} FROM live.sync_queue WHERE entity = '${entity}'`);
}

const withoutId = (columns: string) => columns.split(', ').filter((column) => column && column !== 'id');
