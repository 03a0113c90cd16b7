import { LoaderCircle } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type RefObject, useId, useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import { Icon } from '../buttons/Icon.tsx';
import { useFieldLabel, useFieldState } from '../inputs/Field.tsx';
import { isScannersEnter } from '../strayInput.ts';
import { PickList } from './PickList.tsx';
import { SearchInput } from './SearchInput.tsx';

export type TypeaheadProps<Item> = {
  /** The search text; the caller runs the search. */
  value: string;
  onChange: (text: string) => void;
  /** Absent while nothing has been found out yet; empty when nothing was found. */
  results?: readonly Item[];
  loading?: boolean;
  onPick: (item: Item) => void;
  itemKey: (item: Item) => string | number;
  renderItem: (item: Item) => ReactNode;
  placeholder?: string;
  /** How many letters open the list. */
  minChars?: number;
  emptyText?: string;
  onCreate?: (text: string) => void;
  createLabel?: (text: string) => string;
  /** Asked first on Enter, which a scanner may have sent; true when it used the key up. */
  onEnter?: (text: string, scanned: boolean) => boolean;
  autoFocus?: boolean;
  ref?: RefObject<HTMLInputElement | null>;
};

/** Search as you type, for choices that the main process finds. */
export function Typeahead<Item>(props: TypeaheadProps<Item>) {
  const { value, results, loading = false, minChars = 1, onCreate } = props;
  const { t } = useT();
  const id = useId();
  const fieldLabel = useFieldLabel();
  const fieldState = useFieldState();
  const ownBox = useRef<HTMLInputElement>(null);
  const box = props.ref ?? ownBox;
  // Typing opens the list too: a dialog that gives the focus back while it closes does so unheard.
  const [dismissed, setDismissed] = useState(true);
  const [active, setActive] = useState(0);

  const typed = value.trim();
  // Without either, the search was refused, and the field says why.
  const searches = loading || results !== undefined;
  const open = !dismissed && searches && typed.length >= minChars;
  const items = results ?? [];
  const offersCreate = onCreate !== undefined && typed !== '' && !loading && results !== undefined;
  const lastRow = items.length - 1 + (offersCreate ? 1 : 0);

  function pick(place: number) {
    const item = items[place];
    if (item === undefined) return;
    setActive(0);
    props.onPick(item);
  }

  function create() {
    setDismissed(true);
    setActive(0);
    onCreate?.(typed);
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
    if (step) {
      event.preventDefault();
      setDismissed(false);
      setActive(Math.max(0, Math.min(lastRow, active + step)));
    } else if (event.key === 'Enter') {
      const scanned = isScannersEnter(event.nativeEvent);
      if (props.onEnter?.(value, scanned)) {
        event.preventDefault();
        setActive(0);
      } else if (open) {
        event.preventDefault();
        // The results on screen are still those of an earlier text.
        if (loading) return;
        if (active < items.length) pick(active);
        else if (offersCreate && !scanned) create();
      }
    } else if (event.key === 'Escape' && open) {
      // The sheet around it stays open.
      event.preventDefault();
      event.nativeEvent.stopImmediatePropagation();
      setDismissed(true);
    }
  }

  function note() {
    if (items.length > 0) return undefined;
    if (results && !loading) return props.emptyText ?? t('common.state.nothing_matches');
    return (
      <span className="popup-waiting">
        <Icon icon={LoaderCircle} className="spin" /> {t('common.state.searching')}
      </span>
    );
  }

  return (
    <>
      <SearchInput
        ref={box}
        autoFocus={props.autoFocus}
        value={value}
        placeholder={props.placeholder}
        onKeyDown={onKeyDown}
        onChange={(text) => {
          setDismissed(false);
          setActive(0);
          props.onChange(text);
        }}
        inputProps={{
          ...fieldState,
          ...(props.placeholder || !fieldLabel
            ? {}
            : { 'aria-label': undefined, 'aria-labelledby': fieldLabel }),
          role: 'combobox',
          'aria-expanded': open,
          'aria-controls': open ? id : undefined,
          'aria-autocomplete': 'list',
          'aria-activedescendant': open && active <= lastRow ? `${id}-${active}` : undefined,
          autoComplete: 'off',
          onFocus: () => setDismissed(false),
          onBlur: () => setDismissed(true),
        }}
      />
      {open && (
        <PickList
          id={id}
          anchor={box}
          tall
          label={props.placeholder ?? t('common.placeholder.search')}
          selects="active"
          rows={items.map((item) => ({ key: String(props.itemKey(item)), content: props.renderItem(item) }))}
          active={active}
          onActive={setActive}
          onPick={pick}
          note={note()}
          createText={props.createLabel?.(typed) ?? t('common.actions.create_named', { name: typed })}
          onCreate={offersCreate ? create : undefined}
        />
      )}
    </>
  );
}
