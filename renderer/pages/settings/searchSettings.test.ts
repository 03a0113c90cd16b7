/*
 * Runs the search in English over the real sections and their screens, so a change to those texts
 * or lists can alter the expected results.
 */
import { expect, test } from 'vitest';

import { english } from '../../../shared/i18n/english.ts';
import { createTranslator } from '../../../shared/i18n/translator.ts';
import { SECTIONS } from '../../features/settings/index.ts';
import { searchSettings } from './searchSettings.ts';
import { SECTION_SCREENS } from './sectionScreens.ts';

const sections = SECTIONS.map((section) => ({
  ...section,
  ...SECTION_SCREENS[section.path],
  label: english(`settings.section.${section.path}`),
}));

/**
 * Reduces each hit to the text that names it: the setting if there is one, otherwise the section.
 */
const find = (query: string) =>
  searchSettings(createTranslator({ lang: 'en' }), sections, query).map(
    ({ section, setting }) => setting ?? section,
  );

test.each([
  ['a section is found by its name', 'sync', ['Synchronization']],
  ['a section by another word for it', 'night', ['Appearance']],
  ['a setting under its section', 'density', ['Appearance', 'Density']],
  [
    'a setting by its own and its section’s words together',
    'appearance touch',
    ['Appearance', 'Touch screen'],
  ],
  ['nothing', 'xyzzy', []],
])('%s', (_, query, expected) => {
  // Order counts here: a setting's section comes before it.
  expect(find(query)).toEqual(expected);
});
