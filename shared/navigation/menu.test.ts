/*
 * Checks the menu from its flat list to the marked entry: effectiveNav gathers the entries,
 * buildMenuTree folds them, isNavVisible filters them for a person and activeNavKey picks one for
 * a route. The cases run on the real business profiles and roles, so a change to those tables can
 * fail here too.
 */
import { describe, expect, test } from 'vitest';
import { BUSINESS_TYPES } from '../business/businessTypes.ts';
import { getProfile } from '../business/resolution.ts';
import { BUILT_IN_ROLES } from '../permissions/roles.ts';
import { activeNavKey, buildMenuTree, effectiveNav, flattenMenu } from './menu.ts';
import { navItems } from './navItems.ts';
import { isNavVisible } from './visibility.ts';

describe('the menu of a business', () => {
  test.each(BUSINESS_TYPES)('of type %s holds every entry once and ends alike', (type) => {
    const profile = getProfile(type);
    const keys = effectiveNav(profile, profile.modules).map((item) => item.key);
    expect(new Set(keys).size).toBe(keys.length);
    expect(keys.slice(-3)).toEqual(['users', 'audit', 'settings']);
    // effectiveNav inserts payments behind sales only when the profile does not list it; a profile
    // that does must place it there itself.
    expect(keys[keys.indexOf('sales') + 1]).toBe('payments');
    const folded = flattenMenu(buildMenuTree(effectiveNav(profile, profile.modules)));
    // Folding changes the order, so both lists are sorted; equal lists show that no entry was lost
    // or doubled.
    expect(folded.map((item) => item.key).sort()).toEqual(keys.sort());
  });

  test.each([
    ['bookshop', 'gym', ['gym']],
    // A bakery takes cakes ordered ahead, and a factory pays by the piece.
    ['bakery', 'production', ['production', 'materials', 'preorders', 'workers']],
  ] as const)('of type %s grows by what the module %s brings', (type, module, brought) => {
    const profile = getProfile(type);
    const keys = effectiveNav(profile, { ...profile.modules, [module]: true }).map((item) => item.key);
    expect(keys).toEqual(expect.arrayContaining([...brought]));
  });
});

test('a person sees what modules, rights and settings all allow', () => {
  const viewer = {
    modules: getProfile('warehouse').modules,
    settings: { inventory: { warehouses: false } },
    permissions: BUILT_IN_ROLES.get('warehouse_staff')!.permissions,
    isSuperAdmin: false,
  };
  const shown = (who: typeof viewer) =>
    navItems('inventory', 'transfers', 'batches', 'users')
      .filter((item) => isNavVisible(item, who))
      .map((item) => item.key);
  // The warehouses setting alone holds transfers back, as the next check shows by switching it on.
  expect(shown(viewer)).toEqual(['inventory']);
  expect(shown({ ...viewer, settings: { inventory: { warehouses: true } } })).toEqual([
    'inventory',
    'transfers',
  ]);
  // Being super admin makes up for missing permissions only: users appears, while transfers still
  // waits for its setting.
  expect(shown({ ...viewer, isSuperAdmin: true })).toEqual(['inventory', 'users']);
});

test('an entry whose head the person lacks stays at the top of the menu', () => {
  const tree = buildMenuTree(navItems('promotions', 'accounting', 'reports'));
  // Accounting comes before its head in the input and still folds under it, because children are
  // looked up by key and not by position.
  expect(tree.map((item) => [item.key, item.children?.map((child) => child.key)])).toEqual([
    ['promotions', undefined],
    ['reports', ['accounting']],
  ]);
});

// A matching parameter adds 1000 to the score, far more than the length of such routes. A prefix
// counts only up to a slash, so "/inventory-report" is not under "/inventory", and "/" matches
// nothing but itself.
test.each([
  ['/customers', '?view=loyalty', 'loyalty'],
  ['/customers', '', 'customers'],
  ['/inventory/transfers/new', '', 'transfers'],
  ['/inventory-report', '', null],
  ['/', '', 'dashboard'],
])('the route %s%s marks %s', (pathname, search, key) => {
  const items = navItems('dashboard', 'customers', 'loyalty', 'inventory', 'transfers');
  expect(activeNavKey(items, pathname, search)).toBe(key);
});
