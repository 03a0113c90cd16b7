import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import type { StatusChange } from './records.ts';

/** The history of one kind of work. It stays on the device that wrote it. */
export function statusHistory<Status extends string>(
  table: 'laundry_status_history' | 'repair_status_history',
  workColumn: 'ticket_id' | 'job_id',
) {
  return {
    /** With the same status twice it is only a note. */
    add(
      { db, user }: ServiceContext,
      id: number,
      from: Status | null,
      to: Status,
      note?: string | null,
    ): void {
      db.prepare(
        `INSERT INTO ${table} (${workColumn}, from_status, to_status, note, user_id, created_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
      ).run(id, from, to, note || null, user?.id ?? null, now());
    },

    /** Oldest first. */
    of({ db }: ServiceContext, id: number): StatusChange<Status>[] {
      return db
        .prepare<StatusChange<Status>>(
          `SELECT h.*, u.full_name AS user_name FROM ${table} h LEFT JOIN users u ON u.id = h.user_id
           WHERE h.${workColumn} = ? ORDER BY h.id`,
        )
        .all(id);
    },
  };
}
