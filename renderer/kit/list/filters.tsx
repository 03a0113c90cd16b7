import type { ReactNode } from 'react';
import { currentT } from '../../core/language.ts';
import { Chip, Chips } from '../choices/Chips.tsx';
import { Select } from '../choices/Choices.tsx';
import { DateInput } from '../dates/DateInput.tsx';
import { Input } from '../inputs/Input.tsx';
import { useSearchText } from './useSearchText.ts';

type Common = {
  label: string;
  /** Its name in the address, where that differs from its key. */
  param?: string;
  /** Leaves the control out, for example while there is only one warehouse. */
  hidden?: boolean;
};

/** One filter of a list: how its value is written in the address, and its control. Made by `filter.…`. */
export type Filter<Value> = Common & {
  kind: 'search' | 'text' | 'select' | 'chips' | 'toggle' | 'date';
  initial: Value;
  /** Any text can stand in an address: one that makes no sense gives `initial`. */
  parse(text: string): Value;
  format(value: Value): string;
  control(value: Value, onChange: (value: Value) => void, all: Readonly<Record<string, unknown>>): ReactNode;
};

export type Option<Value> = { value: Value; label: string };

type SearchOptions = {
  placeholder: string;
  /** Enter in the box, which is also how a scan ends. */
  onEnter?: (text: string) => void;
};

export type SearchFilter = Filter<string> & SearchOptions;

/** The longest search that the list channels accept. */
export const MAX_SEARCH_LENGTH = 200;

/** The search box. Its value follows 220 ms after the last key. */
function search(options: SearchOptions): SearchFilter {
  return {
    ...options,
    kind: 'search',
    label: options.placeholder,
    param: 'q',
    initial: '',
    parse: (text) => text.slice(0, MAX_SEARCH_LENGTH),
    format: (text) => text,
    control: () => null,
  };
}

/** A labelled text box beside the search box, with the same pause. */
function text({
  placeholder,
  hint,
  ...common
}: Common & { placeholder?: string; hint?: string }): Filter<string> {
  return {
    ...common,
    kind: 'text',
    initial: '',
    parse: (typed) => typed.slice(0, MAX_SEARCH_LENGTH),
    format: (value) => value,
    control: (value, onChange) => <DelayedInput {...{ value, onChange, placeholder, hint }} />,
  };
}

type DelayedInputProps = {
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  hint?: string;
};

function DelayedInput({ value, onChange, placeholder, hint }: DelayedInputProps) {
  const [typed, type] = useSearchText(value, onChange);
  return (
    <Input
      value={typed}
      placeholder={placeholder}
      title={hint}
      maxLength={MAX_SEARCH_LENGTH}
      onChange={(event) => type(event.target.value)}
    />
  );
}

type SelectOptions<Value> = Common & { options: readonly Option<Value>[] };

/** A drop-down of fixed choices. With `all` its first entry filters nothing, and its value is then undefined. */
function select<const Value extends string>(
  options: SelectOptions<Value> & { all: string; initial?: NoInfer<Value> },
): Filter<Value | undefined>;
function select<const Value extends string>(
  options: SelectOptions<Value> & { initial: NoInfer<Value> },
): Filter<Value>;
function select(options: SelectOptions<string> & { all?: string; initial?: string }) {
  const { all, initial } = options;
  return dropDown<string | undefined>({ ...options, initial }, (text) =>
    all && text === '' ? undefined : (options.options.find(({ value }) => value === text)?.value ?? initial),
  );
}

type RecordOptions<Item> = Common & {
  all: string;
  /** None while they load. */
  records: readonly Item[] | null | undefined;
  name: (record: Item) => string;
};

/** A drop-down of records, such as categories or people. Its value is an id. */
function record<Item extends { id: number }>({ records, name, ...common }: RecordOptions<Item>) {
  const options = (records ?? []).map((item) => ({ value: item.id, label: name(item) }));
  return dropDown<number | undefined>({ ...common, options, initial: undefined }, (text) =>
    /^[1-9]\d{0,14}$/.test(text) ? Number(text) : undefined,
  );
}

function dropDown<Value extends string | number | undefined>(
  { options, all, ...common }: SelectOptions<Value> & { all?: string; initial: Value },
  parse: (text: string) => Value,
): Filter<Value> {
  return {
    ...common,
    kind: 'select',
    parse,
    format: (value) => String(value ?? ''),
    control: (value, onChange) => (
      <Select
        aria-label={common.label}
        value={value ?? ''}
        onChange={(event) => onChange(parse(event.target.value))}
      >
        {all && <option value="">{all}</option>}
        {/* A record that is still loading or was deleted must not read as "all". */}
        {value !== undefined && !options.some((option) => option.value === value) && (
          <option value={value}>…</option>
        )}
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </Select>
    ),
  };
}

/** A few choices, all in sight. The first is the default unless `initial` names another. */
function chips<const Value extends string>(
  props: Common & { options: readonly Option<Value>[]; initial?: NoInfer<Value> },
): Filter<Value> {
  const { options, initial = options[0]!.value, ...common } = props;
  return {
    ...common,
    kind: 'chips',
    initial,
    parse: (text) => options.find(({ value }) => value === text)?.value ?? initial,
    format: (value) => value,
    control: (chosen, onChange) => (
      <Chips aria-label={common.label} options={options} value={chosen} onChange={onChange} />
    ),
  };
}

/** One chip that is on or off. `{ param: 'filter', on: 'owing' }` writes it as "?filter=owing". */
function toggle({
  on = '1',
  initial = false,
  ...common
}: Common & { on?: string; initial?: boolean }): Filter<boolean> {
  return {
    ...common,
    kind: 'toggle',
    initial,
    parse: (text) => text === on,
    format: (value) => (value ? on : '0'),
    control: (value, onChange) => (
      <Chip pressed={value} onClick={() => onChange(!value)}>
        {common.label}
      </Chip>
    ),
  };
}

type DateOptions = Common & {
  initial?: string;
  /** The keys of the date filters that bound this one. */
  notBefore?: string;
  notAfter?: string;
  /** For records of the past, which a day without a year is one of. */
  past?: boolean;
};

/** A day as "YYYY-MM-DD"; undefined when the field is empty. */
function date({ initial, notBefore, notAfter, past, ...common }: DateOptions): Filter<string | undefined> {
  const bound = (value: unknown) => (typeof value === 'string' ? value : undefined);
  return {
    ...common,
    kind: 'date',
    initial,
    parse: (text) => (text === '' ? undefined : /^\d{4}-\d{2}-\d{2}$/.test(text) ? text : initial),
    format: (value) => value ?? '',
    control(value, onChange, all) {
      const min = bound(notBefore && all[notBefore]);
      return (
        <DateInput
          value={value ?? ''}
          min={min}
          max={bound(notAfter && all[notAfter])}
          since={past ? (min ?? '') : undefined}
          onChange={(day) => onChange(day || undefined)}
        />
      );
    },
  };
}

type FromTo = { from?: string; to?: string };

/** The two filters `from` and `to`, with their first values. Spread it: `...filter.period({ from: daysAgo(30) })`. */
function period(initial: FromTo = {}, labels: FromTo = {}) {
  const { t } = currentT();
  return {
    from: date({
      label: labels.from ?? t('common.date_range.from'),
      initial: initial.from,
      notAfter: 'to',
      past: true,
    }),
    to: date({
      label: labels.to ?? t('common.date_range.to'),
      initial: initial.to,
      notBefore: 'from',
      past: true,
    }),
  };
}

export const filter = { search, text, select, record, chips, toggle, date, period };
