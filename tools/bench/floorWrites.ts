import { randomUUIDv7 } from 'node:crypto';
import type { DatabaseSync, SQLInputValue } from 'node:sqlite';

import { today } from '../../main/testing/today.ts';

type Row = Record<string, SQLInputValue>;
type EntryLine = readonly [code: string, debit: number, credit: number];

/** The rows that every write owes besides its own, in the least SQL. They are written as the owner. */
export function floorWrites(connection: DatabaseSync) {
  const audit = connection.prepare(
    `INSERT INTO audit_logs (user_id, user_name, action, entity, entity_id, after_json, device_id, branch_id, created_at)
     VALUES (1, 'Ada Owner', ?, ?, ?, ?, 'test-till', 1, ?)`,
  );
  const enqueue = connection.prepare(
    `INSERT INTO sync_queue (idempotency_key, entity, entity_uuid, operation, payload_json, created_at, updated_at)
     VALUES (?, ?, ?, 'upsert', ?, ?, ?)`,
  );
  const count = connection.prepare(
    'UPDATE document_sequences SET next_value = next_value + 1 WHERE key = ? AND year = ? RETURNING next_value',
  );
  /** The series must have been used before. */
  const nextNumber = (kind: string, year = 0) => Number(count.get(kind, year)!.next_value) - 1;
  /** Prepares the insert of a synced row with its outbox entry. Every call gives the same columns; it returns the id. */
  const syncedInsert = (table: string): ((values: Row) => number) => {
    let insert: ReturnType<DatabaseSync['prepare']> | undefined;
    return (values) => {
      const [uuid, at] = [randomUUIDv7(), new Date().toISOString()];
      const row = { ...values, uuid, created_at: at, updated_at: at, device_id: 'test-till', branch_id: 1 };
      insert ??= connection.prepare(
        `INSERT INTO ${table} (${Object.keys(row)}) VALUES (${Object.keys(row).fill('?')})`,
      );
      const id = Number(insert.run(...Object.values(row)).lastInsertRowid);
      enqueue.run(`${table}:${uuid}`, table, uuid, JSON.stringify(row), at, at);
      return id;
    };
  };
  const insertEntry = syncedInsert('journal_entries');
  const accounts = new Map(
    connection
      .prepare('SELECT code, id FROM accounts')
      .all()
      .map(({ code, id }) => [String(code), Number(id)]),
  );
  const insertLine = connection.prepare(
    'INSERT INTO journal_lines (entry_id, account_id, debit, credit) VALUES (?, ?, ?, ?)',
  );
  return {
    nextNumber,
    syncedInsert,

    /** Posts today's entry. Its lines are code, debit and credit. */
    post(heading: { memo: string; reference_type: string; reference_id: number | null }, lines: EntryLine[]) {
      const entry_date = today();
      const entry_no = `JE-${nextNumber('journal', Number(entry_date.slice(0, 4)))}`;
      const id = insertEntry({ ...heading, entry_no, entry_date, user_id: 1 });
      for (const [code, debit, credit] of lines) insertLine.run(id, accounts.get(code)!, debit, credit);
    },

    audit(action: string, entity: string, id: number, after: object): void {
      audit.run(action, entity, String(id), JSON.stringify(after), new Date().toISOString());
    },

    /** Prepares a change of one value in a synced row, with its outbox entry. */
    syncedUpdate(table: string, assignment: string): (id: number, value: SQLInputValue) => void {
      const update = connection.prepare(
        `UPDATE ${table} SET ${assignment}, updated_at = ? WHERE id = ? RETURNING *`,
      );
      return (id, value) => {
        const at = new Date().toISOString();
        const row = update.get(value, at, id)!;
        enqueue.run(randomUUIDv7(), table, String(row.uuid), JSON.stringify(row), at, at);
      };
    },
  };
}
