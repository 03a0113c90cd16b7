/*
 * Runs sign-in, branch and outlet switching through the real dispatcher against a freshly opened
 * shop. Requests made with ask share the session of this computer's window, while shop.call does
 * the preparing and plays the other till without replacing that session. Many tests therefore sign
 * in with a PIN, act, and then look at shop.app.session or at the audit log. In these tests 1111
 * is the owner, 2222 the manager and 3333 the cashier. The passing of a day is imitated by dating
 * the audit entries back.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { addIds } from '../../db/madeHere.ts';
import type { Channel } from '../../ipc/contract.ts';
import { dispatch } from '../../ipc/dispatch.ts';
import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { runWithPlatform } from '../../platform/platform.ts';
import { addRow } from '../../testing/addRow.ts';
import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

/**
 * Opened anew for each test, since the tests change names, branches and shifts that others count
 * on.
 */
let shop: Shop;
beforeEach(() => {
  shop = openShop();
});
afterEach(() => shop.close());

const idOf = (person: ShopPerson) => shop.ctx(person).user!.id;
const anything = expect.anything();

/** Asks from this computer's own window, whose session lasts from one request to the next. */
function ask<C extends Channel>(channel: C, payload?: ChannelInput<C>) {
  return runWithPlatform(shop.platform, () => dispatch(shop.app, channel, payload));
}

/**
 * Used with toMatchObject, so the error's code is compared and its message is left open.
 */
const refused = (code: string) => ({ ok: false, error: { code } });
/**
 * Entries come oldest first, with their JSON already parsed, so a test can compare the whole order
 * of events.
 */
const trail = (action: string) =>
  shop.db
    .prepare<{ user_id: number | null; entity_id: string; after_json: string }>(
      'SELECT user_id, entity_id, after_json FROM audit_logs WHERE action = ? ORDER BY id',
    )
    .all(action)
    .map(({ after_json, ...entry }) => ({ ...entry, after: JSON.parse(after_json) }));

/**
 * Each person added here gets the same password and the cashier role, so a test that tells people
 * apart by password must set another one first.
 */
const addPerson = (username: string, pin: string) =>
  shop
    .call('users.save', {
      username,
      full_name: username,
      password: SHOP_PASSWORD,
      pin,
      role_codes: ['cashier'],
    })
    .then(({ id }) => id);

