import type { Migration } from '../migrate.ts';

/** Limits on when, how often and for how much a promotion applies; 0 is no limit. */
export const promotionRules: Migration = {
  id: 21,
  name: 'promotion_rules',
  up: (db) => db.exec(SCHEMA),
};

const SCHEMA = `
ALTER TABLE promotions ADD COLUMN time_from TEXT;
ALTER TABLE promotions ADD COLUMN time_to TEXT;
ALTER TABLE promotions ADD COLUMN days_of_week TEXT;
ALTER TABLE promotions ADD COLUMN min_spend INTEGER NOT NULL DEFAULT 0;
ALTER TABLE promotions ADD COLUMN max_uses INTEGER NOT NULL DEFAULT 0;
ALTER TABLE promotions ADD COLUMN max_uses_per_customer INTEGER NOT NULL DEFAULT 0;

CREATE INDEX idx_sale_items_promotion ON sale_items (promotion_id);
`;
