/*
 * Holds the SQL that widens existing tables for a fashion house and adds the measurement records
 * and picture attachments. The fashionDesign migration runs it first, so the later scripts find
 * its tables and columns in place. Templates list the fields to measure for a garment; a
 * customer's profile may name a template, a profile has numbered versions, and a version has one
 * value per field code. Attachments and the reference_type and reference_id pairs point at records
 * of varying kinds, so no foreign key can guard them.
 */
import { SYNC } from '../syncColumns.ts';

/**
 * ADD COLUMN has no IF NOT EXISTS in SQLite, so running this twice fails on the first duplicate
 * column. Added NOT NULL columns need their defaults for the rows already there, and the added
 * REFERENCES columns start as NULL. The material index skips products without a material_kind, so
 * it helps only queries that rule out NULL, such as an equality test. Values copy the field's code
 * and label and do not reference measurement_fields, so relabelling or deleting a field leaves old
 * measurements readable. A profile can have versions 1 and 2, but a second version 2 is rejected.
 */
export const CLIENT_RECORDS = `
ALTER TABLE customers ADD COLUMN whatsapp TEXT;
ALTER TABLE customers ADD COLUMN gender TEXT;
ALTER TABLE customers ADD COLUMN anniversary TEXT;
ALTER TABLE customers ADD COLUMN style_preferences TEXT;
ALTER TABLE customers ADD COLUMN body_notes TEXT;
ALTER TABLE customers ADD COLUMN photo_path TEXT;
ALTER TABLE customers ADD COLUMN source TEXT;
ALTER TABLE customers ADD COLUMN referrer_id INTEGER REFERENCES customers(id);

ALTER TABLE products ADD COLUMN collection_id INTEGER;
ALTER TABLE products ADD COLUMN style_code TEXT;
ALTER TABLE products ADD COLUMN material_kind TEXT;
ALTER TABLE products ADD COLUMN fabric_width REAL;
ALTER TABLE products ADD COLUMN colour TEXT;
ALTER TABLE product_batches ADD COLUMN location TEXT;
CREATE INDEX idx_products_material ON products (material_kind) WHERE material_kind IS NOT NULL;
CREATE INDEX idx_products_collection ON products (collection_id);

ALTER TABLE promotions ADD COLUMN collection_id INTEGER;
ALTER TABLE appointments ADD COLUMN reference_type TEXT;
ALTER TABLE appointments ADD COLUMN reference_id INTEGER;
ALTER TABLE deliveries ADD COLUMN reference_type TEXT;
ALTER TABLE deliveries ADD COLUMN reference_id INTEGER;
ALTER TABLE deliveries ADD COLUMN fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE deliveries ADD COLUMN proof_path TEXT;
ALTER TABLE checklist_runs ADD COLUMN reference_type TEXT;
ALTER TABLE checklist_runs ADD COLUMN reference_id INTEGER;
ALTER TABLE checklist_runs ADD COLUMN passed INTEGER;

ALTER TABLE fixed_assets ADD COLUMN asset_type TEXT;
ALTER TABLE fixed_assets ADD COLUMN serial_no TEXT;
ALTER TABLE fixed_assets ADD COLUMN supplier_id INTEGER REFERENCES suppliers(id);
ALTER TABLE fixed_assets ADD COLUMN warranty_until TEXT;
ALTER TABLE fixed_assets ADD COLUMN location TEXT;
ALTER TABLE fixed_assets ADD COLUMN assigned_user_id INTEGER;
ALTER TABLE fixed_assets ADD COLUMN condition TEXT NOT NULL DEFAULT 'good';
ALTER TABLE fixed_assets ADD COLUMN run_hours REAL NOT NULL DEFAULT 0;

-- A set of measurements for one kind of garment.
CREATE TABLE measurement_templates (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  garment TEXT NOT NULL,
  gender TEXT NOT NULL DEFAULT 'unisex',
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ${SYNC}
);

CREATE TABLE measurement_fields (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  template_id INTEGER NOT NULL REFERENCES measurement_templates(id) ON DELETE CASCADE,
  code TEXT NOT NULL,
  label TEXT NOT NULL,
  min REAL,
  max REAL,
  sort_order INTEGER NOT NULL DEFAULT 0,
  UNIQUE (template_id, code)
);

-- One set of measurements kept for a client, labelled by whose they are.
CREATE TABLE measurement_profiles (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer_id INTEGER NOT NULL REFERENCES customers(id),
  label TEXT NOT NULL DEFAULT 'Self',
  template_id INTEGER REFERENCES measurement_templates(id),
  gender TEXT,
  notes TEXT,
  ${SYNC}
);
CREATE INDEX idx_measurement_profiles_customer ON measurement_profiles (customer_id);

-- One numbered taking of a profile's measurements.
CREATE TABLE measurement_versions (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  profile_id INTEGER NOT NULL REFERENCES measurement_profiles(id),
  version_no INTEGER NOT NULL, -- 1, 2, ... within the profile
  unit TEXT NOT NULL DEFAULT 'in',
  measured_by INTEGER,
  measured_at TEXT NOT NULL,
  notes TEXT,
  ${SYNC},
  UNIQUE (profile_id, version_no)
);

CREATE TABLE measurement_values (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  version_id INTEGER NOT NULL REFERENCES measurement_versions(id) ON DELETE CASCADE,
  field_code TEXT NOT NULL,
  label TEXT NOT NULL,
  value REAL NOT NULL,
  UNIQUE (version_id, field_code)
);

-- Stored pictures of any atelier record.
CREATE TABLE atelier_attachments (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  entity TEXT NOT NULL,
  entity_id INTEGER NOT NULL,
  kind TEXT NOT NULL,
  path TEXT NOT NULL,
  caption TEXT,
  user_id INTEGER,
  ${SYNC}
);
CREATE INDEX idx_atelier_attachments_entity ON atelier_attachments (entity, entity_id);
`;