describe('signing in', () => {
  it('takes the name in any case, and begins a session that a sign-out ends', async () => {
    // The spaces and the capital are trimmed and lowered before the comparison, and the session
    // carries the name as it is stored.
    expect(await ask('auth.loginPassword', { username: ' Owner ', password: SHOP_PASSWORD })).toMatchObject({
      ok: true,
      data: { session: { username: 'owner', is_super_admin: true, branch_id: shop.branchId } },
    });
    expect(await ask('users.names')).toMatchObject({ ok: true });
    await ask('auth.logout');
    expect(await ask('users.names')).toMatchObject(refused('unauthenticated'));
    // Asking for the session needs nobody signed in: it answers with null, while users.names is
    // refused.
    expect(await ask('auth.session')).toMatchObject({ ok: true, data: { session: null, modules: anything } });
  });

  it('knows a name in another script by its capital letters too', async () => {
    const id = await addPerson('anna', '5501');
    // Written straight into the row, with a capital first letter. Neither spelling typed below
    // equals it, so both sign-ins succeed just when the two sides are lowered alike.
    shop.db.prepare('UPDATE users SET username = ? WHERE id = ?').run('Анна', id);
    expect(await ask('auth.loginPassword', { username: 'анна', password: SHOP_PASSWORD })).toMatchObject({
      data: { session: { id } },
    });
    expect(await ask('auth.loginPin', { username: 'АННА', pin: '5501' })).toMatchObject({
      data: { session: { id } },
    });
  });

  it('tells two people of one name apart by their passwords', async () => {
    const id = await addPerson('second', '5501');
    // Without this both people would have SHOP_PASSWORD, both would match, and the first of them
    // would be taken each time.
    await shop.call('users.setPassword', { user_id: id, password: 'another secret' });
    // Brought together by two computers that worked apart, or by a restored backup.
    shop.db.prepare(`UPDATE users SET username = 'cashier' WHERE id = ?`).run(id);
    for (const [password, person] of [
      ['another secret', id],
      [SHOP_PASSWORD, idOf('cashier')],
    ] as const)
      expect(await ask('auth.loginPassword', { username: 'cashier', password })).toMatchObject({
        data: { session: { id: person } },
      });
  });

  it('leaves the session as it was when refused, and writes the name down but never what was typed', async () => {
    // Somebody has to be signed in first, or there would be no session for the two refusals to
    // leave alone.
    await ask('auth.loginPin', { pin: '3333' });
    expect(await ask('auth.loginPassword', { username: 'owner', password: 'letmein!' })).toMatchObject(
      refused('invalid_credentials'),
    );
    expect(await ask('auth.loginPin', { pin: '9876' })).toMatchObject(refused('invalid_credentials'));
    expect(shop.app.session?.username).toBe('cashier');
    // user_id is null although the cashier is signed in at this window: a refused attempt is not
    // put down to whoever has the session. Without a typed name the entry is filed under 'pin'.
    expect(trail('auth.login_failed')).toMatchObject([
      { user_id: null, entity_id: 'owner', after: { method: 'password' } },
      { user_id: null, entity_id: 'pin', after: { method: 'pin' } },
    ]);
    const written = JSON.stringify(
      shop.db.prepare('SELECT entity_id, before_json, after_json FROM audit_logs').all(),
    );
    // The word scrypt begins each stored hash, so this also catches a user's row that was copied
    // into the log with its hashes.
    expect(written).not.toMatch(/letmein!|9876|scrypt/);
  });

  it('asks two people with one PIN for their names', async () => {
    const id = await addPerson('tolu', '3333');
    expect(await ask('auth.loginPin', { pin: '3333' })).toMatchObject(refused('pin_shared'));
    // With a user_id only that person's PIN is tried, so the cashier's equal one no longer stands
    // in the way.
    expect(await ask('auth.loginPin', { pin: '3333', user_id: id })).toMatchObject({
      data: { session: { username: 'tolu' } },
    });
  });

  it('ends the session of a person who is switched off from another till', async () => {
    await ask('auth.loginPin', { pin: '3333' });
    await shop.call('users.setActive', { user_id: idOf('cashier'), active: false });
    // The window is told at once, and the next request is refused even if it did not listen.
    expect(shop.platform.sent).toContainEqual({ channel: 'event.sessionExpired', payload: {} });
    expect(await ask('users.names')).toMatchObject(refused('unauthenticated'));
    // The PIN is right, so the answer is user_inactive; a wrong one would give
    // invalid_credentials, since activity is asked after the match.
    expect(await ask('auth.loginPin', { pin: '3333' })).toMatchObject(refused('user_inactive'));
  });

  it('gives the signed-in person the rights of their role as soon as it changes', async () => {
    await ask('auth.loginPin', { pin: '3333' });
    expect(await ask('categories.save', { name: 'Tea' })).toMatchObject(refused('forbidden'));
    const role = (await shop.call('roles.list')).find(({ code }) => code === 'cashier')!;
    const { id, name, permissions } = role;
    await shop.call('roles.save', {
      id,
      name,
      permissions: [...permissions, 'product.edit', 'product.view'],
    });
    // No new sign-in lies between the two attempts, so the running session must have taken up the
    // changed role.
    expect(await ask('categories.save', { name: 'Tea' })).toMatchObject({ ok: true });
  });
});

