import type { NodeSqliteDriver } from '../../../db/driver.ts';

export function nextVersion(db: NodeSqliteDriver, profileId: number): number {
  return db
    .prepare<{ next: number }>(
      'SELECT COALESCE(MAX(version_no), 0) + 1 AS next FROM measurement_versions WHERE profile_id = ?',
    )
    .get(profileId)!.next;
}

/** Numbers all versions of the profiles that these belong to as they were recorded, on whichever computer. */
export function numberVersions(db: NodeSqliteDriver, ids: ReadonlySet<number>): void {
  const ofTheirProfiles = `profile_id IN (SELECT profile_id FROM measurement_versions
    WHERE id IN (SELECT value FROM json_each(?)))`;
  const list = JSON.stringify([...ids]);
  // Two versions may trade numbers, so all make room first.
  db.prepare(`UPDATE measurement_versions SET version_no = -id WHERE ${ofTheirProfiles}`).run(list);
  db.prepare(
    `UPDATE measurement_versions AS own SET version_no = (SELECT COUNT(*) FROM measurement_versions other
       WHERE other.profile_id = own.profile_id AND (other.created_at, other.uuid) <= (own.created_at, own.uuid))
     WHERE ${ofTheirProfiles}`,
  ).run(list);
}
