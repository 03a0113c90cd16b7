/*
 * Gives stations the columns for syncing and a uuid, and copies category and user uuids into the
 * station link tables. The schema runs first, then each existing station gets its uuid.
 */
import type { Migration } from '../migrate.ts';
import { freeStationUuid } from '../stations.ts';

/** Stations can be shared between tills; until the shop chooses so, they stay here. */
export const stationSync: Migration = {
  id: 60,
  name: 'station_sync',
  up(db) {
    db.exec(SCHEMA);
    const stations = db.prepare<{ id: number; kind: string; name: string }>(
      'SELECT id, kind, name FROM stations ORDER BY id',
    );
    const identify = db.prepare('UPDATE stations SET uuid = ? WHERE id = ?');
    // Each uuid is stored before the next is worked out, so freeStationUuid runs with the earlier
    // ones already in the table.
    for (const { id, kind, name } of stations.all()) identify.run(freeStationUuid(db, kind, name), id);
  },
};

/**
 * The unique index can be built while the uuids are still empty because SQLite lets NULL repeat in
 * it.
 */
const SCHEMA = `
ALTER TABLE stations ADD COLUMN uuid TEXT;
ALTER TABLE stations ADD COLUMN sync_status TEXT NOT NULL DEFAULT 'local';
ALTER TABLE stations ADD COLUMN server_version INTEGER NOT NULL DEFAULT 0;
ALTER TABLE stations ADD COLUMN device_id TEXT;
ALTER TABLE stations ADD COLUMN branch_id INTEGER;
ALTER TABLE station_categories ADD COLUMN category_uuid TEXT;
ALTER TABLE station_users ADD COLUMN user_uuid TEXT;
ALTER TABLE station_waiters ADD COLUMN user_uuid TEXT;
CREATE UNIQUE INDEX idx_stations_uuid ON stations (uuid);

UPDATE station_categories SET category_uuid = (SELECT uuid FROM categories WHERE id = category_id);
UPDATE station_users SET user_uuid = (SELECT uuid FROM users WHERE id = user_id);
UPDATE station_waiters SET user_uuid = (SELECT uuid FROM users WHERE id = user_id);
`;
