/*
 * Turns the running totals on consignment lines into rows of a table of their own, one for each
 * line with something sold or returned, and then names those rows in a way that other computers
 * can repeat.
 */
import { identityUuid } from '../identities.ts';
import type { Migration } from '../migrate.ts';

/** What a partner reported is kept report by report, since two computers may each write one down. */
export const consignmentReports: Migration = {
  id: 95,
  name: 'consignment_reports',
  up(db) {
    // The rows go in without a uuid, which the unique index allows because SQLite counts NULLs as
    // distinct.
    db.exec(`
      CREATE TABLE consignment_reports (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        consignment_id INTEGER NOT NULL REFERENCES consignments(id) ON DELETE CASCADE,
        line_id INTEGER NOT NULL REFERENCES consignment_lines(id),
        sold REAL NOT NULL,
        returned REAL NOT NULL,
        created_at TEXT NOT NULL,
        taken_back_at TEXT,
        serials_json TEXT,
        uuid TEXT
      );
      CREATE INDEX idx_consignment_reports_consignment ON consignment_reports (consignment_id);
      CREATE INDEX idx_consignment_reports_line ON consignment_reports (line_id);
      CREATE UNIQUE INDEX idx_consignment_reports_uuid ON consignment_reports (uuid);
      INSERT INTO consignment_reports (consignment_id, line_id, sold, returned, created_at)
        SELECT c.id, l.id, l.qty_sold, l.qty_returned, c.updated_at
        FROM consignment_lines l JOIN consignments c ON c.id = l.consignment_id
        WHERE l.qty_sold <> 0 OR l.qty_returned <> 0;
    `);
    // Two computers that hold the same consignment give its reports the same uuids.
    const name = db.prepare('UPDATE consignment_reports SET uuid = ? WHERE id = ?');
    const reports = db.prepare(
      `SELECT r.id, c.uuid, (SELECT COUNT(*) FROM consignment_lines WHERE consignment_id = c.id AND id < r.line_id) AS place
       FROM consignment_reports r JOIN consignments c ON c.id = r.consignment_id`,
    );
    for (const { id, uuid, place } of reports.all()) name.run(identityUuid('report', [uuid, place]), id);
  },
};
