/*
 * Tests who may change which account, role and branch, by calling the channels as different people
 * of a small shop. Calls go out as the owner, a super admin, unless "as" names somebody else; the
 * manager stands for a person who manages people but holds fewer rights. Every test gets a new
 * shop, so the accounts, roles and settings that one makes never reach the next. Refusals are
 * matched by their code or message key, not by their wording.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { ChannelInput } from '../../ipc/schemas/index.ts';
import { openShop, SHOP_PASSWORD, type Shop, type ShopPerson } from '../../testing/shop.ts';

/** The manager is given the right to manage people, so that there is somebody who may and is no super admin. */
let shop: Shop;
// The grant is renewed for each test, because each one starts from a new database.
beforeEach(async () => {
  shop = openShop();
  await grant('manager', 'users.manage');
});
afterEach(() => shop.close());

const idOf = (person: ShopPerson) => shop.ctx(person).user!.id;
const roleOf = async (code: string) => (await shop.call('roles.list')).find((role) => role.code === code)!;

/**
 * Saving a role replaces its whole list of permissions, so the present ones are read first and
 * sent along with the new ones.
 */
async function grant(code: string, ...more: string[]) {
  const { id, name, permissions } = await roleOf(code);
  await shop.call('roles.save', { id, name, permissions: [...permissions, ...more] });
}

/**
 * A person who can be saved as they are. What is given overrides a field, and an added id turns
 * the new account into a change of an existing one.
 */
const person = (given: Partial<ChannelInput<'users.save'>> = {}) => ({
  username: 'tolu',
  full_name: 'Tolu Ade',
  password: SHOP_PASSWORD,
  role_codes: ['cashier'],
  ...given,
});

