import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import { Icon } from '../buttons/Icon.tsx';
import { useFieldLabel, useFieldState } from '../inputs/Field.tsx';
import { matchesAll } from './matches.ts';
import { PickList } from './PickList.tsx';

export type ComboboxOption = {
  value: string;
  label: string;
  /** A second line. */
  hint?: string;
  /** Further words that find it. */
  keywords?: string;
};

export type ComboboxProps = {
  value: string;
  onChange: (value: string) => void;
  options: readonly ComboboxOption[];
  placeholder?: string;
  emptyText?: string;
  /** Whether a text that no option has may be kept as the value. */
  allowCustom?: boolean;
  disabled?: boolean;
  /** The most rows shown at once. */
  limit?: number;
  onCreate?: (text: string) => void;
  createLabel?: (text: string) => string;
  createBlankLabel?: string;
  /** Told every query, so that a screen may fetch more options. */
  onQuery?: (text: string) => void;
  'aria-label'?: string;
};

/** A drop-down that is searched by typing, for a known list of choices. */
export function Combobox(props: ComboboxProps) {
  const { value, options, onChange, onCreate, allowCustom = false, disabled = false, limit = 150 } = props;
  const { t } = useT();
  const id = useId();
  const fieldLabel = useFieldLabel();
  const fieldState = useFieldState();
  const box = useRef<HTMLInputElement>(null);
  const [open, setOpen] = useState(false);
  const [query, setQuery] = useState('');
  const [active, setActive] = useState(0);

  const chosen = options.find((option) => option.value === value);
  const typed = query.trim();
  const matches = open && typed ? options.filter((option) => matchesAll(searched(option), typed)) : options;
  const shown = matches.slice(0, limit);
  const lastRow = shown.length - 1 + (onCreate ? 1 : 0);
  const hidden = matches.length - shown.length;

  function show() {
    if (disabled || open) return;
    setQuery('');
    props.onQuery?.('');
    const place = chosen ? options.indexOf(chosen) : 0;
    setActive(place < limit ? place : 0);
    setOpen(true);
  }

  function close() {
    setOpen(false);
    setQuery('');
  }

  function keepTyped() {
    if (open && allowCustom && typed && typed !== value) onChange(typed);
    close();
  }

  function pick(place: number) {
    const option = shown[place];
    close();
    if (option) onChange(option.value);
  }

  function create() {
    close();
    onCreate?.(typed);
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step) {
      event.preventDefault();
      if (open) setActive(Math.max(0, Math.min(lastRow, active + step)));
      else show();
    } else if (open && event.key === 'Enter') {
      event.preventDefault();
      if (active < shown.length) pick(active);
      else if (onCreate) create();
      else keepTyped();
    } else if (open && event.key === 'Escape') {
      // The sheet around it stays open.
      event.preventDefault();
      event.nativeEvent.stopImmediatePropagation();
      close();
    }
  }

  function noteText() {
    if (hidden > 0) return t('common.combobox.more', { count: hidden });
    if (shown.length > 0) return undefined;
    if (allowCustom && typed) return t('common.combobox.use_typed', { text: typed });
    return onCreate ? undefined : (props.emptyText ?? t('common.state.nothing_matches'));
  }

  const placeholder = props.placeholder ?? t('common.placeholder.choose');
  return (
    <span className="select">
      <input
        {...fieldState}
        ref={box}
        className="input"
        role="combobox"
        aria-expanded={open}
        aria-controls={open ? id : undefined}
        aria-autocomplete="list"
        aria-activedescendant={open && active <= lastRow ? `${id}-${active}` : undefined}
        aria-label={props['aria-label']}
        aria-labelledby={props['aria-label'] ? undefined : fieldLabel}
        autoComplete="off"
        spellCheck={false}
        disabled={disabled}
        value={open ? query : (chosen?.label ?? value)}
        placeholder={open ? (chosen?.label ?? placeholder) : placeholder}
        onFocus={show}
        onClick={show}
        onBlur={keepTyped}
        onKeyDown={onKeyDown}
        onChange={(event) => {
          setQuery(event.target.value);
          props.onQuery?.(event.target.value);
          setActive(0);
          setOpen(true);
        }}
      />
      <Icon icon={ChevronDown} />
      {open && (
        <PickList
          id={id}
          anchor={box}
          label={props['aria-label'] ?? placeholder}
          selects="chosen"
          rows={shown.map((option) => ({
            key: option.value,
            chosen: option === chosen,
            content: (
              <>
                {option.label}
                {option.hint && <small>{option.hint}</small>}
              </>
            ),
          }))}
          active={active}
          onActive={setActive}
          onPick={pick}
          note={noteText()}
          createText={
            typed
              ? (props.createLabel?.(typed) ?? t('common.actions.create_named', { name: typed }))
              : (props.createBlankLabel ?? t('common.combobox.add_new'))
          }
          onCreate={onCreate && create}
        />
      )}
    </span>
  );
}

function searched({ label, value, hint, keywords }: ComboboxOption): string {
  return [label, value, hint, keywords].filter(Boolean).join(' ');
}
