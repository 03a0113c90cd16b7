/*
 * Checks which keys are redirected to the neutral wording and that a fallback still works.
 */
import { expect, test } from 'vitest';

import { createTranslator } from '../i18n/translator.ts';
import { neutralMaking } from './neutralMaking.ts';

test('a production text is read from the neutral branch where that has it, and no other text is', () => {
  // Both overrides exist, but 'client' isn't among the fashion sections that are redirected, so
  // 'Swap' must never appear.
  const wording = { 'trades.making.batch_status.qc': 'Inspection', 'trades.making.client.change': 'Swap' };
  const words = neutralMaking(createTranslator({ lang: 'en', overrides: { en: wording } }));
  expect(words.tk('fashion.batch_status.qc', undefined, 'Fallback')).toBe('Inspection');
  expect(words.tk('fashion.batch_status.planned')).toBe('Planned');
  expect(words.tk('fashion.batch_status.unheard_of', undefined, 'Fallback')).toBe('Fallback');
  expect(words.t('fashion.client.change')).toBe('Change');
});
