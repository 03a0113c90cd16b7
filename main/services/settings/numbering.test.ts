/*
 * Checks how document numbers are counted, formatted and given back. Each test gets its own empty
 * database, so its counters start at 1 and no settings carry over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { ServiceContext } from '../../context.ts';
import { insertRow } from '../../db/rows.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import { listNumbering, nextDocumentNumber } from './numbering.ts';
import { updateSettings } from './settings.ts';

let database: ReturnType<typeof openEmptyDatabase>;
let ctx: ServiceContext;

beforeEach(() => {
  database = openEmptyDatabase();
  ctx = asOwner(database.db);
});
afterEach(() => {
  // The yearly test fakes the clock, which would otherwise stay faked for later tests.
  vi.useRealTimers();
  database.close();
});

test('numbers follow each other and skip those that are taken, also by deleted records', () => {
  expect(nextDocumentNumber(ctx, 'supplier')).toBe('SUP-00001');
  insertRow(ctx, 'suppliers', { name: 'Elsewhere', code: 'SUP-00002' });
  insertRow(ctx, 'suppliers', { name: 'Gone', code: 'SUP-00003', deleted_at: '2026-01-01' });
  // The counter offers 2, but 2 and 3 are taken, so the search stops at 4 and stores 5 as the next
  // value.
  expect(nextDocumentNumber(ctx, 'supplier')).toBe('SUP-00004');
  expect(listNumbering(ctx).find(({ key }) => key === 'supplier')).toMatchObject({ next_value: 5 });
});

test('a series without a prefix is the bare number', () => {
  updateSettings(ctx, { numbering: { sale: { yearly: false, prefix: '', padding: 6 } } });
  expect(nextDocumentNumber(ctx, 'sale')).toBe('000001');
});

test('a number is free again when its record is not written', () => {
  expect(() =>
    database.db.transaction(() => {
      // The counter moves inside the transaction, so the throw undoes that step as well.
      nextDocumentNumber(ctx, 'sale');
      throw new Error('refused');
    }),
  ).toThrow('refused');
  expect(nextDocumentNumber(ctx, 'sale')).toBe('SALE-000001');
});

test('a yearly series starts again each year and keeps the other count', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59) });
  expect(nextDocumentNumber(ctx, 'invoice')).toBe('INV-2026-000001');
  vi.setSystemTime(new Date(2027, 0, 1, 0, 1));
  expect(nextDocumentNumber(ctx, 'invoice')).toBe('INV-2027-000001');
  // A series that isn't yearly counts under year 0, apart from the rows for 2026 and 2027, so it
  // begins at 1.
  updateSettings(ctx, { numbering: { invoice: { yearly: false, prefix: 'F-', padding: 3 } } });
  expect(nextDocumentNumber(ctx, 'invoice')).toBe('F-001');
  const invoices = listNumbering(ctx).find(({ key }) => key === 'invoice');
  expect(invoices).toMatchObject({ next_value: 2, next_this_year: 2 });
  vi.setSystemTime(new Date(2028, 5, 1));
  // 2028 has no counter row yet and falls back to 1, while the count under year 0 stays at 2.
  expect(listNumbering(ctx).find(({ key }) => key === 'invoice')).toMatchObject({
    next_value: 2,
    next_this_year: 1,
  });
  // Every plain object inherits a `constructor`, so this kind shows that only a series' own entry
  // is used; without one, the prefix is the kind in capitals, padded to 6 digits.
  expect(nextDocumentNumber(ctx, 'constructor')).toBe('CONSTRUCTOR-000001');
});
