import type { NodeSqliteDriver, SqlRow } from '../../../db/driver.ts';
import { type OpenLink, resolveLinks } from '../../../db/links.ts';
import type { LinkOwner } from '../../../db/openLinks.ts';
import { mergeState } from '../../../db/recordState.ts';
import { noteRemovedLines, removedLines } from '../../../db/removedLines.ts';
import type { SyncChild } from '../../../db/syncEntities.ts';
import { arrivingChildren, resolveRefs } from './children.ts';
import { noteOpenLinks } from './openLinks.ts';
import { insertArrived, type Payload, rowFrom, shapeOf, updateArrived } from './shapes.ts';

type Line = SqlRow & { id: number; uuid: string };

/**
 * Brings the lines of two copies of a record together, one at a time: a copy that never heard of a line doesn't delete
 * it. `earlier` says that the record was edited here after the arriving copy. Returns whether the result differs from
 * the later copy.
 */
export function mergeLines(
  db: NodeSqliteDriver,
  child: SyncChild,
  owner: LinkOwner & { uuid: string },
  payload: Payload,
  earlier: boolean,
): boolean {
  const arriving = arrivingChildren(child, payload);
  if (!arriving) return false;
  const { table, key } = child;
  const removedThere = new Set(Array.isArray(payload.$removed) ? payload.$removed.map(String) : []);
  const removedHere = removedLines(db, owner.uuid);
  const sent = new Set(arriving.map(({ uuid }) => uuid));
  let differs = false;

  for (const raw of arriving) {
    const known = db.prepare<Line>(`SELECT * FROM ${table} WHERE uuid = ?`).get(String(raw.uuid));
    if (!known && removedHere.has(String(raw.uuid))) {
      differs ||= !earlier;
      continue;
    }
    const open: OpenLink[] = [];
    const row = resolveLinks(db, table, rowFrom(shapeOf(db, table), raw), raw, open);
    row[key] = owner.id;
    if (!resolveRefs(db, child, row)) continue;
    if (known && mergeState(table, known, row, earlier)) differs = true;
    if (!known) differs ||= earlier;
    if (known && Object.keys(row).length > 0) updateArrived(db, table, known.id, row);
    noteOpenLinks(db, owner, table, known?.id ?? insertArrived(db, 'INSERT', table, row), open);
  }
  for (const { id, uuid } of db
    .prepare<Line>(`SELECT id, uuid FROM ${table} WHERE ${key} = ?`)
    .all(owner.id)) {
    if (sent.has(uuid)) continue;
    if (removedThere.has(uuid)) db.prepare(`DELETE FROM ${table} WHERE id = ?`).run(id);
    differs ||= removedThere.has(uuid) === earlier;
  }
  noteRemovedLines(db, owner.uuid, removedThere);
  return differs;
}
