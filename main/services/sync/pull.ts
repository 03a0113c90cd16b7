import type { SyncBlock } from '../../../shared/sync/syncStatus.ts';
import { describeRecord } from '../../db/describeRecord.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { NEW_COLUMNS } from '../../db/newColumns.ts';
import { SYNC_TABLES, syncEntity } from '../../db/syncEntities.ts';
import { now } from '../../db/time.ts';
import { errorText } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import { platform } from '../../platform/platform.ts';
import type { PulledChanges, SyncChange } from '../cloud/wire.ts';
import { openStockAccount } from '../dataReset/openAccounts.ts';
import { openCardAccount } from '../giftCards/opening.ts';
import { type Apply, applyFirst } from './applyFirst.ts';
import { applyChange } from './arrival/applyChange.ts';
import { missingDependency } from './arrival/dependencies.ts';
import { settleArrivedStock } from './arrivedStock.ts';
import { settleLostValues } from './lostValues.ts';
import { settleMadeApart } from './madeApart.ts';
import { fillNewColumns } from './newColumns.ts';
import { isUnknown, pullKnownKinds } from './newKinds.ts';
import { isChange, type Pass, ROUNDS_PER_PASS, unreadableReply, withPayload } from './pass.ts';
import { bringBackPurged } from './purgedRecords.ts';
import { settleRecords } from './recordsToSettle.ts';
import { SLICE } from './slices.ts';
import { settleSoldWork } from './soldWork.ts';
import {
  BLOCKED_PULL,
  CATCHUP_CURSOR,
  CATCHUP_ENTITIES,
  DEFERRED_ARRIVAL,
  deferredKey,
  deleteState,
  isAwaited,
  LAST_PULL_AT,
  MORE_FOLLOWS,
  PULL_CURSOR,
  readState,
  SERVER_TIME,
  writeState,
} from './state.ts';
import { blockedPull, parseStored } from './status.ts';
import { settleStockValues } from './stockValues.ts';

const SWEEPS_PER_PASS = 16;

/** Reads and applies what the other devices sent. False when there is more than one pass reads. */
export async function pull(pass: Pass): Promise<boolean> {
  await catchUp(pass);
  const complete = await readPages(pass, PULL_CURSOR, [...SYNC_TABLES], (change, changed) =>
    applyChange(pass.ctx, change, changed),
  ).catch(async (error) => {
    // The line may stay down for hours, and what waited for a record may have it now, such as the deposit of some work.
    await drainDeferred(pass, { moreComes: true }).catch(() => {});
    throw error;
  });
  await drainDeferred(pass);
  if (complete && bringBackPurged(pass)) await drainDeferred(pass);
  // What is only half here would be settled wrongly.
  if (complete && !expectsMore(pass.ctx.db)) {
    await settleLostValues(pass);
    await settleSoldWork(pass);
    await settleArrivedStock(pass);
    await settleMadeApart(pass);
    await settleRecords(pass);
    await settleStockValues(pass);
    pass.write(() => openCardAccount(pass.ctx));
    pass.write(() => openStockAccount(pass.ctx));
  }
  pass.notifyApplied();
  return complete;
}

/** Reads entities again that the main cursor has passed by: their sharing was switched on late, or this version added columns. */
async function catchUp(pass: Pass): Promise<void> {
  const { ctx, write } = pass;
  const stored = readState(ctx.db, CATCHUP_ENTITIES);
  if (stored === null) return;
  const listed = parseJson(stored);
  const entities = Array.isArray(listed) ? listed.filter((entity) => SYNC_TABLES.has(entity)) : [];
  const refused = () => entities.filter((entity) => isUnknown(ctx.db, entity));
  const known = entities.filter((entity) => !refused().includes(entity));
  if (known.length === 0 && entities.length > 0) return;
  const apply: Apply = (change, changed) => {
    if (!fillNewColumns(ctx, change, changed)) applyChange(ctx, change, changed);
  };
  if (known.length > 0 && !(await readPages(pass, CATCHUP_CURSOR, known, apply))) return;
  write(() => {
    const left = refused();
    if (left.length > 0) writeState(ctx.db, CATCHUP_ENTITIES, JSON.stringify(left));
    else deleteState(ctx.db, CATCHUP_ENTITIES);
    deleteState(ctx.db, CATCHUP_CURSOR);
    deleteState(ctx.db, NEW_COLUMNS);
  });
}

/**
 * The server chooses the size of a page, and a large one would freeze the till, so its changes are stored some at a time.
 * Only then the cursor moves: an interrupted page is read again, and what was applied of it is recognised by its version.
 */
