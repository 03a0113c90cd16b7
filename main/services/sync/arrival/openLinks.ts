import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { localId, type OpenLink } from '../../../db/links.ts';
import { type LinkOwner, OPEN_LINK, type OpenLinkNote, openLinksOf } from '../../../db/openLinks.ts';
import { SYNC_ENTITIES } from '../../../db/syncEntities.ts';
import { deleteState, stateEntries, writeState } from '../state.ts';

export function noteOpenLinks(
  db: NodeSqliteDriver,
  owner: LinkOwner,
  table: string,
  rowid: number,
  links: readonly OpenLink[],
): void {
  for (const link of links) {
    const note: OpenLinkNote = { ...link, owner, table, rowid };
    writeState(db, `${OPEN_LINK}${link.uuid}:${table}:${rowid}:${link.column}`, JSON.stringify(note));
  }
}

/** Fills the links that waited for this record. Returns the entities whose records changed. */
export function fillOpenLinks(db: NodeSqliteDriver, uuid: string): string[] {
  return stateEntries(db, `${OPEN_LINK}${uuid}:`).flatMap(({ key, value }) => {
    const note: OpenLinkNote = JSON.parse(value!);
    const id = localId(db, note);
    if (id === undefined) return [];
    deleteState(db, key);
    const { owner, table, column, rowid, code = null } = note;
    const target = code === null ? '?1' : '(SELECT code FROM accounts WHERE id = ?1)';
    // A record that was changed since may have been meant to lose the link, or to have another.
    db.prepare(
      `UPDATE ${table} SET ${column} = ${target} WHERE rowid = ?2 AND ${column} IS ?3 AND EXISTS
         (SELECT 1 FROM ${owner.entity} WHERE id = ?4 AND server_version = ?5)`,
    ).run(id, rowid, code, owner.id, owner.version);
    return owner.entity;
  });
}

/**
 * The record has another number now, but its rows still wait for the same: the server has taken this computer's own edit, or
 * a later copy has only filled in the rows of the table `only`.
 */
export function keepOpenLinks(db: NodeSqliteDriver, owner: LinkOwner, version: number, only?: string): void {
  for (const { table, rowid, ...link } of openLinksOf(db, owner)) {
    if (!only || table === only) noteOpenLinks(db, { ...owner, version }, table, rowid, [link]);
  }
}

const REFS_BY_TARGET = Map.groupBy(
  SYNC_ENTITIES.flatMap(({ children }) => children).flatMap(({ table: child, refs }) =>
    refs.filter(({ required }) => !required).map((ref) => ({ ...ref, child })),
  ),
  ({ table }): string => table,
);

/** Child rows that keep their target's uuid in a column of their own need no note to find it. */
export function fillUuidReferences(db: NodeSqliteDriver, table: string, id: number, uuid: string): void {
  for (const { child, column, via } of REFS_BY_TARGET.get(table) ?? []) {
    db.prepare(`UPDATE ${child} SET ${column} = ? WHERE ${column} IS NULL AND ${via} = ?`).run(id, uuid);
  }
}
