/*
 * Checks how a draft becomes the definition that is shown and the input that is saved: which
 * limits are sent, how new choices get their values, and how the default answer follows them.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../../../shared/i18n/translator.ts';
import { definitionInput, definitionOf, draftOf, withChoices } from './draft.ts';

const blank = draftOf(null);
/**
 * Limits of several types at once, so each case has to leave some out. "10.50" becomes 1050 for
 * currency but 10.5 for a decimal.
 */
const limits = { ...blank.limits, min: '10.50', max: '100', max_length: '20' };

test.each([
  ['currency', { min: 1050, max: 10000 }],
  ['decimal', { min: 10.5, max: 100 }],
  ['text', { max_length: 20 }],
  ['date', {}],
] as const)('a %s field sends only its own limits', (field_type, config) => {
  expect(definitionInput({ ...blank, field_type, limits }).config).toEqual(config);
});

test('new choices whose labels make the same value stay apart, and never take a stored one', () => {
  const options = [
    { key: 0, value: null, label: 'أحمر' },
    { key: 1, value: 'field', label: 'أزرق' },
    { key: 2, value: null, label: 'أخضر' },
  ];
  const definition = definitionOf(createTranslator({ lang: 'en' }), {
    ...blank,
    field_type: 'select',
    options,
  });
  // Labels without Latin letters all give "field". The stored choice keeps it although it comes
  // second, and the new ones count on from it.
  expect(definition.options.map(({ value }) => value)).toEqual(['field_2', 'field', 'field_3']);
});

test('the default answer follows its choice to a new name, and goes when the choice is removed', () => {
  const t = createTranslator({ lang: 'en' });
  const [radio, web] = ['Radio', 'Web'].map((label, key) => ({ key, value: null, label }));
  const options = [radio!, web!];
  // The default names an unsaved choice by the value derived from its label.
  const draft = { ...blank, field_type: 'select' as const, options, config: { default_value: 'radio' } };
  const renamed = withChoices(t, draft, [{ ...radio!, label: 'Wireless' }, web!]);
  expect(renamed.config.default_value).toBe('wireless');
  expect(withChoices(t, draft, [web!]).config.default_value).toBeUndefined();
  const several = { ...draft, config: { default_value: ['radio', 'web'] } };
  expect(withChoices(t, several, [web!]).config.default_value).toEqual(['web']);
});