async function readPages(pass: Pass, cursorKey: string, entities: string[], apply: Apply): Promise<boolean> {
  const { db } = pass.ctx;
  for (let round = 0; round < ROUNDS_PER_PASS; round++) {
    const cursor = readState(db, cursorKey);
    const page = readPage(await pullKnownKinds(pass, cursor, entities));
    for (let left = page.changes; left.length > 0; left = left.slice(applyFirst(pass, left, apply)))
      await yieldToTill(pass.ctx);
    pass.write(() => {
      if (page.cursor) writeState(db, cursorKey, page.cursor);
      if (cursorKey !== PULL_CURSOR) return;
      noteSenders(db, page.changes);
      writeState(db, LAST_PULL_AT, now());
      const serverTime = new Date(Date.now() - (pass.client.clockAheadMs ?? 0));
      writeState(db, SERVER_TIME, serverTime.toISOString());
    });
    pass.notifyApplied();
    if (!page.has_more) return true;
    if (!page.cursor || page.cursor === cursor) throw unreadableReply();
  }
  pass.runAgain();
  return false;
}

/** The page's changes to tables that this version knows, what is named before what names it. */
function readPage(reply: PulledChanges): PulledChanges {
  if (!Array.isArray(reply?.changes)) throw unreadableReply();
  const known = reply.changes.filter((change) => SYNC_TABLES.has(change?.entity));
  if (!known.every(isChange)) throw unreadableReply();
  return {
    changes: known.map(withPayload).sort(inOrder),
    cursor: reply.cursor ? String(reply.cursor) : null,
    has_more: Boolean(reply.has_more),
  };
}

type Numbered = Pick<SyncChange, 'entity' | 'server_version'>;

/** What is named comes first. A count that comes back after a restore knew of what the server had got before it. */
function inOrder(a: Numbered, b: Numbered): number {
  return syncEntity(a.entity)!.order - syncEntity(b.entity)!.order || a.server_version - b.server_version;
}

type HeardOf = Record<string, string>;

function noteSenders(db: NodeSqliteDriver, changes: SyncChange[]): void {
  const senders: HeardOf = parseStored(readState(db, MORE_FOLLOWS)) ?? {};
  for (const { payload } of changes.toSorted((a, b) => a.server_version - b.server_version)) {
    for (const [device, moreFollows] of Object.entries(payload[MORE_FOLLOWS] ?? {})) {
      if (moreFollows) senders[device] = now();
      else delete senders[device];
    }
  }
  writeState(db, MORE_FOLLOWS, JSON.stringify(senders));
}

function expectsMore(db: NodeSqliteDriver): boolean {
  const senders: HeardOf = parseStored(readState(db, MORE_FOLLOWS)) ?? {};
  return Object.values(senders).some(isAwaited);
}

const WAITING = `SELECT key, value ->> '$.entity' AS entity, value ->> '$.server_version' AS server_version
  FROM sync_state WHERE key GLOB '${DEFERRED_ARRIVAL}*' AND json_valid(value)`;

/** Applies the changes that waited for another record, or for the last page. One that lands may free others, hence the sweeps. */
async function drainDeferred(pass: Pass, { moreComes = false } = {}): Promise<void> {
  const { ctx } = pass;
  const { db } = ctx;
  const apply: Apply = (change, changed) => {
    // Also when the entity is no longer shared here, and the change is ignored.
    deleteState(db, deferredKey(change));
    applyChange(ctx, change, changed, { moreComes });
  };
  for (let sweep = 0; sweep < SWEEPS_PER_PASS; sweep++) {
    let applied = 0;
    let failed: Failed | undefined;
    const waiting = db
      .prepare<Numbered & { key: string }>(WAITING)
      .all()
      .filter(({ entity }) => SYNC_TABLES.has(entity))
      .sort(inOrder);
    while (waiting.length > 0) {
      let ready = waiting
        .splice(0, SLICE)
        .flatMap(({ key }) => parseStored<SyncChange>(readState(db, key)) ?? [])
        .filter((change) => isChange(change) && !missingDependency(db, change));
      while (ready.length > 0) {
        const tried = applyFirst(pass, ready, apply, (change, error) => {
          failed ??= { change, error };
        });
        applied += ready
          .slice(0, tried)
          .filter((change) => readState(db, deferredKey(change)) === null).length;
        ready = ready.slice(tried);
      }
      await yieldToTill(ctx);
    }
    if (applied > 0) continue;
    noteBlock(db, failed);
    return;
  }
  pass.runAgain();
}

type Failed = { change: SyncChange; error: unknown };

/** Keeps since when a change could not be stored. Each pass tries it again. */
function noteBlock(db: NodeSqliteDriver, failed: Failed | undefined): void {
  if (!failed) {
    deleteState(db, BLOCKED_PULL);
    return;
  }
  const { entity, entity_uuid, payload } = failed.change;
  const label = describeRecord(entity, entity_uuid, payload);
  const before = blockedPull(db);
  const isKnown = before?.entity === entity && before.label === label;
  if (!isKnown) platform().log.warn('A change from another computer could not be stored', failed.error);
  const since = isKnown ? before.since : now();
  const block: SyncBlock = { direction: 'pull', entity, label, error: errorText(failed.error), since };
  writeState(db, BLOCKED_PULL, JSON.stringify(block));
}
