/*
 * Runs `changesIn` on a single cell and checks which quantity it books, with null for no change.
 */
import { expect, test } from 'vitest';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { changesIn, type StockMode } from './stockCells.ts';

// Mode, typed text, quantity held, quantity booked. A negative figure is refused when setting, but
// is a plain withdrawal when changing.
test.each<[StockMode, string, number | null, number | null]>([
  ['set', '5', 3, 5],
  ['set', '0', 3, 0],
  ['set', '3', 3, null],
  ['set', '-2', 3, null],
  ['set', ' ', 3, null],
  ['set', 'five', 3, null],
  // Not known yet: the main process decides.
  ['set', '3', null, 3],
  ['change', '-2', 3, -2],
  ['change', '0', 3, null],
])('%s: typing “%s” where %s are held books %s', (mode, text, held, booked) => {
  const cell = { key: '1', product: {} as ProductListRow, warehouseId: 1, held };
  const [change] = changesIn([cell], new Map([['1', text]]), mode);
  expect(change?.quantity ?? null).toBe(booked);
});
