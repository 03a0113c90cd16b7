import type { ServiceContext } from '../../../context.ts';
import type { NodeSqliteDriver, SqlRow, SqlValue } from '../../../db/driver.ts';
import { isMadeHere } from '../../../db/madeHere.ts';
import { enqueueRow } from '../../../db/outbox.ts';
import type { TableName } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { CLASH_DROPPED, writeState } from '../state.ts';
import { AFTER_RENAME, FREE_VALUE, isBeingWorkedOn } from './adjustments.ts';
import { freeValue } from './freeValue.ts';
import { shapeOf, type UniqueSet, updateArrived } from './shapes.ts';

/**
 * Two devices that work apart may give one receipt number or SKU to different records. Every device settles that the
 * same way: the record made first keeps the value and the other gets a suffix. Where no value can change, one record
 * gives way whole.
 */

/** `onto` is a local row that has become the arriving record. */
export type ClashOutcome = { skip?: true; onto?: number };

type Holder = {
  id: number;
  uuid: string | null;
  created_at: string | null;
  updated_at: string | null;
  deleted_at: string | null;
  device_id: string | null;
};

/** May change values of the arriving `row`. `localId` is the row that it will update, if it is here already. */
export function settleClashes(
  ctx: ServiceContext,
  table: TableName,
  row: SqlRow,
  localId: number | undefined,
): ClashOutcome {
  const { db } = ctx;
  for (const unique of shapeOf(db, table).uniques) {
    const holder = findHolder(db, table, unique, row);
    if (!holder) continue;
    const free = FREE_VALUE[table];
    if (free) {
      free(db, row);
      continue;
    }
    const arrivingFirst = madeFirst(row, holder);
    const tag = arrivingFirst ? (holder.uuid ?? String(holder.id)) : String(row.uuid);
    const other = otherValue(db, table, unique, row, tag);
    if (!other) return dropOne(db, table, row, holder, localId);
    if (!arrivingFirst) {
      row[other.column] = other.to;
      continue;
    }
    giveWay(ctx, table, holder, { ...other, from: row[other.column]! });
  }
  return {};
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
  { columns }: UniqueSet,
  row: SqlRow,
  tag: string,
): { column: string; to: SqlValue } | undefined {
  const column = columns.find(({ name }) => canTakeSuffix(name, row[name], columns.length > 1));
  if (!column) return undefined;
  const taken = db.prepare(
    `SELECT 1 FROM ${table} WHERE ${column.name} = ? COLLATE ${column.collation} AND uuid IS NOT ?`,
  );
  return {
    column: column.name,
    to: freeValue(String(row[column.name]), tag, (value) => !taken.get(value, row.uuid)),
  };
}

function giveWay(
  ctx: ServiceContext,
  table: TableName,
  holder: Holder,
  change: { column: string; from: SqlValue; to: SqlValue },
): void {
  updateArrived(ctx.db, table, holder.id, { [change.column]: change.to });
  AFTER_RENAME[table]?.(ctx.db, holder.id, change);
  // The whole record is sent, so only the device that made it sends it: our copy may be behind.
  if (holder.device_id && !isMadeHere(ctx, holder.device_id)) return;
  if (isBeingWorkedOn(ctx.db, table, holder.id)) return;
  // Stamped with the present time, it would undo a refund that another till has made and not sent yet. This way it
  // replaces only the state that it was made from.
  const editedAt = Date.parse(holder.updated_at ?? '');
  const updated_at = Number.isNaN(editedAt) ? now() : new Date(editedAt + 1).toISOString();
  updateArrived(ctx.db, table, holder.id, { updated_at, sync_status: 'pending' });
  enqueueRow(ctx, table, holder.id);
}

function dropOne(
  db: NodeSqliteDriver,
  table: string,
  row: SqlRow,
  holder: Holder,
  localId: number | undefined,
): ClashOutcome {
  // A budget that was removed and entered again must not lose to its own remains.
  const onlyOneDeleted = Boolean(row.deleted_at) !== Boolean(holder.deleted_at);
  const arrivingWins = onlyOneDeleted ? !row.deleted_at : madeFirst(row, holder);
  const names = [String(row.uuid), holder.uuid ?? String(holder.id)];
  const [kept, dropped] = arrivingWins ? names : names.reverse();
  writeState(
    db,
    `${CLASH_DROPPED}${table}:${dropped}`,
    JSON.stringify({ table, kept, dropped, since: now() }),
  );
  if (!arrivingWins) return { skip: true };
  if (localId === undefined) return { onto: holder.id };
  // The winner has a row here already, and two rows cannot share its uuid.
  db.prepare(`DELETE FROM ${table} WHERE id = ?`).run(holder.id);
  return {};
}
