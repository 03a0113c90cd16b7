/*
 * Offers a button that opens a list of checkboxes for a report's columns. The chosen keys live in
 * the ColumnChoice passed in, and this component holds only whether the list is open. Ticking a
 * box or resetting goes straight to that choice, so the table can follow while the list stays
 * open.
 */
import { Columns3 } from 'lucide-react';
import { type KeyboardEvent, useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import { Button, Checkbox, Popup, useCloseOutside } from '../../kit/index.ts';
import type { ColumnChoice } from './useColumnChoice.ts';

export function ColumnPicker({ choice }: { choice: ColumnChoice }) {
  const { t, number } = useT();
  const root = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  useCloseOutside(root, open, () => setOpen(false));
  // Bound to both the button and the popup, because the focus may be in either when Escape is
  // pressed.
  function closeOnEscape(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    setOpen(false);
    // The toggle is the first button under root. Without this the focus would be lost along with
    // the popup's controls.
    root.current?.querySelector('button')?.focus();
  }

  return (
    <div ref={root} data-no-print>
      <Button
        size="sm"
        icon={Columns3}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        onKeyDown={closeOnEscape}
      >
        {t('common.columns.button')}{' '}
        <span className="muted num">{`${number(choice.keys.length)}/${number(choice.offered.length)}`}</span>
      </Button>
      {open && (
        <Popup anchor={root} align="end" className="column-picker" onKeyDown={closeOnEscape}>
          {choice.offered.map(({ key, label, optional }) => (
            <Checkbox
              key={key}
              checked={choice.keys.includes(key)}
              onChange={() => choice.toggle(key)}
              label={
                <>
                  <strong>{label}</strong> {optional && <small>{t('common.columns.extra')}</small>}
                </>
              }
            />
          ))}
          <button type="button" className="popup-row" disabled={choice.isDefault} onClick={choice.reset}>
            {t('common.columns.reset')}
          </button>
        </Popup>
      )}
    </div>
  );
}
