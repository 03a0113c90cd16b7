import type { Migration } from '../migrate.ts';

/** What the business shares holds before this computer's copy. */
const WITHOUT_CENTS = `0 = COALESCE(
  (SELECT CAST(value AS INTEGER) FROM business_settings WHERE section = 'decimal_places' AND deleted_at IS NULL),
  (SELECT CASE WHEN json_valid(value) THEN value ->> '$.decimal_places' END FROM settings WHERE key = 'app'))`;

const gavePoints = (loyalty: string) => `${WITHOUT_CENTS} AND CASE WHEN json_valid(value)
  THEN value ->> '${loyalty}.points_per_currency_unit' = 1 AND value ->> '${loyalty}.redemption_value' = 1 END`;

/**
 * Shops began with a point for each currency unit, worth one minor unit. That gives 1 % of a sale back with cents, and all of it
 * without. The points that customers have stay theirs. A computer that joins the business later gets what was sent last.
 */
export const pointsWithoutCents: Migration = {
  id: 153,
  name: 'points_without_cents',
  up: (db) =>
    db.exec(`
UPDATE settings SET value = json_set(value, '$.loyalty.points_per_currency_unit', 0.01)
WHERE key = 'app' AND ${gavePoints('$.loyalty')};
UPDATE business_settings SET value = json_set(value, '$.points_per_currency_unit', 0.01)
WHERE section = 'loyalty' AND ${gavePoints('$')};
INSERT OR REPLACE INTO sync_state (key)
SELECT 'dirty_sync:business_settings:' || id FROM business_settings WHERE section = 'loyalty' AND changes() > 0;
`),
};
