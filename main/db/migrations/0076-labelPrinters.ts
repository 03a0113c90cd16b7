import type { Migration } from '../migrate.ts';

/** Label printers speak a language of their own. */
export const labelPrinters: Migration = {
  id: 76,
  name: 'label_printers',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE printer_profiles ADD COLUMN label_language TEXT; -- tspl or zpl
ALTER TABLE printer_profiles ADD COLUMN dpi INTEGER;
`;
