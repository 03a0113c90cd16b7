/*
 * Reads, saves and switches off the stations, and decides which of them makes a category's dishes.
 * Rows pass through one converter, which turns stored numbers into booleans and works out the
 * queue mode that applies, the station's own or else the shop's. Saving and switching off run in a
 * transaction with their audit entry, and both refuse to leave the shop without an active station.
 * Routing tries the mapped station first and then falls back on the active ones in their sort
 * order.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { QueueMode } from '../../../../shared/restaurant/statuses.ts';
import { clamp, roundHalfUp } from '../../../../shared/rounding.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { freeStationUuid, isDrinksCategory } from '../../../db/stations.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { pick } from '../../../pick.ts';
import { audit } from '../../audit/audit.ts';
import { renameRoutedStation } from '../../printing/routes.ts';
import { getSetting, setBusinessSetting } from '../../settings/options.ts';
import type { Station } from '../records.ts';

const QUEUE_MODE_KEY = 'restaurant.queue_mode';

/**
 * A true flag makes the WHERE clause hold for every row. Stations with equal sort_order follow
 * their id, so the order is stable for the routing that takes the first match.
 */
export function listStations(ctx: ServiceContext, includeInactive = false): Station[] {
  return ctx.db
    .prepare<Tables['stations']>('SELECT * FROM stations WHERE ? OR is_active = 1 ORDER BY sort_order, id')
    .all(includeInactive)
    .map((row) => stationOf(ctx, row));
}

/**
 * Also finds stations that are switched off, so a caller that needs an active one must check
 * is_active.
 */
export function findStation(ctx: ServiceContext, id: number): Station | null {
  const row = ctx.db.prepare<Tables['stations']>('SELECT * FROM stations WHERE id = ?').get(id);
  return row ? stationOf(ctx, row) : null;
}

export function requireStation(ctx: ServiceContext, id: number): Station {
  return stationOf(ctx, requireRow(ctx, 'stations', id, msg('errors.stations.missing')));
}

function stationOf(ctx: ServiceContext, row: Tables['stations']): Station {
  // Any other stored value becomes null, which means that the station follows the shop's mode.
  const queue_mode = row.queue_mode === 'fifo' || row.queue_mode === 'any' ? row.queue_mode : null;
  return {
    ...pick(row, ['id', 'name', 'code', 'sort_order', 'target_minutes', 'created_at', 'updated_at']),
    ...pick(row, ['ring_tone', 'ring_volume', 'ring_repeat_seconds']),
    kind: row.kind === 'bar' ? 'bar' : 'kitchen',
    is_active: row.is_active === 1,
    ring_enabled: row.ring_enabled === 1,
    ring_until_ack: row.ring_until_ack === 1,
    queue_mode,
    effective_queue_mode: queueModeFor(ctx, { queue_mode }),
  };
}

/**
 * Creates a station when no id is given, else updates that one. Fields left out of an update go
 * back to the defaults below, except target_minutes, which then keeps its stored value.
 */
