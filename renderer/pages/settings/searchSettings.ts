import { english, englishOf } from '../../../shared/i18n/english.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import type { SettingsSection } from '../../features/settings/index.ts';
import { type IconType, matchesAll } from '../../kit/index.ts';
import type { SectionScreen } from './sectionScreens.ts';

/** A section with the labels of its settings. */
export type VisibleSection = SettingsSection & Pick<SectionScreen, 'settings'> & { label: string };

/** A line of the results: a section, or one setting in it. */
export type SettingsHit = { path: string; section: string; icon: IconType; setting?: string };

const SETTINGS_SHOWN = 5;

/** Sections in the order of their list, each followed by its settings that match. */
export function searchSettings(
  t: Translator,
  sections: readonly VisibleSection[],
  query: string,
): SettingsHit[] {
  return sections.flatMap((section) => {
    const { path, label, icon } = section;
    // English finds it in every language, since that is what a guide or a neighbour may say.
    const inBoth = (key: string) => `${t.tk(key)} ${englishOf({ key })}`;
    const names = inBoth(`settings.section.${path}`);
    const itself = matchesAll(`${names} ${inBoth(`settings.search_terms.${path}`)}`, query);
    const found = (section.settings ?? [])
      .map((key) => ({ setting: t.tk(key), words: `${t.tk(key)} ${english(key)}` }))
      .filter(
        ({ setting, words }) =>
          setting !== label &&
          // "receipt logo" names the section and the setting in it.
          (matchesAll(words, query) || (!itself && matchesAll(`${words} ${names}`, query))),
      );
    if (!itself && found.length === 0) return [];
    const hits = found
      .slice(0, SETTINGS_SHOWN)
      .map(({ setting }) => ({ path, section: label, icon, setting }));
    return [{ path, section: label, icon }, ...hits];
  });
}
