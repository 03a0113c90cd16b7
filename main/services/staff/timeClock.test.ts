import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { insertRow } from '../../db/rows.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T09:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

const clock = (action: 'in' | 'out') => shop.call('staff.clockSelf', { action }, { as: 'cashier' });

test('a person clocks in and out once, and only for themselves', async () => {
  await expect(clock('out')).rejects.toMatchObject({ key: 'errors.staff.you_not_clocked' });
  await clock('in');
  await expect(clock('in')).rejects.toMatchObject({ key: 'errors.staff.you_already_clocked' });
  expect(await shop.call('staff.myDay', { day: '2026-03-02' })).toEqual({
    open: null,
    entries: [],
    minutes_today: 0,
  });

  vi.setSystemTime('2026-03-03T09:00:00Z');
  const nextDay = await shop.call('staff.myDay', { day: '2026-03-03' }, { as: 'cashier' });
  expect(nextDay).toMatchObject({ open: { clock_in: '2026-03-02T09:00:00.000Z' }, minutes_today: 1440 });
  expect(await clock('out')).toEqual({ action: 'out', minutes: 1440 });
});

test('an entry belongs to the day on which it began in the time zone of the business', async () => {
  await shop.call('settings.update', { timezone: 'Africa/Lagos' });
  const ctx = shop.ctx();
  insertRow(ctx, 'time_clock', {
    user_id: ctx.user!.id,
    clock_in: '2026-03-01T23:30:00',
    clock_out: '2026-03-02T07:30:00',
  });
  expect((await shop.call('staff.myDay', { day: '2026-03-01' })).entries).toEqual([]);
  expect(await shop.call('staff.myDay', { day: '2026-03-02' })).toMatchObject({
    entries: [{ clock_in: '2026-03-01T23:30:00Z' }],
    minutes_today: 480,
  });
});
