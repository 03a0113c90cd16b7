/*
 * Checks which language a window speaks, how the shop's wording replaces a message, and how tags
 * in a message become elements. The language state lasts from one test to the next, so the first
 * two undo their changes.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { applyLanguage, applyOverride, chooseLanguage, currentLanguage, currentT } from './language.ts';
import { Trans } from './Trans.tsx';

test('a window speaks the language picked before sign-in, then the person’s, then the business’s', () => {
  const settings = { language: 'fr', custom_languages: [{ code: 'yo', name: 'Yoruba' }], timezone: '' };
  applyLanguage(settings, { language: '' });
  expect(currentLanguage()).toBe('fr');
  applyLanguage(settings, { language: 'ar' });
  expect(currentT()).toMatchObject({ lang: 'ar', dir: 'rtl' });

  // The copied settings still hold the same custom_languages array, which is compared by identity,
  // so nothing is rebuilt and the translator stays the same object.
  const before = currentT();
  applyLanguage({ ...settings }, { language: 'ar' });
  expect(currentT()).toBe(before);

  chooseLanguage('es');
  // The language underneath becomes "fr" while the chosen "es" still wins; clearing the choice
  // then uncovers it.
  applyLanguage(settings, null);
  expect(currentLanguage()).toBe('es');
  chooseLanguage();
  expect(currentLanguage()).toBe('fr');
  applyLanguage();
});

test('the shop’s wording shows at once, and an empty one gives the message back', () => {
  applyOverride('en', 'common.actions.save', 'Keep');
  expect(currentT().t('common.actions.save')).toBe('Keep');
  applyOverride('en', 'common.actions.save', '');
  expect(currentT().t('common.actions.save')).toBe('Save');
});

test('tags of a message become the elements that the screen gives, and vanish without one', () => {
  const draw = (components?: { num: React.JSX.Element }) =>
    renderToStaticMarkup(<Trans k="auth.idle.body" params={{ seconds: 1 }} components={components} />);
  expect(draw({ num: <b className="n" /> })).toContain('in <b class="n">1</b> second.');
  expect(draw()).toContain('in 1 second.');
});
