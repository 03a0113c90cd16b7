/*
 * Drives supervisor approvals from proof to use: `ask` sends a PIN as the cashier through
 * `auth.authorize`, which leaves a grant in memory, and `act` spends that grant through
 * `requireApprover` inside a request of its own. A case that needs somebody else's word therefore
 * has to ask before it acts. Both helpers work on the one `shop` that is opened before a test and
 * closed after it. The last two cases look at `auth.authorize` alone: whom it refuses, what it
 * logs and when it makes the asker wait.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { asRequest } from '../../ipc/request.ts';
import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { requireApprover } from './supervisors.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => {
  // A moved `Date` left in place would carry over into the next case.
  vi.useRealTimers();
  shop.close();
});

const idOf = (person: ShopPerson) => shop.ctx(person).user!.id;
const ask = (pin: string) => shop.call('auth.authorize', { permission: 'sale.void', pin }, { as: 'cashier' });

type Action = { by: ShopPerson; as?: ShopPerson; everyTime?: boolean; fails?: boolean };

/** A request that does one or more things on a supervisor's word. */
function act(
  { by, as = 'cashier', everyTime, fails }: Action,
  permissions: PermissionCode[] = ['sale.void'],
) {
  const words = { needed: msg('errors.permission'), notAllowed: msg('errors.permission') };
  return asRequest(async () => {
    for (const permission of permissions) {
      requireApprover(shop.ctx(as), permission, idOf(by), words, { everyTime });
    }
    // Thrown after the approval was claimed, so the request ends as failed and the grant is freed
    // again.
    if (fails) throw new Error('The drawer is shut');
  });
}

const asksForSupervisor = { code: 'authorization_required', details: { permission: 'sale.void' } };

describe('a supervisor’s word', () => {
  it('has to be given: naming somebody is not enough', async () => {
    await expect(act({ by: 'manager' })).rejects.toMatchObject(asksForSupervisor);
    await ask('2222');
    await expect(act({ by: 'owner' })).rejects.toMatchObject(asksForSupervisor);
    // Grants are kept by asker, so what the cashier was given is not found for the owner.
    await expect(act({ by: 'manager', as: 'owner' })).rejects.toMatchObject(asksForSupervisor);
    await act({ by: 'manager' });
  });

  it('serves one request with all that it does, and survives a refused one', async () => {
    await ask('2222');
    await expect(act({ by: 'manager', fails: true })).rejects.toThrow('The drawer is shut');
    // The order matters: `sale.void` matches the grant and ties it to this request, and that tie
    // then covers `sale.refund` too.
    await act({ by: 'manager' }, ['sale.void', 'sale.refund']);
    await expect(act({ by: 'manager' })).rejects.toMatchObject(asksForSupervisor);
  });

  it('counts for what they were asked, and not for a request that does something else', async () => {
    await ask('2222');
    await expect(act({ by: 'manager' }, ['sale.refund'])).rejects.toMatchObject({
      code: 'authorization_required',
      details: { permission: 'sale.refund' },
    });
    await act({ by: 'manager' });
  });

  it('serves only one of two requests that are sent at once', async () => {
    await ask('2222');
    // Whichever request claims the grant first keeps it; the other finds it tied to another
    // request or already deleted.
    const both = await Promise.allSettled([act({ by: 'manager' }), act({ by: 'manager' })]);
    expect(both.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  });

  it('counts for five minutes', async () => {
    await ask('2222');
    // The grant holds up to and including 300,000 ms after it was given, so the extra 1 ms is what
    // ends it. Faking `Date` alone leaves real timers running.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 5 * 60_000 + 1 });
    await expect(act({ by: 'manager' })).rejects.toMatchObject(asksForSupervisor);
  });

  it('is their own for what they may do themselves, except where it is wanted every time', async () => {
    await act({ by: 'manager', as: 'manager' });
    await expect(act({ by: 'manager', as: 'manager', everyTime: true })).rejects.toMatchObject(
      asksForSupervisor,
    );
    // The right is tested before the shortcut for naming oneself, so this is a flat refusal and
    // not a call for a supervisor.
    await expect(act({ by: 'cashier' })).rejects.toMatchObject({ code: 'forbidden', status: 403 });
  });

  it('ends when they are switched off', async () => {
    await ask('2222');
    await shop.call('users.setActive', { user_id: idOf('manager'), active: false });
    // The grant is still in memory; `requireApprover` looks at `is_active` before it gets that
    // far.
    await expect(act({ by: 'manager' })).rejects.toMatchObject(asksForSupervisor);
    await expect(ask('2222')).rejects.toMatchObject({ code: 'invalid_credentials' });
  });
});

it('is refused to a PIN that two people hold, and to somebody without the right', async () => {
  // The cashier's own PIN proves who they are, but they lack `sale.void`.
  await expect(ask('3333')).rejects.toMatchObject({ code: 'forbidden' });
  const shared = await shop.call('users.setPin', { user_id: idOf('cashier'), pin: '2222' });
  expect(shared.pin_taken).toBe(true);
  await expect(ask('2222')).rejects.toMatchObject({ code: 'pin_shared' });
  const byPassword = { permission: 'sale.void', username: 'manager', password: SHOP_PASSWORD } as const;
  expect(await shop.call('auth.authorize', byPassword, { as: 'cashier' })).toMatchObject({
    id: idOf('manager'),
  });
});

it('writes wrong PINs down, and after five in a row makes the next ones wait', async () => {
  const wrong = () => expect(ask('9876')).rejects.toMatchObject({ code: 'invalid_credentials' });
  for (let n = 0; n < 4; n++) await wrong();
  // A right PIN without the right to approve throws before the reset and adds no failure, so the
  // count stays at four.
  await expect(ask('3333'), 'their own PIN').rejects.toMatchObject({ code: 'forbidden' });
  await wrong();
  const entries = shop.db
    .prepare(
      `SELECT user_id, entity_id, after_json FROM audit_logs WHERE action = 'auth.authorization_failed'`,
    )
    .all();
  expect(entries).toHaveLength(5);
  expect(entries[0]).toMatchObject({ user_id: idOf('cashier'), entity_id: 'sale.void' });
  expect(JSON.stringify(entries)).not.toContain('9876');

  // Even the right PIN is turned away: five failures give a pause of 2000 × 2^0 = 2000 ms, tested
  // before any PIN is compared.
  await expect(ask('2222')).rejects.toMatchObject({ code: 'too_many_attempts' });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2000 });
  await ask('2222');
  await ask('2222');
});
