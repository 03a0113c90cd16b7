/*
 * Shows categories as an indented checklist with a search. The flat list is put into tree order
 * first and searched afterwards, so depth and cover come from the full tree even when a parent is
 * filtered out. The choice stays with the caller, who gets a new list of ids on every change.
 */
import { useState } from 'react';

import { useT } from '../../core/language.ts';
import { Checkbox, matchesAll, Stack } from '../../kit/index.ts';
import { CheckSearch, withChosen } from './CheckSearch.tsx';

type Category = { id: number; name: string; parent_id: number | null };
type Props = {
  categories: readonly Category[];
  chosen: readonly number[];
  onChange: (ids: number[]) => void;
};

/** `covered` is true below a chosen category. */
type TreeRow = Category & { depth: number; covered: boolean };

const INDENT_PX = 18;

export function CategoryPicker({ categories, chosen, onChange }: Props) {
  const { t } = useT();
  const [search, setSearch] = useState('');
  const shown = inTreeOrder(categories, chosen).filter(({ name }) => matchesAll(name, search));
  return (
    <Stack gap="s">
      <CheckSearch
        search={search}
        onSearch={setSearch}
        placeholder={t('settings.pickers.search_categories')}
        picked={chosen.length}
        total={categories.length}
        shown={shown.map(({ id }) => id)}
        chosen={chosen}
        onChange={onChange}
      />
      <div className="check-list">
        {shown.map(({ id, name, depth, covered }) => (
          <div key={id} style={{ paddingInlineStart: search ? 0 : depth * INDENT_PX }}>
            <Checkbox
              label={name}
              hint={covered && !chosen.includes(id) ? t('settings.pickers.included_with_parent') : undefined}
              checked={chosen.includes(id)}
              onChange={(on) => onChange(withChosen(chosen, [id], on))}
            />
          </div>
        ))}
        {shown.length === 0 && <p>{t('settings.pickers.no_categories_match')}</p>}
      </div>
    </Stack>
  );
}

function inTreeOrder(categories: readonly Category[], chosen: readonly number[]): TreeRow[] {
  // A category whose parent isn't in the list is treated as a top one; otherwise the walk, which
  // starts from null, would never reach it.
  const offered = new Set<number | null>(categories.map(({ id }) => id));
  // Sorting before grouping is enough, as `Map.groupBy` keeps the order within a group.
  const children = Map.groupBy(
    categories.toSorted((a, b) => a.name.localeCompare(b.name)),
    ({ parent_id }) => (offered.has(parent_id) ? parent_id : null),
  );
  // Cover is handed down and not set by a category's own choice: with Clothes chosen, Shirts and
  // the Linen Shirts below it are covered, while Clothes isn't.
  const walk = (parent: number | null, depth: number, covered: boolean): TreeRow[] =>
    (children.get(parent) ?? []).flatMap((category) => [
      { ...category, depth, covered },
      ...walk(category.id, depth + 1, covered || chosen.includes(category.id)),
    ]);
  return walk(null, 0, false);
}
