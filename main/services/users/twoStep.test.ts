/*
 * Takes two-step sign-in through its whole life: computing codes, starting the set-up with a
 * password, confirming it, signing in with codes and having it reset by somebody else. `login`
 * signs the owner in by password, with or without a code. The long case depends on its order,
 * since each accepted code moves `last_step` forward and rules out that step and earlier ones.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';

import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { personWithRole } from '../../testing/staff.ts';
import { codeAt, currentStep } from './twoStep.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

const login = (code?: string) =>
  shop.call('auth.loginPassword', { username: 'owner', password: SHOP_PASSWORD, code }, { as: null });

// The values that the algorithm's own document gives, cut to six digits.
it.each([
  [59, '287082'],
  [1_111_111_109, '081804'],
  [20_000_000_000, '353130'],
])('computes the code that every authenticator app shows %i seconds into 1970', (seconds, code) => {
  // Small letters and blanks in the secret must not change the result. For 59 seconds the step is
  // floor(59 / 30) = 1.
  expect(codeAt('gezd gnbv gy3t qojq GEZDGNBVGY3TQOJQ', Math.floor(seconds / 30))).toBe(code);
});

it('is turned on only by somebody who knows the password, and never without one', async () => {
  const begin = (password: string, as: ShopPerson = 'owner') =>
    shop.call('twoStep.begin', { password }, { as });
  // This is the owner's PIN, which does not stand in for the password here.
  await expect(begin('1111')).rejects.toMatchObject({ code: 'invalid_credentials' });
  shop.db.prepare(`UPDATE users SET password_hash = NULL WHERE username = 'cashier'`).run();
  await expect(begin('3333', 'cashier')).rejects.toMatchObject({ key: 'errors.two_step.password_first' });
});

it('asks for a code once the first was right, and takes none twice', async () => {
  // A name may have been cut within an emoji.
  await shop.call('settings.update', { business_name: 'Corner Shop\ud83d' });
  const { secret, uri, qr } = await shop.call('twoStep.begin', { password: SHOP_PASSWORD });
  // The half emoji becomes U+FFFD, written %EF%BF%BD; `encodeURIComponent` would throw on it as it
  // was.
  expect(uri).toBe(
    `otpauth://totp/Corner%20Shop%EF%BF%BD%3Aowner?secret=${secret}&issuer=Corner%20Shop%EF%BF%BD&digits=6&period=30`,
  );
  expect(qr).toMatch(/^data:image\/svg\+xml;base64,/);
  // The secret is stored but not yet confirmed, so no code is asked for.
  await login();

  const step = currentStep();
  // Confirming with the code of the step before leaves the current one unused for the sign-in
  // below.
  const first = codeAt(secret, step - 1);
  await shop.call('twoStep.confirm', { code: `${first.slice(0, 3)} ${first.slice(3)}` });
  await expect(login()).rejects.toMatchObject({ code: 'code_required' });
  await expect(login(first)).rejects.toMatchObject({ code: 'invalid_code' });
  await login(codeAt(secret, step));
  await expect(login(codeAt(secret, step))).rejects.toMatchObject({ code: 'invalid_code' });
  await expect(shop.call('auth.loginPin', { pin: '1111' }, { as: null })).rejects.toMatchObject({
    code: 'two_step_required',
  });

  // Somebody who manages users helps the owner, whose PIN they may have seen.
  const user_id = shop.ctx('owner').user!.id;
  const as = (await personWithRole(shop, 'administrator')) as ShopPerson;
  await shop.call('users.resetTwoStep', { user_id }, { as });
  // The reset also cleared the owner's PIN, as the owner has more rights than the administrator,
  // so 1111 no longer fits anybody.
  await expect(shop.call('auth.loginPin', { pin: '1111' }, { as: null })).rejects.toMatchObject({
    code: 'invalid_credentials',
  });
  await login();
});
