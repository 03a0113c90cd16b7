/*
 * Checks findSupervisors with a few invented roles and people, looking at who counts as a
 * supervisor and which actions are left without one.
 */
import { expect, test } from 'vitest';
import { findSupervisors } from './supervisors.ts';

/**
 * The floor role covers the five sale actions through its wildcard and safe covers only shift. The
 * cashier's sale.create is not an approving permission, so a cashier is no supervisor.
 */
const roles = [
  { code: 'floor', permissions: ['sale.*'] },
  { code: 'safe', permissions: ['cash.override_difference'] },
  { code: 'cashier', permissions: ['sale.create'] },
];
const person = (roles: string, changes = {}) => ({ roles, is_active: 1, has_pin: 1, ...changes });
const SALES = ['void', 'refund', 'discount', 'price', 'credit'];

// After the name come the people, the expected number of supervisors and the actions nobody can
// approve. In the last two rows the count stays 2: such a person is still listed, but leaves the
// sale actions unstaffed.
test.each([
  ['a group grant covers its group', [person('floor'), person('cashier')], 1, ['shift']],
  ['roles add up', [person('floor,safe')], 1, []],
  ['a super admin approves everything', [person('super_admin')], 1, []],
  ['a supervisor without a PIN covers nothing', [person('floor', { has_pin: 0 }), person('safe')], 2, SALES],
  ['nor does one who is switched off', [person('floor', { is_active: 0 }), person('safe')], 2, SALES],
])('%s', (_, people, count, unstaffed) => {
  // With these two modules on, six actions are in play: the five sale actions and shift.
  const moduleOn = (module: string) => module === 'pos' || module === 'cash';
  const found = findSupervisors(people, roles, moduleOn, { count_approval_above: 0 });
  expect(found.supervisors).toHaveLength(count);
  expect(found.unstaffed).toEqual(unstaffed);
});

test('stock counts need a supervisor only where the shop has a limit for them', () => {
  const unstaffed = (count_approval_above: number) =>
    findSupervisors([], roles, (module) => module === 'inventory', { count_approval_above }).unstaffed;
  // With nobody on staff, a limit of 0 leaves no action to cover, while 5000 brings in the stock
  // count.
  expect([unstaffed(0), unstaffed(5000)]).toEqual([[], ['count']]);
});