describe('a person', () => {
  it('keeps what is not sent: the password, the PIN, the language, and roles beyond the rights of whoever saves them', async () => {
    // Lifts the auditor role above the manager's own rights, so that the manager could not hand it
    // out anew.
    await grant('auditor', 'record.purge', 'backup.manage');
    const { id } = await shop.call(
      'users.save',
      person({ role_codes: ['auditor'], pin: '5501', language: 'fr' }),
    );
    // Leaves out password, PIN and language. The auditor role is sent although it is beyond the
    // manager, and passes because the person holds it already; only the cashier role is new.
    const changed = { id, username: 'tolu', full_name: 'Tolu A.', role_codes: ['auditor', 'cashier'] };
    const { users } = await shop.call('users.save', changed, { as: 'manager' });
    expect(users.find((user) => user.id === id)).toMatchObject({
      full_name: 'Tolu A.',
      has_password: 1,
      has_pin: 1,
      language: 'fr',
      roles: expect.stringContaining('auditor'),
    });
    // The list may tell that a password or PIN exists, but no scrypt hash may travel with it.
    expect(JSON.stringify(users)).not.toContain('scrypt');
  });

  // Each row spoils one thing about an otherwise valid person, so the refusal can only come from
  // that.
  it.each<[string, Partial<ChannelInput<'users.save'>>, object]>([
    ['a name that is taken', { username: 'cashier' }, { key: 'errors.auth.username_already_taken' }],
    ['neither password nor PIN', { password: null }, { key: 'errors.auth.set_password_pin_new_user' }],
    ['a role that is none', { role_codes: ['pirate'] }, { key: 'errors.auth.assign_least_one_role' }],
    ['the keys of the business', { role_codes: ['super_admin'] }, { code: 'forbidden' }],
    ['more than the giver holds', { role_codes: ['administrator'] }, { code: 'forbidden' }],
    ['a branch that is none', { branch_ids: [99] }, { key: 'errors.missing.branch' }],
    ['an id that names nobody', { id: 999 }, { code: 'not_found' }],
  ])('is not saved with %s', async (_, given, refusal) => {
    // The count of audit entries has to be the same afterwards: a refused save must not leave a
    // record of a change that never took place.
    const before = shop.db.prepare('SELECT COUNT(*) AS entries FROM audit_logs').get();
    // Saved as the manager, since two of the rows are about handing out roles beyond the giver's
    // own; the owner holds the highest role and would not test that.
    await expect(shop.call('users.save', person(given), { as: 'manager' })).rejects.toMatchObject(refusal);
    expect(shop.db.prepare('SELECT COUNT(*) AS entries FROM audit_logs').get()).toEqual(before);
  });

  // The manager has the right to manage people, yet the owner's role is beyond theirs. Each way to
  // get at the account is tried: PIN, password, switching it off, and a save with a lesser role.
  it('cannot be taken over, switched off or demoted by somebody with fewer rights', async () => {
    const user_id = idOf('owner');
    const forbidden = { code: 'forbidden', key: 'errors.auth.role_beyond_your_own' };
    const as = { as: 'manager' } as const;
    await expect(shop.call('users.setPin', { user_id, pin: '4321' }, as)).rejects.toMatchObject(forbidden);
    await expect(shop.call('users.setPassword', { user_id, password: 'mine now' }, as)).rejects.toMatchObject(
      forbidden,
    );
    await expect(shop.call('users.setActive', { user_id, active: false }, as)).rejects.toMatchObject(
      forbidden,
    );
    const demoted = { id: user_id, username: 'owner', full_name: 'Ada', role_codes: ['cashier'] };
    await expect(shop.call('users.save', demoted, as)).rejects.toMatchObject(forbidden);
  });

  it('stays super admin for as long as nobody else is one', async () => {
    const own = { id: idOf('owner'), username: 'owner', full_name: 'Ada Owner' };
    const last = { key: 'errors.auth.last_super_admin' };
    // A function rather than a single call, because the same request is made twice: refused while
    // the owner is the only super admin, accepted once Tolu is another.
    const stepDown = () => shop.call('users.save', { ...own, role_codes: ['cashier'] });
    await expect(stepDown()).rejects.toMatchObject(last);
    // Keeping the role does not help if the account is switched off, since that too would leave
    // the shop without a super admin in use.
    const off = { ...own, role_codes: ['super_admin'], is_active: false };
    await expect(shop.call('users.save', off)).rejects.toMatchObject(last);
    await shop.call('users.save', person({ role_codes: ['super_admin'] }));
    await stepDown();
  });

  it('changes their own secrets with either of them', async () => {
    const as = { as: 'cashier' } as const;
    await expect(shop.call('auth.changePin', { current: '0000', pin: '7777' }, as)).rejects.toMatchObject({
      code: 'invalid_credentials',
    });
    // The password allows a new PIN, and that new PIN then allows a new password. Each step
    // therefore also proves that the one before it was really saved.
    await shop.call('auth.changePin', { current: SHOP_PASSWORD, pin: '7777' }, as);
    await shop.call('auth.changePassword', { current: '7777', password: 'new password' }, as);
    // Called with nobody signed in; it would throw if the new password had not been stored.
    await shop.call('auth.loginPassword', { username: 'cashier', password: 'new password' }, { as: null });
  });

  it('cannot be locked out by whoever finds their screen open', async () => {
    const id = idOf('owner');
    const refused = { key: 'errors.auth.own_secret_under_account' };
    // The channels for managing people do not ask for the current secret, so they refuse one's own
    // account, even to a super admin. Changing one's own goes through auth.changePin and
    // auth.changePassword.
    await expect(shop.call('users.setPin', { user_id: id, pin: '4321' })).rejects.toMatchObject(refused);
    const own = { id, username: 'owner', full_name: 'Ada Owner', role_codes: ['super_admin'] };
    await expect(shop.call('users.save', { ...own, password: 'mine now' })).rejects.toMatchObject(refused);
  });

  it('who manages people hears at once that a PIN is another’s too, and nobody else does', async () => {
    const { pin_taken } = await shop.call('users.save', person({ pin: '2222' }));
    // The cashier picks the PIN that Tolu has just been given. The change goes through, but the
    // answer is false because the cashier does not manage people.
    const changed = await shop.call('auth.changePin', { current: '3333', pin: '2222' }, { as: 'cashier' });
    expect([pin_taken, changed.pin_taken]).toEqual([true, false]);
  });
});

