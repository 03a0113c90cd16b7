/*
 * Shows the chosen period on a button that opens a menu of presets and, where allowed, two fields
 * for days of one's own. Those fields edit the drafts `from` and `to`, which reach the caller
 * through Apply alone. Presets and Apply both end in `choose`, which closes the menu and reports
 * the range.
 */
import { Check, ChevronDown, Clock, RefreshCw } from 'lucide-react';
import { useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import type { Dated } from '../../core/useDatedState.ts';
import { Button } from '../buttons/Button.tsx';
import { useCloseOutside } from '../buttons/Dropdown.tsx';
import { Icon } from '../buttons/Icon.tsx';
import { Field } from '../inputs/Field.tsx';
import { Popup } from '../panels/Popup.tsx';
import { DateInput } from './DateInput.tsx';
import { customRange, type DateRange, presetRange, RANGE_PRESETS, rangeLabel } from './dateRange.ts';
import './dateRange.css';

export type DateRangePickerProps = {
  value: DateRange;
  /**
   * Gets a function for a preset, so that its days can be worked out again later, and a plain
   * range for custom days.
   */
  onChange: (range: Dated<DateRange>) => void;
  /** Called when the menu opens, so that the figures under it are fresh. */
  onRefresh?: () => void;
  /** The preset keys to offer; all of them when absent. */
  presets?: readonly string[];
  allowCustom?: boolean;
};

export function DateRangePicker(props: DateRangePickerProps) {
  const { value, onChange, presets, allowCustom = true } = props;
  const t = useT();
  const root = useRef<HTMLSpanElement>(null);
  const [open, setOpen] = useState(false);
  // The drafts also guide each other: a start typed without a year is a past one, and an end
  // without a year falls on or after the start. With 2026-12-01 as the start, "5/1" means
  // 2027-01-05.
  const [from, setFrom] = useState(value.from);
  const [to, setTo] = useState(value.to);
  useCloseOutside(root, open, () => setOpen(false));

  function toggle() {
    // Starting again from the current value drops whatever an earlier opening left without
    // applying.
    if (!open) {
      setFrom(value.from);
      setTo(value.to);
      props.onRefresh?.();
    }
    setOpen(!open);
  }

  function close() {
    setOpen(false);
    // The menu's own button is the first one inside the root, so the focus returns there and isn't
    // lost with the popup.
    root.current?.querySelector('button')?.focus();
  }

  function choose(range: Dated<DateRange>) {
    close();
    onChange(range);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape belongs to the open menu wherever the focus is in it
    <span
      className="dropdown"
      ref={root}
      onKeyDown={(event) => {
        // While closed, Escape is left to whatever surrounds the picker. If a calendar of one of
        // the fields is open, `PickerInput` stops the key before it gets here, so the first press
        // closes the calendar and the next one this menu.
        if (!open || event.key !== 'Escape') return;
        event.preventDefault();
        // Keeps the key from native listeners that come after React's, such as those on the
        // document.
        event.nativeEvent.stopImmediatePropagation();
        close();
      }}
    >
      <Button type="button" aria-expanded={open} onClick={toggle}>
        {rangeLabel(t, value)}
        <Icon icon={ChevronDown} />
        {props.onRefresh && <Icon icon={RefreshCw} size={14} />}
      </Button>
      {open && (
        <Popup anchor={root} align="end" className="date-range">
          {RANGE_PRESETS.filter(({ key }) => presets?.includes(key) ?? true).map(({ key }) => (
            <button
              key={key}
              type="button"
              className="popup-row"
              aria-pressed={key === value.key}
              onClick={() => choose(() => presetRange(key))}
            >
              <span className="popup-text">{presetRange(key).label}</span>
              {key === value.key && <Icon icon={Check} />}
            </button>
          ))}
          {allowCustom && (
            <div className="date-range-custom">
              <strong>
                <Icon icon={Clock} /> {t.t('common.date_range.custom')}
              </strong>
              <Field label={t.t('common.date_range.from')}>
                <DateInput value={from} max={to} since="" onChange={setFrom} />
              </Field>
              <Field label={t.t('common.date_range.to')}>
                <DateInput value={to} min={from} since={from} onChange={setTo} />
              </Field>
              <Button
                type="button"
                variant="primary"
                block
                disabled={!from || !to || from > to}
                onClick={() => choose(customRange(from, to))}
              >
                {t.t('common.actions.apply')}
              </Button>
            </div>
          )}
        </Popup>
      )}
    </span>
  );
}
