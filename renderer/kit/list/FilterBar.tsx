/*
 * Lays out the search box, the other filters and whatever a list adds, in one row on a wide screen
 * or behind a button and a sheet on a phone. The values live in `filters`: a control reports its
 * change through `filters.set`, the search box through `filters.type`, and the new values come
 * back with the next drawing. The component itself remembers only whether the sheet is open.
 */
import { SlidersHorizontal } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useT } from '../../core/language.ts';
import { useSurface } from '../../theme/screen.ts';
import { Button } from '../buttons/Button.tsx';
import { SearchInput } from '../choices/SearchInput.tsx';
import { Field } from '../inputs/Field.tsx';
import { Stack } from '../Layout.tsx';
import { Modal } from '../panels/Sheet.tsx';
import { MAX_SEARCH_LENGTH, type SearchFilter } from './filters.tsx';
import type { Filters } from './useFilters.ts';
import './list.css';

export type FilterBarProps = {
  /**
   * Without it only `end` can show, and on a phone the sheet with `sort`.
   */
  filters?: Filters;
  /** Stands at the far end: a total, or a button that belongs to this list. */
  end?: ReactNode;
  /** The choice of order, for a phone, which has no column headings. */
  sort?: ReactNode;
  clearLabel?: string;
};

/** The controls of `useFilters`. On a phone all but the search box are in a sheet. `List` draws it by itself. */
export function FilterBar({ filters, end, sort, clearLabel }: FilterBarProps) {
  const { t, number } = useT();
  const { isPhone } = useSurface();
  const [sheetOpen, setSheetOpen] = useState(false);
  const shown = Object.entries(filters?.definitions ?? {}).filter(([, filter]) => !filter.hidden);
  // Only the first search filter gets the box. A second one would land among the others.
  const search = shown.map(([, one]) => one).find((one): one is SearchFilter => one.kind === 'search');
  const others = shown.filter(([, filter]) => filter !== search);
  // On a phone `sort` alone is enough for a sheet. On a wide screen `sort` is not drawn.
  const inSheet = isPhone && (others.length > 0 || Boolean(sort));
  if (shown.length === 0 && !end && !inSheet) return null;

  // Compared by identity with the initial value. The search is not counted, as its box stays in
  // sight outside the sheet.
  const inUse = others.filter(([key, filter]) => filters?.values[key] !== filter.initial).length;
  const controls = others.map(([key, filter]) => (
    <Field
      key={key}
      className={`filter-${filter.kind}`}
      label={
        (filter.kind === 'date' || filter.kind === 'text' || (isPhone && filter.kind === 'select')) &&
        filter.label
      }
    >
      {filters &&
        filter.control(filters.values[key], (value) => filters.set({ [key]: value }), filters.values)}
    </Field>
  ));
  // Two dates in a row are a period, and wrap as one.
  const isDate = (place: number) => others[place]?.[1].kind === 'date';
  // With a select, two dates and a toggle, place 1 opens a group and `last` is 3, so the slice
  // holds places 1 and 2. Place 2 then gives null, being drawn already. If the dates run to the
  // end, `findIndex` gives -1 and the slice takes the rest.
  const grouped = controls.map((control, place) => {
    if (!isDate(place)) return control;
    if (isDate(place - 1)) return null;
    const last = others.findIndex((_, later) => later > place && !isDate(later));
    return (
      <div key={control.key} className="filter-dates">
        {controls.slice(place, last < 0 ? undefined : last)}
      </div>
    );
  });
  // It keeps its place while hidden, or the first filter chosen would move the others.
  const clear = filters && others.length > 0 && (
    <Button
      type="button"
      variant="subtle"
      style={{ visibility: filters.active ? undefined : 'hidden' }}
      onClick={filters.clear}
    >
      {clearLabel ?? t('common.filters.clear')}
    </Button>
  );

  return (
    <div className="filter-bar" data-no-print>
      {filters && search && (
        <SearchInput
          value={filters.typed}
          onChange={filters.type}
          placeholder={search.placeholder}
          inputProps={{ maxLength: MAX_SEARCH_LENGTH }}
          onKeyDown={(event) => {
            const text = event.currentTarget.value;
            // Without `onEnter`, or with a blank text, the key goes on to whoever else handles it.
            if (event.key !== 'Enter' || !search.onEnter || !text.trim()) return;
            // This is also how `pressEnter` learns that the field did something with a code: it
            // reports whether the default was prevented.
            event.preventDefault();
            event.stopPropagation();
            // Gets the text straight from the box and untrimmed, although the check above ignores
            // spaces.
            search.onEnter(text);
          }}
        />
      )}
      {!isPhone && grouped}
      {!isPhone && clear}
      {inSheet && (
        <Button type="button" icon={SlidersHorizontal} onClick={() => setSheetOpen(true)}>
          {t('common.filters.title')}
          {inUse > 0 && <span className="filter-count num">{number(inUse)}</span>}
        </Button>
      )}
      {end && <div className="filter-end">{end}</div>}
      <Modal
        open={inSheet && sheetOpen}
        onClose={() => setSheetOpen(false)}
        title={t('common.filters.title')}
        footer={
          <>
            {clear}
            <Button type="button" variant="primary" onClick={() => setSheetOpen(false)}>
              {t('common.actions.done')}
            </Button>
          </>
        }
      >
        <Stack>
          {controls}
          {sort}
        </Stack>
      </Modal>
    </div>
  );
}
