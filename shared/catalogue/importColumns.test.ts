import { expect, test } from 'vitest';
import { catalogueFor, loadLanguage } from '../i18n/catalogues.ts';
import { BUILTIN_CODES } from '../i18n/languages.ts';
import { columnOf, PRODUCT_LABELS } from './importColumns.ts';

test('every label of a product names its own column, in each language', async () => {
  await Promise.all(BUILTIN_CODES.map((code) => loadLanguage(code)));
  const wrong = BUILTIN_CODES.flatMap((code) =>
    Object.entries(PRODUCT_LABELS).flatMap(([column, keys]) =>
      keys.flatMap((key) => {
        const label = catalogueFor(code)?.get(key) ?? '';
        const found = columnOf(label);
        return found === column ? [] : [{ code, key, label, found }];
      }),
    ),
  );
  expect(wrong).toEqual([]);
});
