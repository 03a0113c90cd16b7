import { type CSSProperties, type ReactNode, type RefObject, useRef, useState } from 'react';
import { useCloseOutside } from '../buttons/Dropdown.tsx';
import { Icon, type IconType } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { Input, type InputProps } from '../inputs/Input.tsx';
import { Popup } from '../panels/Popup.tsx';
import './dates.css';

type Props = {
  input: RefObject<HTMLInputElement | null>;
  inputProps: InputProps;
  icon: IconType;
  /** Names the button and what it opens. */
  label: string;
  /** How long its longest text is, where the width follows the text. */
  letters?: number;
  children: (close: () => void) => ReactNode;
};

/** An input for typing, with a button that opens a popup for picking. The down arrow opens it too. */
export function PickerInput({ input, inputProps, icon, label, letters, children }: Props) {
  const { className, ...attributes } = inputProps;
  const root = useRef<HTMLSpanElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const [opener, setOpener] = useState<HTMLElement | null>(null);
  const open = opener !== null;
  useCloseOutside(root, open, () => setOpener(null));

  // Back to where the person came from: after a tap, focusing the input would raise the on-screen keyboard.
  function close() {
    opener?.focus();
    setOpener(null);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the popup wherever the focus is in it
    <span
      ref={root}
      className={classes('input-box picker-input', className)}
      style={{ '--letters': letters } as CSSProperties}
      onBlur={({ relatedTarget }) => {
        if (relatedTarget && !root.current?.contains(relatedTarget)) setOpener(null);
      }}
      onKeyDown={(event) => {
        if (event.key === 'ArrowDown' && event.target === input.current && !attributes.readOnly) {
          event.preventDefault();
          setOpener(input.current);
        } else if (event.key === 'Escape' && open) {
          // The sheet or menu around it stays open.
          event.preventDefault();
          event.stopPropagation();
          close();
        }
      }}
    >
      <Input {...attributes} />
      <button
        ref={button}
        type="button"
        className="input-end"
        tabIndex={-1}
        title={label}
        aria-label={label}
        aria-haspopup="dialog"
        aria-expanded={open}
        disabled={attributes.disabled || attributes.readOnly}
        onClick={() => setOpener(open ? null : button.current)}
      >
        <Icon icon={icon} />
      </button>
      {open && (
        <Popup anchor={root} align="start" role="dialog" aria-label={label}>
          {children(close)}
        </Popup>
      )}
    </span>
  );
}
