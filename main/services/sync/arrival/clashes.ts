import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver, SqlRow, SqlValue } from '../../../db/driver.ts';
import { forgetLostValues, lostValuesKey } from '../../../db/lostValues.ts';
import { isMadeHere } from '../../../db/madeHere.ts';
import { enqueueSync } from '../../../db/outbox.ts';
import type { TableName } from '../../../db/tables.ts';
import { changeTime, now } from '../../../db/time.ts';
import { CLASH_DROPPED, readState, writeState } from '../state.ts';
import { AFTER_RENAME, FREE_VALUE } from './adjustments.ts';
import { freeValue } from './freeValue.ts';
import { deleteArrived, shapeOf, type UniqueSet, updateArrived } from './shapes.ts';

/**
 * Two devices that work apart may give one receipt number or SKU to different records. Every device settles that the
 * same way: the record made first keeps the value and the other gets a suffix. Where no value can change, as with two
 * holidays on one day, the other is deleted, or gives way whole where a deleted one would still be in the way.
 *
 * The first record may lose the value again: it was edited meanwhile, or two computers wrote it in one act and gave it
 * two numbers. So the other gets its value back if that is free once everything has arrived (`settleLostValues`). Only
 * then does the device that made it send the suffix.
 */

/**
 * `onto` is a local row that has become the arriving record. `lost` has the values that another record keeps. With
 * `waits`, one of the two is to be dropped, but not yet.
 */
export type ClashOutcome = { skip?: true; onto?: number; lost: SqlRow; waits?: true };

type Holder = {
  id: number;
  uuid: string | null;
  created_at: string | null;
  updated_at: string | null;
  deleted_at: string | null;
  device_id: string | null;
};

type Renamed = { column: string; from: SqlValue; to: SqlValue };

/**
 * May change values of the arriving `row`, which brings all or some columns of the record that is here as `local`. While
 * more is on its way, no record is dropped: the next copy of the other may be deleted, or have another date.
 */
export function settleClashes(
  ctx: ServiceContext,
  table: TableName,
  row: SqlRow,
  local: SqlRow | undefined,
  { moreComes }: { moreComes: boolean },
): ClashOutcome {
  const { db } = ctx;
  const lost: SqlRow = {};
  for (const unique of shapeOf(db, table).uniques) {
    const copy = { ...local, ...row };
    const holder = findHolder(db, table, unique, copy);
    if (!holder) continue;
    const free = FREE_VALUE[table];
    if (free) {
      free(db, row);
      continue;
    }
    const arrivingFirst = madeFirst(copy, holder);
    const tag = arrivingFirst ? (holder.uuid ?? String(holder.id)) : String(copy.uuid);
    const other = otherValue(db, table, unique, copy, tag);
    if (!other && moreComes) return { waits: true, lost };
    if (!other) return { ...dropOne(ctx, table, copy, holder, local !== undefined), lost };
    const { column, to } = other;
    const from = copy[column]!;
    if (arrivingFirst) {
      rename(db, table, holder.id, { column, from, to });
      if (holder.uuid)
        noteLostValues(db, table, holder.uuid, { [column]: from, ...lostValues(db, table, holder.uuid) });
    } else {
      row[column] = to;
      lost[column] = from;
    }
  }
  return { lost };
}

function lostValues(db: NodeSqliteDriver, table: string, uuid: string): SqlRow {
  return JSON.parse(readState(db, lostValuesKey(table, uuid)) ?? '{}');
}

export function noteLostValues(db: NodeSqliteDriver, table: string, uuid: string, lost: SqlRow): void {
  if (Object.keys(lost).length === 0) forgetLostValues(db, table, uuid);
  else writeState(db, lostValuesKey(table, uuid), JSON.stringify(lost));
}