it('works in a branch and outlet that are the person’s own, and chooses the outlet anew with the branch', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const airport = (await shop.call('branches.save', { code: 'APT', name: 'Airport' })).find(
    ({ code }) => code === 'APT',
  )!;
  const outlet = addRow(shop.db, 'warehouses', {
    branch_id: shop.branchId,
    name: 'Kiosk',
    purpose: 'selling',
    is_active: 1,
  });
  const cashier = { id: idOf('cashier'), username: 'cashier', full_name: 'Chi', role_codes: ['cashier'] };
  // A person without any branch of their own may work in all of them, and then the switch to the
  // airport below would be allowed.
  await shop.call('users.save', { ...cashier, branch_ids: [shop.branchId] });
  await ask('auth.loginPin', { pin: '3333' });

  // Two outlets are offered and none is chosen yet. The empty object leaves the first one's
  // content open.
  expect(shop.app.session).toMatchObject({ outlet_id: null, outlets: [{}, { id: outlet }] });
  await ask('auth.switchOutlet', { outlet_id: outlet });
  expect(shop.app.session?.outlet_id).toBe(outlet);
  expect(await ask('auth.switchOutlet', { outlet_id: 999 })).toMatchObject(refused('invalid'));
  expect(await ask('auth.switchBranch', { branch_id: airport.id })).toMatchObject(refused('forbidden'));
  // Neither the unknown outlet nor the forbidden branch has touched the choice made before.
  expect(shop.app.session?.outlet_id).toBe(outlet);
  // The same branch as before, yet the outlet is given up, because switchBranch builds the session
  // without a preferred one.
  await ask('auth.switchBranch', { branch_id: shop.branchId });
  expect(shop.app.session?.outlet_id).toBeNull();
});

it('begins in the branch where the computer’s drawer sells, unless the person works elsewhere', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
  const airport = branches.find(({ code }) => code === 'APT')!.id;
  // Signs in and tells where that person begins. It also replaces the session, so later requests
  // come from the person asked about last.
  const branchOf = async (pin: string) => {
    await ask('auth.loginPin', { pin });
    return shop.app.session?.branch_id;
  };
  const till = tillOf(shop);
  // No drawer has been opened here yet, so the shop's first branch is where people begin.
  expect(await branchOf('3333')).toBe(shop.branchId);

  // The shift was opened before anybody noticed.
  const cleaning = await till.product({ product_type: 'service' });
  await ask('cash.openShift', { opening_float: 0 });
  await ask('auth.switchBranch', { branch_id: airport });
  // This first sale takes the open shift along to the airport, which makes the airport the branch
  // of this computer's drawer.
  await ask('sales.checkout', { lines: [till.line(cleaning)], payments: [till.pay('cash', 1000)] });
  // The cashier begins there by having changed the branch today, the owner just because the drawer
  // sells there.
  expect([await branchOf('3333'), await branchOf('1111')]).toEqual([airport, airport]);
  expect(till.value(`SELECT branch_id FROM audit_logs WHERE action = 'auth.login' ORDER BY id DESC`)).toBe(
    airport,
  );

  // Others do too, also after somebody from another branch has helped out.
  const drawer = { user_id: idOf('owner'), device_id: shop.platform.deviceId(), status: 'closed' } as const;
  addRow(shop.db, 'cash_shifts', { ...drawer, branch_id: airport });
  // The owner's latest shift here is now one for the shop's branch, but it is closed, and the
  // cashier's open drawer still sells at the airport.
  const help = addRow(shop.db, 'cash_shifts', { ...drawer, branch_id: shop.branchId });
  expect(await branchOf('2222')).toBe(airport);
  // The two rows were added one after the other, so the airport one has the id just before help.
  shop.db.exec(`DELETE FROM cash_shifts WHERE id IN (${help - 1}, ${help})`);

  // The owner once enters what the other branch has sold.
  await branchOf('1111');
  await ask('auth.switchBranch', { branch_id: shop.branchId });
  await ask('cash.openShift', { opening_float: 0 });
  // Each keeps to their own place: the cashier changed to the airport today, and the owner changed
  // back and has a drawer open.
  expect([await branchOf('3333'), await branchOf('1111')]).toEqual([airport, shop.branchId]);

  // Who changed the branch goes on in it, also without a sale, until the next day.
  expect(await branchOf('2222')).toBe(shop.branchId);
  // The manager has no drawer open, so nothing but this change can bring them back to the airport
  // at the next sign-in.
  await ask('auth.switchBranch', { branch_id: airport });
  expect([await branchOf('1111'), await branchOf('2222')]).toEqual([shop.branchId, airport]);
  // Ages the entries instead of moving the clock. No change counts as made today any more, and the
  // manager follows the computer again.
  shop.db.exec(`UPDATE audit_logs SET created_at = '2026-01-01T00:00:00.000Z'`);
  expect(await branchOf('2222')).toBe(shop.branchId);

  // A computer that takes a lost one's place stands in its branch.
  shop.db.exec(`UPDATE cash_shifts SET device_id = 'lost', branch_id = ${airport}`);
  // Rows of the device 'lost' now count as made here, so the cashier's open shift at the airport
  // is found although it names another device.
  addIds(shop.db, 'device.replaced', ['lost']);
  expect(await branchOf('3333')).toBe(airport);
});

