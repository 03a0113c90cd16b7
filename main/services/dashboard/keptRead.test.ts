/*
 * Checks when a repeated read gives back the very same answer and when it is computed anew,
 * comparing answers by identity. Only Date is faked, so promises and timers run as usual.
 */
import { expect, it, vi } from 'vitest';

import { openShop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';
import { keptRead } from './keptRead.ts';

it('reads again after a sale, for another person and in the next quarter of an hour, and not before', async () => {
  const shop = openShop();
  const till = tillOf(shop);
  const tea = await till.product({ name: 'Tea' });
  await shop.call('cash.openShift', { opening_float: 0 });
  const read = (as: 'owner' | 'cashier' = 'owner') =>
    keptRead(shop.ctx(as), 'dashboard.summary', '2026-04-03');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-04-03T10:00Z') });
  const first = await read();
  // Still in the quarter that began at 10:00; 10:15:00 is the first moment of the next.
  vi.setSystemTime('2026-04-03T10:14:59Z');
  expect(await read()).toBe(first);
  await till.sell([till.line(tea)], [till.pay('cash', 1000)]);
  const second = await read();
  expect([first.transactions, second.transactions]).toEqual([0, 1]);
  expect(await read('cashier')).not.toBe(second);
  // The cashier's answer took the owner's place under this name, so the owner needs a fresh one
  // before time alone is tested.
  const third = await read();
  vi.setSystemTime('2026-04-03T10:15:00Z');
  expect(await read()).not.toBe(third);
  shop.close();
});
