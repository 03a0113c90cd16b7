import { isPlainObject } from '../../../../shared/settings/merge.ts';
import type { NodeSqliteDriver, SqlRow } from '../../../db/driver.ts';
import { lineLead } from '../../../db/editTimes.ts';
import { linkTargets, localId, type OpenLink, resolveLinks } from '../../../db/links.ts';
import { type LinkOwner, openLinksOf } from '../../../db/openLinks.ts';
import { timeLead } from '../../../db/recordState.ts';
import { type SyncChild, syncParent } from '../../../db/syncEntities.ts';
import { SYNCED_COLUMNS } from '../../../db/syncedColumns.ts';
import { ADJUST_CHILD } from './adjustments.ts';
import { noteOpenLinks } from './openLinks.ts';
import { deleteArrived, insertArrived, type Payload, rowFrom, shapeOf } from './shapes.ts';

/** The rows of a child table in a payload. Undefined when the payload says nothing about that table. */
export function arrivingChildren(child: SyncChild, payload: Payload): Payload[] | undefined {
  const rows = payload[child.as];
  return Array.isArray(rows) ? rows.filter(isPlainObject) : undefined;
}

/**
 * Replaces a record's child rows. They take over the old rows' ids in order, since local rows refer to those. Returns
 * whether one of them has kept something that the sender lacks.
 */
export function replaceChildren(
  db: NodeSqliteDriver,
  child: SyncChild,
  owner: LinkOwner,
  payload: Payload,
  isNew: boolean,
): boolean {
  const arriving = arrivingChildren(child, payload);
  if (!arriving) return false;
  const { table, key } = child;
  const shape = shapeOf(db, table);
  const previous = isNew
    ? []
    : db.prepare(`SELECT * FROM ${table} WHERE ${key} = ? ORDER BY rowid`).all(owner.id);
  if (previous.length > 0) deleteArrived(db, table, `${key} = ?`, owner.id);
  const keptIds = shape.hasId ? previous.map(({ id }) => id!) : [];
  let differs = false;

  for (const [place, raw] of arriving.entries()) {
    const open: OpenLink[] = [];
    const row = resolveLinks(db, table, rowFrom(shape, raw), raw, open);
    row[key] = owner.id;
    if (!resolveRefs(db, child, row)) continue;
    if (keepNewColumns(shape.columns, row, previous)) differs = true;
    const siblings = { parentId: owner.id, parent: payload, former: previous[place] };
    if (ADJUST_CHILD[table]?.(db, row, siblings)) differs = true;
    clearBrokenKeys(db, child, row, raw);
    if (keptIds.length > 0) row.id = keptIds.shift()!;
    // A row that is unique by itself, such as a station's category, moves to the parent that names it now.
    const rowid = insertArrived(db, 'INSERT OR REPLACE', table, row);
    noteOpenLinks(db, owner, table, rowid, open);
  }
  return differs;
}

/**
 * A computer that isn't updated yet sends no columns that are newer. Lines that it left as they were keep them. Returns
 * whether this one had any.
 */
function keepNewColumns(columns: readonly string[], row: SqlRow, previous: readonly SqlRow[]): boolean {
  const unsent = columns.filter((column) => row[column] === undefined);
  if (unsent.length === 0) return false;
  const same = previous.find((line) => Object.keys(row).every((column) => line[column] === row[column]));
  if (!same) return false;
  for (const column of unsent) row[column] = same[column]!;
  return unsent.some((column) => same[column]);
}

/**
 * Adds the rows that are not here yet, to a table whose rows never change. `earlier` says that the record was edited
 * here after the arriving copy. Returns whether the result differs from the later copy.
 */
export function addChildren(
  db: NodeSqliteDriver,
  child: SyncChild,
  owner: LinkOwner,
  payload: Payload,
  earlier: boolean,
): boolean {
  const arriving = arrivingChildren(child, payload);
  if (!arriving) return false;
  const { table, key } = child;
  const shape = shapeOf(db, table);
  const contentOf = (row: SqlRow) => JSON.stringify(shape.columns.map((column) => row[column] ?? null));
  const here = db.prepare(`SELECT * FROM ${table} WHERE ${key} = ?`).all(owner.id).map(contentOf);
  let added = 0;
  for (const raw of arriving) {
    const row = resolveLinks(db, table, rowFrom(shape, raw), raw);
    row[key] = owner.id;
    const place = here.indexOf(contentOf(row));
    if (place >= 0) here.splice(place, 1);
    else added = insertArrived(db, 'INSERT', table, row);
  }
  return earlier ? added > 0 : here.length > 0;
}

