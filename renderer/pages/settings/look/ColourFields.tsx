/*
 * Lets the user pick where the palette comes from, edit custom colours, and see the result before
 * saving. ColourFields folds two stored fields, palette_mode and preset, into a single select
 * value, and choose unfolds it again; the preset tiles go through the same function, so tiles and
 * select agree. PaletteEditor appears in custom mode, once for light and once for dark.
 * PalettePreview derives its colours from the unsaved form values, so it follows each change.
 */
import {
  type BrandingSettings,
  PALETTE_MODES,
  type PaletteOverride,
} from '../../../../shared/settings/branding.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  ChoiceTiles,
  Field,
  type FieldBinding,
  FormGrid,
  type FormState,
  Input,
  pressCue,
  Section,
  Select,
  Stack,
  validColour,
} from '../../../kit/index.ts';
import { coloursOf } from '../../../theme/applyTheme.ts';
import { useBusiness } from '../../../theme/business.ts';
import { ensureContrast, WHITE } from '../../../theme/colours.ts';
import { derivePalette } from '../../../theme/palette.ts';
import {
  brandAccent,
  PALETTE_PRESETS,
  type PalettePreset,
  palette,
  presetFor,
  type Theme,
} from '../../../theme/tokens.ts';

/**
 * Branding without the sign-in design, which this form neither shows nor stores.
 */
export type BrandingValues = Omit<BrandingSettings, 'sign_in'>;

/**
 * Each name is a key of the stored override and part of its translation keys and field name, so
 * these must stay in step.
 */
const SWATCHES = ['accent', 'bg', 'surface', 'ink'] as const;
/**
 * Marks preset keys in the select, so that they can't be mistaken for a mode: a preset with the
 * key 'custom' would become 'preset:custom'.
 */
const PRESET = 'preset:';

/** Where the palette comes from, the shop's own colours, and how the choice will look. */
export function ColourFields({ form }: { form: FormState<BrandingValues> }) {
  const { t, tk } = useT();
  const { palette_mode, preset } = form.values;
  // A stored preset that presetFor doesn't find is shown as 'brand', since the select would have
  // no option to match it. This affects the display alone; the form keeps the stored key until
  // something is chosen.
  const source = palette_mode !== 'preset' ? palette_mode : presetFor(preset) ? PRESET + preset : 'brand';
  const nameOf = ({ key, name }: PalettePreset) => tk(`settings.branding.palette.${key}`, undefined, name);

  // Turns a select value back into form fields. Leaving preset mode doesn't clear the preset key,
  // and leaving custom mode doesn't clear the light and dark colours, so the custom ones are there
  // again on return.
  function choose(source: string) {
    const mode = PALETTE_MODES.find((mode) => mode === source);
    // use_custom_palette is written along with the mode in both branches, so that the two can't
    // disagree: it is true for 'custom' and false for the rest. A value that is no mode is taken
    // to be a prefixed preset, and slice drops the seven characters of 'preset:'.
    if (mode) form.set({ palette_mode: mode, use_custom_palette: mode === 'custom' });
    else form.set({ palette_mode: 'preset', preset: source.slice(PRESET.length), use_custom_palette: false });
  }

  return (
    <>
      <Field label={t('settings.branding.colours_source')}>
        <Select value={source} onChange={(event) => choose(event.target.value)}>
          <option value="brand">{t('settings.branding.source.brand')}</option>
          <option value="business">{t('settings.branding.source.business')}</option>
          <optgroup label={t('settings.branding.source.presets')}>
            {PALETTE_PRESETS.map((one) => (
              <option key={one.key} value={PRESET + one.key}>
                {nameOf(one)}
              </option>
            ))}
          </optgroup>
          <option value="custom">{t('settings.branding.source.custom')}</option>
        </Select>
      </Field>
      <ChoiceTiles least={128}>
        {PALETTE_PRESETS.map((one) => (
          <PresetTile
            key={one.key}
            preset={one}
            name={nameOf(one)}
            pressed={source === PRESET + one.key}
            onPress={() => choose(PRESET + one.key)}
          />
        ))}
      </ChoiceTiles>
      {palette_mode === 'custom' && (
        <FormGrid>
          <PaletteEditor {...form.field('light')} theme="light" />
          <PaletteEditor {...form.field('dark')} theme="dark" />
        </FormGrid>
      )}
      <PalettePreview branding={form.values} />
    </>
  );
}

type PresetTileProps = { preset: PalettePreset; name: string; pressed: boolean; onPress: () => void };

/**
 * Painted in the preset's own colours for the theme now in use, not in those of the current
 * palette. The ring in the accent colour marks the choice for the eye, and aria-pressed does so
 * for screen readers.
 */
