/*
 * Shows the sections of the kit's controls under a bar that changes theme, palette, language and
 * the like. The look is read from the address when the module loads and again as the component's
 * first state. Each choice then goes to the address, to the document through `apply`, and last to
 * the state, which draws the sections anew. `apply` works outside React, on the root element and
 * on module-wide settings, so it has to run before the render that depends on it.
 */
import { type ReactNode, useState } from 'react';
import { offerTestLanguages } from '../../shared/i18n/languages.ts';
import { configureFormatting } from '../core/formatting.ts';
import { chooseLanguage } from '../core/language.ts';
import { Button, Select, useSurfaceAttribute } from '../kit/index.ts';
import { writePalette } from '../theme/applyTheme.ts';
import { derivePalette } from '../theme/palette.ts';
import { brandAccent, PALETTE_PRESETS, presetFor, type Theme } from '../theme/tokens.ts';
import { type Language, words } from './content.ts';
import { AnswersSection } from './sections/Answers.tsx';
import { ButtonsSection } from './sections/Buttons.tsx';
import { ChartsSection } from './sections/Charts.tsx';
import { DrawingsSection } from './sections/Drawings.tsx';
import { FieldsSection } from './sections/Fields.tsx';
import { FiguresSection } from './sections/Figures.tsx';
import { LinesSection } from './sections/Lines.tsx';
import { LongTableSection } from './sections/LongTable.tsx';
import { OverlaysSection } from './sections/Overlays.tsx';
import { PageSection } from './sections/Page.tsx';
import { PickersSection } from './sections/Pickers.tsx';
import { PicturesSection } from './sections/Pictures.tsx';
import { RecordsSection } from './sections/Records.tsx';
import { SettingsSection } from './sections/Settings.tsx';
import { StatesSection } from './sections/States.tsx';
import { TablesSection } from './sections/Tables.tsx';
import { TillSection } from './sections/Till.tsx';
import { TypingSection } from './sections/Typing.tsx';
import { WorkSection } from './sections/Work.tsx';
import './gallery.css';

/** The look is part of the address, so that a view can be linked, reloaded and photographed. */
const defaults = {
  theme: 'light' as string,
  palette: 'brand' as string,
  density: 'comfortable' as string,
  touch: 'off' as string,
  style: 'standard' as string,
  press: 'off' as string,
  lang: 'en' as string,
  locale: 'en' as string,
  section: 'page' as string,
};

/**
 * Each key here becomes a drop-down in the bar. `section` is left out because the navigation
 * buttons choose it.
 */
const choices: Partial<Record<keyof typeof defaults, readonly string[]>> = {
  theme: ['light', 'dark'],
  palette: ['brand', ...PALETTE_PRESETS.map((preset) => preset.key), 'navy'],
  density: ['comfortable', 'compact'],
  touch: ['off', 'on'],
  style: ['standard', 'glass'],
  press: ['off', 'ripple', 'wobble', 'pop'],
  lang: ['en', 'ar', 'qps', 'qpr'],
  locale: ['en', 'en-GB', 'fr', 'zh'],
};

/**
 * The keys serve as button labels, as values of `section` in the address and, by their order, as
 * the order of the page when all are shown.
 */
const sections: Record<string, (props: { lang: Language }) => ReactNode> = {
  page: PageSection,
  buttons: ButtonsSection,
  fields: FieldsSection,
  typing: TypingSection,
  till: TillSection,
  lines: LinesSection,
  work: WorkSection,
  charts: ChartsSection,
  answers: AnswersSection,
  records: RecordsSection,
  pickers: PickersSection,
  tables: TablesSection,
  rows: LongTableSection,
  figures: FiguresSection,
  states: StatesSection,
  overlays: OverlaysSection,
  pictures: PicturesSection,
  drawings: DrawingsSection,
  settings: SettingsSection,
};

/**
 * What the address names wins over the defaults: `?theme=dark` gives the dark theme and leaves the
 * other eight as they are. Values are not compared with `choices`, so the code that uses them has
 * to cope with unknown ones.
 */
function readLook(): typeof defaults {
  return { ...defaults, ...Object.fromEntries(new URLSearchParams(location.search)) };
}

function apply(look: typeof defaults): void {
  const root = document.documentElement;
  // Any value but `dark` counts as light, so the lookups by theme below always have a key that
  // exists.
  const theme: Theme = look.theme === 'dark' ? 'dark' : 'light';
  Object.assign(root.dataset, {
    theme,
    density: look.density,
    touch: look.touch,
    style: look.style,
    pressEffect: look.press,
  });
  chooseLanguage(look.lang);
  configureFormatting({ locale: look.locale });
  const navy = { bg: '#12264a', surface: '#ffffff' };
  // `navy` is defined only here and uses the same two colours in both themes, while a preset has
  // its own set for each theme. Where no preset is found, the palette is derived from the brand
  // accent without an override.
  const override = look.palette === 'navy' ? navy : presetFor(look.palette)?.[theme];
  writePalette(derivePalette(theme, brandAccent[theme], override));
}

// Runs on import, before the first render, so the page starts in the look that the address asks
// for. The test languages are offered first because that look may name one of them.
offerTestLanguages();
apply(readLook());

export function Gallery() {
  const [look, setLook] = useState(readLook);
  useSurfaceAttribute();

  function choose(name: keyof typeof defaults, value: string) {
    const next = { ...look, [name]: value };
    // Replacing the entry keeps a row of choices from filling the Back history. The present
    // `history.state` and the hash are passed on because the hash router keeps its own state and
    // location in them.
    history.replaceState(history.state, '', `?${new URLSearchParams(next)}${location.hash}`);
    apply(next);
    setLook(next);
  }

  // `all`, like any unknown name, shows every section. `Object.hasOwn` keeps inherited names such
  // as `toString` from passing as a section.
  const shown = Object.hasOwn(sections, look.section) ? [look.section] : Object.keys(sections);
  return (
    <>
      <header className="gallery-bar" data-on-surface>
        <nav aria-label="Sections">
          {[...Object.keys(sections), 'all'].map((name) => (
            <Button
              key={name}
              size="sm"
              variant="subtle"
              aria-pressed={look.section === name}
              onClick={() => choose('section', name)}
            >
              {name}
            </Button>
          ))}
        </nav>
        {(Object.keys(choices) as (keyof typeof defaults)[]).map((name) => (
          <Select
            key={name}
            aria-label={name}
            value={look[name]}
            onChange={(event) => choose(name, event.target.value)}
          >
            {choices[name]?.map((choice) => (
              <option key={choice}>{choice}</option>
            ))}
          </Select>
        ))}
      </header>
      <main className="gallery" data-words={words(look.lang).shop}>
        {look.section !== 'page' && look.section !== 'all' && (
          <h1 className="visually-hidden">{look.section}</h1>
        )}
        {shown.map((name) => {
          // The name is one of the record's own keys by now, so the lookup cannot come back empty.
          const Section = sections[name]!;
          // Sections know only Arabic and English words; with any other language, the test ones
          // included, they get the English ones.
          return <Section key={name} lang={look.lang === 'ar' ? 'ar' : 'en'} />;
        })}
      </main>
    </>
  );
}
