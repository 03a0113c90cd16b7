import { expect, it } from 'vitest';

import { openShop } from './shop.ts';

it('opens shops that share nothing, where each person may do what their role allows', async () => {
  const [shop, other] = [openShop(), openShop({ type: 'restaurant', currency: 'NGN' })];
  await shop.call('categories.save', { name: 'Tea' }, { as: 'manager' });
  await expect(shop.call('categories.save', { name: 'Rum' }, { as: 'cashier' })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await expect(shop.call('categories.list', undefined, { as: null })).rejects.toMatchObject({
    code: 'unauthenticated',
  });
  expect(await shop.call('categories.list')).toMatchObject([{ name: 'Tea' }]);
  expect(await other.call('categories.list')).toEqual([]);
  expect([shop.app.modules().restaurant, other.app.modules().restaurant]).toEqual([false, true]);
  expect(shop.platform.sent).toHaveLength(1);
  shop.close();
  other.close();
});
