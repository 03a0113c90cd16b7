import { afterAll, expect, it } from 'vitest';

import { openShop } from '../../testing/shop.ts';
import { notify } from './notifications.ts';

const shop = openShop();
afterAll(() => shop.close());

it('tells each person what concerns them, once', async () => {
  const low = { kind: 'low_stock', title: 'Tea is running low', dedupe_key: 'low:1' };
  expect(notify(shop.ctx(), low)).toBeGreaterThan(0);
  expect(notify(shop.ctx(), low)).toBeNull();
  notify(shop.ctx(), { kind: 'backup', title: 'Daily backup failed', level: 'error' });
  const seen = async (as: 'owner' | 'cashier') => {
    const { rows, unread } = await shop.call('notifications.list', {}, { as });
    return [rows.map((row) => row.kind), unread];
  };
  expect(await seen('owner')).toEqual([['backup', 'low_stock'], 2]);
  expect(await seen('cashier')).toEqual([[], 0]);
  expect(await shop.call('notifications.markAllRead')).toMatchObject({ unread: 0 });
});
