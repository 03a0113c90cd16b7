import { Search, X } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, useRef } from 'react';
import { useT } from '../../core/language.ts';
import { Icon } from '../buttons/Icon.tsx';
import { classes } from '../classes.ts';
import { isScannersEnter } from '../strayInput.ts';
import '../inputs/input.css';

export type SearchInputProps = {
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  className?: string;
  autoFocus?: boolean;
  onKeyDown?: ComponentProps<'input'>['onKeyDown'];
  /** Names a keyboard shortcut, shown while the box is empty. */
  shortcut?: string;
  /** Further attributes of the input; they win over the box's own. */
  inputProps?: ComponentProps<'input'>;
  ref?: ComponentProps<'input'>['ref'];
};

export function SearchInput(props: SearchInputProps) {
  const { t } = useT();
  const box = useRef<HTMLSpanElement>(null);
  const placeholder = props.placeholder ?? t('common.placeholder.search');

  function clear() {
    props.onChange('');
    box.current?.querySelector('input')?.focus();
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    props.onKeyDown?.(event);
    // The next code would be typed behind this one, and nothing matches both.
    if (isScannersEnter(event.nativeEvent) && document.activeElement === event.currentTarget)
      event.currentTarget.select();
  }

  return (
    <span className={classes('input-box', props.className)} ref={box}>
      <span className="input-start">
        <Icon icon={Search} />
      </span>
      <input
        ref={props.ref}
        type="search"
        className="input"
        value={props.value}
        placeholder={placeholder}
        aria-label={placeholder.replace(/…$/, '')}
        // biome-ignore lint/a11y/noAutofocus: the caller decides, when the search is what a screen is for
        autoFocus={props.autoFocus}
        onChange={(event) => props.onChange(event.target.value)}
        onKeyDown={onKeyDown}
        {...props.inputProps}
      />
      {props.value ? (
        <button
          type="button"
          className="input-end"
          aria-label={t('common.actions.clear_search')}
          onMouseDown={(event) => event.preventDefault()}
          onClick={clear}
        >
          <Icon icon={X} />
        </button>
      ) : (
        props.shortcut && (
          <kbd className="input-end" aria-hidden>
            <span className="keycap">{props.shortcut}</span>
          </kbd>
        )
      )}
    </span>
  );
}
