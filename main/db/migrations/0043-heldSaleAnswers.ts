import type { Migration } from '../migrate.ts';

/** A held sale keeps the answers to its custom fields. */
export const heldSaleAnswers: Migration = {
  id: 43,
  name: 'held_sale_answers',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE held_sales ADD COLUMN custom_fields_json TEXT; -- answers by field key
`;
