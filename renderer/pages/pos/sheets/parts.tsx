import {
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useRef,
} from 'react';
import { classes, moveToNeighbour } from '../../../kit/index.ts';
import './sheets.css';

type ReadoutProps = { label: string; value?: string; dimmed?: boolean; children?: ReactNode };

/** What the pad under it has typed, in large figures. Children stand under the label. */
export function Readout({ label, value, dimmed, children }: ReadoutProps) {
  return (
    <div className="sheet-readout">
      <span>
        {label}
        {children}
      </span>
      {value !== undefined && (
        <output aria-label={label} className={classes('num', dimmed && 'dimmed')}>
          {value}
        </output>
      )}
    </div>
  );
}

/** The body of a sheet whose buttons and search box the arrow keys move between. */
export function ArrowKeys(props: ComponentProps<'div'>) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys only move the focus between the controls inside
    <div {...props} className="sheet-stack" onKeyDown={moveToNeighbour} />
  );
}

/**
 * The body of one step of a sheet. The button that led here is gone or means something else by now, so the focus
 * returns to the sheet, where typing and Tab start afresh.
 */
export function Step({ children }: { children: ReactNode }) {
  const body = useRef<HTMLDivElement>(null);
  useEffect(() => {
    body.current?.parentElement?.scrollTo(0, 0);
    // One of this step's own controls may have taken it.
    if (!document.activeElement?.closest('.sheet'))
      body.current?.closest<HTMLElement>('[role="dialog"]')?.focus();
  }, []);
  return (
    <div ref={body} className="sheet-stack">
      {children}
    </div>
  );
}

/** For buttons around a number pad: after a tap the keyboard works the pad, instead of pressing that button again. */
export const padKeepsKeys = {
  onMouseDown(event: MouseEvent) {
    if (!isOnButton(event)) return;
    event.preventDefault();
    if (document.activeElement?.closest('.number-pad')) return;
    event.currentTarget.closest<HTMLElement>('[role="dialog"]')?.focus();
  },
};

/** A tap on a button inside leaves the focus where it is, such as in an input that codes are scanned into. */
export const keepFocus = {
  onMouseDown: (event: MouseEvent) => isOnButton(event) && event.preventDefault(),
};

const isOnButton = ({ target }: MouseEvent) => target instanceof Element && target.closest('button') !== null;

/** An `onKeyDown` for an input. The key is used up, or it would press whatever gets the focus as the sheet closes. */
export function onEnter(action: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.defaultPrevented) return;
    event.preventDefault();
    action();
  };
}

/** A report with nothing to press. It takes the focus, so that the keyboard can scroll it. */
export function Report({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: see above
    <div className="sheet-stack" tabIndex={0}>
      {children}
    </div>
  );
}
