import type { Migration } from '../migrate.ts';
import { now } from '../time.ts';
import { isRecord, readAppSettings, writeAppSettings } from './appSettings.ts';

/** The default font moved on; a shop that used the old one moves with it. */
export const defaultFontQuicksand: Migration = {
  id: 65,
  name: 'default_font_quicksand',
  up(db) {
    const settings = readAppSettings(db);
    const appearance = settings?.appearance;
    if (!settings || !isRecord(appearance) || appearance.font !== 'comfortaa') return;
    appearance.font = 'quicksand';
    writeAppSettings(db, settings, now());
  },
};
