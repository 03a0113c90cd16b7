/*
 * Runs the waiter services through the shop's channels, from the call down to the rows and the
 * refusal that a caller sees. A shop is opened before each test and closed after it, so codes,
 * accounts and tables never carry over. The first group saves waiters as different people and then
 * looks at the account, session and tables behind the profile. The second group tries the edges of
 * shift times against one stored shift.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { restaurantOf } from '../../testing/restaurant.ts';
import { openShop, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { addRole } from '../../testing/staff.ts';
import { addWaiter } from '../../testing/waiters.ts';
import { buildSessionUser } from '../users/sessionUser.ts';

let shop: Shop;
beforeEach(() => {
  shop = openShop({ type: 'restaurant' });
});
afterEach(() => shop.close());

/**
 * The pin matters: an account with neither a pin nor a password is refused before the rule under
 * test is reached.
 */
const account = (username: string) => ({ full_name: username, username, pin: '5678' });
/**
 * The exclamation mark only quiets the type checker. A name that is not in the list gives
 * undefined, which the refusal test relies on.
 */
const userNamed = async (name: string) =>
  (await shop.call('users.list')).find((user) => user.username === name)!;

describe('waiter profiles', () => {
  it('stores codes in upper case and gives a new waiter the first free one', async () => {
    const saved = [];
    // The first code is trimmed and raised to W001. The blank one counts as not given, so the
    // search passes W001, finds W002 free and never gets to W003.
    for (const [name, code] of Object.entries({ ann: ' w001 ', bob: 'W003', cleo: '' })) {
      saved.push((await shop.call('waiters.save', { account: account(name), code }, { as: 'manager' })).code);
    }
    expect(saved).toEqual(['W001', 'W003', 'W002']);
  });

  // Each input is spread over a valid account for bob, so one thing at a time is wrong. A user_id
  // takes precedence over the account, which is why 999 fails as a missing person.
  it.each([
    [{ code: 'W 1' }, 'errors.waiters.bad_code'],
    [{ code: 'w001' }, 'errors.waiters.code_taken'],
    [{ employment_status: 'retired' }, 'errors.waiters.bad_status'],
    [{ account: null }, 'errors.waiters.person_required'],
    [{ account: { full_name: 'Bob', username: 'bob' } }, 'errors.waiters.pin_required'],
    [{ user_id: 999 }, 'errors.waiters.person_missing'],
  ])('refuses %j and leaves no account behind', async (input, key) => {
    await addWaiter(shop, 'Ann');
    await expect(shop.call('waiters.save', { account: account('bob'), ...input })).rejects.toMatchObject({
      key,
    });
    // A taken code is noticed only after bob's account has been written, so this also proves that
    // the transaction takes the account back.
    expect(await userNamed('bob')).toBeUndefined();
  });

  it('adds the waiter role to the roles that a user has', async () => {
    await shop.call('waiters.save', { user_id: (await userNamed('cashier')).id });
    // The roles come as one comma-separated text, and sorting keeps the check independent of their
    // order.
    expect((await userNamed('cashier')).roles.split(',').sort()).toEqual(['cashier', 'waiter']);
  });

  it('lets a floor manager neither close a stronger account, nor their own, nor take rights', async () => {
    await addRole(shop, 'floor', ['waiter.manage']);
    const save = async (name: string, employment_status: string) =>
      shop.call(
        'waiters.save',
        { user_id: (await userNamed(name)).id, employment_status },
        { as: 'floor' as ShopPerson },
      );
    // The owner has rights that the floor role lacks, so even a change of status is refused.
    await expect(save('owner', 'suspended')).rejects.toMatchObject({ code: 'forbidden' });
    // Closing one's own account is turned down before the transaction and its rights checks, hence
    // a validation error here.
    await expect(save('floor', 'suspended')).rejects.toMatchObject({ code: 'validation' });
    // Staying active passes the own-account check, so the refusal has to come from the rights
    // checks around granting the waiter role.
    await expect(save('floor', 'active')).rejects.toMatchObject({ code: 'forbidden' });
    expect(await shop.call('waiters.list', { include_terminated: true })).toEqual([]);
  });

  it('lets nobody add a waiter to a branch in which they do not work themselves', async () => {
    await shop.call('settings.update', { modules: { multi_branch: true } });
    const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
    const branch_id = branches.find(({ code }) => code === 'APT')!.id;
    const add = () =>
      shop.call('waiters.save', { account: { ...account('bob'), branch_id } }, { as: 'manager' });
    const { id } = await userNamed('manager');
    const manager = { id, username: 'manager', full_name: 'Max', role_codes: ['manager'] };
    // Tied to the shop's own branch, the manager may not staff the airport. Saved again with an
    // empty list, the same call succeeds, so an empty list does not mean "no branch".
    await shop.call('users.save', { ...manager, branch_ids: [shop.branchId] });
    await expect(add()).rejects.toMatchObject({ code: 'forbidden' });
    await shop.call('users.save', { ...manager, branch_ids: [] });
    await add();
    expect((await userNamed('bob')).branches).toBe(String(branch_id));
  });

  it('ends the session, presence and tables of a suspended waiter, and gives back only the account', async () => {
    const ann = await addWaiter(shop, 'Ann', [await (await restaurantOf(shop)).table('T1')]);
    // Ann becomes the app's current session, so that the null after her suspension shows that it
    // was ended.
    shop.app.setSession(buildSessionUser(shop.db, ann.id));
    const save = (employment_status: string) =>
      shop.call('waiters.save', { user_id: ann.id, employment_status });

    expect(await save('suspended')).toMatchObject({ is_active: 0, on_floor: false, table_ids: [] });
    expect(shop.app.session).toBeNull();
    // Going back to active reopens the account and keeps the old code, but she has to sign in and
    // claim tables again.
    expect(await save('active')).toMatchObject({
      is_active: 1,
      on_floor: false,
      table_ids: [],
      code: 'W001',
    });
  });

  it('lets others take the tables of a waiter whose account is switched off', async () => {
    const table_id = await (await restaurantOf(shop)).table('T1');
    const ann = await addWaiter(shop, 'Ann', [table_id]);
    const bob = await addWaiter(shop, 'Bob');
    await expect(bob.call('waiter.claimTable', { table_id })).rejects.toMatchObject({
      key: 'errors.waiters.table_taken',
    });
    // The account is switched off through the users channel here, without a change of employment
    // status, and her tables must come free all the same.
    await shop.call('users.setActive', { user_id: ann.id, active: false });
    await bob.call('waiter.claimTable', { table_id });
    // Ann is switched on again before the comparison, to show that the table stays with Bob.
    await shop.call('users.setActive', { user_id: ann.id, active: true });
    expect([await ann.tables(), await bob.tables()]).toEqual([[], ['T1']]);
  });
});