it('begins where somebody has said that an office stands, also after a day of work for another branch', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
  const airport = branches.find(({ code }) => code === 'APT')!.id;
  const signIn = async (pin: string) => {
    await ask('auth.loginPin', { pin });
    // The second value is the branch that somebody has said the computer stands in, and null until
    // then, wherever the person begins.
    return [shop.app.session?.branch_id, shop.app.bootstrap().computer_branch];
  };
  const nextDay = () => shop.db.exec(`UPDATE audit_logs SET created_at = '2026-01-01T00:00:00.000Z'`);
  expect(await signIn('1111')).toEqual([shop.branchId, null]);
  // Without stands_here the change holds for this person and this day: airport today, the shop's
  // branch tomorrow.
  await ask('auth.switchBranch', { branch_id: airport });
  expect(await signIn('1111')).toEqual([airport, null]);
  nextDay();
  expect(await signIn('1111')).toEqual([shop.branchId, null]);

  await ask('auth.switchBranch', { branch_id: airport, stands_here: true });
  // Going back to work for the other branch does not take back what was said about where the
  // computer stands.
  await ask('auth.switchBranch', { branch_id: shop.branchId });
  nextDay();
  expect([await signIn('1111'), await signIn('2222')]).toEqual([
    [airport, airport],
    [airport, airport],
  ]);
  const manager = { id: idOf('manager'), username: 'manager', full_name: 'Musa', role_codes: ['manager'] };
  // The airport is no longer among the manager's branches, so they begin in their own one, while
  // the computer still stands at the airport.
  await shop.call('users.save', { ...manager, branch_ids: [shop.branchId] });
  expect(await signIn('2222')).toEqual([shop.branchId, airport]);
});

