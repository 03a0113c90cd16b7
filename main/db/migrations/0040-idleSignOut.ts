import type { Migration } from '../migrate.ts';
import { isRecord, readAppSettings, writeAppSettings } from './appSettings.ts';

/** Signs out after 30 idle minutes where the shop had set no limit. */
export const idleSignOut: Migration = {
  id: 40,
  name: 'idle_sign_out',
  up(db) {
    const settings = readAppSettings(db);
    const security = settings?.security;
    if (!settings || !isRecord(security) || Number(security.idle_minutes) > 0) return;
    security.idle_minutes = 30;
    writeAppSettings(db, settings);
  },
};
