import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { english } from '../../../shared/i18n/english.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';

const root = join(import.meta.dirname, '..', '..', '..');
const read = (pattern: string, without: RegExp) =>
  globSync(pattern, { cwd: root })
    .filter((path) => !without.test(path))
    .map((path) => readFileSync(join(root, path), 'utf8'))
    .join('\n');

/** Shared words that shops may have put into words of their own, though no screen needs them just now. */
const WITHOUT_A_SCREEN = new Set(['common.actions.reset', 'errors.validation.use_8_10_letters_digits']);

test('the code uses every text of the catalogue', () => {
  const code = read(
    '{bridge,main,renderer,shared}/**/*.{ts,tsx}',
    /\.test\.tsx?$|[\\/](testing|locales)[\\/]/,
  );
  const quoted = new Set([...code.matchAll(/'([^'\n]*)'|"([^"\n]*)"/g)].map(([, one, two]) => one ?? two));
  // `errors.lan.${code}`, `reports.${key}.title`: what stands before the first value and after the last.
  const made = [...code.matchAll(/`([a-z_]+\.[a-z_.]*)\$\{[^`]*\}([a-z_.]*)`/g)].filter(
    ([, start, end]) => !start!.endsWith('.') || start!.split('.').length > 2 || end!.startsWith('.'),
  );

  const isUsed = (key: string): boolean =>
    quoted.has(key) ||
    // useCustomerT() finds the twin of a text that it is asked for.
    quoted.has(key.replace(/_term$/, '')) ||
    made.some(([, start, end]) => key.startsWith(start!) && key.endsWith(end!)) ||
    // codeWord(t, 'fashion.priority', priority)
    [...key.matchAll(/\./g)].slice(1).some(({ index }) => quoted.has(key.slice(0, index)));

  // Keys that are made from a table stand nowhere in full.
  const written = read('shared/locales/en/**/*.ts', /^$/).matchAll(/^ {2}'([\w.-]+)':/gm);
  const unused = [...written]
    // 'pos.done.title__order' replaces 'pos.done.title' in some trades.
    .map(([, key]) => key!.replace(/__\w+$/, '') as MessageKey)
    .filter((key) => !WITHOUT_A_SCREEN.has(key))
    // A schema's own message finds its key by the English text.
    .filter((key) => !isUsed(key) && !(key.startsWith('errors.validation.') && quoted.has(english(key))));
  expect(unused).toEqual([]);
});
