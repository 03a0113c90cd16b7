import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../../db/driver.ts';
import { keepOwnReference, type OpenLink, resolveLinks } from '../../../db/links.ts';
import { enqueueRow } from '../../../db/outbox.ts';
import {
  dateState,
  leadOf,
  linesLead,
  mayBeFurther,
  mergeState,
  updateRank,
} from '../../../db/recordState.ts';
import { entityShared, type SyncEntity, syncEntity } from '../../../db/syncEntities.ts';
import type { TableName } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import type { SyncChange } from '../../cloud/wire.ts';
import { noteMadeApart } from '../madeApart.ts';
import { hasWaitingEntry } from '../queue.ts';
import { DEFERRED_ARRIVAL, deleteState, writeState } from '../state.ts';
import { ADJUST_ROW, AFTER_WRITE, isBeingWorkedOn, STANDS } from './adjustments.ts';
import { addChildren, fillInChildren, mergeEach, replaceChildren } from './children.ts';
import { noteLostValues, settleClashes } from './clashes.ts';
import { answeredCategoryId, missingDependency } from './dependencies.ts';
import { mergeLines } from './lines.ts';
import { fillOpenLinks, fillUuidReferences, keepOpenLinks, noteOpenLinks } from './openLinks.ts';
import { keepOwnPicture } from './pictures.ts';
import { insertArrived, keepOwnColumns, lacksColumns, rowFrom, shapeOf, updateArrived } from './shapes.ts';
import { addId, arrivalsOf, noteFormerSums } from './workOut.ts';

type LocalRow = SqlRow & {
  id: number;
  updated_at: string | null;
  sync_status: string;
  server_version: number;
};

/**
 * Lands one change from another device, inside the caller's transaction, and adds the tables that it changed to
 * `changed`. The later edit wins, but for what `syncedColumns.ts` says of single columns. What can't be decided while
 * `moreComes` waits with the changes that lack a record.
 */
export function applyChange(
  ctx: ServiceContext,
  arriving: SyncChange,
  changed: Set<string>,
  { moreComes = true } = {},
): void {
  const { db } = ctx;
  const entity = syncEntity(arriving.entity);
  if (!entity || !entityShared(db, entity.table)) return;
  const categoryId = answeredCategoryId(db, entity.table, arriving.payload);
  const change = categoryId
    ? { ...arriving, payload: { ...arriving.payload, record_key: String(categoryId) } }
    : arriving;
  const local = findLocal(db, change) ?? (categoryId ? adoptAnswer(db, change) : undefined);
  const deferredKey = `${DEFERRED_ARRIVAL}${entity.table}:${change.entity_uuid}`;
  deleteState(db, deferredKey);
  if (local && isSame(local, change)) return;

  if (local) noteMadeApart(db, local, change);
  if (local) noteFormerSums(db, arrivalsOf(ctx, changed), entity.table, local.id);

  const deletes = change.operation === 'delete';
  // A waiting outbox entry is replaced by the record's deletion, which is then all that other devices hear of it.
  // Its sales and movements still name it, so a deletion that carries the whole record is stored like an edit.
  const carriesRecord = !deletes || change.payload.uuid === change.entity_uuid;
  if (local && isEarlier(db, local, change)) {
    if (carriesRecord) addFromEarlierCopy(ctx, entity, change, local, changed);
    shareLocalAnswer(ctx, entity, local);
    return;
  }
  if (local && carriesRecord && STANDS[entity.table]?.(db, local.id, change.payload)) {
    sendMerged(ctx, entity.table, local, change, changed);
    return;
  }
  const incomplete = carriesRecord && missingDependency(db, change);
  if (incomplete && !(deletes && local)) {
    writeState(db, deferredKey, JSON.stringify(arriving));
  } else if (carriesRecord && !incomplete) {
    if (!writeRecord(ctx, entity, change, local, changed, moreComes))
      writeState(db, deferredKey, JSON.stringify(arriving));
  } else if (local) {
    const { updated_at: deleted_at, server_version } = change;
    updateArrived(db, entity.table, local.id, { deleted_at, sync_status: 'synced', server_version });
    changed.add(entity.table);
  }
}

