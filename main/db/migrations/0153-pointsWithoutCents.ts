import type { Migration } from '../migrate.ts';
import { isRecord, readAppSettings, writeAppSettings } from './appSettings.ts';

/**
 * Shops began with a point for each currency unit, worth one minor unit. That gives 1 % of a sale back with cents, and all of it
 * without. The points that customers have stay theirs.
 */
export const pointsWithoutCents: Migration = {
  id: 153,
  name: 'points_without_cents',
  up(db) {
    const settings = readAppSettings(db);
    const loyalty = settings?.loyalty;
    if (settings?.decimal_places !== 0 || !isRecord(loyalty)) return;
    if (loyalty.points_per_currency_unit !== 1 || loyalty.redemption_value !== 1) return;
    loyalty.points_per_currency_unit = 0.01;
    writeAppSettings(db, settings);
  },
};
