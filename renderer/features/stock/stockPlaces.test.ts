/*
 * Checks how a place is chosen for goods that come in, for stock that is corrected and for the
 * order in which places are offered. The functions are called directly with small made-up places,
 * so no hook or query is involved.
 */
import { expect, test } from 'vitest';
import { stockKey } from './stockAt.ts';
import { ownPlacesFirst, placeToCorrect, preferredPlace } from './stockPlaces.ts';

/**
 * A plain store that is nobody's default, unless a case says otherwise.
 */
const place = (id: number, branch_id: number | null, purpose = 'store', is_default = 0) => ({
  id,
  branch_id,
  purpose,
  is_default,
});

// The person belongs to branch 1. Each case takes away the clue that decided the one before, so
// together they fix the order of the fallbacks.
test.each([
  ['the person’s outlet, wherever it is', [place(1, 1, 'selling', 1), place(2, 2)], 2, 2],
  ['the default place of the branch', [place(1, 1, 'selling'), place(2, 1, 'store', 1)], null, 2],
  ['a selling place of the branch', [place(1, 2, 'store', 1), place(2, 1), place(3, 1, 'selling')], null, 3],
  ['any place of the branch', [place(1, 2, 'store', 1), place(2, 1)], null, 2],
  ['the default place of the business', [place(1, 2), place(2, null, 'store', 1)], null, 2],
  ['the first place', [place(1, 2), place(2, 3)], null, 1],
])('stock lands at %s', (_, places, outlet_id, expected) => {
  expect(preferredPlace(places, { branch_id: 1, outlet_id })?.id).toBe(expected);
});

// The figures held are listed by place id.
test.each([
  ['in the shop, though the kitchen has some too', { 1: 2, 2: 50 }, 1],
  ['in the kitchen, where all of them lie', { 2: 50 }, 2],
  ['in the shop, where only another branch has any', { 3: 50 }, 1],
])('goods are counted %s', (_, held: Record<string, number>, expected) => {
  // The shop is the preferred place. Stock in place 3 does not count, because that place belongs
  // to branch 2.
  const [shop, kitchen, elsewhere] = [place(1, 1, 'selling'), place(2, 1, 'processing'), place(3, 2)];
  const stock = new Map(Object.entries(held).map(([id, quantity]) => [stockKey(7, Number(id)), quantity]));
  expect(placeToCorrect([shop, kitchen, elsewhere], shop, [7], stock)?.id).toBe(expected);
});

test('whoever asks the store for stock is offered their outlet first, then their branch', () => {
  const places = [place(1, 1, 'selling', 1), place(2, 2, 'selling'), place(3, 2, 'selling')];
  const order = (outlet_id: number | null) =>
    ownPlacesFirst(places, { branch_id: 2, outlet_id }).map(({ id }) => id);
  // Places at the same distance keep their order: without an outlet, 2 stays ahead of 3.
  expect([order(null), order(3)]).toEqual([
    [2, 3, 1],
    [3, 2, 1],
  ]);
});
