/*
 * Adds preparation and target times, and columns for the moment a kitchen ticket was accepted and
 * the users behind its steps.
 */
import type { Migration } from '../migrate.ts';

/** How fast the kitchen works, and whose hands a ticket went through. */
export const kitchenTiming: Migration = {
  id: 70,
  name: 'kitchen_timing',
  up: (db) => db.exec(SCHEMA),
};

/**
 * Tickets from before take their start as their acceptance, so one that was never started keeps a
 * NULL accepted_at. Their accepted_by, accepted_via and target_minutes stay NULL too, and readers
 * must allow for that.
 */
const SCHEMA = `
ALTER TABLE products ADD COLUMN prep_minutes INTEGER;
ALTER TABLE stations ADD COLUMN target_minutes INTEGER;
ALTER TABLE restaurant_order_items ADD COLUMN prep_minutes INTEGER; -- as the dish had it when it was ordered
ALTER TABLE kitchen_tickets ADD COLUMN accepted_at TEXT;
ALTER TABLE kitchen_tickets ADD COLUMN accepted_by INTEGER REFERENCES users(id);
ALTER TABLE kitchen_tickets ADD COLUMN accepted_via TEXT;
ALTER TABLE kitchen_tickets ADD COLUMN target_minutes INTEGER; -- as it applied on acceptance
ALTER TABLE kitchen_tickets ADD COLUMN started_by INTEGER REFERENCES users(id);
ALTER TABLE kitchen_tickets ADD COLUMN ready_by INTEGER REFERENCES users(id);
ALTER TABLE kitchen_tickets ADD COLUMN completed_by INTEGER REFERENCES users(id);
CREATE INDEX IF NOT EXISTS idx_kt_accepted ON kitchen_tickets (accepted_at);

UPDATE kitchen_tickets SET accepted_at = started_at;
`;
