/*
 * Checks that two shops opened side by side share no rows, that a role or a missing session limits
 * what a call may do, and that shops of one process start with the same people.
 */
import { rmSync } from 'node:fs';
import { expect, it } from 'vitest';

import { openShop, templateFile } from './shop.ts';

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
  // Four calls went to this shop, two of them refused, and they leave one broadcast between them.
  expect(shop.platform.sent).toHaveLength(1);
  shop.close();
  other.close();
});

it('opens shops with the same people, even if another test process removes what they are copied from', () => {
  const options = { currency: 'CHF' };
  const shop = openShop(options);
  // The second shop must come from what this process kept in memory, as a file built anew would
  // give its users other uuids.
  rmSync(templateFile(options));
  const other = openShop(options);
  const [people, others] = [shop, other].map(({ db }) => db.prepare('SELECT uuid FROM users').all());
  expect(others).toEqual(people);
  shop.close();
  other.close();
});
