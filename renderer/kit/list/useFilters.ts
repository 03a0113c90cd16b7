import type { Filter } from './filters.tsx';
import { useAddress } from './useAddress.ts';
import { useSearchText } from './useSearchText.ts';

type Definitions = Readonly<Record<string, Filter<unknown>>>;
type ValuesOf<All extends Definitions> = { -readonly [Key in keyof All]: All[Key]['initial'] };

export type Filters<Values = Record<string, unknown>> = {
  /** What the list is asked for. The search text arrives here after its pause. */
  values: Values;
  set(patch: Partial<Values>): void;
  /** Whether any filter differs from its default. */
  active: boolean;
  clear(): void;
  /** What the search box holds right now. */
  typed: string;
  type(text: string): void;
  definitions: Definitions;
};

/**
 * The filters of a list, in the order of its filter bar. They live in the address, and a change returns to page 1.
 * `local` keeps them out of the address: for a list in a dialog, or a second one on a page.
 */
export function useFilters<All extends Definitions>(
  definitions: All,
  { local = false } = {},
): Filters<ValuesOf<All>> {
  const address = useAddress(local);
  const entries = Object.entries(definitions);
  const values = Object.fromEntries(
    entries.map(([key, filter]) => {
      const text = address.params.get(filter.param ?? key);
      return [key, text === null ? filter.initial : filter.parse(text)];
    }),
  );

  function set(patch: Readonly<Record<string, unknown>>) {
    const changes = entries
      .filter(([key]) => Object.hasOwn(patch, key))
      .map(([key, filter]) => [
        filter.param ?? key,
        patch[key] === filter.initial ? null : filter.format(patch[key]),
      ]);
    address.set({ ...Object.fromEntries(changes), page: null });
  }

  const searchKey = entries.find(([, filter]) => filter.kind === 'search')?.[0];
  const [typed, type] = useSearchText(
    searchKey ? String(values[searchKey]) : '',
    (text) => searchKey && set({ [searchKey]: text }),
  );

  return {
    definitions,
    values: values as ValuesOf<All>,
    set,
    typed,
    type,
    active: entries.some(([key, filter]) => values[key] !== filter.initial),
    clear() {
      type('');
      set(Object.fromEntries(entries.map(([key, filter]) => [key, filter.initial])));
    },
  };
}
