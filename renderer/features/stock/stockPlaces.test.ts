import { expect, test } from 'vitest';
import { preferredPlace } from './stockPlaces.ts';

const place = (id: number, branch_id: number | null, purpose = 'store', is_default = 0) => ({
  id,
  branch_id,
  purpose,
  is_default,
});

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
