import type { ReactNode } from 'react';
import './recordLines.css';

export type RecordLinesProps<Item> = {
  items: readonly Item[];
  /** Shown when there are none. */
  empty?: string;
  /** One line: a `div` with the name and a `small` under it, then a badge or an amount of the class "num". */
  children: (item: Item) => ReactNode;
};

/** A short list in a record's details, such as its payments. */
export function RecordLines<Item extends { id: number }>({ items, empty, children }: RecordLinesProps<Item>) {
  if (items.length === 0) return empty ? <p className="muted">{empty}</p> : null;
  return (
    <ul className="record-lines">
      {items.map((item) => (
        <li key={item.id}>{children(item)}</li>
      ))}
    </ul>
  );
}
