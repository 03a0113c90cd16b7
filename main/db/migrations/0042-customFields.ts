/*
 * Creates the definitions of custom fields and a separate table for their answers, then adds four
 * permissions and grants them by way of the rights to manage users and settings. An answer points
 * to its definition by uuid and to its record by module and record_key.
 */
import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders } from './permissions.ts';
import { SYNC } from './syncColumns.ts';

/** Fields that the shop adds to its records, and their answers. */
export const customFields: Migration = {
  id: 42,
  name: 'custom_fields',
  up(db) {
    db.exec(SCHEMA);
    // Kept in a variable because its keys are also the list to grant: an entry added here is both
    // created and granted.
    const permissions = {
      'custom_fields.manage': 'See the custom fields added to records, and the settings screen for them',
      'custom_fields.create': 'Add custom fields to records',
      'custom_fields.edit': 'Change, reorder, archive and restore custom fields',
      'custom_fields.delete': 'Delete custom fields that no record has answered',
    };
    addPermissions(db, 'Administration', permissions);
    grantToHolders(db, ['users.manage', 'settings.manage'], ...Object.keys(permissions));
  },
};

/**
 * The unique index allows one answer per field and record, so changing an answer means updating
 * its row. No foreign key ties definition_uuid to a definition, so the database neither checks it
 * nor removes answers along with their field. Text and number answers are indexed by field for
 * lookups by value.
 */
const SCHEMA = `
CREATE TABLE custom_field_definitions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  module TEXT NOT NULL,
  field_key TEXT NOT NULL,
  label TEXT NOT NULL,
  field_type TEXT NOT NULL,
  options_json TEXT NOT NULL DEFAULT '[]',
  config_json TEXT NOT NULL DEFAULT '{}',
  sort_order INTEGER NOT NULL DEFAULT 0,
  visible_roles_json TEXT NOT NULL DEFAULT '[]', -- roles that may see the field; empty list: everybody
  editable_roles_json TEXT NOT NULL DEFAULT '[]', -- roles that may change it; empty list: everybody
  is_active INTEGER NOT NULL DEFAULT 1, -- archived when 0
  ${SYNC}
);
CREATE INDEX idx_custom_field_definitions_module ON custom_field_definitions (module, sort_order);
CREATE INDEX idx_custom_field_definitions_key ON custom_field_definitions (module, field_key);

CREATE TABLE custom_field_values (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  definition_uuid TEXT NOT NULL, -- the field, by its definition's uuid
  module TEXT NOT NULL,
  record_key TEXT NOT NULL,
  value_text TEXT,
  value_number REAL,
  value_json TEXT,
  ${SYNC}
);
CREATE UNIQUE INDEX ux_custom_field_values_answer ON custom_field_values (definition_uuid, record_key);
CREATE INDEX idx_custom_field_values_record ON custom_field_values (module, record_key);
CREATE INDEX idx_custom_field_values_text ON custom_field_values (definition_uuid, value_text);
CREATE INDEX idx_custom_field_values_number ON custom_field_values (definition_uuid, value_number);
`;
