import type { NodeSqliteDriver, SqlRow } from './driver.ts';
import { linksOf, type OpenLink } from './links.ts';

/**
 * A record can arrive before one that it names: a product before its supplier, a sale before a customer who was
 * edited later. The link is stored empty and noted in `sync_state`, and filled when its target arrives.
 */

/** Begins the key of each note. */
export const OPEN_LINK = 'open_link:';

/** An arrived record, in the state that the server numbered `version`. */
export type LinkOwner = { entity: string; id: number; version: number };

/** `table` and `rowid` name the row that holds the link: the owner's own, or one of its child rows. */
export type OpenLinkNote = OpenLink & { owner: LinkOwner; table: string; rowid: number };

/** SQL for whether a row's column waits for the record that it names. */
export const isOpenLink = (table: string, column: string) => `EXISTS (SELECT 1 FROM sync_state
  WHERE key GLOB '${OPEN_LINK}*:${table}:' || ${table}.id || ':${column}')`;

/** The notes that were made for this state. A later one from elsewhere may have dropped the link. */
export function openLinksOf(db: NodeSqliteDriver, { entity, id, version }: LinkOwner): OpenLinkNote[] {
  const notes = db.remember('open links', () =>
    Map.groupBy(readNotes(db), ({ owner }) => `${owner.entity}:${owner.id}`),
  );
  if (notes.size === 0) return [];
  return notes.get(`${entity}:${id}`)?.filter(({ owner }) => owner.version === version) ?? [];
}

function readNotes(db: NodeSqliteDriver): OpenLinkNote[] {
  return db
    .prepare<{ value: string }>(
      // The semicolon follows the colon.
      `SELECT value FROM sync_state WHERE key > ? AND key < ?`,
    )
    .all(OPEN_LINK, OPEN_LINK.replace(':', ';'))
    .map(({ value }) => JSON.parse(value));
}

/** Names what the row's empty links wait for, so that an edit made meanwhile doesn't cut them on every computer. */
export function addOpenLinks(db: NodeSqliteDriver, table: string, row: SqlRow, owner: LinkOwner): SqlRow {
  for (const { column, uuid, place, code = null, ...note } of openLinksOf(db, owner)) {
    if (note.table !== table || note.rowid !== row.id || row[column] !== code) continue;
    if (code !== null) row[`${column}__uuid`] = uuid;
    const link = linksOf(db, table, row).find((link) => link.column === column);
    if (link) row[link.uuidField] = uuid;
    if (link && place !== undefined) row[`${column}__place`] = place;
  }
  return row;
}
