/*
 * Copies the trimmed business name from the settings to the organisation with the lowest id, and
 * does nothing when the name is missing or blank.
 */
import type { Migration } from '../migrate.ts';
import { now } from '../time.ts';
import { readAppSettings } from './appSettings.ts';

/** The organisation takes the business name that the settings hold. */
export const orgNameFromSettings: Migration = {
  id: 61,
  name: 'org_name_from_settings',
  up(db) {
    const name = readAppSettings(db)?.business_name;
    if (typeof name !== 'string' || name.trim() === '') return;
    // The name check keeps an organisation that already matches from being marked pending.
    db.prepare(`
      UPDATE organizations SET name = ?1, updated_at = ?2, sync_status = 'pending'
      WHERE id = (SELECT MIN(id) FROM organizations) AND name <> ?1
    `).run(name.trim(), now());
  },
};
