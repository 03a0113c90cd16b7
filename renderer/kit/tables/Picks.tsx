import { type ReactNode, useCallback, useState } from 'react';
import { useResetOnChange } from '../hooks.ts';
import { Row } from '../Layout.tsx';
import '../choices/choices.css';
import './table.css';

export type Picks<Row> = {
  /** In the order in which they were ticked. */
  picked: readonly Row[];
  has: (row: Row) => boolean;
  set: (rows: readonly Row[], picked: boolean) => void;
  /** The tick box in the heading, with the rows of the page. */
  setPage: (rows: readonly Row[], picked: boolean) => void;
  clear: () => void;
};

/**
 * Selected rows. They stay selected on other pages of the list, until `resetKey` changes: pass `filters.values`. With
 * `pageReplaces`, the tick box in the heading drops what was selected on other pages.
 */
export function usePicks<Row extends { id: number }>(
  resetKey?: unknown,
  { pageReplaces = false, initial = [] }: { pageReplaces?: boolean; initial?: readonly Row[] } = {},
): Picks<Row> {
  const [picked, setPicked] = useState<readonly Row[]>(initial);
  useResetOnChange(JSON.stringify(resetKey), () => setPicked([]));
  const has = (row: Row) => picked.some((other) => other.id === row.id);
  const clear = useCallback(() => setPicked([]), []);
  function set(rows: readonly Row[], on: boolean) {
    const others = picked.filter((row) => !rows.some((changed) => changed.id === row.id));
    setPicked(on ? [...picked, ...rows.filter((row) => !has(row))] : others);
  }
  return { picked, has, clear, set, setPage: pageReplaces ? (rows, on) => setPicked(on ? rows : []) : set };
}

export type PickBoxProps<Row> = { picks: Picks<Row>; rows: readonly Row[]; 'aria-label': string };

/** Ticks one row, or in the heading every row of the page. */
export function PickBox<Row>({ picks, rows, 'aria-label': label }: PickBoxProps<Row>) {
  const ticked = rows.filter(picks.has).length;
  return (
    <label className="pick-box">
      <input
        ref={(box) => {
          if (box) box.indeterminate = ticked > 0 && ticked < rows.length;
        }}
        type="checkbox"
        aria-label={label}
        checked={ticked > 0 && ticked === rows.length}
        onChange={(event) => picks.set(rows, event.target.checked)}
      />
    </label>
  );
}

/**
 * What can be done with the ticked rows, drawn after their table. It floats at the foot of the window: above the
 * table it would move the next row from under the finger.
 */
export function PickBar({ 'aria-label': label, children }: { 'aria-label': string; children: ReactNode }) {
  return (
    <Row className="pick-bar" role="toolbar" aria-label={label}>
      {children}
    </Row>
  );
}
