import type { Migration } from '../migrate.ts';

/** Colours for the chips of units and brands. */
export const unitBrandColours: Migration = {
  id: 12,
  name: 'unit_brand_colours',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE units ADD COLUMN color TEXT;
ALTER TABLE brands ADD COLUMN color TEXT;
`;
