import { type ReactNode, useState } from 'react';
import { useT } from '../../core/language.ts';
import { pressCue } from '../../theme/sound/playCue.ts';
import { Button } from '../buttons/Button.tsx';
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
          <Cards column={column} itemKey={itemKey} card={card} />
        </li>
      ))}
    </ul>
  );
}

/** A column of thousands would take seconds to draw. */
const CARDS_AT_ONCE = 50;

function Cards<Item>({
  column,
  itemKey,
  card,
}: Omit<BoardProps<Item>, 'label' | 'columns'> & { column: BoardColumn<Item> }) {
  const { t } = useT();
  const [shown, setShown] = useState(CARDS_AT_ONCE);
  return (
    <>
      <ul aria-label={column.title}>
        {column.items.slice(0, shown).map((item) => (
          <li key={itemKey(item)}>{card(item, column)}</li>
        ))}
      </ul>
      {column.items.length > shown && (
        <Button variant="subtle" size="sm" onClick={() => setShown(shown + CARDS_AT_ONCE)}>
          {t('common.actions.show_more')}
        </Button>
      )}
    </>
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
