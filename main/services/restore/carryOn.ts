import { DatabaseSync } from 'node:sqlite';

import { sharedColumns } from '../../db/sharedColumns.ts';

/**
 * For an earlier copy of this computer's database that is about to replace it. Receipts, messages and labels of what is
 * lost are out there: none of their numbers may come to mean something else, and no message goes out a second time.
 */
export function carryOn(copy: string, live: string): void {
  const db = new DatabaseSync(copy);
  try {
    db.prepare('ATTACH ? AS live').run(live);
    db.exec(`BEGIN;
      UPDATE main.sqlite_sequence SET seq = l.seq FROM live.sqlite_sequence l
        WHERE l.name = main.sqlite_sequence.name AND l.seq > main.sqlite_sequence.seq;
      INSERT INTO main.sqlite_sequence (name, seq) SELECT name, seq FROM live.sqlite_sequence
        WHERE name IN (SELECT name FROM main.sqlite_schema) AND name NOT IN (SELECT name FROM main.sqlite_sequence);
      INSERT INTO main.document_sequences (key, year, prefix, next_value, padding, yearly)
        SELECT key, year, prefix, next_value, padding, yearly FROM live.document_sequences WHERE TRUE
        ON CONFLICT (key, year) DO UPDATE SET next_value = MAX(next_value, excluded.next_value)`);
    const messages = sharedColumns(db, 'notification_outbox');
    // Also where one was sent that still waited in the copy.
    db.exec(`INSERT OR REPLACE INTO main.notification_outbox (${messages})
        SELECT ${messages} FROM live.notification_outbox WHERE status IN ('sent', 'sending');
      COMMIT`);
  } finally {
    db.close();
  }
}
