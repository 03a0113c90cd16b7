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
    keepSignIns(db);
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

/** Old secrets would lock people out, and let in those who have been switched off since. */
function keepSignIns(db: DatabaseSync): void {
  db.exec(`UPDATE main.users SET password_hash = l.password_hash, pin_hash = l.pin_hash, is_active = l.is_active
    FROM live.users l WHERE l.uuid = main.users.uuid`);
  const columns = sharedColumns(db, 'user_totp');
  // A copy from an older version has no two-step sign-in yet.
  if (!columns) return;
  db.exec(`DELETE FROM main.user_totp WHERE user_id IN (SELECT id FROM live.users);
    INSERT INTO main.user_totp (${columns}) SELECT ${columns} FROM live.user_totp
      WHERE user_id IN (SELECT id FROM main.users)`);
}