function findLocal(db: NodeSqliteDriver, { entity, entity_uuid }: SyncChange): LocalRow | undefined {
  return db.prepare<LocalRow>(`SELECT * FROM ${entity} WHERE uuid = ?`).get(entity_uuid);
}

/** Two answers to one field about one category are the same record, whatever their uuids. */
function adoptAnswer(db: NodeSqliteDriver, { entity_uuid, payload }: SyncChange): LocalRow | undefined {
  return db
    .prepare<LocalRow>(
      `UPDATE custom_field_values SET uuid = ? WHERE definition_uuid = ? AND record_key = ? RETURNING *`,
    )
    .get(entity_uuid, String(payload.definition_uuid), String(payload.record_key));
}

/** The editing device's clock. The change's own time is the server's, and later than every edit before it. */
function editTime({ payload, updated_at }: SyncChange): string {
  return typeof payload.updated_at === 'string' ? payload.updated_at : updated_at;
}

/** The very state that is here: a computer that has joined reads the whole history again. */
function isSame(local: LocalRow, change: SyncChange): boolean {
  return (
    local.server_version === change.server_version &&
    local.sync_status === 'synced' &&
    (local.updated_at ?? '') >= editTime(change)
  );
}

/** Whether the record that is here was edited after the arriving copy. */
function isEarlier(db: NodeSqliteDriver, local: LocalRow, change: SyncChange): boolean {
  if (local.server_version > change.server_version || isBeingWorkedOn(db, change.entity, local.id))
    return true;
  if (local.sync_status !== 'pending' && local.sync_status !== 'local') return false;
  // The server decides a tie, when it gets the waiting entry.
  if (local.updated_at === editTime(change)) return hasWaitingEntry(db, change.entity, change.entity_uuid);
  return (local.updated_at ?? '') > editTime(change);
}

/** An answer from before answers were shared has no outbox entry yet. */
function shareLocalAnswer(ctx: ServiceContext, { table }: SyncEntity, local: LocalRow): void {
  if (table !== 'custom_field_values' || local.sync_status !== 'local') return;
  updateArrived(ctx.db, table, local.id, { sync_status: 'pending' });
  enqueueRow(ctx, table, local.id);
}

/** Whoever made the later edit may not have heard of what ended the record, or of its newest lines. */
function addFromEarlierCopy(
  ctx: ServiceContext,
  { table, children }: SyncEntity,
  change: SyncChange,
  local: LocalRow,
  changed: Set<string>,
): void {
  const { db } = ctx;
  const { payload } = change;
  const lines = children.filter(({ merges, grows, filledIn, each }) => merges || grows || filledIn || each);
  if (isBeingWorkedOn(db, table, local.id) || !(lines.length > 0 || mayBeFurther(table, payload, local)))
    return;
  // The later copy is sent as well, and then its reader adds what is missing here.
  if (missingDependency(db, change)) return;
  const open: OpenLink[] = [];
  const row = resolveLinks(db, table, rowFrom(shapeOf(db, table), payload), payload, open);
  keepOwnPicture(table, local, row);
  const lead = leadOf(db, table, local, row);
  const laterLines = children.filter((child) => linesLead(table, child, local, row, lead) < 0);
  if (lead < 0) addId(arrivalsOf(ctx, changed).advanced, table, local.id);
  const owner = { entity: table, id: local.id, version: local.server_version, uuid: change.entity_uuid };
  let differs = mergeState(table, local, row, { earlier: true, lead });
  if (differs) {
    if (settleClashes(ctx, table, row, local, { moreComes: false }).skip) return;
    updateArrived(db, table, local.id, row);
    const unfilled = open.filter(({ column }) => column in row);
    noteOpenLinks(db, owner, table, local.id, unfilled);
    AFTER_WRITE[table]?.(db, { id: local.id, row, isNew: false, before: local }, ctx);
  }
  for (const child of laterLines) replaceChildren(db, child, owner, payload, false);
  for (const child of lines) {
    if (child.filledIn && lead !== 0) continue;
    const adds = child.merges
      ? mergeLines(ctx, child, owner, payload, { earlier: true, lead, changed })
      : child.each
        ? mergeEach(db, child, local, payload, true)
        : (child.filledIn ? fillInChildren : addChildren)(db, child, owner, payload, true);
    differs = adds || differs;
  }
  if (differs) sendMerged(ctx, table, local, change, changed);
}

