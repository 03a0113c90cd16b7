import { readdirSync } from 'node:fs';
import { afterEach, beforeEach, expect, it } from 'vitest';

import { MAX_AVATAR_BYTES } from '../../../shared/users/avatars.ts';
import { openShop, type Shop } from '../../testing/shop.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

const PNG = [137, 80, 78, 71, 13, 10, 26, 10];
const photo = (size = 100, begin = PNG) => {
  const bytes = Buffer.alloc(size);
  bytes.set(begin);
  return `data:image/jpeg;base64,${bytes.toString('base64')}`;
};
const stored = () => readdirSync(shop.platform.paths.uploads);

it('keeps one photo for each person, named by what it is', async () => {
  const { avatar_path } = await shop.call('users.setAvatar', { image: photo(MAX_AVATAR_BYTES) });
  expect(avatar_path).toMatch(/^avatar-[0-9a-f]{24}\.png$/);
  const second = await shop.call('users.setAvatar', { image: photo() });
  expect(stored()).toEqual([second.avatar_path]);
  expect(await shop.call('users.setAvatar', { style: 'leaf' })).toMatchObject({ avatar_path: 'style:leaf' });
  expect(stored()).toEqual([]);
});

it.each([
  ['a picture that is too large', { image: photo(MAX_AVATAR_BYTES + 1) }],
  ['what only claims to be a picture', { image: photo(100, [60, 115, 118, 103]) }],
  ['letters that no picture has', { image: 'data:image/png;base64,iVBORw0K_-' }],
  ['a style that there is not', { style: 'constructor' }],
])('refuses %s and keeps the photo there was', async (_, input) => {
  const { avatar_path } = await shop.call('users.setAvatar', { image: photo() });
  await expect(shop.call('users.setAvatar', input)).rejects.toMatchObject({ code: 'validation' });
  expect(stored()).toEqual([avatar_path]);
});

it('lets only who manages people change the picture of somebody else', async () => {
  const user_id = shop.ctx('owner').user!.id;
  await expect(
    shop.call('users.setAvatar', { user_id, style: 'sun' }, { as: 'cashier' }),
  ).rejects.toMatchObject({ code: 'forbidden' });
});
