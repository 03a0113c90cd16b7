import type { NodeSqliteDriver } from './driver.ts';

/**
 * The lines that were deleted from a record, or moved to another, by their uuids. They travel with the record, since a
 * copy without a line may only be one that never heard of it. Triggers note them (`lineTriggers`).
 */
export function removedLines(db: NodeSqliteDriver, recordUuid: string): Set<string> {
  const rows = db
    .prepare<{ line_uuid: string }>(
      'SELECT line_uuid FROM removed_lines WHERE record_uuid = ? ORDER BY line_uuid',
    )
    .all(recordUuid);
  return new Set(rows.map(({ line_uuid }) => line_uuid));
}

export function noteRemovedLines(db: NodeSqliteDriver, recordUuid: string, lines: Iterable<string>): void {
  const note = db.prepare('INSERT OR IGNORE INTO removed_lines (line_uuid, record_uuid) VALUES (?, ?)');
  for (const uuid of lines) note.run(uuid, recordUuid);
}

/** For a line that is on its record after all. */
export function forgetRemoval(db: NodeSqliteDriver, recordUuid: string, lineUuid: string): void {
  db.prepare('DELETE FROM removed_lines WHERE record_uuid = ? AND line_uuid = ?').run(recordUuid, lineUuid);
}
