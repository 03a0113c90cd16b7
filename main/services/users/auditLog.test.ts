import { afterAll, beforeAll, expect, test } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { updateSettings } from '../settings/settings.ts';

let shop: Shop;
beforeAll(() => {
  shop = openShop();
  // Its records are given in UTC.
  updateSettings(shop.ctx(), { timezone: 'UTC' });
  shop.db.exec(`
    DELETE FROM audit_logs;
    INSERT INTO audit_logs (id, user_name, action, entity, created_at) VALUES
      (1, 'ben', 'sale.completed', 'sale', '2026-03-01T00:00:00.000Z'),
      (2, NULL, 'sales_report.sent', NULL, '2026-03-01T23:59:59.999Z'),
      (3, 'Ann', 'sale.voided', 'sale', '2026-03-02T00:00:00.000Z'),
      (4, 'ben', 'auth.login', 'user', '2026-03-03T10:00:00.000Z')`);
});
afterAll(() => shop.close());

test.each<[ChannelInput<'audit.list'>, number[]]>([
  [{}, [4, 3, 2, 1]],
  [{ page: 2, pageSize: 3 }, [1]],
  [{ action: 'none' }, []],
  [{ action: 'sale.' }, [3, 1]],
  [{ from: '2026-03-01', to: '2026-03-01' }, [2, 1]],
  [{ search: 'BEN', sort: 'created_at' }, [1, 4]],
  [{ sort: 'user_name' }, [3, 4, 1, 2]],
  [{ sort: 'user_name', dir: 'desc', page: 2, pageSize: 2 }, [3, 2]],
])('the audit log filtered by %o lists %o', async (query, ids) => {
  expect((await shop.call('audit.list', query)).rows.map(({ id }) => id)).toEqual(ids);
});

test('pages stay full when an entry is missing', async () => {
  shop.db.exec('DELETE FROM audit_logs WHERE id = 3');
  expect((await shop.call('audit.list', { pageSize: 2 })).rows.map(({ id }) => id)).toEqual([4, 2]);
});

test('the keys in the addresses of services are not in the audit log', async () => {
  const addresses = ['https://key:1234@sms.example/send', 'https://sms.example/send?user=ben&key=1234'];
  for (const endpoint of addresses) {
    await shop.call('notifications.saveTransport', { channel: 'sms', config: { endpoint } });
  }
  await shop.call('webhooks.add', { url: 'https://chat.example/hooks/1234', events: ['sale.completed'] });
  const { rows } = await shop.call('audit.list', { pageSize: 3 });
  expect(rows.map(({ after_json }) => after_json)).toEqual([
    expect.stringContaining('"https://chat.example"'),
    expect.stringContaining('"https://sms.example/send"'),
    expect.stringContaining('"https://sms.example/send"'),
  ]);
  expect(JSON.stringify(rows)).not.toContain('1234');
});
