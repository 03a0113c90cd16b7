/*
 * Lets a day or a month be typed as text and turns it into a "YYYY-MM-DD" or "YYYY-MM" string.
 * Both fields give `useTypedText` a `write`, from value to text, and a `read`, from text to a
 * value with an optional problem. The day field can also be filled from a calendar, whose pick
 * goes through `choose`. Text that can't be read, or a day outside the limits, becomes an empty
 * value with a message.
 */
import { CalendarDays } from 'lucide-react';
import { latinDigits } from '../../../shared/typedNumbers.ts';
import { dateLocale, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Input } from '../inputs/Input.tsx';
import { type Reading, type TypedInputProps, useTypedText } from '../inputs/useTypedText.ts';
import { Calendar } from './Calendar.tsx';
import { type DayLimits, dateOrder, readDay, readMonth, writeDay, writeMonth } from './dateText.ts';
import { PickerInput } from './PickerInput.tsx';

export type DateInputProps = TypedInputProps &
  DayLimits & {
    /** "YYYY-MM-DD"; empty or null for none. */
    value: string | null;
    /** Gets a real day within the limits, or "". */
    onChange: (day: string) => void;
  };

/** September has the longest short name in most languages. */
const LONG_DAY = '2026-09-27';
/**
 * 31 can't be a month, so the example shows the order by itself: 31/12/2026 in en-GB, 12/31/2026
 * in en-US.
 */
const EXAMPLE = { day: '31', month: '12' };

/** A day, typed in the order of the business's locale or picked from a calendar. */
export function DateInput({
  value,
  onChange,
  min,
  max,
  yearsAhead,
  happened,
  since,
  ...props
}: DateInputProps) {
  const { t } = useT();
  const locale = dateLocale();
  const order = dateOrder(locale);
  const write = (day: string) => writeDay(day, locale);

  function read(text: string): Reading<string> {
    if (text.trim() === '') return { value: '', unfinished: true };
    const today = todayInZone();
    const limits = { min, max, yearsAhead, happened, since };
    // Text that still equals the written value stands for that value, without relying on `readDay`
    // to parse it back. The limits are checked either way.
    const day = text === write(value ?? '') && value ? value : readDay(text, locale, today, limits);
    const problem = day ? outsideLimits(day) : t('common.date.unreadable', { example: example(today) });
    if (!day || problem) return { value: '', problem, unfinished: true };
    // Whole once the year is typed in full and the last figure can't grow any more.
    const typed = latinDigits(text);
    // "3/4/2026" is whole. "3/4/20" is not, as it may become 2026, nor is "2026-04-3", which ends
    // in a single figure. The length test holds back "0304", which looks like a year but may be
    // the start of "03042026".
    return {
      value: day,
      unfinished: !(/\d\d$/.test(typed) && /\b\d{4}\b|\d{8}/.test(typed) && typed.length > 4),
    };
  }

  // Comparing as text works because "YYYY-MM-DD" sorts by date. Both limits are allowed days
  // themselves, and an empty limit counts as none.
  function outsideLimits(day: string): string | undefined {
    if (min && day < min) return t('common.date.too_early', { date: write(min) });
    return max && day > max ? t('common.date.too_late', { date: write(max) }) : undefined;
  }

  function example(today: string): string {
    return order.map((part) => (part === 'year' ? today.slice(0, 4) : EXAMPLE[part])).join('/');
  }

  const placeholder = order.map((part) => t(`common.date.pattern.${part}`)).join('/');
  const { choose, ...field } = useTypedText(
    { value: value ?? '', onChange, write, read },
    { placeholder, inputMode: 'numeric', ...props },
  );
  return (
    <PickerInput
      {...field}
      icon={CalendarDays}
      label={t('common.date.open_calendar')}
      letters={write(LONG_DAY).length}
    >
      {(close) => (
        <Calendar
          value={value ?? ''}
          min={min}
          max={max}
          onPick={(day) => {
            choose(day);
            close();
          }}
        />
      )}
    </PickerInput>
  );
}

/** A month as "YYYY-MM", typed as "4/2026" or by its name. */
export function MonthInput({
  value,
  onChange,
  since,
  ...props
}: Omit<DateInputProps, Exclude<keyof DayLimits, 'since'>>) {
  const { t } = useT();
  const locale = dateLocale();

  function read(text: string): Reading<string> {
    const today = todayInZone();
    const month = text.trim() === '' ? '' : readMonth(text, locale, today, { since });
    const example = `12/${today.slice(0, 4)}`;
    // Null is text that names no month and gets a message; an emptied field gives "" and no
    // complaint.
    const problem = month === null ? t('common.date.month_unreadable', { example }) : undefined;
    return { value: month ?? '', problem, unfinished: true };
  }

  // The month comes first in every locale, as `readMonth` takes figures in that order unless they
  // begin with a four-digit year.
  const placeholder = `${t('common.date.pattern.month')}/${t('common.date.pattern.year')}`;
  const { inputProps } = useTypedText(
    { value: value ?? '', onChange, write: (month) => writeMonth(month, locale), read },
    { placeholder, ...props },
  );
  return <Input {...inputProps} />;
}
