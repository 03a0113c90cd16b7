/*
 * Checks how wrong secrets slow down further tries, sending them through the real sign-in
 * channels. `outcome` plays the part of a screen: on `too_many_attempts` it notes the pause, moves
 * the faked clock past it and sends again, until it gets another answer. The cases then compare
 * the answers and the list in `pauses`. As `Date` stands still between jumps, the pauses come out
 * as exact seconds.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { openShop, SHOP_PASSWORD, type Shop } from '../../testing/shop.ts';
import { codeAt, currentStep } from './twoStep.ts';

let shop: Shop;
/** In seconds. The clock jumps over each pause. */
let pauses: number[];
beforeEach(() => {
  shop = openShop();
  pauses = [];
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  shop.close();
});

/** Waits as the screens do. */
async function outcome(send: () => Promise<unknown>): Promise<string> {
  for (;;) {
    try {
      await send();
      return 'signed in';
    } catch (refusal) {
      const { code, details } = refusal as { code: string; details?: { wait_ms: number } };
      if (code !== 'too_many_attempts') return code;
      // The refused try was not counted as a failure, so sending again does not lengthen the
      // pause.
      pauses.push(details!.wait_ms / 1000);
      vi.setSystemTime(Date.now() + details!.wait_ms);
    }
  }
}
const withPin = (pin: string, who: { username?: string; user_id?: number } = {}) =>
  outcome(() => shop.call('auth.loginPin', { pin, ...who }, { as: null }));
const withPassword = (password: string, code?: string) =>
  outcome(() => shop.call('auth.loginPassword', { username: 'Owner', password, code }, { as: null }));
async function times(count: number, attempt: () => Promise<unknown>) {
  for (let n = 0; n < count; n++) await attempt();
}

it('slows guesses at one person however they are named and sent, and nobody else', async () => {
  const user_id = shop.ctx().user!.id;
  await times(4, async () => {
    await withPin('0000', { user_id });
    await withPin('0000', { username: ' OWNER' });
    await withPassword('wrong');
  });
  // Twelve failures in one count: the first five are free, then 2 s doubles before each further
  // try, and 64 is cut to 60. `splice` empties the list for the checks below.
  expect(pauses.splice(0)).toEqual([2, 4, 8, 16, 32, 60, 60]);

  expect(await withPin('3333', { username: 'cashier' })).toBe('signed in');
  expect(pauses).toEqual([]);
  expect(await withPin('1111', { user_id })).toBe('signed in');
  await times(2, () => withPassword('wrong'));
  // The 60 is the wait before the right PIN. That sign-in reset the count, so the two wrong
  // passwords after it wait for nothing.
  expect(pauses).toEqual([60]);
});

it('slows wrong two-step codes, and the right password alone does not end that', async () => {
  const { secret } = await shop.call('twoStep.begin', { password: SHOP_PASSWORD });
  await shop.call('twoStep.confirm', { code: codeAt(secret, currentStep()) });
  await times(5, () => withPassword(SHOP_PASSWORD, 'wrong'));
  expect(await withPassword(SHOP_PASSWORD)).toBe('code_required');
  await times(2, () => withPassword(SHOP_PASSWORD, 'wrong'));
  // The 2 s fall before the try without a code, which neither adds to the count nor resets it. The
  // next wrong code finds that pause over and becomes the sixth failure, so the last one waits 4
  // s.
  expect(pauses).toEqual([2, 4]);
});

it('slows guesses at an open till as it does at the sign-in', async () => {
  const { secret } = await shop.call('twoStep.begin', { password: SHOP_PASSWORD });
  await shop.call('twoStep.confirm', { code: codeAt(secret, currentStep()) });
  await times(2, async () => {
    await outcome(() => shop.call('auth.changePin', { current: '0000', pin: '7777' }));
    await outcome(() => shop.call('twoStep.turnOff', { code: '000000' }));
    await withPassword('wrong');
  });
  // Six failures over three channels share one count, so just the sixth has to wait.
  expect(pauses).toEqual([2]);
});

it('lets no guess through that is sent at once with others', async () => {
  // Calls the channel without `outcome`, which would wait and try again instead of showing the
  // refusal.
  const guess = () => shop.call('auth.loginPin', { pin: '0000', username: 'owner' }, { as: null });
  const answers = await Promise.allSettled(Array.from({ length: 8 }, guess));
  const codes = answers.map((answer) => answer.status === 'rejected' && answer.reason.code);
  expect(codes.filter((code) => code === 'invalid_credentials')).toHaveLength(5);
});

it('lets only time, not a sign-in of their own, make up for PINs guessed without a name', async () => {
  await times(4, () => withPin('0000'));
  expect(await withPin('3333')).toBe('signed in');
  await times(3, () => withPin('0000'));
  // The cashier's sign-in leaves the count at four: the next wrong PIN is the fifth, and the two
  // after it wait 2 s and 4 s.
  expect(pauses.splice(0)).toEqual([2, 4]);

  // Seven failures less ten quiet minutes stop at zero, so the three new ones count as one, two
  // and three.
  vi.setSystemTime(Date.now() + 10 * 60_000);
  await times(3, () => withPin('0000'));
  expect(pauses).toEqual([]);
});
