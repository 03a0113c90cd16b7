import { Clock } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { addDays } from '../../../shared/days.ts';
import { dateLocale, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { classes } from '../classes.ts';
import { useResetOnChange } from '../hooks.ts';
import { useFieldLabel } from '../inputs/Field.tsx';
import { type Reading, type TypedInputProps, useTypedText } from '../inputs/useTypedText.ts';
import { moveWithArrows } from '../keyboard/arrowKeys.ts';
import { DateInput, type DateInputProps } from './DateInput.tsx';
import { readTime, writeTime } from './dateText.ts';
import { dayPast } from './dateWords.ts';
import { PickerInput } from './PickerInput.tsx';

export type TimeInputProps = TypedInputProps & {
  /** "HH:MM" on the 24-hour clock; empty or null for none. */
  value: string | null;
  onChange: (time: string) => void;
  /** A time that is typed without its half of the day is the one nearer to this; otherwise to the value. */
  around?: string | undefined;
};

const MORNING = '09:00';

/** A time of day on the clock of the business's locale, typed ("1430", "2:30 pm") or picked from the half hours. */
export function TimeInput({ value, onChange, around, ...props }: TimeInputProps) {
  const { t } = useT();
  const locale = dateLocale();
  const write = (time: string) => writeTime(time, locale);

  function read(text: string): Reading<string> {
    const time =
      text.trim() === ''
        ? ''
        : text === write(value ?? '')
          ? value
          : readTime(text, locale, around || value || undefined);
    const problem = time === null ? t('common.date.time_unreadable', { example: write('14:30') }) : undefined;
    return { value: time ?? '', problem, unfinished: true };
  }

  const { choose, ...field } = useTypedText(
    { value: value ?? '', onChange, write, read },
    { placeholder: '--:--', inputMode: 'numeric', ...props, className: classes('time', props.className) },
  );
  return (
    <PickerInput {...field} icon={Clock} label={t('common.date.choose_time')}>
      {(close) => (
        <HalfHours
          value={value ?? ''}
          write={write}
          onPick={(time) => {
            choose(time);
            close();
          }}
        />
      )}
    </PickerInput>
  );
}

const HALF_HOURS = Array.from({ length: 48 }, (_, step) =>
  new Date(step * 30 * 60_000).toISOString().slice(11, 16),
);

type HalfHoursProps = { value: string; write: (time: string) => string; onPick: (time: string) => void };

function HalfHours({ value, write, onPick }: HalfHoursProps) {
  const list = useRef<HTMLDivElement>(null);
  const nearest = HALF_HOURS.findLast((time) => time <= (value || MORNING));
  useEffect(() => list.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus(), []);
  return (
    <div className="time-list" ref={list}>
      {HALF_HOURS.map((time) => (
        <button
          key={time}
          type="button"
          className="popup-row num"
          tabIndex={time === nearest ? 0 : -1}
          aria-pressed={time === value}
          onKeyDown={(event) => moveWithArrows(event, list.current)}
          onClick={() => onPick(time)}
        >
          {write(time)}
        </button>
      ))}
    </div>
  );
}

export type DateTimeInputProps = Omit<DateInputProps, 'value' | 'onChange'> & {
  /** "YYYY-MM-DDTHH:MM" on the business's clock: `toLocal` makes it from a stored moment, `toIso` turns it back. */
  value: string | null;
  onChange: (text: string) => void;
  /** The time that a day starts with. Where it is empty, a day waits for its time: "YYYY-MM-DDT". */
  defaultTime?: string;
  /** For the end of something that began at this moment, such as a shift: a typed time is the next one after it. */
  began?: string;
};

/** A time without its half of the day is near to this when it belongs to the twelve hours after the one given. */
const sixHoursLater = (time: string) =>
  `${String((Number(time.slice(0, 2)) + 6) % 24).padStart(2, '0')}${time.slice(2)}`;

/**
 * A day and a time. Giving one fills in the other, so the value is whole or empty; clearing the day clears both. Of what has
 * `happened` no time is still to come: in the morning, 18:00 was yesterday.
 */
export function DateTimeInput(props: DateTimeInputProps) {
  const { value, onChange, defaultTime = MORNING, began, className, ...date } = props;
  const { t } = useT();
  const timeLabel = useId();
  const fieldLabel = useFieldLabel();
  const day = value?.slice(0, 10) ?? '';
  const time = value?.slice(11, 16) ?? '';
  // A mistyped day empties the value. Its time, or one that is typed meanwhile, waits for the corrected day.
  const [isMistyped, setIsMistyped] = useState(false);
  const [lastTime, setLastTime] = useState(time);
  useResetOnChange(time, () => time && setLastTime(time));
  const waits = isMistyped && !day;
  function dayOf(next: string): string {
    if (!began) return date.happened ? dayPast(day || todayInZone(), next) : day || todayInZone();
    return addDays(began.slice(0, 10), next > began.slice(11, 16) ? 0 : 1);
  }

  function timeOn(next: string): string {
    const kept = time || lastTime;
    return kept && !(date.happened && dayPast(next, kept) !== next) ? kept : defaultTime;
  }

  function setTime(next: string) {
    if (waits) setLastTime(next);
    else if (next) onChange(`${dayOf(next)}T${next}`);
  }

  return (
    <span className={classes('date-time-input', className)}>
      <DateInput
        {...date}
        value={day}
        onChange={(next) => onChange(next && `${next}T${timeOn(next)}`)}
        onBlur={(event) => {
          setIsMistyped(event.target.validity.customError);
          date.onBlur?.(event);
        }}
      />
      <span id={timeLabel} hidden>
        {date['aria-label']} {t('common.date.time')}
      </span>
      <TimeInput
        aria-labelledby={fieldLabel ? `${fieldLabel} ${timeLabel}` : timeLabel}
        disabled={date.disabled}
        readOnly={date.readOnly}
        around={began && sixHoursLater(began.slice(11, 16))}
        value={waits ? lastTime : time}
        onChange={setTime}
      />
    </span>
  );
}
