import { useEffect, useLayoutEffect, useState } from 'react';

/** Follows a value once it has stopped changing for a while. */
export function useDebounced<Value>(value: Value, ms = 200): Value {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(() => value), ms);
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled;
}

/**
 * Calls `reset` while drawing whenever the key differs from the last time, not at first: a
 * dialog's form is clear in the very drawing that opens it. `reset` may only set state.
 */
export function useResetOnChange(key: unknown, reset: () => void): void {
  const [last, setLast] = useState(() => key);
  if (Object.is(last, key)) return;
  setLast(() => key);
  reset();
}

/** A state that starts again from `init` when the key changes: an editor handed another record. */
export function useDerivedState<Value>(key: unknown, init: () => Value) {
  const [value, setValue] = useState(init);
  useResetOnChange(key, () => setValue(init));
  return [value, setValue] as const;
}

/**
 * The row that an editor is open for, or `New` for a new record. It is the stored row also after a change, so that the
 * editor's form can follow it; `keyOf` tells the rows apart.
 */
export function useEditedRow<Row extends object, New extends string = never>(
  rows: readonly Row[] | null | undefined,
  keyOf = (row: Row): unknown => (row as { id?: unknown }).id,
) {
  const [edited, setEdited] = useState<Row | New | null>(null);
  const opened = typeof edited === 'object' ? edited : null;
  const stored = opened && rows?.find((row) => keyOf(row) === keyOf(opened));
  // Kept, since a list may leave the row out later.
  if (stored && stored !== opened) setEdited(stored);
  return [stored || edited, setEdited] as const;
}

/**
 * Marks the document's root while the component is drawn, for styles outside it. `body:has(…)` would do the same, but
 * then every change anywhere in the page styles the whole page again.
 */
export function useRootAttribute(name: `data-${string}`, value = ''): void {
  useLayoutEffect(() => {
    document.documentElement.setAttribute(name, value);
    return () => document.documentElement.removeAttribute(name);
  }, [name, value]);
}
