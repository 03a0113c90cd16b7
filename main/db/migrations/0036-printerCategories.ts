import type { Migration } from '../migrate.ts';

/** A printer lists the categories that it prints, where a category used to name one printer. */
export const printerCategories: Migration = {
  id: 36,
  name: 'printer_categories',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE printer_profiles ADD COLUMN category_ids TEXT; -- JSON list of ids
ALTER TABLE print_job_targets ADD COLUMN document_html TEXT;

UPDATE printer_profiles
SET category_ids = (
  SELECT json_group_array(id ORDER BY id) FROM categories
  WHERE printer_profile_id = printer_profiles.id AND deleted_at IS NULL
)
WHERE id IN (SELECT printer_profile_id FROM categories WHERE deleted_at IS NULL);
`;
