import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { CHILDREN_FOLLOW_SQL, childrenFollow, enqueueRow, type SyncOperation } from '../../db/outbox.ts';
import { SYNC_TABLES } from '../../db/syncEntities.ts';
import { now } from '../../db/time.ts';
import { errorText } from '../../errors.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { ApiError, hasStatus } from '../cloud/apiError.ts';
import type { UploadResult } from '../cloud/wire.ts';
import { applyChange } from './arrival/applyChange.ts';
import { keepOpenLinks } from './arrival/openLinks.ts';
import { isNewKind, soon, tomorrow } from './newKinds.ts';
import {
  isChange,
  isConnectionFailure,
  type Pass,
  ROUNDS_PER_PASS,
  unreadableReply,
  withPayload,
} from './pass.ts';
import { hasWaitingEntry } from './queue.ts';
import {
  DIRTY_ROW,
  deleteState,
  isAwaited,
  LAST_PUSH_AT,
  MORE_FOLLOWS,
  PART_SENT_AT,
  readState,
  stateEntries,
  writeState,
} from './state.ts';
import { type DirtyRow, parseStored, REJECTED } from './status.ts';

const BATCH_ENTRIES = 100;
const BATCH_BYTES = 2 * 1024 * 1024;
/** What an entry weighs beside its payload. */
const ENTRY_OVERHEAD = 512;
/** In characters: those of a list of some 3000 products. */
const LONG = 250_000;
const MAX_ATTEMPTS = 8;
const REPAIRS_PER_PASS = 1000;

type Entry = {
  id: number;
  idempotency_key: string;
  entity: string;
  entity_uuid: string;
  operation: SyncOperation;
  payload_json: string;
  attempts: number;
};

/** Queues the rows whose queueing failed when they were written. One that fails again keeps its note. */
export async function repairOutbox({ ctx, write, runAgain }: Pass): Promise<void> {
  let repaired = 0;
  let notes = stateEntries(ctx.db, DIRTY_ROW, BATCH_ENTRIES);
  while (notes.length > 0) {
    if (repaired >= REPAIRS_PER_PASS) return runAgain();
    repaired += write(() => notes.filter(({ key, value }) => requeue(ctx, key, parseStored(value))).length);
    await yieldToTill(ctx);
    notes = stateEntries(ctx.db, DIRTY_ROW, BATCH_ENTRIES, notes.at(-1)!.key);
  }
}

function requeue(ctx: ServiceContext, key: string, note: DirtyRow | undefined): boolean {
  const [, entity = '', rowId] = key.split(':');
  try {
    ctx.db.transaction(() => {
      if (SYNC_TABLES.has(entity)) enqueueRow(ctx, entity, Number(rowId));
      deleteState(ctx.db, key);
    });
    return true;
  } catch (error) {
    const since = note?.since ?? now();
    writeState(ctx.db, key, JSON.stringify({ entity, rowId: Number(rowId), error: errorText(error), since }));
    return false;
  }
}

/** Sends the outbox entries that are due, in batches. Throws the failure that ends the pass. */
export async function push(pass: Pass): Promise<void> {
  let unansweredBatches = 0;
  for (let round = 0; round < ROUNDS_PER_PASS; round++) {
    const { batch, isLast } = takeBatch(pass.ctx.db);
    if (batch.length === 0) return;
    if (!isLast) writeState(pass.ctx.db, PART_SENT_AT, now());
    const mark = partMark(pass.ctx, isLast);
    let unanswered = 0;
    const newKindsLast = batch.toSorted((a, b) => Number(isNewKind(a.entity)) - Number(isNewKind(b.entity)));
    for (const part of Map.groupBy(newKindsLast, travelsWith).values()) {
      const results = await send(pass, part, mark);
      pass.write((changed) => {
        for (const entry of part) recordResult(pass.ctx.db, entry, results.get(entry.idempotency_key));
        // Only now: what a later edit lacks is sent again, and another answer about its record would call that sent.
        for (const { idempotency_key } of part) {
          const result = results.get(idempotency_key);
          if (result?.status === 'stale' && isChange(result.current))
            applyChange(pass.ctx, withPayload(result.current), changed);
        }
        writeState(pass.ctx.db, LAST_PUSH_AT, now());
      });
      unanswered += part.filter(({ idempotency_key }) => !results.has(idempotency_key)).length;
    }
    if (isLast && unanswered === 0) return;
    // A server that answers for nothing would get the same batch without end.
    unansweredBatches = unanswered === batch.length ? unansweredBatches + 1 : 0;
    if (unansweredBatches > 1) throw unreadableReply();
    await yieldToTill(pass.ctx);
  }
  pass.runAgain();
}