/** One millisecond after the later of the two edits, so that the merged record undoes no edit made since. */
function sendMerged(
  ctx: ServiceContext,
  table: TableName,
  { id, updated_at }: Pick<LocalRow, 'id' | 'updated_at'>,
  change: SyncChange,
  changed: Set<string>,
): void {
  const edits = [updated_at ?? '', editTime(change)]
    .map((at) => Date.parse(at))
    .filter((at) => !Number.isNaN(at));
  const at = edits.length > 0 ? new Date(Math.max(...edits) + 1).toISOString() : now();
  updateArrived(ctx.db, table, id, { updated_at: at, sync_status: 'pending' });
  addId(arrivalsOf(ctx, changed).merged, table, id);
  addId(arrivalsOf(ctx, changed).written, table, id);
  changed.add(table);
}

/** False when the record has to wait. */
function writeRecord(
  ctx: ServiceContext,
  { table, children }: SyncEntity,
  change: SyncChange,
  local: LocalRow | undefined,
  changed: Set<string>,
  moreComes: boolean,
): boolean {
  const { db } = ctx;
  const { entity_uuid: uuid, operation, payload, server_version, updated_at } = change;
  const open: OpenLink[] = [];
  const row = resolveLinks(db, table, rowFrom(shapeOf(db, table), payload), payload, open);
  if (local) {
    keepOwnReference(table, row);
    keepOwnPicture(table, local, row);
  }
  row.uuid = uuid;
  row.sync_status = 'synced';
  row.server_version = server_version;
  if (operation === 'delete') row.deleted_at = updated_at;
  keepOwnColumns(table, row);
  ADJUST_ROW[table]?.(row);
  // Copies that were sent before ranks were kept have none.
  updateRank(table, row);
  const lead = local ? leadOf(db, table, local, row) : 0;
  const keptLines = local ? children.filter((child) => linesLead(table, child, local, row, lead) > 0) : [];
  let differs = local !== undefined && mergeState(table, local, row, { earlier: false, lead });
  if (local && lacksColumns(db, table, payload, local)) differs = true;
  dateState(table, row, local);
  const outcome = settleClashes(ctx, table, row, local, { moreComes });
  const { skip, onto = local?.id, lost, waits } = outcome;
  if (skip || waits) return !waits;
  noteLostValues(db, table, uuid, lost);

  const isNew = onto === undefined;
  const id = onto ?? insertArrived(db, 'INSERT', table, row);
  if (!isNew) updateArrived(db, table, id, row);
  changed.add(table);
  addId(arrivalsOf(ctx, changed).written, table, id);
  if (lead < 0) addId(arrivalsOf(ctx, changed).advanced, table, id);
  const owner = { entity: table, id, version: server_version, uuid };
  const unfilled = open.filter(({ column }) => column in row);
  noteOpenLinks(db, owner, table, id, unfilled);
  for (const child of children) {
    if (keptLines.includes(child)) continue;
    if (child.each && local) differs = mergeEach(db, child, local, payload, false) || differs;
    else if (child.merges)
      differs = mergeLines(ctx, child, owner, payload, { earlier: false, lead, changed }) || differs;
    else if (child.grows && local) differs = addChildren(db, child, owner, payload, false) || differs;
    else if (child.filledIn && local && lead === 0) {
      keepOpenLinks(db, { ...owner, version: local.server_version }, server_version, child.table);
      differs = fillInChildren(db, child, owner, payload, false) || differs;
    } else differs = replaceChildren(db, child, owner, payload, isNew) || differs;
  }
  if (!local) fillUuidReferences(db, table, id, uuid);
  for (const entity of fillOpenLinks(db, uuid)) changed.add(entity);
  AFTER_WRITE[table]?.(db, { id, row, isNew, before: local }, ctx);
  if (differs) sendMerged(ctx, table, { id, updated_at: local?.updated_at ?? null }, change, changed);
  return true;
}