/**
 * Takes over what was filled in later in the arriving rows of a table in which nobody adds or removes any. `earlier` says
 * that the record was edited here after the arriving copy. Returns whether the result differs from the later copy.
 */
export function fillInChildren(
  db: NodeSqliteDriver,
  { table, key, ...child }: SyncChild,
  owner: LinkOwner,
  payload: Payload,
  earlier: boolean,
): boolean {
  const [{ at, columns }] = SYNCED_COLUMNS[table]!.latest as [{ at: string; columns: string }];
  const filledIn = [at, ...columns.split(' ')];
  const shape = shapeOf(db, table);
  // A variant that hasn't arrived yet is known by the uuid that the line waits for.
  const goods = (row: SqlRow, awaited?: string) => `${row.product_id} ${row.variant_id ?? awaited ?? ''}`;
  const isVariant = ({ column }: OpenLink) => column === 'variant_id';
  const variants = openLinksOf(db, owner).filter((link) => link.table === table && isVariant(link));
  const awaited = new Map(variants.map(({ rowid, uuid }) => [rowid, uuid]));
  const here = db.prepare(`SELECT * FROM ${table} WHERE ${key} = ?`).all(owner.id);
  const byGoods = new Map(here.map((row) => [goods(row, awaited.get(Number(row.id))), row]));
  const write = db.prepare(`UPDATE ${table} SET ${filledIn.join(' = ?, ')} = ? WHERE id = ?`);
  let [written, kept] = [false, false];
  for (const raw of arrivingChildren({ table, key, ...child }, payload) ?? []) {
    const open: OpenLink[] = [];
    const row = resolveLinks(db, table, rowFrom(shape, raw), raw, open);
    const own = byGoods.get(goods(row, open.find(isVariant)?.uuid));
    if (!own || filledIn.every((column) => own[column] === (row[column] ?? null))) continue;
    const lead = timeLead(at, own, row) || (earlier ? 1 : -1);
    if (lead > 0) kept = true;
    else {
      write.run(...filledIn.map((column) => row[column] ?? null), own.id!);
      written = true;
    }
  }
  return earlier ? written : kept;
}

/**
 * Adds and removes the lines that were changed later in the arriving copy. `earlier` says that the record was edited here
 * after that copy. Returns whether the result differs from the later copy.
 */
export function mergeEach(
  db: NodeSqliteDriver,
  { table, key, each, ...child }: SyncChild,
  record: SqlRow,
  payload: Payload,
  earlier: boolean,
): boolean {
  const arriving = arrivingChildren({ table, key, ...child }, payload);
  if (!arriving) return false;
  const linesOf = (rows: readonly Payload[]) => new Set(rows.map((row) => String(row[each!])));
  const here = linesOf(db.prepare(`SELECT ${each} FROM ${table} WHERE ${key} = ?`).all(record.id!));
  const add = db.prepare(`INSERT INTO ${table} (${key}, ${each}) VALUES (?, ?)`);
  const remove = db.prepare(`DELETE FROM ${table} WHERE ${key} = ? AND ${each} = ?`);
  const parent = syncParent(table)!.parent;
  let differs = false;
  for (const line of here.symmetricDifference(linesOf(arriving))) {
    const staysHere = (lineLead(parent, table, line, record, payload) || (earlier ? 1 : -1)) > 0;
    if (!staysHere) (here.has(line) ? remove : add).run(record.id!, line);
    differs ||= staysHere !== earlier;
  }
  return differs;
}

/** False when the row is useless here, because a record that it needs is missing. */
export function resolveRefs(db: NodeSqliteDriver, { refs }: SyncChild, row: SqlRow): boolean {
  for (const { column, table, via, required } of refs) {
    const uuid = row[via];
    if (typeof uuid !== 'string' || uuid === '') continue;
    row[column] = localId(db, { target: table, uuid }) ?? null;
    if (required && row[column] === null) return false;
  }
  return true;
}

function clearBrokenKeys(db: NodeSqliteDriver, { table, key }: SyncChild, row: SqlRow, raw: Payload): void {
  for (const { column, target, targetColumn } of shapeOf(db, table).foreignKeys) {
    const value = row[column];
    if (column === key || value === null || value === undefined) continue;
    const resolved = raw[`${column}__uuid`] && linkTargets(db, table).has(column);
    if (!resolved && !db.prepare(`SELECT 1 FROM ${target} WHERE ${targetColumn} = ?`).get(value))
      row[column] = null;
  }
}