/**
 * The server may refuse a whole request for one change in it, so what it has refused before goes by itself. So does each list of products:
 * several at once may be too long for a slow line, day after day.
 */
function travelsWith({ id, entity, attempts }: Entry): string {
  if (attempts > 0 || entity === 'product_files') return String(id);
  return isNewKind(entity) ? entity : 'others';
}

/** Marks the next batch "syncing", so that an edit made while it is on its way becomes an entry of its own. */
function takeBatch(db: NodeSqliteDriver): { batch: Entry[]; isLast: boolean } {
  const due = (status: string) =>
    `SELECT id, iif(${CHILDREN_FOLLOW_SQL}, ${BATCH_BYTES}, octet_length(payload_json)) AS bytes FROM sync_queue
     WHERE status = '${status}' AND (next_attempt_at IS NULL OR next_attempt_at <= ?)`;
  const moment = now();
  // An entry that is still "syncing" was left by a pass that ended before its answer was recorded.
  const candidates = db
    .prepare<{ id: number; bytes: number }>(
      `${due('pending')} UNION ALL ${due('syncing')} ORDER BY id LIMIT ?`,
    )
    .all(moment, moment, BATCH_ENTRIES + 1);
  const ids: number[] = [];
  let size = 0;
  for (const { id, bytes } of candidates.slice(0, BATCH_ENTRIES)) {
    size += bytes + ENTRY_OVERHEAD;
    if (size > BATCH_BYTES && ids.length > 0) break;
    ids.push(id);
  }
  if (ids.length === 0) return { batch: [], isLast: true };
  const batch = db
    .prepare<Entry>(
      `UPDATE sync_queue SET status = 'syncing', updated_at = ? WHERE id IN (SELECT value FROM json_each(?))
       RETURNING id, idempotency_key, entity, entity_uuid, operation, payload_json, attempts`,
    )
    .all(moment, JSON.stringify(ids))
    .sort((a, b) => a.id - b.id);
  return { batch, isLast: ids.length === candidates.length };
}

/** Tells those who may be waiting for the rest of what there was to send whether more follows. */
function partMark({ db, deviceId }: ServiceContext, isLast: boolean): string {
  if (!isAwaited(readState(db, PART_SENT_AT))) return '';
  return `${JSON.stringify(MORE_FOLLOWS)}:${JSON.stringify({ [deviceId]: !isLast })},`;
}

async function send(
  { ctx, client, write }: Pass,
  batch: Entry[],
  mark: string,
): Promise<Map<string, UploadResult>> {
  const items: string[] = [];
  for (const entry of batch) items.push(await changeOf(ctx, entry, mark));
  try {
    const results = (await client.pushChanges(items))?.results;
    return new Map(Array.isArray(results) ? results.map((result) => [result?.idempotency_key, result]) : []);
  } catch (error) {
    // A lost connection or a rejected token says nothing about the entries, and must not use up their attempts.
    const blameless =
      (isConnectionFailure(error) || hasStatus(error, 401, 403)) && !failsWithKind(batch, error);
    const nextOffer = hasStatus(error, 500) && !isLong(batch) ? soon() : tomorrow();
    write(() => {
      for (const entry of batch) {
        if (blameless) putBack(ctx.db, entry);
        else countRefusal(ctx.db, entry, errorText(error), nextOffer);
      }
    });
    // What may be refused for itself alone holds up nothing else.
    if (!blameless && batch.every((entry) => travelsWith(entry) !== 'others')) return new Map();
    throw error;
  }
}

/**
 * Whether sales must not wait for these: a server may fail with a kind that it doesn't know, and a slow line may never take
 * a long list of products in time.
 */
const failsWithKind = (batch: readonly Entry[], error: unknown) =>
  batch.every(({ entity }) => isNewKind(entity)) &&
  (hasStatus(error, 500) || (isLong(batch) && error instanceof ApiError && error.code === 'timeout'));

