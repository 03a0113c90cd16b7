/*
 * Widens laundry tickets with pickup, delivery, express and refund details, adds a price for each
 * pair of garment type and service, and stores the steps of each service as JSON. The schema runs
 * first, then up reads the existing services and derives their steps from their names through
 * stepsOf.
 */
import type { Migration } from '../migrate.ts';

/** Laundry is collected and delivered, may be express, and goes through steps. */
export const laundryFlows: Migration = {
  id: 71,
  name: 'laundry_flows',
  up(db) {
    // This has to come first: the update prepared below writes to the steps column, which the
    // script adds.
    db.exec(SCHEMA);
    const services = db.prepare<{ id: number; name: string }>('SELECT id, name FROM laundry_services');
    const set = db.prepare('UPDATE laundry_services SET steps = ? WHERE id = ?');
    for (const { id, name } of services.all()) set.run(JSON.stringify(stepsOf(name.toLowerCase())), id);
  },
};

/**
 * Expects a name in lower case, as the comparisons are case-sensitive. The first match wins, so
 * the order of the tests is part of the result: "wash & fold, starch" meets "fold" first and gets
 * washing, drying and folding, without starching.
 */
function stepsOf(service: string): string[] {
  const says = (...words: string[]) => words.some((word) => service.includes(word));
  if (says('dry clean')) return ['dry_cleaning', 'ironing'];
  if (says('iron only', 'press')) return ['ironing'];
  if (says('fold', 'kg', 'bulk')) return ['washing', 'drying', 'folding'];
  if (says('starch')) return ['washing', 'drying', 'starching', 'ironing'];
  // A name that matches nothing still gets a full list, so no existing service is left without
  // steps.
  return ['washing', 'drying', 'ironing'];
}

/**
 * TOTAL gives 0 for a ticket without items, where SUM would give NULL and break the NOT NULL of
 * piece_count. ROUND to 6 places removes floating-point residue: 0.1 + 0.2 is stored as 0.3.
 */
const SCHEMA = `
ALTER TABLE laundry_tickets ADD COLUMN intake TEXT NOT NULL DEFAULT 'drop_off'; -- drop_off or pickup
ALTER TABLE laundry_tickets ADD COLUMN return_mode TEXT NOT NULL DEFAULT 'collect'; -- collect or delivery
ALTER TABLE laundry_tickets ADD COLUMN contact_phone TEXT;
ALTER TABLE laundry_tickets ADD COLUMN pickup_address TEXT;
ALTER TABLE laundry_tickets ADD COLUMN pickup_at TEXT;
ALTER TABLE laundry_tickets ADD COLUMN picked_up_at TEXT;
ALTER TABLE laundry_tickets ADD COLUMN picked_up_by INTEGER;
ALTER TABLE laundry_tickets ADD COLUMN delivery_address TEXT;
ALTER TABLE laundry_tickets ADD COLUMN delivery_at TEXT;
ALTER TABLE laundry_tickets ADD COLUMN out_at TEXT;
ALTER TABLE laundry_tickets ADD COLUMN delivered_at TEXT;
ALTER TABLE laundry_tickets ADD COLUMN rider TEXT;
ALTER TABLE laundry_tickets ADD COLUMN express INTEGER NOT NULL DEFAULT 0;
ALTER TABLE laundry_tickets ADD COLUMN express_fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE laundry_tickets ADD COLUMN pickup_fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE laundry_tickets ADD COLUMN delivery_fee INTEGER NOT NULL DEFAULT 0;
ALTER TABLE laundry_tickets ADD COLUMN cancelled_reason TEXT;
ALTER TABLE laundry_tickets ADD COLUMN refunded INTEGER NOT NULL DEFAULT 0;
ALTER TABLE laundry_tickets ADD COLUMN piece_count REAL NOT NULL DEFAULT 0;
UPDATE laundry_tickets SET piece_count =
  (SELECT ROUND(TOTAL(quantity), 6) FROM laundry_ticket_items WHERE ticket_id = laundry_tickets.id);
CREATE INDEX IF NOT EXISTS idx_laundry_runs ON laundry_tickets (status, pickup_at, delivery_at);

ALTER TABLE laundry_ticket_items ADD COLUMN starch TEXT;
ALTER TABLE laundry_ticket_items ADD COLUMN finish TEXT;
ALTER TABLE laundry_ticket_items ADD COLUMN brand TEXT;
ALTER TABLE laundry_ticket_items ADD COLUMN damage_notes TEXT;

CREATE TABLE IF NOT EXISTS laundry_prices (
  garment_type_id INTEGER NOT NULL REFERENCES garment_types(id),
  service_id INTEGER NOT NULL REFERENCES laundry_services(id),
  price INTEGER NOT NULL,
  PRIMARY KEY (garment_type_id, service_id)
);

ALTER TABLE laundry_services ADD COLUMN steps TEXT; -- JSON list
`;
