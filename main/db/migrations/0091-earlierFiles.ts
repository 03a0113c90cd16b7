import type { Migration } from '../migrate.ts';

/**
 * The names of the files that an answer has given up, so that erasing the record finds them. They stay on the disk until
 * then: backups hold no files, and a restored one would name them again.
 */
export const earlierFiles: Migration = {
  id: 91,
  name: 'earlier_files',
  up(db) {
    const file = (row: 'OLD' | 'NEW') =>
      `(iif(json_valid(${row}.value_json), ${row}.value_json, '{}') ->> '$.file')`;
    db.exec(`
      ALTER TABLE custom_field_values ADD COLUMN earlier_files TEXT; -- a JSON list
      CREATE TRIGGER custom_field_values_file_given_up AFTER UPDATE OF value_json ON custom_field_values
      WHEN ${file('OLD')} <> COALESCE(${file('NEW')}, '') BEGIN
        UPDATE custom_field_values
        SET earlier_files = json_insert(COALESCE(earlier_files, '[]'), '$[#]', ${file('OLD')}) WHERE id = NEW.id;
      END;
    `);
  },
};