describe('shifts', () => {
  // The first row touches the stored shift and lasts exactly 24 hours, and both are allowed; one
  // millisecond more is too long. In the third row 17:59 at +01:00 is 16:59 UTC, a minute before
  // the stored shift ends.
  it.each([
    ['2030-01-01T17:00:00Z', '2030-01-02T17:00:00Z', null],
    ['2030-01-01T17:00:00Z', '2030-01-02T17:00:00.001Z', 'errors.waiters.shift_too_long'],
    ['2030-01-01T17:59:00+01:00', '2030-01-01T22:00:00Z', 'errors.waiters.shift_overlaps'],
    ['2030-01-01T20:00:00Z', '2030-01-01T20:00:00Z', 'errors.waiters.shift_ends_before'],
    ['tonight', '2030-01-01T20:00:00Z', 'errors.waiters.shift_times'],
  ])('after a shift from 9 to 17, one from %s to %s: %s', async (starts_at, ends_at, key) => {
    const { id: user_id } = await addWaiter(shop, 'Ann');
    const day = { user_id, starts_at: '2030-01-01T09:00:00Z', ends_at: '2030-01-01T17:00:00Z' };
    const { id } = await shop.call('waiters.saveShift', day);
    await shop.call('waiters.saveShift', { ...day, id, note: 'A shift does not overlap itself' });
    // Success becomes null and a failure becomes its key, so one expectation serves both kinds of
    // row.
    const refusal = await shop.call('waiters.saveShift', { user_id, starts_at, ends_at }).then(
      () => null,
      (failure) => failure.key,
    );
    expect(refusal).toBe(key);
    // The stored shift ends exactly at this moment and is therefore not listed, which leaves only
    // the new one to count.
    expect(await shop.call('waiters.shifts', { from: day.ends_at })).toHaveLength(key ? 0 : 1);
  });
});