export function saveStation(ctx: ServiceContext, input: ChannelData<'stations.save'>): Station {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.stations.name_required'), { field: 'name' });
  const kind = input.kind ?? 'kitchen';
  const target = input.target_minutes;
  // Out-of-range numbers are pulled to the nearest limit: a volume of 130 becomes 100 and a repeat
  // of 5 seconds becomes 10. A target of null, 0 or less is stored as null, meaning no target.
  const station = {
    name,
    kind,
    code: input.code?.trim() || null,
    is_active: input.is_active !== false,
    sort_order: input.sort_order ?? 0,
    ring_enabled: input.ring_enabled !== false,
    ring_tone: input.ring_tone || 'bell',
    ring_volume: clamp(roundHalfUp(input.ring_volume ?? 70), 0, 100),
    ring_until_ack: input.ring_until_ack !== false,
    ring_repeat_seconds: clamp(roundHalfUp(input.ring_repeat_seconds ?? 20), 10, 300),
    queue_mode: input.queue_mode || null,
    ...(target !== undefined && { target_minutes: roundHalfUp(Math.max(target ?? 0, 0)) || null }),
  };
  return ctx.db.transaction(() => {
    if (!input.id) {
      // The uuid is derived from kind and name here, and a later rename through this method leaves
      // it alone.
      const id = insertRow(ctx, 'stations', { ...station, uuid: freeStationUuid(ctx.db, kind, name) });
      audit(ctx, 'station.created', 'stations', id, null, { name, kind });
      return requireStation(ctx, id);
    }
    // The former name must be read before the update, since the printing routes are renamed from
    // it.
    const { id, name: formerName } = requireStation(ctx, input.id);
    // Saving with is_active false is a second way to switch a station off, so it needs the same
    // check as deactivateStation.
    if (!station.is_active) assertAnotherIsActive(ctx, id);
    updateRow(ctx, 'stations', id, station);
    renameRoutedStation(ctx, formerName, name);
    audit(ctx, 'station.updated', 'stations', id, null, { name });
    return requireStation(ctx, id);
  });
}

/** Stations are never deleted. One that is switched off keeps its mappings and tickets, and gets no new ones. */
export function deactivateStation(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    requireStation(ctx, id);
    assertAnotherIsActive(ctx, id);
    updateRow(ctx, 'stations', id, { is_active: false });
    audit(ctx, 'station.deactivated', 'stations', id);
  });
}

/**
 * With 1 and 2 active, 2 may be switched off because 1 remains. After that, switching off 1
 * throws.
 */
function assertAnotherIsActive(ctx: ServiceContext, id: number): void {
  if (!listStations(ctx).some((other) => other.id !== id)) throw invalid(msg('errors.stations.last_one'));
}

/** Where a category's dishes are made: at its own station while that is active, else where its name suggests. */
export function stationForCategory(ctx: ServiceContext, categoryId: number | null): Station | null {
  // The left join keeps a category that has no station, so its name is still there for the
  // suggestion. A null id matches no row and ends at the default station.
  const category = ctx.db
    .prepare<{ name: string; station_id: number | null }>(
      `SELECT c.name, m.station_id FROM categories c LEFT JOIN station_categories m ON m.category_id = c.id
       WHERE c.id = ?`,
    )
    .get(categoryId);
  const mapped = category?.station_id ? findStation(ctx, category.station_id) : null;
  return mapped?.is_active ? mapped : suggestStationFor(ctx, category?.name ?? null);
}

/**
 * A drinks category goes to the first active bar. Without a bar, it goes where other dishes go.
 */
function suggestStationFor(ctx: ServiceContext, categoryName: string | null): Station | null {
  const drinks = categoryName !== null && isDrinksCategory(categoryName);
  return (drinks && listStations(ctx).find((station) => station.kind === 'bar')) || defaultStation(ctx);
}

/**
 * The first active kitchen wins, then the first active station of any kind. Null means that none
 * is active.
 */
function defaultStation(ctx: ServiceContext): Station | null {
  const active = listStations(ctx);
  return active.find((station) => station.kind === 'kitchen') ?? active[0] ?? null;
}

function shopQueueMode(ctx: ServiceContext): QueueMode {
  // Everything but 'any' counts as 'fifo', so an unexpected stored value keeps the queue in order.
  return getSetting<unknown>(ctx.db, QUEUE_MODE_KEY, 'fifo') === 'any' ? 'any' : 'fifo';
}

export function setShopQueueMode(ctx: ServiceContext, mode: QueueMode): void {
  setBusinessSetting(ctx, QUEUE_MODE_KEY, mode);
}

/**
 * A null station, such as one that findStation didn't find, gets the shop's mode.
 */
export function queueModeFor(ctx: ServiceContext, station: Pick<Station, 'queue_mode'> | null): QueueMode {
  return station?.queue_mode ?? shopQueueMode(ctx);
}
