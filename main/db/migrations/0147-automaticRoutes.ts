import type { Migration } from '../migrate.ts';

/** Says which routes the program made. They were known by their time: all at one moment, and never changed. */
export const automaticRoutes: Migration = {
  id: 147,
  name: 'automatic_routes',
  up: (db) =>
    db.exec(`
ALTER TABLE print_routes ADD COLUMN is_automatic INTEGER NOT NULL DEFAULT 0;
UPDATE print_routes SET is_automatic = 1 WHERE created_at = updated_at AND EXISTS (
  SELECT 1 FROM print_routes other WHERE other.created_at = print_routes.created_at AND other.id <> print_routes.id);
`),
};