it('counts the cash of each branch in a shift of its own', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const branches = await shop.call('branches.save', { code: 'APT', name: 'Airport' });
  const airport = branches.find(({ code }) => code === 'APT')!.id;
  const till = tillOf(shop);
  const cleaning = await till.product({ product_type: 'service' });
  const sell = () =>
    ask('sales.checkout', { lines: [till.line(cleaning)], payments: [till.pay('cash', 1000)] });
  await ask('auth.loginPin', { pin: '3333' });
  await ask('cash.openShift', { opening_float: 5000 });
  // Nothing was sold yet: it was opened in the wrong branch.
  await ask('auth.switchBranch', { branch_id: airport });
  expect(await sell()).toMatchObject({ ok: true });

  await ask('auth.switchBranch', { branch_id: shop.branchId });
  // The only shift has gone to the airport, so this branch has none until one is opened with 2000.
  // After one sale it expects 2000 + 1000 = 3000.
  expect(await sell()).toMatchObject(refused('no_shift'));
  await ask('cash.openShift', { opening_float: 2000 });
  await sell();
  expect(await ask('cash.closeShift', { actual_cash: 3000 })).toMatchObject({ data: { expectedCash: 3000 } });
  // Closing takes the shift of the branch in use, so the cashier must go back before the airport's
  // one can be counted.
  await ask('auth.switchBranch', { branch_id: airport });
  expect(await ask('cash.closeShift', { actual_cash: 6000 })).toMatchObject({ data: { expectedCash: 6000 } });
  const shifts = (branch_id: number) =>
    shop.db.prepare('SELECT expected_cash, difference FROM cash_shifts WHERE branch_id = ?').all(branch_id);
  // toEqual with a single row also proves that no second shift was left in either branch.
  expect(shifts(shop.branchId)).toEqual([{ expected_cash: 3000, difference: 0 }]);
  expect(shifts(airport)).toEqual([{ expected_cash: 6000, difference: 0 }]);
});

it('leaves a branch that has closed with its empty warehouse, once nobody works only there', async () => {
  await shop.call('settings.update', { modules: { multi_branch: true } });
  const mall = { code: 'MALL', name: 'Mall' };
  const { id } = (await shop.call('branches.save', mall)).find(({ code }) => code === 'MALL')!;
  const manager = { id: idOf('manager'), username: 'manager', full_name: 'Musa', role_codes: ['manager'] };
  await shop.call('users.save', { ...manager, branch_ids: [shop.branchId, id] });
  const cashier = { id: idOf('cashier'), username: 'cashier', full_name: 'Chi', role_codes: ['cashier'] };
  // The cashier is given no other branch, which is what must hold up the closing below.
  await shop.call('users.save', { ...cashier, branch_ids: [id] });

  await ask('auth.loginPin', { pin: '2222' });
  await ask('auth.switchBranch', { branch_id: id });
  // Today's change and an open drawer now both point the manager to the mall, the strongest
  // reasons to begin there.
  await ask('cash.openShift', { opening_float: 0 });
  await ask('auth.loginPin', { pin: '1111' });
  await ask('auth.switchBranch', { branch_id: id });
  const closeBranch = () => ask('branches.save', { ...mall, id, is_active: false });
  // The refusal names the person who would be left without a branch; Chi is the cashier's full
  // name.
  expect(await closeBranch()).toMatchObject({ error: { message: expect.stringContaining('Chi') } });
  await shop.call('users.save', { ...cashier, branch_ids: [id, shop.branchId] });
  await closeBranch();
  // The owner was working in the mall while closing it, and is moved without signing in again.
  expect(shop.app.session?.branch_id).toBe(shop.branchId);
  // Even the manager, whose drawer is still open in the mall, begins in a branch that is open.
  for (const pin of ['2222', '3333']) {
    await ask('auth.loginPin', { pin });
    expect(shop.app.session?.branch_id).toBe(shop.branchId);
  }
  const warehouse = () => tillOf(shop).value('SELECT is_active FROM warehouses WHERE branch_id = ?', id);
  expect(warehouse()).toBe(0);

  const till = tillOf(shop);
  await ask('auth.loginPin', { pin: '1111' });
  await ask('branches.save', { ...mall, id, is_active: true });
  // Opening the branch again brings back the warehouse that was closed with it.
  expect(warehouse()).toBe(1);
  const { id: product_id } = await till.product();
  const warehouse_id = till.value('SELECT id FROM warehouses WHERE branch_id = ?', id);
  await shop.call('inventory.adjust', { product_id, warehouse_id, quantity: 3, reason: 'adjustment' });
  await closeBranch();
  // With 3 pieces in stock the warehouse stays active although its branch closes; the empty one
  // above did not.
  expect(warehouse()).toBe(1);
});
