/*
 * Changes who works in the shop and what their roles allow, and tries whether people can sign in.
 * The owner makes the changes, and once a call has succeeded its outcome is copied to
 * trading.people or trading.roles. signIn then relies on the works flag that is kept there.
 */
import type { ChangingShop } from '../changingShop.ts';
import { SHOP_PASSWORD } from '../shop.ts';

const RIGHTS = [
  'pos.use',
  'sale.create',
  'sale.view',
  'cash.shift',
  'sale.discount',
  'users.manage',
  'settings.manage',
  'backup.manage',
  'customer.view',
  'sale.void',
  'sale.refund',
] as const;

export async function changePeople(trading: ChangingShop) {
  // Names listed twice are drawn twice as often: roles and role have two chances in six each, add
  // and switch one.
  const what = trading.random.pick(['add', 'roles', 'roles', 'switch', 'role', 'role'] as const);
  trading.log.push(what);
  if (what === 'role') {
    const own = Object.keys(trading.roles).filter((code) => code.startsWith('own'));
    // Up to two codes that begin with "own" lead to a new one numbered by their count: none gives
    // own0, two give own2. From three on, an existing role gets new permissions.
    const code = own.length > 2 ? trading.any(own)! : `own${own.length}`;
    const permissions = RIGHTS.filter(() => trading.chance(0.5));
    const id = trading.till.value<number | undefined>('SELECT id FROM roles WHERE code = ?', code);
    // The id is sent only if the role exists already. Spreading undefined adds nothing, so a new
    // role goes out without one.
    await trading.call('owner', 'roles.save', { ...(id && { id }), code, name: code, permissions });
    trading.roles[code] = [...permissions];
    return;
  }
  // The Set removes a double draw: cashier twice gives just one code. Being a function, it draws
  // only in the branches that need roles.
  const codes = () => [
    ...new Set([
      trading.any(Object.keys(trading.roles).filter((code) => code !== 'super_admin'))!,
      trading.any(['cashier', 'manager', 'accountant'])!,
    ]),
  ];
  // Once there are eight people, "add" falls through and changes somebody's roles instead.
  if (what === 'add' && trading.people.length < 8) {
    const username = `person${trading.people.length}`;
    const role_codes = codes();
    const { id } = await trading.call('owner', 'users.save', {
      username,
      full_name: username,
      password: SHOP_PASSWORD,
      role_codes,
    });
    trading.people.push({ username, id, roles: role_codes, works: true });
    return;
  }
  // The owner is left out, because these calls are made in that name and would fail without the
  // account or its rights.
  const person = trading.any(trading.people.filter(({ username }) => username !== 'owner'))!;
  if (what === 'switch') {
    await trading.call('owner', 'users.setActive', { user_id: person.id, active: !person.works });
    person.works = !person.works;
    return;
  }
  const role_codes = codes();
  await trading.call('owner', 'users.save', {
    id: person.id,
    username: person.username,
    full_name: person.username,
    role_codes,
    is_active: person.works,
  });
  person.roles = role_codes;
}

export async function signIn(trading: ChangingShop) {
  const person = trading.any(trading.people)!;
  // Both expected refusals count as false. Any other error keeps its code, so it can't equal the
  // works flag and is reported.
  const reply = await trading.shop
    .call('auth.loginPassword', { username: person.username, password: SHOP_PASSWORD }, { as: null })
    .then(
      () => true,
      (error) =>
        error.code === 'invalid_credentials' || error.code === 'user_inactive' ? false : error.code,
    );
  if (reply !== person.works)
    trading.say(`${person.username} signs in: ${reply}, works here: ${person.works}`);
}
