import type { NodeSqliteDriver, NotPromise } from './driver.ts';
import { identityUuid } from './identities.ts';

type Act = { prefix: string; identity: readonly (string | number | null)[]; written: Map<string, number> };

const running = new WeakMap<NodeSqliteDriver, Act>();

const PREFIX = 'act';
const BESIDE = `${PREFIX}-beside`;

/** The rows that `asSameAct` has written, on whichever computer. */
export const OF_AN_ACT = `uuid GLOB '${PREFIX}-*'`;
/** Those of them that `besideAct` has written. */
export const BESIDE_AN_ACT = `uuid GLOB '${BESIDE}-*'`;

/**
 * Runs what can happen to a record only once, such as the void of a sale. When two computers that work apart both do
 * it, it is still one act: the rows that it writes get the same uuids on both, and so become the same rows.
 */
export function asSameAct<T extends NotPromise>(
  { db }: { db: NodeSqliteDriver },
  identity: Act['identity'],
  act: () => T,
): T {
  return runAct(db, { prefix: PREFIX, identity, written: new Map() }, act);
}

function runAct<T extends NotPromise>(db: NodeSqliteDriver, act: Act, run: () => T): T {
  const outer = running.get(db);
  running.set(db, act);
  try {
    return run();
  } finally {
    if (outer) running.set(db, outer);
    else running.delete(db);
  }
}

/** Whether what is written now belongs to an act that other computers may do too. */
export const isInAct = (db: NodeSqliteDriver) => running.has(db);

/**
 * Runs what belongs to the running act, if there is one, but may take another computer more rows, or none. They are
 * counted on their own, so that the act's other rows still get the same uuids. Call it even when there is nothing to do.
 */
export function besideAct(db: NodeSqliteDriver, part: () => void): void {
  const act = running.get(db);
  if (act) {
    const identity = [...act.identity, nextPlace(act, 'beside')];
    runAct(db, { prefix: BESIDE, identity, written: new Map() }, part);
  } else part();
}

/** 32 hexadecimal digits that the running act gives every computer alike, where another act draws at random. */
export function digitsInAct(db: NodeSqliteDriver, purpose: string): string | undefined {
  const act = running.get(db);
  return act && identityUuid(PREFIX, [...act.identity, purpose]).slice(-32);
}

/** The id of a row that an act has written, here or on another computer: its first to that table, unless `place` says more. */
export function writtenInAct(
  db: NodeSqliteDriver,
  table: string,
  identity: Act['identity'],
  place = 0,
): number | undefined {
  const uuid = identityUuid(PREFIX, [...identity, table, place]);
  return db.prepare<{ id: number }>(`SELECT id FROM ${table} WHERE uuid = ?`).get(uuid)?.id;
}

/**
 * The identity of an act that may come again, as when deleted goods are imported once more: computers that know of the
 * same earlier ones still do the same act.
 */
export function nextTime(db: NodeSqliteDriver, table: string, identity: Act['identity']): Act['identity'] {
  return writtenInAct(db, table, identity) ? nextTime(db, table, [...identity, 'again']) : identity;
}

/** The same for an act that writes a single row: the uuid of that. */
export function nextUuid(db: NodeSqliteDriver, table: string, identity: Act['identity']): string {
  const uuid = identityUuid(PREFIX, [...identity, table, 0]);
  const isTaken = db.prepare(`SELECT 1 FROM ${table} WHERE uuid = ?`).get(uuid);
  return isTaken ? nextUuid(db, table, [...identity, 'again']) : uuid;
}

/**
 * Whether another computer has done it. What it moved and booked may arrive before the record that says so, and an act
 * on the record as it stands here would move and book it again.
 */
export function isDoneElsewhere({ db }: { db: NodeSqliteDriver }, identity: Act['identity']): boolean {
  return ['stock_movements', 'journal_entries'].some(
    (table) => writtenInAct(db, table, identity) !== undefined,
  );
}

function nextPlace({ written }: Act, what: string): number {
  const place = written.get(what) ?? 0;
  written.set(what, place + 1);
  return place;
}

/** The uuid of the next row that the running act writes to a table, unless another computer's has arrived already. */
export function uuidInAct(db: NodeSqliteDriver, table: string): string | undefined {
  const act = running.get(db);
  if (!act) return undefined;
  const place = nextPlace(act, table);
  const uuid = identityUuid(act.prefix, [...act.identity, table, place]);
  return db.prepare(`SELECT 1 FROM ${table} WHERE uuid = ?`).get(uuid) ? undefined : uuid;
}
