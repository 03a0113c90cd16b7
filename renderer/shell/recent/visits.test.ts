/*
 * Checks three pure rules of the shell: how recent pages are merged, how a menu is split for a
 * phone, and which record a path names.
 */
import { expect, test } from 'vitest';

import { screenFromPath } from '../../features/page/index.ts';
import { splitForPhone } from '../menu/phoneTabs.ts';
import { retitled, visited } from './recentPages.ts';

// The third visit arrives with the menu's title "Sales", yet the entry keeps "Sale R-0007" and
// takes the new time, 3.
test('going back to a page lists it once, first, and under the title that it gave itself', () => {
  let pages = visited([], { path: '/sales/7', title: 'Sales', at: 1 });
  pages = [...retitled(pages, '/sales/7', 'Sale R-0007')];
  pages = visited(pages, { path: '/cash', title: 'Cash', at: 2 });
  pages = visited(pages, { path: '/sales/7', title: 'Sales', at: 3 });
  expect(pages).toEqual([
    { path: '/sales/7', title: 'Sale R-0007', at: 3 },
    { path: '/cash', title: 'Cash', at: 2 },
  ]);
});

// The tabs come in an order of their own, not the menu's: "sales" stands before "dashboard" in the
// input and after it in the result. "customers" is first in the menu and still goes to the
// overflow.
test('a phone has the four entries that are used most, and keeps the order of the rest', () => {
  const keys = ['customers', 'x', 'pos', 'sales', 'y', 'dashboard', 'tables', 'products', 'jobs'];
  const { tabs, overflow } = splitForPhone(keys.map((key) => ({ key })));
  expect(tabs.map(({ key }) => key)).toEqual(['pos', 'dashboard', 'sales', 'jobs']);
  expect(overflow.map(({ key }) => key)).toEqual(['customers', 'x', 'y', 'tables', 'products']);
});

// A path with an id yields the record's type and a numeric id. The list alone, or the id 0, yields
// the screen and no record.
test.each([
  ['/customers/42', { recordType: 'customer', recordId: 42 }],
  ['/repair-jobs/7', { recordType: 'repair_job', recordId: 7 }],
  ['/sales', {}],
  ['/sales/0', {}],
])('the assistant is told of %s', (path, record) => {
  expect(screenFromPath(path, '')).toEqual({ screen: path, ...record });
});
