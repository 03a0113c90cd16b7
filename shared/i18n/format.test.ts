/*
 * Runs the message parser and formatter together and compares the finished text. One helper
 * compiles a text, formats it and flattens the parts. Separate tests look at the parts before
 * flattening, at the wording and position of syntax errors, and at the parameter names found in a
 * text. The last test calls the date and list formatters directly, without a message.
 */
import { expect, test } from 'vitest';
import type { MessageParams } from './descriptor.ts';
import { type FormatContext, formatNodes, partsToText } from './format.ts';
import { dateTimeFormat, listFormat } from './localeFormats.ts';
import { compile, messageArguments, messageProblem } from './syntax.ts';

const english: FormatContext = { locale: 'en', numberLocale: 'en-u-nu-latn' };
const say = (text: string, params: MessageParams = {}, context = english) =>
  partsToText(formatNodes(compile(text), params, context));

const items = "It''s {n, plural, =0 {none} one {# item} other {# items}}";
/**
 * The "=" options compare with n itself, but the plural category and "#" use n minus the offset: 2
 * gives 2 - 1 = 1, so "one" and "1 other".
 */
const guests =
  '{n, plural, offset:1 =0 {nobody} =1 {just {name}} one {{name} and # other} other {{name} and # others}}';
const place = '{n, selectordinal, one {#st} two {#nd} few {#rd} other {#th}}';

// An absent parameter shows its placeholder, or "#" in a plural, while null leaves nothing.
// Numbers are grouped but strings are not, so 1234 and '1234' differ. The `constructor` and
// `toString` case makes sure that names inherited by every object count neither as parameters nor
// as options. A date style that is refused falls back to the ISO form.
test.each<[string, MessageParams, string]>([
  [items, { n: 1 }, "It's 1 item"],
  [items, { n: 0 }, "It's none"],
  [items, { n: 1234.5 }, "It's 1,234.5 items"],
  [items, {}, "It's # items"],
  [items, { n: ' 3 ' }, "It's 3 items"],
  ["'{name}' is literal", {}, '{name} is literal'],
  ["a '#' b, don't", {}, "a '#' b, don't"],
  ["{n, plural, other {'#' and #}}", { n: 2 }, '# and 2'],
  ["'{unclosed", {}, '{unclosed'],
  [guests, { n: 1, name: 'Table 4' }, 'just Table 4'],
  [guests, { n: 2, name: 'Table 4' }, 'Table 4 and 1 other'],
  [guests, { n: 3, name: 'Table 4' }, 'Table 4 and 2 others'],
  [place, { n: 1 }, '1st'],
  [place, { n: 11 }, '11th'],
  [place, { n: 22 }, '22nd'],
  ['{x} items', {}, '{x} items'],
  ['{x} items', { x: null }, ' items'],
  ['{x} items', { x: 1234 }, '1,234 items'],
  ['{x} items', { x: '1234' }, '1234 items'],
  ['{constructor}{a, select, toString {wrong} other {right}}', { a: 'constructor' }, '{constructor}right'],
  ['{a, select, true {on} other {off}}', { a: true }, 'on'],
  ['{a, select, true {on} other {off}}', {}, 'off'],
  [
    '{x, number, percent} {y, number, integer} {z, number}',
    { x: 0.125, y: 2.5, z: 1.23456 },
    '12.5% 3 1.235',
  ],
  ['{d, date}', { d: 'tomorrow' }, 'tomorrow'],
  ['{d, date, huge}', { d: '2024-05-01T09:30:00Z' }, '2024-05-01T09:30:00.000Z'],
  ['Broken {x', { x: 1 }, 'Broken {x'],
])('%s with %o reads %s', (text, params, expected) => expect(say(text, params)).toBe(expected));

test('a date without a time is the same day in every zone', () => {
  const west = { ...english, timeZone: 'America/New_York' };
  expect(say('{d, date, long}', { d: '2024-05-01' }, west)).toBe('May 1, 2024');
  // New York is four hours behind UTC in May, so 02:00 on 1 May is still 22:00 on 30 April there.
  // The bare date above is formatted in UTC instead.
  expect(say('{d, date, long}', { d: '2024-05-01T02:00:00Z' }, west)).toBe('April 30, 2024');
});

test.each([
  [0, '0 artigos'],
  [1, '1 artigo'],
  [1.5, '1,5 artigos'],
])('Portuguese counts %s as %s', (n, expected) => {
  // Counting follows Portugal's rules even for plain "pt"; under Brazil's, both 0 and 1.5 would
  // take the singular.
  const portuguese = { locale: 'pt', numberLocale: 'pt' };
  expect(say('{n, plural, one {# artigo} other {# artigos}}', { n }, portuguese)).toBe(expected);
});

test('tags keep their place, and other signs stay text', () => {
  // Compared as parts, since flattening would drop the tags. The last text is a single piece
  // because neighbouring texts are merged.
  expect(formatNodes(compile('<b>x</b> <br/> < 5 <1>'), {}, english)).toEqual([
    { tag: 'b', children: ['x'] },
    ' ',
    { tag: 'br', children: [] },
    ' < 5 <1>',
  ]);
});

// Positions count from 0, and a text that ends too early is reported at its length: "Hello {name"
// has 11 characters.
test.each([
  ['Hello {name', 'Expected “,” or “}” at 11'],
  ['Bad }', 'Unexpected “}” at 4'],
  ['{n, plural, one {x}}', 'A choice needs an “other” option at 20'],
  ['{n, plural, other {x}', 'Unterminated choice at 21'],
  ['{n, plural, other {x', 'Unterminated option at 20'],
  ['<b>x', 'Missing </b> at 4'],
  ['x</b>', 'Unexpected closing tag </b> at 1'],
  ['{x, currency}', 'Expected “,” at 12'],
  ['{x, choice, a {b}}', 'Unknown argument type “choice” at 11'],
  ['{}', 'Expected a name at 1'],
  ['{n, plural, {x} other {y}}', 'Expected a selector at 12'],
  ['{n, plural, other {<b>x}}', 'Unexpected “}” at 23'],
])('%s is refused: %s', (text, problem) => expect(messageProblem(text)).toBe(`${problem} in “${text}”`));

test('the parameters of a text are found in every branch', () => {
  // A name used in two branches is listed once, where it first appears, and "#" adds none.
  expect(messageArguments('{count, plural, one {{points} point} other {<b>{points}</b> #}}')).toEqual([
    'count',
    'points',
  ]);
});

test('Hausa and Swahili have the names of days and months that the browser lacks', () => {
  // Months count from 0, so this is Friday 5 June 2026, 15:05 UTC.
  const written = (options: Intl.DateTimeFormatOptions, language = 'ha') =>
    dateTimeFormat(`${language}-u-nu-latn`, { timeZone: 'UTC', ...options }).format(
      Date.UTC(2026, 5, 5, 15, 5),
    );
  expect(written({ dateStyle: 'full' })).toMatch(/^Jumma’a,? 5 Yuni 2026$/);
  expect(written({ dateStyle: 'medium', timeStyle: 'short' })).toBe('5 Yun 2026, 15:05');
  expect(written({ weekday: 'narrow' })).toBe('J');
  expect(written({ weekday: 'narrow' }, 'sw')).toBe('Iju');
  expect(written({ weekday: 'long' }, 'sw')).toBe('Ijumaa');
  expect(listFormat('ha', 'conjunction')(['gero', 'dawa', 'wake'])).toBe('gero, dawa da wake');
});
