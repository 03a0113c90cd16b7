import { Check, CircleSlash, Plus } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { useT } from '../core/language.ts';
import { readableInk, solidFill } from '../theme/colours.ts';
import { Icon } from './buttons/Icon.tsx';
import { classes } from './classes.ts';
import { CATEGORY_SWATCHES, validColour } from './swatches.ts';
import './colours.css';

export type ColourChipProps = { colour?: string | null; small?: boolean; children: ReactNode };

/** A name in the colour that the shop gave it: a category, a unit, a brand, a group of customers. */
export function ColourChip({ colour, small, children }: ColourChipProps) {
  return (
    <span className={classes('colour-chip', small && 'small')} style={filled(validColour(colour))}>
      {children}
    </span>
  );
}

export type ColourPickerProps = {
  /** "#rrggbb", or empty for none. */
  value: string;
  onChange: (colour: string) => void;
  /** The name that will wear the colour. */
  preview: ReactNode;
  /** What the colour is for. */
  'aria-label': string;
};

/** No colour, one of the named ones, or any other. */
export function ColourPicker({ value, onChange, preview, 'aria-label': label }: ColourPickerProps) {
  const { t } = useT();
  const name = useId();
  const chosen = validColour(value);
  const custom = CATEGORY_SWATCHES.some(({ colour }) => colour === chosen) ? null : chosen;
  return (
    <div className="colour-picker">
      <div className="colour-picker-head">
        <span className="field-label">{t('products.lists.field.colour')}</span>
        <ColourChip colour={chosen}>{preview}</ColourChip>
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a form's borders and legend */}
      <div role="group" aria-label={label} className="colour-choices">
        <label className="colour-none">
          <input type="radio" name={name} checked={chosen === null} onChange={() => onChange('')} />
          <Icon icon={CircleSlash} />
          {t('products.lists.colour.none')}
        </label>
        {CATEGORY_SWATCHES.map((swatch) => (
          <label
            key={swatch.name}
            className="swatch"
            style={inked(swatch.colour)}
            title={t(`products.lists.colour.${swatch.name}`)}
          >
            <input
              type="radio"
              name={name}
              aria-label={t(`products.lists.colour.${swatch.name}`)}
              checked={swatch.colour === chosen}
              onChange={() => onChange(swatch.colour)}
            />
            {swatch.colour === chosen && <Icon icon={Check} />}
          </label>
        ))}
        <label
          className={classes('swatch', custom ? 'chosen' : 'any')}
          style={custom ? inked(custom) : undefined}
          title={t('products.lists.colour.custom')}
        >
          <input
            type="color"
            aria-label={t('products.lists.colour.custom')}
            value={chosen ?? '#94ffb4'}
            onChange={(event) => onChange(event.target.value)}
          />
          <Icon icon={custom ? Check : Plus} />
        </label>
      </div>
    </div>
  );
}

/** A swatch shows the colour as it is; a chip darkens it until words read on it. */
function inked(colour: string) {
  return { background: colour, color: readableInk(colour) };
}

function filled(colour: string | null) {
  if (!colour) return undefined;
  const { background, ink } = solidFill(colour);
  return { background, color: ink };
}
