/*
 * Offers the interface fonts by group and shows a sample of the chosen one. The fonts are probed
 * once, and the result decides how each option is labelled, whether it can be picked and whether a
 * notice about a substitute appears. Digits in the sample use their own font stack, as numberStack
 * may differ from fontStack.
 */
import { useState } from 'react';

import {
  FONT_KEYS,
  type FontGroup,
  type FontKey,
  fontChoices,
  fontGroupOrder,
  isFontKey,
} from '../../../../shared/theme/fonts.ts';
import { useT } from '../../../core/language.ts';
import { Trans } from '../../../core/Trans.tsx';
import { Field, type FieldBinding, Notice, Select } from '../../../kit/index.ts';
import { fontAvailable } from '../../../theme/fontProbe.ts';
import { fontStack, numberStack } from '../../../theme/typeface.ts';

/**
 * Maps group names, which are display text with spaces, to translation key endings. The satisfies
 * clause makes a group without an entry a type error.
 */
const FONT_GROUP_KEY = {
  Bundled: 'bundled',
  'Neat and legible': 'neat',
  'Rounded and friendly': 'rounded',
  Geometric: 'geometric',
  Condensed: 'condensed',
  Serif: 'serif',
  Display: 'display',
  'Handwriting and playful': 'handwriting',
  Monospaced: 'monospaced',
} as const satisfies Record<FontGroup, string>;

/** The interface font, with a sample. Fonts that this computer lacks are listed but can't be chosen. */
export function FontField({ name, value, onChange }: FieldBinding<FontKey>) {
  const { t, tk } = useT();
  // The initializer runs on mount alone, so the fonts aren't probed again on each render. A font
  // installed meanwhile counts as missing until the field is mounted anew.
  const [available] = useState(() => new Set(FONT_KEYS.filter(fontAvailable)));

  // A missing font is disabled unless it is the current value, so a setting made while the font
  // was present still shows as selected.
  function option(key: FontKey) {
    const { label, stack } = fontChoices[key];
    const name = tk(`settings.appearance.font_name.${key}`, undefined, label);
    const missing = !available.has(key);
    return (
      <option key={key} value={key} disabled={missing && key !== value} style={{ fontFamily: stack }}>
        {missing ? t('settings.appearance.font_missing', { name }) : name}
      </option>
    );
  }

  return (
    <>
      <Field name={name} label={t('settings.appearance.font')} hint={t('settings.appearance.font_hint')}>
        <Select value={value} onChange={({ target }) => isFontKey(target.value) && onChange(target.value)}>
          {fontGroupOrder.map((group) => (
            <optgroup key={group} label={t(`settings.appearance.font_group.${FONT_GROUP_KEY[group]}`)}>
              {FONT_KEYS.filter((key) => fontChoices[key].group === group).map(option)}
            </optgroup>
          ))}
        </Select>
      </Field>
      {!available.has(value) && <Notice tone="warn">{t('settings.appearance.font_substitute')}</Notice>}
      <p className="font-sample" style={{ fontFamily: fontStack(value) }}>
        <Trans
          k="settings.appearance.font_sample"
          components={{ num: <span style={{ fontFamily: numberStack(value) }} /> }}
        />
      </p>
    </>
  );
}
