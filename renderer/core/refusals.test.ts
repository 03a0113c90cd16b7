/*
 * Checks how `errorMessage` words a refusal that names a request field, first in English and then
 * in French.
 */
import { expect, test } from 'vitest';
import { loadLanguage } from '../../shared/i18n/catalogues.ts';
import { applyLanguage, currentT } from './language.ts';
import { errorMessage } from './refusals.ts';

const refusal = (field: string) => ({
  code: 'validation',
  message: `${field} is not valid`,
  key: 'errors.validation.field_invalid',
  params: { field },
});

test('a refused field is called by its label, and by no raw name in another language', async () => {
  expect(errorMessage(refusal('lines sort_order'))).toBe('Sort order is not valid');
  await loadLanguage('fr');
  applyLanguage({ language: 'fr', timezone: '' });
  const { t, tk } = currentT();
  expect(errorMessage(refusal('supplier_id'))).toContain(tk('reports.column.supplier'));
  // None of the three keys tried for `sort_order` has a French name, so the sentence without a
  // field is used.
  expect(errorMessage(refusal('lines sort_order'))).toBe(t('errors.validation.invalid'));
  applyLanguage();
});
