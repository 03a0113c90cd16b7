/*
 * Checks which payment methods `takeableMethodKind` accepts and which it refuses. All cases share
 * one shop, and each adds its own method to it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';

import { addRow } from '../../testing/addRow.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { listPaymentMethods, takeableMethodKind } from './money.ts';

let shop: Shop;
beforeAll(() => {
  shop = openShop();
});
afterAll(() => shop.close());

test.each([
  ['cash', 1, {}, true],
  ['card', 0, {}, false],
  ['card', 0, { allowInactive: true }, true],
  ['credit', 1, {}, false],
  ['gift', 1, { allowInactive: true }, false],
  ['voucher', 1, {}, false],
])('a method of kind %s, active %d, with %j moves money: %s', (kind, is_active, rules, accepted) => {
  const id = addRow(shop.db, 'payment_methods', { kind, is_active });
  const ask = () => takeableMethodKind(shop.ctx(), id, rules);
  if (accepted) expect(ask()).toBe(kind);
  else expect(ask).toThrow('not available');
  // The method a record already has passes before the active and kind checks, so even the refused
  // gift card is accepted here.
  expect(takeableMethodKind(shop.ctx(), id, { previousId: id })).toBe(kind);
});

test('neither the hidden lay-by tender nor a missing method moves money', () => {
  const layby = listPaymentMethods(shop.ctx()).find(({ code }) => code === 'layby')!;
  // `allowInactive` rules out a refusal for being switched off, so lay-by must fail by its kind;
  // 9999 stands for an id without a row.
  for (const id of [layby.id, 9999]) {
    expect(() => takeableMethodKind(shop.ctx(), id, { allowInactive: true })).toThrow('not available');
  }
});
