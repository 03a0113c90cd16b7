import { afterAll, beforeAll, expect, it } from 'vitest';

import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeAll(() => {
  shop = openShop();
});
afterAll(() => shop.close());

it('numbers a new supplier, and an edit never touches its number or what it is owed', async () => {
  const mill = await shop.call('suppliers.save', { name: ' Mill ', phone: '0700', contact_person: '' });
  expect(mill).toMatchObject({ name: 'Mill', code: 'SUP-00001', phone: '0700', contact_person: null });
  shop.db.prepare('UPDATE suppliers SET balance = 900 WHERE id = ?').run(mill.id);
  expect(await shop.call('suppliers.save', { id: mill.id, name: 'New Mill' })).toMatchObject({
    name: 'New Mill',
    code: 'SUP-00001',
    phone: null,
    balance: 900,
  });
  await expect(shop.call('suppliers.save', { id: 99, name: 'Nobody' })).rejects.toMatchObject({
    key: 'errors.missing.supplier',
  });
});
