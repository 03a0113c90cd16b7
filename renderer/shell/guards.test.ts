/*
 * Checks the page guards from two sides: that guardOf finds the right guard for a path or refuses
 * one it does not know, and that closedBy tells what, if anything, closes a page.
 */
import { expect, test } from 'vitest';
import { closedBy, guardOf, type PageGuard } from '../core/pages.ts';
import { ROUTES } from '../pages/routes.ts';

test('every page stands behind a guard', () => {
  // The call is wrapped in a function so that the matcher can catch what it throws, and the path
  // goes along as the message to name the failing route.
  for (const route of ROUTES) expect(() => guardOf(route), route.path).not.toThrow();
});

test.each([
  ['/products/:id', { module: 'products', permission: 'product.view' }],
  ['/inventory/transfers/new', { module: 'inventory', permission: 'inventory.transfer' }],
  ['/settings/*', { permission: 'settings.manage' }],
  ['/', { permission: 'dashboard.view' }],
])('%s is guarded as its menu entry is', (path, guard) => {
  expect(guardOf({ path })).toEqual(guard);
});

test('an address outside the menu does not open unguarded', () => {
  expect(() => guardOf({ path: '/secrets' })).toThrow('guard');
});

// null means open. Where module and permission are both lacking the module is named, and where the
// second guard under "or" fails too, the first one's reason stands.
test.each<[string, PageGuard, ReturnType<typeof closedBy>]>([
  ['without conditions', {}, null],
  ['with its module on and its permission held', { module: 'crm', permission: 'crm.view' }, null],
  ['with one of its modules on', { anyModule: ['gym', 'crm'] }, null],
  ['with none of its modules on', { anyModule: ['gym', 'kds'] }, 'module'],
  ['with its module on but none of the others', { module: 'crm', anyModule: ['gym', 'kds'] }, 'module'],
  ['whose permission is missing', { module: 'crm', permission: 'crm.manage' }, 'permission'],
  ['with one of its permissions held', { anyPermission: ['crm.manage', 'crm.view'] }, null],
  ['with none of its permissions held', { anyPermission: ['crm.manage', 'crm.export'] }, 'permission'],
  ['that a second guard opens', { permission: 'crm.manage', or: { permission: 'crm.view' } }, null],
  ['that neither guard opens', { permission: 'crm.manage', or: { module: 'gym' } }, 'permission'],
  ['without its module and its permission', { module: 'gym', permission: 'crm.manage' }, 'module'],
])('a page %s is closed by %s', (_, guard, closed) => {
  // Only the crm module is on and only crm.view is held, which decides every row above.
  const app = { moduleOn: (key: string) => key === 'crm', can: (code: string) => code === 'crm.view' };
  expect(closedBy(guard, app)).toBe(closed);
});
