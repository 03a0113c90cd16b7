import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { fold } from '../../../shared/fold.ts';
import { useT } from '../../core/language.ts';
import { Icon } from '../buttons/Icon.tsx';
import { useFieldLabel, useFieldState } from '../inputs/Field.tsx';
import { isScannersEnter } from '../strayInput.ts';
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
  name?: string;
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
  /** Told every query, so that a screen may fetch more options. Leaving the box then picks nothing. */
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
  const hidden = matches.length - shown.length;
  const meant = typed ? namedBy(matches, typed, allowCustom) : undefined;
  const newWord = allowCustom && typed !== '' && !meant;
  const create = onCreate ? createTyped : newWord ? leave : undefined;
  const lastRow = shown.length - 1 + (create ? 1 : 0);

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

  /** Takes what was typed, if it says which choice is meant. */
  function leave() {
    const taken = newWord ? typed : props.onQuery ? undefined : meant?.value;
    if (open && taken !== undefined && taken !== value) onChange(taken);
    close();
  }

  function pick(place: number) {
    const option = shown[place];
    close();
    if (option) onChange(option.value);
  }

  function createTyped() {
    close();
    onCreate?.(typed);
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step) {
      event.preventDefault();
      if (open) setActive(Math.max(0, Math.min(lastRow, active + step)));
      else show();
    } else if (!open && event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey) {
      // The search begins anew, and not behind the name that was chosen.
      show();
    } else if (open && event.key === 'Enter') {
      event.preventDefault();
      if (isScannersEnter(event.nativeEvent)) close();
      else if (active < shown.length) pick(active);
      else if (create) create();
      else close();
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
    return create ? undefined : (props.emptyText ?? t('common.state.nothing_matches'));
  }

  const placeholder = props.placeholder ?? t('common.placeholder.choose');
  return (
    <span className="select">
      <input
        {...fieldState}
        ref={box}
        name={props.name}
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
        // A scanned code names no choice. It is the next item of the list below, or the barcode of the product.
        data-scan-input="false"
        value={open ? query : (chosen?.label ?? value)}
        placeholder={open ? (chosen?.label ?? placeholder) : placeholder}
        onFocus={show}
        onClick={show}
        onBlur={leave}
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
              ? (props.createLabel?.(typed) ??
                (onCreate
                  ? t('common.actions.create_named', { name: typed })
                  : t('common.combobox.use_typed', { text: typed })))
              : (props.createBlankLabel ?? t('common.combobox.add_new'))
          }
          onCreate={create}
        />
      )}
    </span>
  );
}

function searched({ label, value, hint, keywords }: ComboboxOption): string {
  return [label, value, hint, keywords].filter(Boolean).join(' ');
}

/** The option that a typed text means: the one with this whole name or, in a closed list, this code, or the only match. */
function namedBy(
  matches: readonly ComboboxOption[],
  typed: string,
  wholeName: boolean,
): ComboboxOption | undefined {
  const names = ({ label, hint = '' }: ComboboxOption) =>
    wholeName ? [label] : [label, ...label.split(' · '), ...hint.split(' · ')];
  const same = matches.find(({ label }) => label === typed);
  const named = matches.filter((option) => names(option).some((name) => fold(name) === fold(typed)));
  if (same || named.length === 1) return same ?? named[0];
  return wholeName || matches.length > 1 ? undefined : matches[0];
}
