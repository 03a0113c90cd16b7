/*
 * Checks that fillTemplate fills repeated placeholders, keeps 0 and empty text as values, leaves
 * missing or inherited names as typed, and inserts braces and dollar signs literally.
 */
import { expect, it } from 'vitest';
import { fillTemplate } from './fillTemplate.ts';

it.each([
  ['Dear {name}, {name}!', { name: 'Ada' }, 'Dear Ada, Ada!'],
  ['{count} left{note}', { count: 0, note: '' }, '0 left'],
  ['{Name} {due} { name } {constructor}', { name: 'Ada', due: null }, '{Name} {due} { name } {constructor}'],
  ['{name} owes {balance}', { name: '{balance} $& Co', balance: '$1' }, '{balance} $& Co owes $1'],
])('fills %j', (template, values, filled) => {
  expect(fillTemplate(template, values)).toBe(filled);
});
