import { afterEach, beforeEach, expect, it } from 'vitest';

import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';

let shop: Shop;
let passes: boolean;
beforeEach(async () => {
  shop = openShop();
  passes = true;
  shop.platform.biometric.status = async () => ({ available: true, method: 'touch_id', label: 'Touch ID' });
  shop.platform.biometric.verify = async () => passes;
  await shop.call('settings.update', { security: { biometric_login: true } });
});
afterEach(() => shop.close());

it('signs in who enrolled on this computer with their password, while the shop allows it', async () => {
  const user_id = shop.ctx('cashier').user!.id;
  const login = () => shop.call('auth.loginBiometric', { user_id }, { as: null });
  await expect(login()).rejects.toMatchObject({ code: 'validation' });
  await expect(
    shop.call('biometrics.enroll', { password: 'not mine' }, { as: 'cashier' }),
  ).rejects.toMatchObject({ code: 'invalid_credentials' });
  const [enrollment] = await shop.call('biometrics.enroll', { password: SHOP_PASSWORD }, { as: 'cashier' });

  expect((await login()).session).toMatchObject({ username: 'cashier' });
  passes = false;
  await expect(login()).rejects.toMatchObject({ code: 'invalid_credentials' });
  passes = true;

  await shop.call('settings.update', { security: { biometric_login: false } });
  await expect(login()).rejects.toMatchObject({ code: 'biometric_disabled' });
  expect(await shop.call('biometrics.status', undefined, { as: 'cashier' })).toMatchObject({
    enrolled: [],
    mine: [{ id: enrollment!.id }],
  });
  await shop.call('settings.update', { security: { biometric_login: true } });

  const others = { id: enrollment!.id };
  await expect(shop.call('biometrics.remove', others, { as: 'manager' })).rejects.toMatchObject({
    code: 'forbidden',
  });
  await shop.call('biometrics.remove', others);
  await expect(login()).rejects.toMatchObject({ code: 'validation' });
});
