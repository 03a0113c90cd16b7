/*
 * Keeps the links that tie a station to categories, users, printers and waiters, each kind in a
 * link table of its own. One constant describes those tables, and the reading, replacing and uuid
 * filling all build their SQL from it, with ids bound as parameters. A change runs in one
 * transaction: it finds the stations about to lose a category, rewrites the given lists, then
 * notes the losers as changed. The user links also decide which stations a person may use.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { noteChangedLines, replaceLines, requireRow } from '../../../db/rows.ts';
import { requireUser } from '../../../errors.ts';
import { audit } from '../../audit/audit.ts';
import type { StationMappings, StationSummary } from '../records.ts';
import { listStations, requireStation } from './stations.ts';

/**
 * Both lists of people link to users in the same way, so only their tables differ.
 */
const PEOPLE = { column: 'user_id', of: 'users', uuid: 'user_uuid', missing: 'errors.missing.user' } as const;

/** `uuid` is the column by which other tills know the linked row. Printers never leave this till. */
const MAPPINGS = {
  category_ids: {
    table: 'station_categories',
    column: 'category_id',
    of: 'categories',
    uuid: 'category_uuid',
    missing: 'errors.missing.category',
  },
  user_ids: { table: 'station_users', ...PEOPLE },
  printer_profile_ids: {
    table: 'station_printers',
    column: 'printer_profile_id',
    of: 'printer_profiles',
    uuid: null,
    missing: 'errors.missing.printer',
  },
  waiter_user_ids: { table: 'station_waiters', ...PEOPLE },
} as const;

/**
 * Indexing by the keys of StationMappings makes the compiler refuse a list there that has no entry
 * in MAPPINGS.
 */
type Mapping = (typeof MAPPINGS)[keyof StationMappings];

export function stationSummaries(ctx: ServiceContext, includeInactive = false): StationSummary[] {
  // Takes everything that follows FROM, queries once for all stations and returns a lookup. A
  // station without rows forms no group, so the lookup gives 0 for it.
  const countsOf = (rows: string) => {
    // The unary plus keeps SQLite from using an index on station_id for the grouping.
    const sql = `SELECT station_id, COUNT(*) AS count FROM ${rows} GROUP BY +station_id`;
    const counts = ctx.db.prepare<{ station_id: number; count: number }>(sql).all();
    return (id: number) => counts.find((row) => row.station_id === id)?.count ?? 0;
  };
  // This ends inside a WHERE clause, which is why the unacknowledged count can simply append
  // another AND.
  const onBoard = `kitchen_tickets k JOIN restaurant_orders o ON o.id = k.order_id
    WHERE k.status <> 'completed' AND o.status <> 'cancelled'`;
  const waiting = countsOf(onBoard);
  const unacknowledged = countsOf(`${onBoard} AND k.acknowledged_at IS NULL`);
  const categories = countsOf('station_categories');
  const users = countsOf('station_users');
  const printers = countsOf('station_printers');
  const waiters = countsOf('station_waiters');
  return listStations(ctx, includeInactive).map((station) => ({
    ...station,
    waiting: waiting(station.id),
    unacknowledged: unacknowledged(station.id),
    categories: categories(station.id),
    users: users(station.id),
    printers: printers(station.id),
    waiters: waiters(station.id),
  }));
}

export function stationMappings(ctx: ServiceContext, stationId: number): StationMappings {
  return {
    category_ids: mappedIds(ctx, MAPPINGS.category_ids, stationId),
    user_ids: mappedIds(ctx, MAPPINGS.user_ids, stationId),
    printer_profile_ids: mappedIds(ctx, MAPPINGS.printer_profile_ids, stationId),
    waiter_user_ids: mappedIds(ctx, MAPPINGS.waiter_user_ids, stationId),
  };
}

/**
 * Names of tables and columns can't be bound as parameters, so they come from the constants in
 * MAPPINGS and only the station id is bound.
 */
