import type { Migration } from '../migrate.ts';

/** People's own choice has a time. */
const UNCHOSEN = `EXISTS (SELECT 1 FROM business_settings
  WHERE section = 'inventory' AND IFNULL(details_at, '') NOT LIKE '%"value.warehouses"%')`;

/**
 * The first sync stored that the business has one warehouse, though nobody had chosen so. A later branch got no transfers,
 * and its purchases went to the main store.
 */
export const unchosenWarehouses: Migration = {
  id: 122,
  name: 'unchosen_warehouses',
  up: (db) =>
    db.exec(`
UPDATE settings SET value = json_remove(value, '$.inventory.warehouses')
WHERE key = 'app' AND CASE WHEN json_valid(value) THEN value ->> '$.inventory.warehouses' = 0 END AND ${UNCHOSEN};
UPDATE business_settings SET value = json_remove(value, '$.warehouses')
WHERE section = 'inventory' AND CASE WHEN json_valid(value) THEN value ->> '$.warehouses' = 0 END AND ${UNCHOSEN};
`),
};
