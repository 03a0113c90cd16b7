/*
 * Draws the keys with which a cashier narrows the product grid to one category or brand. The
 * chosen id lives in the caller: a tap reports an id, or null for everything, and the new choice
 * comes back as a prop. The only state kept here is which of its two lists the classic rail shows.
 * Key draws every button, so fill, dot, edge and pressed state follow one set of rules.
 */
import { type CSSProperties, type ReactNode, useState } from 'react';

import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { classes, pressCue, validColour } from '../../../kit/index.ts';
import { categoryColour, categoryKeyFill, categoryKeyStyle } from './colours.ts';

type Entry = { id: number; name: string; color: string | null; product_count: number };
type Choose = (id: number | null) => void;

type KeyProps = {
  name: string;
  count?: ReactNode;
  pressed: boolean;
  onPress: () => void;
  colour?: string | null;
  dot?: string;
  edge?: string | null;
};

function Key({ name, count, pressed, onPress, colour, dot, edge }: KeyProps) {
  const fill = categoryKeyFill(colour);
  // A valid colour wins: the fill style leaves out --key-edge, and the dot below is skipped. The
  // dot or edge counts only when the colour is missing or invalid.
  const style = fill ? categoryKeyStyle(fill, pressed) : ({ '--key-edge': edge } as CSSProperties);
  return (
    <button
      type="button"
      className={classes('category-key', fill && 'filled', edge && 'edged')}
      style={style}
      title={name}
      aria-pressed={pressed}
      data-on-surface
      {...pressCue}
      onClick={onPress}
    >
      <span className="category-name">
        {dot && !fill && <i style={{ background: dot }} />}
        {name}
      </span>
      {count !== undefined && <small>{count}</small>}
    </button>
  );
}

type CategoryKeysProps = {
  form: 'chips' | 'rail';
  categories: readonly Entry[];
  chosen: number | null;
  total: number | undefined;
  onChoose: Choose;
};

/** The chips of the counter layout, or the rail of the keypad layout. */
export function CategoryKeys({ form, categories, chosen, total, onChoose }: CategoryKeysProps) {
  const { t } = useT();
  const counted = (count: number) => (form === 'chips' ? number(count) : t('common.items', { count }));
  // Until the total is known its count is an empty string and not undefined, so that Key already
  // draws the element for it. The dot is worked out from the id alone, since it shows only where
  // the category's own colour gave no fill.
  return (
    <nav className={`category-${form}`} aria-label={t('pos.layouts.categories')}>
      <Key
        name={t('pos.layouts.all')}
        count={total === undefined ? '' : counted(total)}
        pressed={chosen === null}
        onPress={() => onChoose(null)}
      />
      {categories.map(({ id, name, color, product_count }) => (
        <Key
          key={id}
          name={name}
          count={counted(product_count)}
          colour={color}
          dot={categoryColour(id)}
          pressed={chosen === id}
          onPress={() => onChoose(id)}
        />
      ))}
    </nav>
  );
}

type ClassicRailProps = {
  categories: readonly Entry[];
  categoryId: number | null;
  onCategory: Choose;
  brands: readonly Entry[];
  brandId: number | null;
  onBrand: Choose;
};

export function ClassicRail({
  categories,
  categoryId,
  onCategory,
  brands,
  brandId,
  onBrand,
}: ClassicRailProps) {
  const { t } = useT();
  const [wantsBrands, setWantsBrands] = useState(false);
  if (categories.length === 0 && brands.length === 0) return null;
  // The brands can go while they are wanted, for example when the setting for them is switched
  // off. Checking the list as well falls back to the categories then.
  const byBrand = wantsBrands && brands.length > 0;
  const [entries, chosen, choose] = byBrand
    ? [brands, brandId, onBrand]
    : [categories, categoryId, onCategory];

  // onCategory(null) clears a brand too, because the catalogue replaces its whole filter on each
  // choice. Pressing the side that is already shown keeps the choice.
  function switchTo(toBrands: boolean) {
    setWantsBrands(toBrands);
    // The other rail's choice would go on filtering unseen.
    if (toBrands !== byBrand) onCategory(null);
  }

  // Brand colours never fill a key. They go to the edge, and the pressed brand goes without one.
  return (
    <nav
      className="category-rail"
      aria-label={t(byBrand ? 'pos.catalogue.brands' : 'pos.catalogue.categories')}
    >
      {brands.length > 0 && (
        <div className="rail-switch">
          <Key name={t('pos.catalogue.rail_type')} pressed={!byBrand} onPress={() => switchTo(false)} />
          <Key name={t('pos.catalogue.rail_brand')} pressed={byBrand} onPress={() => switchTo(true)} />
        </div>
      )}
      <Key name={t('pos.catalogue.all')} pressed={chosen === null} onPress={() => choose(null)} />
      {entries.map(({ id, name, color, product_count }) => (
        <Key
          key={id}
          name={name}
          count={number(product_count)}
          {...(byBrand ? { edge: chosen === id ? null : validColour(color) } : { colour: color })}
          pressed={chosen === id}
          onPress={() => choose(id)}
        />
      ))}
    </nav>
  );
}
