import type { Migration } from '../migrate.ts';

/** Two computers may have received the same goods, which only people know. */
export const sameDeliveries: Migration = {
  id: 116,
  name: 'same_deliveries',
  up: (db) =>
    db.exec(`ALTER TABLE goods_receipts
ADD COLUMN repeats_id INTEGER REFERENCES goods_receipts(id); -- the receipt that had brought these goods already`),
};