describe('a role', () => {
  it('keeps only grants that open something, and never passes on more than its giver holds', async () => {
    const save = (permissions: string[], as: ShopPerson = 'owner') =>
      shop.call('roles.save', { name: `Role ${permissions}`, permissions }, { as });
    // The CRM grant alone opens nothing and is dropped, which leaves sale.view. The code still
    // shows both, because it is made from the role's name, and that name lists what was asked for.
    const [role] = (await save(['crm.view_my', 'sale.view'])).filter(({ name }) => name.includes('crm'));
    expect(role).toMatchObject({ code: 'role_crm_view_my_sale_view', permissions: ['sale.view'] });
    // A right that only widens another is refused when the one it widens is missing.
    await expect(save(['sale.view_all'])).rejects.toMatchObject({ key: 'errors.auth.view_needs_open' });
    await expect(save(['sale.fly'])).rejects.toMatchObject({ key: 'errors.auth.unknown_permissions' });
    // The wildcard is measured by everything it covers, which is more than the manager holds.
    await expect(save(['sale.*'], 'manager')).rejects.toMatchObject({ code: 'forbidden' });
    await expect(save(['backup.manage'], 'manager')).rejects.toMatchObject({ code: 'forbidden' });
  });

  it('gives up one right together with what only widened that', async () => {
    const { id, name, permissions } = await roleOf('cashier');
    // Takes away one right only; the two delivery rights are still in the list that is sent.
    const without = permissions.filter((code) => code !== 'sale.view');
    await shop.call('roles.save', { id, name, permissions: without });
    const left = (await roleOf('cashier')).permissions;
    // Lists what the role had before and has no longer: the right left out and the two that go
    // with it.
    expect(permissions.filter((code) => !left.includes(code))).toEqual([
      'delivery.view_all',
      'delivery.view_my',
      'sale.view',
    ]);
  });

  it('goes only when it is the shop’s own and nobody holds it, and its name stays taken', async () => {
    const roles = await shop.call('roles.save', { name: 'Bar & Grill', permissions: ['sale.view'] });
    const { id } = roles.find((role) => role.code === 'bar_grill')!;
    const { id: userId } = await shop.call('users.save', person({ role_codes: ['bar_grill'] }));
    // Tolu is the one holder, and the refusal gives that number.
    await expect(shop.call('roles.delete', { id })).rejects.toMatchObject({ params: { holders: '1' } });
    // Saving Tolu again with the default roles swaps this one for cashier, so nobody holds it and
    // it can go.
    await shop.call('users.save', person({ id: userId }));
    await shop.call('roles.delete', { id });
    // The code bar_grill stays reserved after the role is deleted, so the same name cannot come
    // back as another role.
    await expect(shop.call('roles.save', { name: 'Bar & Grill', permissions: [] })).rejects.toMatchObject({
      key: 'errors.auth.role_code_already_exists',
    });
    await shop.call('roles.save', { name: 'Approver', permissions: [] });
    // Nobody holds the approver role; what keeps it from being deleted is that an approval level
    // names it.
    const level = { name: 'First', role_codes: ['approver'], permissions: [], min_amount: 0 };
    const requisition = { enabled: true, min_amount: 0, distinct_approvers: false, levels: [level] };
    await shop.call('settings.update', { approval_workflows: { requisition } });
    const approverId = (await roleOf('approver')).id;
    await expect(shop.call('roles.delete', { id: approverId })).rejects.toMatchObject({
      key: 'errors.auth.role_approves',
    });
    // A role that comes with the shop cannot be deleted.
    const { id: builtIn } = await roleOf('cashier');
    await expect(shop.call('roles.delete', { id: builtIn })).rejects.toMatchObject({ code: 'validation' });
  });
});

it('a branch begins with a store of its own', async () => {
  // Saving a branch needs this module, so it is switched on first.
  await shop.call('settings.update', { modules: { multi_branch: true } });
  // The spaces and small letters are deliberate: the stored code is APT and the name Airport, and
  // the store's code and name are built from these cleaned values.
  const branches = await shop.call('branches.save', { code: ' apt ', name: ' Airport ' });
  const { id } = branches.find((branch) => branch.code === 'APT')!;
  expect(shop.db.prepare('SELECT code, name, purpose FROM warehouses WHERE branch_id = ?').get(id)).toEqual({
    code: 'APT-MAIN',
    name: 'Airport Store',
    purpose: 'selling',
  });
});
