/*
 * Creates stations and the tables that link them to categories, staff, printers and waiters, then
 * moves existing data over. A kitchen and a bar are added, each category is routed to one of them,
 * old tickets find their station through their category, and pickups and alerts copy it from their
 * ticket. Each step reads what the one before it wrote, so the order must stay.
 */
import type { Migration } from '../migrate.ts';
import { isDrinksCategory } from '../stations.ts';
import { now } from '../time.ts';

/** Kitchen and bar stations, with their categories, staff, printers and waiters. */
export const stations: Migration = {
  id: 51,
  name: 'stations',
  up(db) {
    db.exec(SCHEMA);
    const moment = now();
    const add = db.prepare(
      'INSERT INTO stations (name, kind, code, sort_order, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?)',
    );
    // The id is taken from the insert for use in the routing below; columns not named, such as the
    // ring settings, take their defaults. Sort orders 10 and 20 leave room for a station in
    // between.
    const kitchen = add.run('Kitchen', 'kitchen', 'KIT', 10, moment, moment).lastInsertRowid;
    const bar = add.run('Bar', 'bar', 'BAR', 20, moment, moment).lastInsertRowid;

    const route = db.prepare('INSERT INTO station_categories (category_id, station_id) VALUES (?, ?)');
    const categories = db.prepare<{ id: number; name: string }>(
      'SELECT id, name FROM categories WHERE deleted_at IS NULL',
    );
    // The name alone decides: a category that isDrinksCategory accepts goes to the bar, any other
    // to the kitchen. Deleted categories get no route.
    for (const { id, name } of categories.all()) route.run(id, isDrinksCategory(name) ? bar : kitchen);

    // Old tickets hold a station as text, which is matched against category names. A ticket whose
    // text equals the name of a category routed to the bar goes to the bar; if two categories
    // share the name, the lower id wins. Without a match the subquery gives NULL and COALESCE
    // falls back to the kitchen, so no ticket is left without a station.
    db.prepare(`
      UPDATE kitchen_tickets SET station_id = COALESCE((
        SELECT station_categories.station_id FROM station_categories
        JOIN categories ON categories.id = station_categories.category_id
        WHERE categories.name = kitchen_tickets.station ORDER BY categories.id LIMIT 1
      ), ?)
    `).run(kitchen);
    // Has to follow the ticket update, or it would copy empty values. Alerts that have no ticket
    // keep an empty station_id.
    db.exec(`
      UPDATE waiter_pickups SET station_id = (SELECT station_id FROM kitchen_tickets WHERE id = waiter_pickups.ticket_id);
      UPDATE waiter_alerts SET station_id = (SELECT station_id FROM kitchen_tickets WHERE id = waiter_alerts.ticket_id);
    `);
  },
};

/**
 * category_id alone is the key of station_categories, so a category cannot have two stations,
 * whereas the other link tables use both columns and allow many on either side. Deleting a station
 * row would take its links with it, but tickets, pickups and alerts refer to it without such a
 * rule; deleted_at can mark a station as gone while its row stays.
 */
const SCHEMA = `
CREATE TABLE stations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  kind TEXT NOT NULL DEFAULT 'kitchen', -- kitchen or bar; they work alike and are named differently on screen
  code TEXT,
  is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0,
  ring_enabled INTEGER NOT NULL DEFAULT 1,
  ring_tone TEXT NOT NULL DEFAULT 'bell',
  ring_volume INTEGER NOT NULL DEFAULT 70,
  ring_until_ack INTEGER NOT NULL DEFAULT 1, -- ring again until somebody acknowledges the ticket
  ring_repeat_seconds INTEGER NOT NULL DEFAULT 20,
  queue_mode TEXT, -- fifo or any; empty follows the shop-wide setting
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  deleted_at TEXT
);
CREATE INDEX idx_stations_active ON stations (is_active, sort_order);

-- A category is made at one station.
CREATE TABLE station_categories (
  category_id INTEGER PRIMARY KEY REFERENCES categories(id) ON DELETE CASCADE,
  station_id INTEGER NOT NULL REFERENCES stations(id) ON DELETE CASCADE
);
CREATE INDEX idx_station_categories_station ON station_categories (station_id);

-- Who works at a station; a person without a row works at every one.
CREATE TABLE station_users (
  station_id INTEGER NOT NULL REFERENCES stations(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  PRIMARY KEY (station_id, user_id)
);
CREATE INDEX idx_station_users_user ON station_users (user_id);

-- Where a station's tickets print; a printer without a row prints for every one.
CREATE TABLE station_printers (
  station_id INTEGER NOT NULL REFERENCES stations(id) ON DELETE CASCADE,
  printer_profile_id INTEGER NOT NULL REFERENCES printer_profiles(id) ON DELETE CASCADE,
  PRIMARY KEY (station_id, printer_profile_id)
);
CREATE INDEX idx_station_printers_printer ON station_printers (printer_profile_id);

-- Which stations a waiter collects from; a waiter without a row collects from all.
CREATE TABLE station_waiters (
  station_id INTEGER NOT NULL REFERENCES stations(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id) ON DELETE CASCADE,
  PRIMARY KEY (station_id, user_id)
);
CREATE INDEX idx_station_waiters_user ON station_waiters (user_id);

ALTER TABLE kitchen_tickets ADD COLUMN station_id INTEGER REFERENCES stations(id);
ALTER TABLE kitchen_tickets ADD COLUMN acknowledged_at TEXT; -- silences the station's ringer
ALTER TABLE kitchen_tickets ADD COLUMN acknowledged_by INTEGER REFERENCES users(id);
CREATE INDEX idx_kt_station ON kitchen_tickets (station_id, status);
ALTER TABLE waiter_pickups ADD COLUMN station_id INTEGER REFERENCES stations(id);
ALTER TABLE waiter_alerts ADD COLUMN station_id INTEGER REFERENCES stations(id);
`;
