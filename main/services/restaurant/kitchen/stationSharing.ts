import type { ServiceContext } from '../../../context.ts';
import { enqueueRow } from '../../../db/outbox.ts';
import { updateRow } from '../../../db/rows.ts';
import { freeStationUuid } from '../../../db/stations.ts';
import { entityShared, STATIONS_MODE_KEY } from '../../../db/syncEntities.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { requireUser } from '../../../errors.ts';
import { parseJson } from '../../../json.ts';
import { audit } from '../../audit/audit.ts';
import type { StationsMode } from '../records.ts';
import { fillMappingUuids } from './stationMappings.ts';

/** Whether this till keeps its stations to itself or syncs them with the business's other tills. */
export function stationsMode(ctx: ServiceContext): StationsMode {
  return entityShared(ctx.db, 'stations') ? 'shared' : 'local';
}

export function setStationsMode(ctx: ServiceContext, mode: StationsMode): StationsMode {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const before = stationsMode(ctx);
    setSyncState(ctx, STATIONS_MODE_KEY, mode);
    if (before === 'local' && mode === 'shared') {
      queueEveryStation(ctx);
      askForMissedStations(ctx);
    }
    audit(ctx, 'station.sync_mode', 'stations', null, { mode: before }, { mode });
    return stationsMode(ctx);
  });
}

/** A station that the server has never seen takes the uuid of its present name, to merge with its twin on other tills. */
function queueEveryStation(ctx: ServiceContext): void {
  fillMappingUuids(ctx);
  const updated_at = now();
  for (const station of ctx.db.prepare<Tables['stations']>('SELECT * FROM stations ORDER BY id').all()) {
    const { id, kind, name, server_version } = station;
    const uuid = station.uuid && server_version > 0 ? station.uuid : freeStationUuid(ctx.db, kind, name, id);
    updateRow(ctx, 'stations', id, { uuid, sync_status: 'pending', updated_at }, false);
    enqueueRow(ctx, 'stations', id);
  }
}

/** Sync skipped the other tills' stations until now, so it must read them again from the beginning. */
function askForMissedStations(ctx: ServiceContext): void {
  const stored = ctx.db
    .prepare<{ value: string }>(`SELECT value FROM sync_state WHERE key = 'catchup_entities'`)
    .get();
  const listed = parseJson(stored?.value);
  const entities = new Set([...(Array.isArray(listed) ? listed : []), 'stations']);
  setSyncState(ctx, 'catchup_entities', JSON.stringify([...entities]));
  ctx.db.prepare(`DELETE FROM sync_state WHERE key = 'catchup_cursor'`).run();
}

function setSyncState(ctx: ServiceContext, key: string, value: string): void {
  ctx.db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(key, value);
}
