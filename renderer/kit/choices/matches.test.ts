import { expect, it } from 'vitest';
import { matchesAll } from './matches.ts';

it.each([
  ['Crème brûlée 120 g', 'brulee creme', true],
  ['Basmati RICE 5 kg', ' rice  5', true],
  ['Basmati rice 5 kg', 'rice 10', false],
  ['أرز بسمتي', 'بسمتي', true],
  ['anything', '   ', true],
])('%s answers “%s”: %s', (text, query, found) => expect(matchesAll(text, query)).toBe(found));
