import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';

import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { codeAt, currentStep } from './twoStep.ts';

let shop: Shop;
let timer: MockInstance;
/** In seconds. The clock jumps over each pause. */
let pauses: number[];
beforeEach(() => {
  shop = openShop();
  pauses = [];
  vi.useFakeTimers({ toFake: ['Date'] });
  timer = vi.spyOn(globalThis, 'setTimeout').mockImplementation(((done: () => void, delay: number) => {
    pauses.push(delay / 1000);
    vi.setSystemTime(Date.now() + delay);
    done();
  }) as typeof setTimeout);
});
afterEach(() => {
  timer.mockRestore();
  vi.useRealTimers();
  shop.close();
});

const outcome = (request: Promise<unknown>) =>
  request.then(
    () => 'signed in',
    (refusal) => refusal.code,
  );
const withPin = (pin: string, who: { username?: string; user_id?: number } = {}) =>
  outcome(shop.call('auth.loginPin', { pin, ...who }, { as: null }));
const withPassword = (password: string, code?: string) =>
  outcome(shop.call('auth.loginPassword', { username: 'Owner', password, code }, { as: null }));
const times = <T>(count: number, attempt: () => Promise<T>) =>
  Promise.all(Array.from({ length: count }, attempt));

it('slows guesses at one person however they are named and sent, and nobody else', async () => {
  const user_id = shop.ctx().user!.id;
  await times(4, () =>
    Promise.all([
      withPin('0000', { user_id }),
      withPin('0000', { username: ' OWNER' }),
      withPassword('wrong'),
    ]),
  );
  expect(pauses.splice(0)).toEqual([2, 4, 8, 16, 32, 60, 60]);

  expect(await withPin('3333', { username: 'cashier' })).toBe('signed in');
  expect(pauses).toEqual([]);
  expect(await withPin('1111', { user_id })).toBe('signed in');
  await times(2, () => withPassword('wrong'));
  expect(pauses).toEqual([60]);
});

it('slows wrong two-step codes, and the right password alone does not end that', async () => {
  const { secret } = await shop.call('twoStep.begin');
  await shop.call('twoStep.confirm', { code: codeAt(secret, currentStep()) });
  await times(5, () => withPassword(SHOP_PASSWORD, 'wrong'));
  expect(await withPassword(SHOP_PASSWORD)).toBe('code_required');
  await times(2, () => withPassword(SHOP_PASSWORD, 'wrong'));
  expect(pauses).toEqual([2, 4]);
});

it('lets only time, not a sign-in of their own, make up for PINs guessed without a name', async () => {
  await times(4, () => withPin('0000'));
  expect(await withPin('3333')).toBe('signed in');
  await times(3, () => withPin('0000'));
  expect(pauses.splice(0)).toEqual([2, 4]);

  vi.setSystemTime(Date.now() + 10 * 60_000);
  await times(3, () => withPin('0000'));
  expect(pauses).toEqual([]);
});