const isLong = (batch: readonly Entry[]) =>
  batch.reduce((length, { payload_json }) => length + payload_json.length, 0) > LONG;

/** As JSON, because parsing a large payload only to write it again would hold up the till. */
async function changeOf(ctx: ServiceContext, entry: Entry, mark: string): Promise<string> {
  const { idempotency_key, entity, entity_uuid, operation, payload_json } = entry;
  const sender = { device_id: ctx.deviceId, branch_id: ctx.branchId };
  const change = JSON.stringify({ idempotency_key, entity, entity_uuid, operation, ...sender });
  const payload = childrenFollow(entry) ? await longRead(ctx, 'outbox.completePayload', entry) : payload_json;
  return `${change.slice(0, -1)},"payload":${payload.replace(/^\{(?=")/, () => `{${mark}`)}}`;
}

function recordResult(db: NodeSqliteDriver, entry: Entry, result: UploadResult | undefined): void {
  switch (result?.status) {
    case undefined:
      putBack(db, entry);
      return;
    case 'accepted':
    case 'duplicate':
      closeEntry(db, entry, 'synced', null);
      markSynced(db, entry, result.server_version ?? 0);
      return;
    case 'stale':
      closeEntry(db, entry, 'synced', 'A later edit made elsewhere was kept');
      markSynced(db, entry, 0);
      return;
    case 'conflict':
      closeEntry(db, entry, 'conflict', result.message || english('errors.stored.sync_conflict'));
      markRecord(db, entry, 'conflict', 0);
      return;
    default:
      countRefusal(db, entry, result?.message || REJECTED);
  }
}

function putBack(db: NodeSqliteDriver, { id }: Entry): void {
  db.prepare(
    `UPDATE sync_queue SET status = 'pending', updated_at = ? WHERE id = ? AND status = 'syncing'`,
  ).run(now(), id);
}

function closeEntry(
  db: NodeSqliteDriver,
  { id }: Entry,
  status: 'synced' | 'conflict',
  note: string | null,
): void {
  db.prepare('UPDATE sync_queue SET status = ?, last_error = ?, updated_at = ? WHERE id = ?').run(
    status,
    note,
    now(),
    id,
  );
}

function countRefusal(
  db: NodeSqliteDriver,
  entry: Entry,
  message: string,
  nextOffer: string = tomorrow(),
): void {
  if (isNewKind(entry.entity)) {
    db.prepare(
      `UPDATE sync_queue SET status = 'pending', next_attempt_at = ?, updated_at = ? WHERE id = ?`,
    ).run(nextOffer, now(), entry.id);
    return;
  }
  const attempts = entry.attempts + 1;
  const delay = 2 ** Math.min(attempts, MAX_ATTEMPTS) * 1000 + Math.floor(Math.random() * 1000);
  db.prepare(
    'UPDATE sync_queue SET status = ?, attempts = ?, next_attempt_at = ?, last_error = ?, updated_at = ? WHERE id = ?',
  ).run(
    attempts >= MAX_ATTEMPTS ? 'failed' : 'pending',
    attempts,
    new Date(Date.now() + delay),
    message,
    now(),
    entry.id,
  );
}

function markSynced(db: NodeSqliteDriver, entry: Entry, version: number): void {
  markRecord(db, entry, hasWaitingEntry(db, entry.entity, entry.entity_uuid) ? 'pending' : 'synced', version);
}

/** The version never falls: the answer to a repeated entry names the one that it got the first time. */
function markRecord(
  db: NodeSqliteDriver,
  { entity, entity_uuid }: Entry,
  status: string,
  version: number,
): void {
  if (!SYNC_TABLES.has(entity)) return;
  const known = db
    .prepare<{ id: number; version: number }>(
      `SELECT id, server_version AS version FROM ${entity} WHERE uuid = ?`,
    )
    .get(entity_uuid);
  if (!known) return;
  const rises = Number.isSafeInteger(version) && version > known.version;
  if (rises) keepOpenLinks(db, { ...known, entity }, version);
  db.prepare(`UPDATE ${entity} SET sync_status = ?, server_version = ? WHERE id = ?`).run(
    status,
    rises ? version : known.version,
    known.id,
  );
}
