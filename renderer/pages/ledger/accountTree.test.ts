/*
 * Checks on one small tree which rows show when accounts are expanded or searched, and where the
 * guide lines end.
 */
import { expect, test } from 'vitest';

import { expandedRows, matchingRows, treeLines } from './accountTree.ts';

/** 1 holds 2 and 4, and 2 holds 3; 5 stands alone. */
const TREE = [[1], [1, 2], [1, 2, 3], [1, 4], [5]].map((path) => ({
  id: path.at(-1)!,
  parent_id: path.at(-2) ?? null,
  ancestors: path.slice(0, -1),
}));

const ids = (nodes: typeof TREE) => nodes.map(({ id }) => id);

test('an account shows only while every account above it is expanded', () => {
  expect(ids(expandedRows(TREE, new Set([1])))).toEqual([1, 2, 4, 5]);
  // 2 is expanded but its parent 1 is not, so 2 and 3 both stay hidden.
  expect(ids(expandedRows(TREE, new Set([2])))).toEqual([1, 5]);
});

test('a search shows a deep hit with the accounts above it and no others', () => {
  expect(ids(matchingRows(TREE, ({ id }) => id === 3))).toEqual([1, 2, 3]);
});

test('a guide line ends at the last account of each parent', () => {
  // 3 ends the line under 2, 4 the one under 1, and 5 the top level.
  expect(treeLines(TREE)).toEqual(new Set([3, 4, 5]));
});
