/*
 * Keeps the chosen column keys per report in React state and in a stored preference. The keys pass
 * through chooseColumns to become the visible columns, and toggling or resetting writes both
 * copies.
 */
import { useState } from 'react';
import { chooseColumns, offeredColumns, type ReportColumn } from '../../../shared/reports/columns.ts';
import { readPreference, savePreference } from '../../core/preferences.ts';

const STORE = 'zvl.reports.columns';

export type ColumnChoice = ReturnType<typeof useColumnChoice>;

function readChoices(): Map<string, string[]> {
  try {
    const stored = Object.entries<string[]>(JSON.parse(readPreference(STORE) ?? '{}'));
    return new Map(stored.filter(([, keys]) => Array.isArray(keys)));
  } catch {
    return new Map();
  }
}

/** Which of a report's columns show. The choice is kept on this computer, for everybody who signs in. */
export function useColumnChoice(report: string, columns: readonly ReportColumn[]) {
  const [choices, setChoices] = useState(readChoices);
  const offered = offeredColumns(columns);
  const usual = chooseColumns(columns);
  const chosen = chooseColumns(columns, choices.get(report));
  // A stored choice that yields no columns falls back to the usual ones.
  const visible = chosen.length > 0 ? chosen : usual;
  const keys = visible.map(({ key }) => key);

  function choose(next: string[] | undefined) {
    // Another window may have changed the store since this page read it.
    const [shown, stored] = [new Map(choices), readChoices()];
    // The report's entry changes in both maps, so saving keeps what another window stored for
    // other reports.
    for (const map of [shown, stored]) next ? map.set(report, next) : map.delete(report);
    setChoices(shown);
    savePreference(STORE, JSON.stringify(Object.fromEntries(stored)));
  }

  return {
    offered,
    visible,
    keys,
    isDefault: keys.join() === usual.map(({ key }) => key).join(),
    // Adding follows the offered order: with a, b, c offered and a, c visible, toggling b gives a,
    // b, c. The last visible column can't be switched off.
    toggle(toggled: string) {
      const next = keys.includes(toggled)
        ? keys.filter((key) => key !== toggled)
        : offered.map(({ key }) => key).filter((key) => key === toggled || keys.includes(key));
      if (next.length > 0) choose(next);
    },
    reset: () => choose(undefined),
  };
}
