import type { DatabaseSync } from 'node:sqlite';
import { pathToFileURL } from 'node:url';

/** Opens the database that a copy is about to replace beside that copy. It stays as it is, also where it is damaged. */
export function attachLive(copy: DatabaseSync, live: string): void {
  copy.prepare('ATTACH ? AS live').run(`${pathToFileURL(live)}?mode=ro`);
}

/** A new installation has nothing to go on with, and what is another business's has no place in this one. */
export function isSameBusiness(copy: DatabaseSync): boolean {
  return copy.prepare('SELECT 1 FROM main.users JOIN live.users USING (uuid)').get() !== undefined;
}

/** The columns that a table has both here and in the attached database `live`, since a copy may be of an older version. */
export function sharedColumns(db: DatabaseSync, table: string): string {
  return db
    .prepare(
      'SELECT name FROM pragma_table_info(?1, ?2) INTERSECT SELECT name FROM pragma_table_info(?1, ?3)',
    )
    .all(table, 'main', 'live')
    .map(({ name }) => name)
    .join(', ');
}
