/*
 * Shows six weeks around a cursor day and reports the day that is pressed. The cursor is the one
 * thing that changes here: the month and its grid are worked out from it on each render, and keys
 * and month buttons move it within the limits. Picking goes to the caller and leaves the cursor
 * alone. Days are year-month-day texts, so they compare in order of time.
 */
import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { addDays, addMonths, weekdayOf } from '../../../shared/days.ts';
import { dateLocale, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, IconButton } from '../buttons/Button.tsx';
import { calendarFormat, isDay, startOf, writeMonth } from './dateText.ts';
import './dates.css';

export type CalendarProps = {
  value: string;
  /** Gets "" when the date is cleared. */
  onPick: (day: string) => void;
  /**
   * Both limits are themselves allowed, and an empty one sets no limit.
   */
  min?: string;
  max?: string;
};

/** Always six, so that the calendar keeps its height from month to month. */
const WEEKS = [0, 1, 2, 3, 4, 5];
const WEEKDAYS = [0, 1, 2, 3, 4, 5, 6];

/** One month to pick a day from. Arrows move by days and weeks, Page Up and Down by months, with Shift by years. */
export function Calendar({ value, onPick, min, max }: CalendarProps) {
  const { t, dir } = useT();
  const locale = dateLocale();
  const today = todayInZone();
  // Pulls a day to the nearest limit: with a min of 2026-01-01, 2025-12-27 becomes 2026-01-01. A
  // day that comes back changed is out of range, which also disables its button.
  const allowed = (day: string) => (min && day < min ? min : max && day > max ? max : day);
  // Read once; a later change of value does not move the cursor.
  const [cursor, setCursor] = useState(() => allowed(isDay(value) ? value : today));

  // The focus follows the cursor when a key moved it, and stays on a month button that was pressed.
  const cursorButton = useRef<HTMLButtonElement>(null);
  // True at first, so that the calendar takes the focus when it appears.
  const takesFocus = useRef(true);
  useEffect(() => {
    if (takesFocus.current) cursorButton.current?.focus();
    takesFocus.current = false;
  });

  const month = cursor.slice(0, 7);
  const weekStart = firstWeekday(locale);
  // Where weeks start on Monday, a Sunday gives (0 - 1 + 7) % 7 = 6 days back.
  const startOfWeek = (day: string) => addDays(day, -((weekdayOf(day) - weekStart + 7) % 7));
  // Often in the month before: for February 2026 and weeks from Monday it is 26 January.
  const first = startOfWeek(`${month}-01`);
  const written = (day: string, options: Intl.DateTimeFormatOptions) =>
    calendarFormat(locale, options).format(startOf(day));
  const turn = (months: number) => () => setCursor(allowed(addMonths(cursor, months)));

  function onKeyDown(event: KeyboardEvent) {
    // ArrowLeft goes to the next day where the writing runs from right to left.
    const forward = dir === 'rtl' ? -1 : 1;
    const months = event.shiftKey ? 12 : 1;
    const target = {
      ArrowLeft: addDays(cursor, -forward),
      ArrowRight: addDays(cursor, forward),
      ArrowUp: addDays(cursor, -7),
      ArrowDown: addDays(cursor, 7),
      Home: startOfWeek(cursor),
      End: addDays(startOfWeek(cursor), 6),
      PageUp: addMonths(cursor, -months),
      PageDown: addMonths(cursor, months),
    }[event.key];
    // Other keys, such as Tab and Enter, keep their usual effect.
    if (!target) return;
    event.preventDefault();
    // At a limit nothing changes and there may be no render to clear the mark. Left set, it would
    // pull the focus off the next month button pressed.
    takesFocus.current = allowed(target) !== cursor;
    setCursor(allowed(target));
  }

  return (
    <div className="calendar">
      <div className="calendar-head">
        <IconButton icon={ChevronsLeft} label={t('common.date.previous_year')} onClick={turn(-12)} />
        <IconButton icon={ChevronLeft} label={t('common.date.previous_month')} onClick={turn(-1)} />
        <strong aria-live="polite">{writeMonth(month, locale)}</strong>
        <IconButton icon={ChevronRight} label={t('common.date.next_month')} onClick={turn(1)} />
        <IconButton icon={ChevronsRight} label={t('common.date.next_year')} onClick={turn(12)} />
      </div>
      <div className="calendar-days">
        {WEEKDAYS.map((place) => (
          <span key={place} aria-hidden>
            {written(addDays(first, place), { weekday: 'narrow' })}
          </span>
        ))}
        {WEEKS.flatMap((week) => WEEKDAYS.map((place) => addDays(first, week * 7 + place))).map((day) => (
          <button
            key={day}
            ref={day === cursor ? cursorButton : undefined}
            type="button"
            className="num"
            tabIndex={day === cursor ? 0 : -1}
            disabled={allowed(day) !== day}
            data-other-month={day.startsWith(month) ? undefined : ''}
            aria-label={written(day, { dateStyle: 'full' })}
            aria-pressed={day === value}
            aria-current={day === today ? 'date' : undefined}
            onKeyDown={onKeyDown}
            onClick={() => onPick(day)}
          >
            {Number(day.slice(8))}
          </button>
        ))}
      </div>
      <div className="calendar-foot">
        <Button
          type="button"
          variant="subtle"
          size="sm"
          disabled={allowed(today) !== today}
          onClick={() => onPick(today)}
        >
          {t('common.date_range.today')}
        </Button>
        <Button type="button" variant="subtle" size="sm" onClick={() => onPick('')}>
          {t('common.date.clear')}
        </Button>
      </div>
    </div>
  );
}

/** 0 for Sunday. Monday where the browser can't tell. */
function firstWeekday(locale: string): number {
  const info: Intl.Locale & { getWeekInfo?: () => { firstDay: number } } = new Intl.Locale(locale);
  // Week data counts Sunday as 7, which becomes 0 here to agree with weekdayOf.
  return (info.getWeekInfo?.().firstDay ?? 1) % 7;
}
