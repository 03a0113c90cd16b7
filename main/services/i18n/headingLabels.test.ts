/*
 * Checks that the labels shown for import columns, once translated, are recognised as headings of
 * those same columns, so that a sheet headed with them can be read back in each built-in language.
 */
import { expect, test } from 'vitest';

import { columnOf, PRODUCT_LABELS } from '../../../shared/catalogue/importColumns.ts';
import { EMPLOYEE_LABELS } from '../../../shared/hr/importLabels.ts';
import { catalogueFor } from '../../../shared/i18n/catalogues.ts';
import { BUILTIN_CODES } from '../../../shared/i18n/languages.ts';
import { HEADINGS, headingOf, PURCHASE_LABELS } from '../../../shared/purchasing/sheetHeadings.ts';
import { importColumn } from '../hr/import/sheet.ts';
import { loadAllShippedTexts } from './shippedTexts.ts';

/**
 * Purchase headings are normalised first and then looked up among the spellings listed for the
 * column.
 */
const isPurchaseColumn = (heading: string, column: string) =>
  HEADINGS[column as keyof typeof HEADINGS].includes(headingOf(heading));

test.each([
  ['products', PRODUCT_LABELS, (heading: string, column: string) => columnOf(heading) === column],
  ['purchases', PURCHASE_LABELS, isPurchaseColumn],
  ['employees', EMPLOYEE_LABELS, (heading: string, column: string) => importColumn(heading) === column],
])('each label names its own column in a sheet of %s, in every language', async (_, labels, isIn) => {
  // A language that isn't loaded has no catalogue, and its labels would all turn into empty
  // strings below.
  await loadAllShippedTexts();
  // Gathers each mismatch with its language and column, so one failing run names them all.
  const wrong = BUILTIN_CODES.flatMap((code) =>
    Object.entries<readonly string[]>(labels).flatMap(([column, keys]) =>
      keys
        .map((key) => ({ code, column, label: catalogueFor(code)?.get(key) ?? '' }))
        .filter(({ label }) => !isIn(label, column)),
    ),
  );
  expect(wrong).toEqual([]);
});
