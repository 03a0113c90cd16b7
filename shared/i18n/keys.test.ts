/*
 * Holds the type-level reader of parameters to what the parser accepts, and the English catalogue
 * to what both can read. The `expectTypeOf` lines do nothing at run time: a mismatch shows up only
 * when the types are checked. The catalogue test does its work at run time.
 */
import { expect, expectTypeOf, test } from 'vitest';
import { msg } from './descriptor.ts';
import { englishCatalogue } from './english.ts';
import type { MessageArguments, MessageNames } from './keys.ts';
import { compile, messageProblem } from './syntax.ts';

test('the type checker reads the same parameters from a text as the parser does', () => {
  expectTypeOf<MessageNames<'Saved'>>().toEqualTypeOf<never>();
  expectTypeOf<MessageNames<'{from}–{to} of {total}'>>().toEqualTypeOf<'from' | 'to' | 'total'>();
  expectTypeOf<
    MessageNames<'{count, plural, one {{points} point} other {{points} points}} for {name}'>
  >().toEqualTypeOf<'count' | 'points' | 'name'>();
  // Words inside a branch, such as "none", are text and not parameters.
  expectTypeOf<MessageNames<'{n, plural, =0 {none} other {few}} {x, number, percent}'>>().toEqualTypeOf<
    'n' | 'x'
  >();
  expectTypeOf<MessageArguments<'common.items'>>().toEqualTypeOf<
    [params: Readonly<Record<'count', string | number | boolean | Date | null | undefined>>]
  >();
});

test('every English text parses, quotes nothing, and stands under a key of the usual form', () => {
  // Faults are gathered first, so that one run reports every bad text.
  const faults: string[] = [];
  for (const [key, text] of englishCatalogue()) {
    if (messageProblem(text)) faults.push(`${key}: ${messageProblem(text)}`);
    if (text !== text.trim() || text === '') faults.push(`${key}: empty, or spaces at an end`);
    if (/'[{}<]/.test(text)) faults.push(`${key}: the type checker does not read quoted signs`);
    // One to five dotted parts must follow the first word, which has lower-case letters only.
    if (!/^[a-z]+(\.[a-z0-9_/-]+){1,5}$/.test(key)) faults.push(`${key}: not a key`);
  }
  expect(faults).toEqual([]);
  expect(compile('')).toEqual([]);
});

/** Never run: the type checker tests it. */
export function misuse() {
  // @ts-expect-error a misspelt key
  msg('common.actions.sav');
  // @ts-expect-error a missing parameter
  msg('common.items');
  // @ts-expect-error a misspelt parameter
  msg('common.items', { amount: 1 });
  msg('common.items', { count: 1 });
  msg('common.actions.save', {});
}
