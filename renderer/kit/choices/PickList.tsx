import { Check, Plus } from 'lucide-react';
import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { Popup } from '../panels/Popup.tsx';

export type PickRow = { key: string; content: ReactNode; chosen?: boolean };

export type PickListProps = {
  id: string;
  anchor: RefObject<HTMLElement | null>;
  label?: string;
  rows: readonly PickRow[];
  /** Counts the creating row as the one after the last. */
  active: number;
  onActive: (row: number) => void;
  onPick: (row: number) => void;
  /** Shown in place of rows, or after them. */
  note?: ReactNode;
  createText?: string;
  onCreate?: () => void;
  /** Whether `aria-selected` tells the active row or the chosen one. */
  selects: 'active' | 'chosen';
  tall?: boolean;
};

/** The open list of a search box: the box keeps the focus and steers it. */
export function PickList(props: PickListProps) {
  const { id, rows, active, selects } = props;
  const list = useRef<HTMLDivElement>(null);
  useScrollActive(list, active);

  const rowProps = (place: number, pick: () => void) => ({
    id: `${id}-${place}`,
    className: classes('popup-row', place === active && 'is-active'),
    onMouseMove: () => place !== active && props.onActive(place),
    onClick: pick,
  });

  return (
    <Popup
      anchor={props.anchor}
      className={classes('popup-list', props.tall && 'tall')}
      onMouseDown={(event) => event.preventDefault()}
      // A label around the box would send the click back to it.
      onClick={(event) => event.preventDefault()}
    >
      <div ref={list} id={id} role="listbox" aria-label={props.label}>
        {rows.map((row, place) => (
          <div
            key={row.key}
            role="option"
            tabIndex={-1}
            {...rowProps(place, () => props.onPick(place))}
            aria-selected={selects === 'chosen' ? row.chosen === true : place === active}
          >
            <span className="popup-text">{row.content}</span>
            {row.chosen && <Icon icon={Check} />}
          </div>
        ))}
        {props.createText && props.onCreate && (
          <div
            role="option"
            tabIndex={-1}
            {...rowProps(rows.length, props.onCreate)}
            aria-selected={selects === 'active' && active === rows.length}
          >
            <Icon icon={Plus} />
            <span className="popup-text">{props.createText}</span>
          </div>
        )}
      </div>
      {props.note && <div className="popup-note">{props.note}</div>}
    </Popup>
  );
}

/** Keeps the active row in view. */
function useScrollActive(list: RefObject<HTMLElement | null>, active: number): void {
  useLayoutEffect(() => {
    list.current?.children[active]?.scrollIntoView({ block: 'nearest' });
  }, [list, active]);
}
