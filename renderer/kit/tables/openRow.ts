import type { KeyboardEvent, MouseEvent } from 'react';
import { classes } from '../classes.ts';

const CONTROLS = 'button, a, input, select, textarea, label, [role="option"]';

/**
 * Makes a row of a table or a list open something: by a press anywhere on it but on a control of
 * its own, and with Enter or Space. Spread it onto the row.
 */
export function openRow(open: () => void, className?: string) {
  return {
    className: classes('is-clickable', className),
    tabIndex: 0,
    onClick({ target, currentTarget }: MouseEvent<HTMLElement>) {
      // A dialog drawn by the row sends its clicks here too, though it stands elsewhere in the page.
      if (!(target instanceof Element) || !currentTarget.contains(target)) return;
      const control = target.closest(CONTROLS);
      if (!control || !currentTarget.contains(control)) open();
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if ((event.key !== 'Enter' && event.key !== ' ') || event.target !== event.currentTarget) return;
      event.preventDefault();
      open();
    },
  };
}
