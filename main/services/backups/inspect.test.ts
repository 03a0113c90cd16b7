/*
 * Runs the inspections on the file of a new empty database while the test's own connection to it
 * stays open.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { openEmptyDatabase } from '../../testing/database.ts';
import { inspect } from './inspect.ts';

let database: ReturnType<typeof openEmptyDatabase>;
beforeEach(() => {
  database = openEmptyDatabase();
});
afterEach(() => database.close());

it('counts links to missing records in the thorough check only, and lets a copy with some be restored', () => {
  const { db } = database;
  expect(inspect('thorough', db.path)).toEqual({ ok: true, message: 'ok' });
  // With enforcement on, SQLite would refuse these rows: products 7 and 8 don't exist, which makes
  // the two violations counted below.
  db.exec(`
    PRAGMA foreign_keys = OFF;
    INSERT INTO product_barcodes (product_id, barcode) VALUES (7, '1'), (8, '2');
    PRAGMA foreign_keys = ON;
  `);
  expect(inspect('quick', db.path)).toEqual({ ok: true, message: 'ok' });
  expect(inspect('thorough', db.path)).toEqual({ ok: false, message: '2 foreign key violations' });
  // Only `ok` is compared, since the message also carries the schema version and number of sales.
  expect(inspect('copy', db.path)).toMatchObject({ ok: true });
});
