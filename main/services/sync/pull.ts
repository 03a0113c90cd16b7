import type { SyncBlock } from '../../../shared/sync/syncStatus.ts';
import { describeRecord } from '../../db/describeRecord.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { NEW_COLUMNS } from '../../db/newColumns.ts';
import { SYNC_TABLES, syncEntity } from '../../db/syncEntities.ts';
import { now } from '../../db/time.ts';
import { errorText } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { yieldToTill } from '../../platform/checkpoints.ts';
import type { PulledChanges, SyncChange } from '../cloud/wire.ts';
import { openStockAccount } from '../dataReset/openAccounts.ts';
import { openCardAccount } from '../giftCards/opening.ts';
import { applyChange } from './arrival/applyChange.ts';
import { hasBrokenLink } from './arrival/brokenLinks.ts';
import { missingDependency } from './arrival/dependencies.ts';
import { settleArrivedStock } from './arrivedStock.ts';
import { settleLostValues } from './lostValues.ts';
import { settleMadeApart } from './madeApart.ts';
import { fillNewColumns } from './newColumns.ts';
import { isUnknown, pullKnownKinds } from './newKinds.ts';
import { isChange, type Pass, ROUNDS_PER_PASS, unreadableReply, withPayload } from './pass.ts';
import { bringBackPurged } from './purgedRecords.ts';
import { settleRecords } from './recordsToSettle.ts';
import { dealWithFirst, SLICE } from './slices.ts';
import { settleSoldWork } from './soldWork.ts';
import {
  BLOCKED_PULL,
  CATCHUP_CURSOR,
  CATCHUP_ENTITIES,
  DEFERRED_ARRIVAL,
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

type Page = Pick<PulledChanges, 'changes' | 'cursor'> & {
  /** All of the page's changes, in the order in which the server got them. */
  received: SyncChange[];
};

/** Reads and applies what the other devices sent. False when there is more than one pass reads. */
export async function pull(pass: Pass): Promise<boolean> {
  await catchUp(pass);
  const complete = await readPages(pass, PULL_CURSOR, [...SYNC_TABLES], (page) =>
    applySlice(pass, page),
  ).catch(async (error) => {
    // The line may stay down for hours, and what waited for a record may have it now, such as the deposit of some work.
    // One that can't be stored is reported when everything has been read.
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
  deleteState(pass.ctx.db, BLOCKED_PULL);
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
  const apply = ({ changes, cursor }: Page) =>
    write((changed) => {
      const applied = dealWithFirst(changes, (change) => {
        if (!fillNewColumns(ctx, change, changed)) applyChange(ctx, change, changed);
      });
      if (cursor && applied === changes.length) writeState(ctx.db, CATCHUP_CURSOR, cursor);
      return applied;
    });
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
 * The server chooses the size of a page, and a large one would freeze the till, so `apply` stores its first changes and
 * returns how many. Only the last ones bring the cursor: an interrupted page is read again, and what was applied of it is
 * recognised by its version.
 */
async function readPages(
  pass: Pass,
  cursorKey: string,
  entities: string[],
  apply: (page: Page) => number,
): Promise<boolean> {
  for (let round = 0; round < ROUNDS_PER_PASS; round++) {
    const cursor = readState(pass.ctx.db, cursorKey);
    const page = readPage(await pullKnownKinds(pass, cursor, entities));
    let { changes } = page;
    do {
      await yieldToTill(pass.ctx);
      changes = changes.slice(apply({ ...page, changes }));
    } while (changes.length > 0);
    pass.notifyApplied();
    if (!page.has_more) return true;
    if (!page.cursor || page.cursor === cursor) throw unreadableReply();
  }
  pass.runAgain();
  return false;
}

/** The page's changes to tables that this version knows, what is named before what names it. */
function readPage(reply: PulledChanges): PulledChanges & Page {
  if (!Array.isArray(reply?.changes)) throw unreadableReply();
  const known = reply.changes.filter((change) => SYNC_TABLES.has(change?.entity));
  if (!known.every(isChange)) throw unreadableReply();
  const changes = known.map(withPayload);
  return {
    received: changes.toSorted((a, b) => a.server_version - b.server_version),
    changes: changes.sort(inOrder),
    cursor: reply.cursor ? String(reply.cursor) : null,
    has_more: Boolean(reply.has_more),
  };
}

type Numbered = Pick<SyncChange, 'entity' | 'server_version'>;

/** What is named comes first. A count that comes back after a restore knew of what the server had got before it. */
function inOrder(a: Numbered, b: Numbered): number {
  return syncEntity(a.entity)!.order - syncEntity(b.entity)!.order || a.server_version - b.server_version;
}

/** The changes and their cursor are stored together or not at all. */
function applySlice(pass: Pass, { changes, cursor, received }: Page): number {
  const { ctx } = pass;
  let applied = 0;
  let applying: SyncChange | undefined;
  try {
    pass.write((changed) => {
      applied = dealWithFirst(changes, (change) => {
        applying = change;
        applyChange(ctx, change, changed);
      });
      applying = undefined;
      if (applied === changes.length) {
        if (cursor) writeState(ctx.db, PULL_CURSOR, cursor);
        noteSenders(ctx.db, received);
      }
      writeState(ctx.db, LAST_PULL_AT, now());
      const serverTime = new Date(Date.now() - (pass.client.clockAheadMs ?? 0));
      writeState(ctx.db, SERVER_TIME, serverTime.toISOString());
    });
    return applied;
  } catch (error) {
    blockPull(ctx.db, applying ?? findBrokenLink(pass, changes.slice(0, applied)), error);
    throw error;
  }
}

type HeardOf = Record<string, string>;

function noteSenders(db: NodeSqliteDriver, received: SyncChange[]): void {
  const senders: HeardOf = parseStored(readState(db, MORE_FOLLOWS)) ?? {};
  for (const { payload } of received) {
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

/** A failed commit does not say which link broke, so the changes are applied once more and rolled back. */
function findBrokenLink({ ctx, write }: Pass, changes: SyncChange[]): SyncChange | undefined {
  let culprit: SyncChange | undefined;
  try {
    write((changed) => {
      for (const change of changes) applyChange(ctx, change, changed);
      culprit = changes.findLast((change) => hasBrokenLink(ctx.db, change));
      throw new Error('Rolled back on purpose');
    });
  } catch {
    // Any other failure leaves the block without a name.
  }
  return culprit;
}

function blockPull(db: NodeSqliteDriver, change: SyncChange | undefined, error: unknown): void {
  const entity = change?.entity ?? '';
  const label = change ? describeRecord(entity, change.entity_uuid, change.payload) : '';
  try {
    const before = blockedPull(db);
    const since = before?.entity === entity && before.label === label ? before.since : now();
    const block: SyncBlock = { direction: 'pull', entity, label, error: errorText(error), since };
    writeState(db, BLOCKED_PULL, JSON.stringify(block));
  } catch {
    // The page's own failure is the one to report.
  }
}

const WAITING = `SELECT key, value ->> '$.entity' AS entity, value ->> '$.server_version' AS server_version
  FROM sync_state WHERE key GLOB '${DEFERRED_ARRIVAL}*' AND json_valid(value)`;

/** Applies the changes that waited for another record, or for the last page. One that lands may free others, hence the sweeps. */
async function drainDeferred(pass: Pass, { moreComes = false } = {}): Promise<void> {
  const { db } = pass.ctx;
  for (let sweep = 0; sweep < SWEEPS_PER_PASS; sweep++) {
    let applied = 0;
    const waiting = db
      .prepare<Numbered & { key: string }>(WAITING)
      .all()
      .filter(({ entity }) => SYNC_TABLES.has(entity))
      .sort(inOrder);
    while (waiting.length > 0) {
      const ready = waiting
        .splice(0, SLICE)
        .flatMap(({ key }) => parseStored<SyncChange>(readState(db, key)) ?? [])
        .filter((change) => isChange(change) && !missingDependency(db, change));
      if (ready.length > 0) applied += applyDeferred(pass, ready, moreComes);
      await yieldToTill(pass.ctx);
    }
    if (applied === 0) return;
  }
  pass.runAgain();
}

/** Returns how many don't wait any longer. A change that fails ends the pass, but does not undo the others. */
function applyDeferred({ ctx, write }: Pass, changes: SyncChange[], moreComes: boolean): number {
  const failures: unknown[] = [];
  let applied = 0;
  write((changed) => {
    for (const change of changes) {
      try {
        ctx.db.transaction(() => {
          // Also when the entity is no longer shared here, and the change is ignored.
          const key = `${DEFERRED_ARRIVAL}${change.entity}:${change.entity_uuid}`;
          deleteState(ctx.db, key);
          applyChange(ctx, change, changed, { moreComes });
          if (readState(ctx.db, key) === null) applied += 1;
        });
      } catch (error) {
        failures.push(error);
      }
    }
  });
  if (failures.length > 0) throw failures[0];
  return applied;
}
