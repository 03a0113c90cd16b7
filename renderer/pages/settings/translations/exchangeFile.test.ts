/*
 * Checks that exported wording survives being read again, and that loosely written files are
 * understood.
 */
import { expect, test } from 'vitest';
import { readExchangeFile, writeExchangeFile } from './exchangeFile.ts';

/**
 * A comma, quotes and a line break need CSV quoting; a leading "=" or "+" could pass for a
 * formula.
 */
const TEXTS = ['Prix, "net"\nà payer', '=1+1', '+{count} de plus'];

test.each(['csv', 'json'] as const)(
  'wording comes back from a %s file unchanged, in its own language',
  async (form) => {
    const rows = TEXTS.map((text) => ({ lang: 'fr', key: 'common.actions.save', text, reviewed: true }));
    // Read with "es" as the fallback, so the rows' own "fr" has to win.
    const read = await readExchangeFile(writeExchangeFile('fr', rows, form), 'es');
    expect(read.map(({ lang, text }) => [lang, text])).toEqual(TEXTS.map((text) => ['fr', text]));
  },
);

test.each([
  ['words.csv', ' Key , TEXT \na,b', [{ lang: 'es', key: 'a', text: 'b' }]],
  ['words.txt', ' [{"key":"a"}, null]', [{ lang: 'es', key: 'a', text: null }, { key: '' }]],
  ['words.csv', 'lang,key,text,reviewed', []],
  ['WORDS.JSON', 'null', []],
])('%s holding %j is read', async (name, text, rows) => {
  // `toMatchObject` ignores further fields, such as an undefined `reviewed`.
  expect(await readExchangeFile(new File([text], name), 'es')).toMatchObject(rows);
});
