/*
 * Keeps one `open` flag that the button, the arrow keys, a chosen row and a press elsewhere all
 * change. Key presses bubble to the outer span, so one handler serves both the button and the
 * rows, and focus moves by calling `focus()` on the live elements. Closing by key or by choice
 * puts the focus back on the button; a press outside only closes.
 */
import { ChevronDown, Ellipsis } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { classes } from '../classes.ts';
import { Popup } from '../panels/Popup.tsx';
import { Button, type ButtonProps } from './Button.tsx';
import { Icon, type IconType } from './Icon.tsx';

export type DropdownItem = {
  label: ReactNode;
  icon?: IconType;
  onClick: () => void;
  disabled?: boolean;
  danger?: boolean;
};

export type DropdownProps = {
  /**
   * With `iconOnly`, only a plain string here becomes the button's name; otherwise the button's
   * own `aria-label` is used.
   */
  label: ReactNode;
  items: readonly DropdownItem[];
  align?: 'left' | 'right';
  /** How the button looks; with `iconOnly` it shows three dots and the label becomes its name. */
  button?: Pick<ButtonProps, 'variant' | 'size' | 'icon' | 'iconOnly' | 'disabled' | 'aria-label'>;
};

/** A button that opens a menu of actions. */
export function Dropdown({ label, items, align = 'right', button }: DropdownProps) {
  const id = useId();
  const root = useRef<HTMLSpanElement>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  useCloseOutside(root, open, () => setOpen(false));

  // Read from the page at each key press, so disabled rows are skipped; a closed menu gives an
  // empty list.
  const rows = () => [...(menu.current?.querySelectorAll<HTMLButtonElement>('button:enabled') ?? [])];

  function onKeyDown(event: KeyboardEvent) {
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step) {
      event.preventDefault();
      // The first arrow only opens the menu, as its rows are not drawn yet; the focus stays on the
      // button.
      if (!open) return setOpen(true);
      const all = rows();
      const now = all.indexOf(document.activeElement as HTMLButtonElement);
      // From the button, down goes to the first row and up to the last. Adding the length wraps
      // both ways: with 4 rows, down from 3 gives 8 % 4 = 0, and up from 0 gives 3 % 4 = 3.
      all[now < 0 ? (step > 0 ? 0 : all.length - 1) : (now + step + all.length) % all.length]?.focus();
    } else if (open && (event.key === 'Escape' || event.key === 'Tab')) {
      if (event.key === 'Escape') {
        event.preventDefault();
        // Keeps the same Escape from reaching listeners further out.
        event.nativeEvent.stopImmediatePropagation();
      }
      setOpen(false);
      // Tab keeps its default action, so the browser moves on from the button.
      root.current?.querySelector('button')?.focus();
    }
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: takes the arrow keys for the button and its menu
    <span className="dropdown" ref={root} onKeyDown={onKeyDown}>
      <Button
        {...button}
        icon={button?.icon ?? (button?.iconOnly ? Ellipsis : undefined)}
        type="button"
        aria-haspopup="menu"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        aria-label={button?.iconOnly && typeof label === 'string' ? label : button?.['aria-label']}
        onClick={() => setOpen(!open)}
      >
        {!button?.iconOnly && (
          <>
            {label}
            <Icon icon={ChevronDown} />
          </>
        )}
      </Button>
      {open && (
        <Popup anchor={root} align={align === 'right' ? 'end' : 'start'} className="dropdown-menu">
          <div role="menu" id={id} ref={menu}>
            {items.map((item, place) => (
              <button
                key={place}
                type="button"
                role="menuitem"
                tabIndex={-1}
                disabled={item.disabled}
                className={classes('popup-row', item.danger && 'danger')}
                onClick={() => {
                  setOpen(false);
                  // A sheet that the item opens gives the focus back to the button, not to a row that is gone.
                  root.current?.querySelector('button')?.focus();
                  item.onClick();
                }}
              >
                {item.icon && <Icon icon={item.icon} />}
                {item.label}
              </button>
            ))}
          </div>
        </Popup>
      )}
    </span>
  );
}

/** Closes a menu on a press anywhere outside the element that holds it. */
export function useCloseOutside(
  root: { current: HTMLElement | null },
  open: boolean,
  close: () => void,
): void {
  // Callers may pass a new function on every render; the ref lets the listener call the newest one
  // without being attached again.
  const latest = useRef(close);
  useEffect(() => {
    latest.current = close;
  });
  useEffect(() => {
    if (!open) return;
    const onMouseDown = (event: MouseEvent) => {
      // A press on the menu's own button counts as inside; closing here would make the click that
      // follows open it again.
      if (event.target instanceof Node && !root.current?.contains(event.target)) latest.current();
    };
    document.addEventListener('mousedown', onMouseDown);
    return () => document.removeEventListener('mousedown', onMouseDown);
  }, [open, root]);
}