function findHolder(
  db: NodeSqliteDriver,
  table: string,
  { columns, where }: UniqueSet,
  row: SqlRow,
): Holder | undefined {
  const values = columns.map(({ name }) => row[name] ?? null);
  if (values.includes(null)) return undefined;
  if (where) {
    const arriving = `SELECT ${where.columns.map((column) => `? AS ${column}`).join(', ')}`;
    const indexed = db.prepare(`SELECT 1 FROM (${arriving}) WHERE ${where.sql}`);
    if (!indexed.get(...where.columns.map((column) => row[column]))) return undefined;
  }
  const equal = columns.map(({ name, collation }) => `${name} = ? COLLATE ${collation}`).join(' AND ');
  return db
    .prepare<Holder>(
      `SELECT id, uuid, created_at, updated_at, deleted_at, device_id FROM ${table}
       WHERE ${equal} AND uuid IS NOT ? ${where ? `AND (${where.sql})` : ''}`,
    )
    .get(...values, row.uuid);
}

function madeFirst(arriving: SqlRow, holder: Holder): boolean {
  const { created_at } = arriving;
  if (typeof created_at === 'string' && holder.created_at && created_at !== holder.created_at) {
    return created_at < holder.created_at;
  }
  return String(arriving.uuid) < (holder.uuid ?? '');
}

const STARTS_WITH_DATE = /^\d{4}-\d{2}-\d{2}([ T]|$)/;
const CODE_COLUMN = /(^|_)(serial|sku|code|barcode|imei|reference)s?$|_no$|number$/;

/** A code or a name still means something with a suffix; a date or an id does not. */
function canTakeSuffix(column: string, value: SqlValue | undefined, composite: boolean): boolean {
  if (typeof value !== 'string' || value === '' || STARTS_WITH_DATE.test(value)) return false;
  return column !== 'uuid' && !column.endsWith('_id') && (!composite || CODE_COLUMN.test(column));
}

/** The value for the row that gives way, if one of the columns can change. */
function otherValue(
  db: NodeSqliteDriver,
  table: TableName,
  { columns, where }: UniqueSet,
  row: SqlRow,
  tag: string,
): { column: string; to: SqlValue } | undefined {
  const column = columns.find(({ name }) => canTakeSuffix(name, row[name], columns.length > 1));
  if (!column) return where?.columns.includes('deleted_at') ? { column: 'deleted_at', to: now() } : undefined;
  const taken = db.prepare(
    `SELECT 1 FROM ${table} WHERE ${column.name} = ? COLLATE ${column.collation} AND uuid IS NOT ?`,
  );
  return {
    column: column.name,
    to: freeValue(String(row[column.name]), tag, (value) => !taken.get(value, row.uuid)),
  };
}

export function rename(db: NodeSqliteDriver, table: TableName, id: number, renamed: Renamed): void {
  updateArrived(db, table, id, { [renamed.column]: renamed.to });
  AFTER_RENAME[table]?.(db, id, renamed);
}

function dropOne(
  ctx: ServiceContext,
  table: string,
  row: SqlRow,
  holder: Holder,
  isHere: boolean,
): Omit<ClashOutcome, 'lost'> {
  const { db } = ctx;
  // A budget that was removed and entered again must not lose to its own remains.
  const onlyOneDeleted = Boolean(row.deleted_at) !== Boolean(holder.deleted_at);
  const arrivingWins = onlyOneDeleted ? !row.deleted_at : madeFirst(row, holder);
  const names = [String(row.uuid), holder.uuid ?? String(holder.id)];
  const [kept, dropped] = arrivingWins ? names : names.reverse();
  const given = arrivingWins ? holder : (row as Holder);
  // Otherwise a computer that joins after the other was deleted would show this one again.
  if (given.uuid && !given.deleted_at && (!given.device_id || isMadeHere(ctx, given.device_id))) {
    enqueueSync(ctx, table, given.uuid, 'delete', { updated_at: changeTime(given.updated_at) });
  }
  writeState(
    db,
    `${CLASH_DROPPED}${table}:${dropped}`,
    JSON.stringify({ table, kept, dropped, since: now() }),
  );
  if (!arrivingWins) return { skip: true };
  if (!isHere) return { onto: holder.id };
  // The winner has a row here already, and two rows cannot share its uuid.
  deleteArrived(db, table, 'id = ?', holder.id);
  return {};
}
