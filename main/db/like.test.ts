/*
 * Runs the conditions built by contains against real SQLite, one stored value and one search text
 * at a time. Each table of cases goes through finds, which picks the kind of column and so the
 * matching rule. The shop's database only executes the SQL; no case reads its tables.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';

import { openShop, type Shop } from '../testing/shop.ts';
import { contains } from './like.ts';

let shop: Shop;
beforeAll(() => {
  shop = openShop();
});
afterAll(() => shop.close());

/**
 * The subquery makes one row whose sole column is the stored value. Its placeholder comes first in
 * the SQL, so stored is bound before the values of the condition.
 */
const finds = (stored: string, text: string, kind: 'names' | 'phones' | 'others') => {
  const [condition, ...values] = contains(text, { [kind]: ['stored'] });
  return (
    shop.db.prepare(`SELECT 1 FROM (SELECT ? AS stored) WHERE ${condition}`).get(stored, ...values) !==
    undefined
  );
};

it.each([
  ['María Fernanda', 'maria', true],
  ['maria', 'MARÍA F', false],
  ['María da Silva', 'silva maria', true],
  ['María da Silva', 'silva mario', false],
  ['Énergie Sud', 'énergie', true],
  ['Ṣadé Adébáyò', 'sade ade', true],
  ['ИВАН', 'иван', true],
  ['कीमत', 'क', true],
  ['Seán O’Brien', "o'b", true],
  ["N'Diaye", 'n’d', true],
  ['50% [off]*', '% [OFF]*', true],
  ['50 off', '% off', false],
])('among names, %s is found by “%s”: %s', (stored, text, found) => {
  expect(finds(stored, text, 'names')).toBe(found);
});

// 08311 occurs in 0803 111 0003 in order but not side by side, so digits with gaps between them
// are not enough for a match.
it.each([
  ['08031110003', '0803 111 0003', true],
  ['0803 111 0003', '0803111', true],
  ['0803-111-0003', '08031110003', true],
  ['+44 (0)20 7946.0018', '020 7946-0018', true],
  ['+233 20 555 0101', '020 555 0101', true],
  ['020 555 0101', '00233205550101', true],
  ['0803 111 0003', '٠٨٠٣ ١١١', true],
  ['0803 111 0003', '08311', false],
  ['0803 111 0003', '-', false],
])('the phone number %s is found by “%s”: %s', (stored, text, found) => {
  expect(finds(stored, text, 'phones')).toBe(found);
});

it('finds a code as it is', () => expect(finds('AB 12', 'ab12', 'others')).toBe(false));
