/*
 * Holds matchesAll to its rules for word order, accents, spacing and telephone digits; "8031"
 * fails since four digits are too few for a telephone.
 */
import { expect, it } from 'vitest';
import { matchesAll } from './matches.ts';

it.each([
  ['Crème brûlée 120 g', 'brulee creme', true],
  ['Basmati RICE 5 kg', ' rice  5', true],
  ['Basmati rice 5 kg', 'rice 10', false],
  ['أرز بسمتي', 'بسمتي', true],
  ['anything', '   ', true],
  ['Seán O’Brien 0803-111 0003', "sean o'b", true],
  ['Seán O’Brien 0803-111 0003', '08031110003', true],
  ['Shelf 80 31 cm', '8031', false],
])('%s answers “%s”: %s', (text, query, found) => expect(matchesAll(text, query)).toBe(found));
