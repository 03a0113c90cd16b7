import type { Migration } from '../migrate.ts';

/** Cash handed over in another currency; the payment's own amount stays in the shop's. */
export const foreignCash: Migration = {
  id: 19,
  name: 'foreign_cash',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE sale_payments ADD COLUMN currency TEXT;
ALTER TABLE sale_payments ADD COLUMN foreign_amount INTEGER;
ALTER TABLE sale_payments ADD COLUMN exchange_rate REAL;
`;