function PresetTile({ preset, name, pressed, onPress }: PresetTileProps) {
  const { t } = useT();
  // bg, surface and ink may be null in a preset. The style then gets undefined, which leaves the
  // property out, and the stylesheet decides.
  const { accent, bg, surface, ink } = preset[useBusiness().theme];
  return (
    <button
      type="button"
      className="palette-tile"
      aria-pressed={pressed}
      aria-label={t('settings.branding.palette_aria', { name })}
      style={{ background: bg ?? undefined, boxShadow: pressed ? `0 0 0 2px ${accent}` : undefined }}
      onClick={onPress}
      {...pressCue}
    >
      <span style={{ background: surface ?? undefined, color: ink ?? undefined }}>
        <i style={{ background: accent }} />
        {name}
      </span>
    </button>
  );
}

/**
 * Edits one theme's override, where null for a swatch means that no colour of its own is set. Each
 * swatch has a colour picker and a text box that write the same value, and a clear button while
 * there is something to clear.
 */
function PaletteEditor({ theme, value, onChange }: FieldBinding<PaletteOverride> & { theme: Theme }) {
  const { t } = useT();
  const title = t(`settings.branding.${theme}_mode`);
  const defaultAccent = derivePalette(theme, brandAccent[useBusiness().theme])['--accent'];
  return (
    <div>
      <Section title={title}>
        <Stack>
          {SWATCHES.map((swatch) => {
            const label = t(`settings.branding.swatch.${swatch}`);
            // The text box stores what is typed, even half a colour, so the picker takes it only
            // if validColour accepts it and otherwise shows a stand-by colour. That colour is for
            // display and isn't stored: an empty swatch stays null until the picker is used.
            const colour = value[swatch];
            // Copies the override, so that the other three swatches keep their values. The text
            // box trims first and turns an empty result into null: ' #a1b2c3 ' is stored as
            // '#a1b2c3', and spaces alone clear the swatch.
            const change = (next: string | null) => onChange({ ...value, [swatch]: next });
            return (
              // Named as a refused patch names it, so that the refusal marks the colour that is wrong.
              <Field
                group
                key={swatch}
                name={`branding.${theme}.${swatch}`}
                label={label}
                hint={t(`settings.branding.swatch_hint.${swatch}`)}
              >
                <div className="colour-row">
                  <Input
                    type="color"
                    aria-label={t('settings.branding.swatch_aria', { theme: title, colour: label })}
                    value={validColour(colour) ?? (swatch === 'accent' ? defaultAccent : WHITE)}
                    onChange={(event) => change(event.target.value)}
                  />
                  <Input
                    dir="ltr"
                    className="colour-code"
                    aria-label={`${label} · ${title}`}
                    placeholder={t('settings.branding.default')}
                    value={colour ?? ''}
                    onChange={(event) => change(event.target.value.trim() || null)}
                  />
                  {colour && (
                    <Button type="button" variant="subtle" onClick={() => change(null)}>
                      {t('settings.branding.clear')}
                    </Button>
                  )}
                </div>
              </Field>
            );
          })}
        </Stack>
      </Section>
    </div>
  );
}

/**
 * A small mock-up painted with inline styles, so the window's own palette stays as it is. It shows
 * the theme now in use; an edit to the other theme's custom colours has no effect here until the
 * theme is switched.
 */
function PalettePreview({ branding }: { branding: BrandingValues }) {
  const { t } = useT();
  const business = useBusiness();
  const { theme } = business;
  // The fallback covers a missing name, not a blank one, which leaves the mark empty. The mark
  // takes the first character by code point, so one outside the basic plane isn't cut in half.
  const name = business.name ?? 'Zorvaline';
  const { accent, override } = coloursOf(branding, theme, business.type ?? 'general');
  // The derived palette may lack some variables, so the lines below fall back on the theme's base
  // colours. Page and ink are worked out once because several parts of the preview share them.
  const derived = derivePalette(theme, accent, override);
  const base = palette[theme];
  const page = derived['--bg'] ?? base.bg;
  const ink = derived['--ink'] ?? base.ink;
  // The accent is paired with the text colour derived for it. The hover sample reuses the pair and
  // replaces the background alone.
  const onAccent = { background: derived['--accent'], color: derived['--on-accent'] };
  return (
    <div className="palette-preview" style={{ background: page }}>
      <p style={{ color: ensureContrast(derived['--ink-3'] ?? base.ink, page) }}>
        {t(`settings.branding.preview_${theme}`)}
      </p>
      <div
        style={{
          background: derived['--surface'] ?? base.surface,
          borderColor: derived['--line'] ?? base.line,
          color: ink,
        }}
      >
        <b style={onAccent}>{[...name.trim()][0]?.toLocaleUpperCase()}</b>
        <div>
          <strong>{name}</strong>
          <p style={{ color: derived['--ink-3'] ?? ink }}>{t('settings.branding.sample.takings')}</p>
        </div>
        <span style={onAccent}>{t('settings.branding.sample.charge')}</span>
        <span style={{ background: derived['--soft'], color: derived['--accent-strong'] }}>
          {t('settings.branding.sample.selected_row')}
        </span>
        <span style={{ ...onAccent, background: derived['--accent-hover'] }}>
          {t('settings.branding.sample.hover')}
        </span>
      </div>
    </div>
  );
}
