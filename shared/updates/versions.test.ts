/*
 * Compares each pair both ways round, so swapping the two must turn the sign.
 */
import { expect, it } from 'vitest';

import { compareVersions } from './versions.ts';

it.each([
  ['v1.2', '1.2.0', 0],
  ['1.10.0', '1.9.9', 1],
  ['1.2.0-beta.10', '1.2.0-beta.9', 1],
  ['1.2.0-beta.1', '1.2.0', -1],
  ['1.2.x', '1.2', 0],
])('%s against %s gives %i', (a, b, order) => {
  // toEqual tells -0 from 0, so equal versions need 0 - order, which -order would spoil.
  expect([Math.sign(compareVersions(a, b)), Math.sign(compareVersions(b, a))]).toEqual([order, 0 - order]);
});
