import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../../db/driver.ts';
import { type OpenLink, resolveLinks } from '../../../db/links.ts';
import type { LinkOwner } from '../../../db/openLinks.ts';
import { dateState, leadOf, mergeState, updateRank } from '../../../db/recordState.ts';
import { forgetRemoval, noteRemovedLines, removedLines } from '../../../db/removedLines.ts';
import type { SyncChild } from '../../../db/syncEntities.ts';
import type { TableName } from '../../../db/tables.ts';
import { arrivingChildren, resolveRefs } from './children.ts';
import { noteOpenLinks } from './openLinks.ts';
import {
  insertArrived,
  keepOwnColumns,
  lacksColumns,
  type Payload,
  rowFrom,
  shapeOf,
  updateArrived,
} from './shapes.ts';
import { addId, arrivalsOf } from './workOut.ts';

type Line = SqlRow & { id: number; uuid: string };

/**
 * Brings the lines of two copies of a record together, one at a time: a copy that never heard of a line doesn't delete
 * it. `earlier` says that the record was edited here after the arriving copy, and `lead` how much further its state has
 * come here. Returns whether the result differs from the later copy.
 */
export function mergeLines(
  ctx: ServiceContext,
  child: SyncChild,
  owner: LinkOwner & { uuid: string },
  payload: Payload,
  { earlier, lead, changed }: { earlier: boolean; lead: number; changed: Set<string> },
): boolean {
  const { db } = ctx;
  const arriving = arrivingChildren(child, payload);
  if (!arriving) return false;
  const { table, key } = child;
  const { ours: keepsOurs, theirs: keepsTheirs } = keptWithState(db, child, owner, lead);
  const removed = Array.isArray(payload.$removed) && !keepsOurs ? payload.$removed.map(String) : [];
  const removedThere = new Set(removed);
  const removedHere = removedLines(db, owner.uuid);
  const present = new Set<string>();
  let differs = false;

  for (const [place, raw] of arriving.entries()) {
    const open: OpenLink[] = [];
    const row = resolveLinks(db, table, rowFrom(shapeOf(db, table), raw), raw, open);
    // Copies from before these lines had uuids name them as the upgrade does.
    const uuid = String(raw.uuid ?? `${owner.uuid}:${place}`);
    row.uuid = uuid;
    row[key] = owner.id;
    if (!resolveRefs(db, child, row)) continue;
    const known =
      db.prepare<Line>(`SELECT * FROM ${table} WHERE uuid = ?`).get(uuid) ?? findTwin(db, table, row);
    if (keepsTheirs) forgetRemoval(db, owner.uuid, uuid);
    else if (removedHere.has(uuid) && known?.[key] !== owner.id) {
      differs ||= !earlier;
      continue;
    }
    keepOwnColumns(table, row);
    updateRank(table, row);
    if (known) {
      // The record that it comes from is worth less without it, and need not arrive itself.
      if (known[key] !== owner.id)
        addId(arrivalsOf(ctx, changed).written, owner.entity as TableName, Number(known[key]));
      // Both computers added the same guest or link: the smaller uuid stays, here and there.
      const [kept = uuid] = [known.uuid, uuid].sort();
      if (kept !== uuid || mergeState(table, known, row, { earlier, lead: leadOf(db, table, known, row) }))
        differs = true;
      if (!earlier && lacksColumns(db, table, raw, known)) differs = true;
      dateState(table, row, known);
      updateArrived(db, table, known.id, { ...row, uuid: kept });
      present.add(kept);
    } else {
      differs ||= earlier;
      dateState(table, row);
      present.add(uuid);
    }
    noteOpenLinks(db, owner, table, known?.id ?? insertArrived(db, 'INSERT', table, row), open);
  }

  const arrivals = arrivalsOf(ctx, changed);
  for (const { id, uuid } of db
    .prepare<Line>(`SELECT id, uuid FROM ${table} WHERE ${key} = ?`)
    .all(owner.id)) {
    if (present.has(uuid)) continue;
    if (removedThere.has(uuid))
      arrivals.removed.push({ table, key, id, recordId: owner.id, recordUuid: owner.uuid });
    differs ||= removedThere.has(uuid) === earlier;
  }
  noteRemovedLines(db, owner.uuid, removedThere);
  return differs;
}

/** Whose lines stay though the other side removed them. The record has the further state of both copies by now. */
function keptWithState(
  db: NodeSqliteDriver,
  { staysWithState }: SyncChild,
  { entity, id }: LinkOwner,
  lead: number,
): { ours: boolean; theirs: boolean } {
  if (staysWithState !== 'closed')
    return { ours: !!staysWithState && lead > 0, theirs: !!staysWithState && lead < 0 };
  const isClosed =
    db.prepare(`SELECT 1 FROM ${entity} WHERE id = ? AND status = 'closed'`).get(id) !== undefined;
  return { ours: isClosed && lead >= 0, theirs: isClosed && lead <= 0 };
}

/** The line that is unique together with its record, whatever its uuid. */
function findTwin(db: NodeSqliteDriver, table: string, row: SqlRow): Line | undefined {
  const unique = shapeOf(db, table).uniques.find(({ columns }) => columns.length > 1);
  if (!unique) return undefined;
  const condition = unique.columns.map(({ name }) => `${name} IS ?`).join(' AND ');
  return db
    .prepare<Line>(`SELECT * FROM ${table} WHERE ${condition}`)
    .get(...unique.columns.map(({ name }) => row[name] ?? null));
}
