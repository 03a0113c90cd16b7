import { expect, test } from 'vitest';

import { ROUTES } from '../pages/routes.ts';
import { guardOf } from './Guard.tsx';

test('every page stands behind a guard', () => {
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