function mappedIds(ctx: ServiceContext, { table, column }: Mapping, stationId: number): number[] {
  return ctx.db
    .prepare<{ id: number }>(`SELECT ${column} AS id FROM ${table} WHERE station_id = ? ORDER BY ${column}`)
    .all(stationId)
    .map((row) => row.id);
}

/** Replaces the lists that are given. A category has one station, so it leaves the one that held it. */
export function setStationMappings(
  ctx: ServiceContext,
  stationId: number,
  lists: Partial<StationMappings>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requireStation(ctx, stationId);
    // This must be read before the lists are replaced, because afterwards the category rows no
    // longer name their former station. If category 5 is at station 1 and is now given to station
    // 2, this finds station 1. Without a category list the JSON is [], which matches nothing.
    const losing = ctx.db
      .prepare<{ id: number }>(
        `SELECT DISTINCT station_id AS id FROM station_categories
         WHERE category_id IN (SELECT value FROM json_each(?)) AND station_id <> ?`,
      )
      .all(JSON.stringify(lists.category_ids ?? []), stationId);
    for (const list of Object.keys(MAPPINGS) as (keyof StationMappings)[]) {
      // An empty list is truthy, so it clears the mapping, while an undefined one leaves it as it
      // was.
      if (lists[list]) replaceMapping(ctx, MAPPINGS[list], stationId, lists[list]);
    }
    // The rewrite was done in the name of this station alone, so the others that lost a category
    // are noted here.
    for (const { id } of losing) noteChangedLines(ctx, 'station_categories', id);
    audit(ctx, 'station.mapped', 'stations', stationId);
  });
}

function replaceMapping(
  ctx: ServiceContext,
  mapping: Mapping,
  stationId: number,
  ids: readonly number[],
): void {
  const { table, column, of, uuid, missing } = mapping;
  // What is mapped already may stay, even if it was deleted since.
  const stored = new Set(mappedIds(ctx, mapping, stationId));
  // With 3 and 4 stored and 4 and 9 given, only 9 has to pass requireRow.
  for (const id of ids) if (!stored.has(id)) requireRow(ctx, of, id, msg(missing));
  // Kept as a function so that replaceLines can run the write itself.
  const write = () => {
    ctx.db.prepare(`DELETE FROM ${table} WHERE station_id = ?`).run(stationId);
    // Selecting from the linked table copies each uuid from the row it belongs to. An id given
    // twice is inserted once, and an id without a row there adds nothing.
    ctx.db
      .prepare(
        `INSERT OR REPLACE INTO ${table} (station_id, ${column}${uuid ? `, ${uuid}` : ''})
         SELECT ?, id${uuid ? ', uuid' : ''} FROM ${of} WHERE id IN (SELECT value FROM json_each(?))`,
      )
      .run(stationId, JSON.stringify(ids));
  };
  // Printers belong to this computer.
  if (table === 'station_printers') write();
  else replaceLines(ctx, table, stationId, write);
}

/** Gives mappings that lack it the uuid of what they name. */
export function fillMappingUuids(ctx: ServiceContext): void {
  for (const { table, column, of, uuid } of Object.values(MAPPINGS)) {
    // Printer mappings have no uuid column to fill.
    if (!uuid) continue;
    ctx.db
      .prepare(
        `UPDATE ${table} SET ${uuid} = (SELECT uuid FROM ${of} WHERE id = ${table}.${column})
         WHERE COALESCE(${uuid}, '') = ''`,
      )
      .run();
  }
}

/** Null for a person without stations of their own, who works at all of them. */
export function stationIdsForUser(ctx: ServiceContext, userId: number): number[] | null {
  const rows = ctx.db
    .prepare<{ id: number }>('SELECT station_id AS id FROM station_users WHERE user_id = ?')
    .all(userId);
  return rows.length > 0 ? rows.map((row) => row.id) : null;
}

/**
 * With stations 1 and 3 of their own, a person is refused station 2, because false passes through
 * "??" unchanged. A null list gives undefined instead, which becomes true.
 */
export function mayUseStation(ctx: ServiceContext, userId: number, stationId: number): boolean {
  return stationIdsForUser(ctx, userId)?.includes(stationId) ?? true;
}
