import type { ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { pressCue } from '../../theme/sound/playCue.ts';
import './board.css';

export type BoardColumn<Item> = {
  key: string;
  title: string;
  items: readonly Item[];
  /** At the end of the heading; the number of items unless given. */
  summary?: ReactNode;
  /** Draws the eye to it, as to a bottleneck. */
  highlighted?: boolean;
};

export type BoardProps<Item> = {
  label: string;
  columns: readonly BoardColumn<Item>[];
  itemKey: (item: Item) => string | number;
  /** Usually a `BoardCard`. */
  card: (item: Item, column: BoardColumn<Item>) => ReactNode;
};

/** Work by its stage: a column for each, side by side. Cards move by their own buttons. */
export function Board<Item>({ label, columns, itemKey, card }: BoardProps<Item>) {
  const { number } = useT();
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls sideways, also by keyboard
    <ul className="board" aria-label={label} tabIndex={0}>
      {columns.map((column) => (
        <li
          key={column.key}
          className="board-column"
          data-on-surface
          data-highlighted={column.highlighted ? '' : undefined}
        >
          <div className="board-heading">
            <strong>{column.title}</strong>
            <span className="num">{column.summary ?? number(column.items.length)}</span>
          </div>
          <ul aria-label={column.title}>
            {column.items.map((item) => (
              <li key={itemKey(item)}>{card(item, column)}</li>
            ))}
          </ul>
        </li>
      ))}
    </ul>
  );
}

export type BoardCardProps = {
  title: ReactNode;
  /** Beside the title: a badge. */
  aside?: ReactNode;
  /** Further lines, one for each child. */
  children?: ReactNode;
  onOpen?: () => void;
  /** Buttons under the card's words. */
  actions?: ReactNode;
  /** Colours the border: late, at risk. */
  tone?: 'warn' | 'bad';
};

export function BoardCard({ title, aside, children, onOpen, actions, tone }: BoardCardProps) {
  const body = (
    <>
      <span className="board-card-title">
        <strong>{title}</strong>
        {aside}
      </span>
      {children}
    </>
  );
  return (
    <div className="board-card" data-tone={tone}>
      {onOpen ? (
        <button type="button" className="board-card-body" {...pressCue} onClick={onOpen}>
          {body}
        </button>
      ) : (
        <div className="board-card-body">{body}</div>
      )}
      {actions && <div className="board-card-actions">{actions}</div>}
    </div>
  );
}
