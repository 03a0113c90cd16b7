import { useEffect, useState } from 'react';
import {
  addDays,
  daysBetween,
  localInstant,
  localMoment,
  localTime,
  MONTH_NAMES,
  WEEKDAY_NAMES,
} from '../../../shared/days.ts';
import { dateTimeFormat } from '../../../shared/i18n/localeFormats.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { businessZone, todayInZone } from '../../core/formatting.ts';
import { currentT } from '../../core/language.ts';

/**
 * A date-time field's text as a stored moment. Fields show the business's clock, like every time on the screen. One that
 * still shows the moment `before` keeps it: the text has no seconds, and names two moments while clocks go back.
 */
export function toIso(text: string, before?: string | null): string | undefined {
  if (!text) return undefined;
  if (before && text === toLocal(before)) return before;
  return new Date(localInstant(text.slice(0, 10), text.slice(11, 16), businessZone())).toISOString();
}

/** A stored moment as the text of a date-time field; empty for none and for one that can't be read. */
export function toLocal(iso?: string | null): string {
  if (!iso || Number.isNaN(Date.parse(iso))) return '';
  const { date, time } = localMoment(iso, businessZone());
  return `${date}T${time}`;
}

/** This day, or yesterday where its time is still to come: in the morning, 18:00 was yesterday. */
export function dayPast(day: string, time: string): string {
  const now = toLocal(new Date().toISOString());
  return `${day}T${time}` > now ? addDays(now.slice(0, 10), -1) : day;
}

/** Formats a calendar date in the reader's language, with Latin digits. */
export function intl(t: Translator, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  return dateTimeFormat(`${t.locale}-u-nu-latn`, { timeZone: 'UTC', ...options });
}

const isEnglish = (t: Translator) => t.lang === 'en' || t.lang.startsWith('en-');

// The services send English names; these say them in the reader's language.

export function weekdayName(t: Translator, day: string, style: 'long' | 'short' = 'long'): string {
  const place = WEEKDAY_NAMES.indexOf(day);
  if (place < 0) return day;
  if (isEnglish(t)) return style === 'long' ? day : day.slice(0, 3);
  // 1 January 2023 was a Sunday.
  return intl(t, { weekday: style }).format(Date.UTC(2023, 0, 1 + place));
}

export function monthName(t: Translator, month: string): string {
  const place = MONTH_NAMES.indexOf(month);
  return place < 0 || isEnglish(t) ? month : intl(t, { month: 'long' }).format(Date.UTC(2023, place, 15));
}

/** "9am" or "12pm" in the reader's own way of telling hours. */
export function hourName(t: Translator, label: string): string {
  const [, digits, half] = /^(\d{1,2})(am|pm)$/.exec(label) ?? [];
  if (!digits || isEnglish(t)) return label;
  const hour = (Number(digits) % 12) + (half === 'pm' ? 12 : 0);
  const moment = Date.UTC(2023, 0, 1, hour);
  const name = intl(t, { hour: 'numeric' }).format(moment);
  // A bare number does not say that it is an hour.
  return /^\d+$/.test(name) ? intl(t, { hour: '2-digit', minute: '2-digit' }).format(moment) : name;
}

export function ago(iso?: string | null): string {
  const { t } = currentT();
  if (!iso) return t('fashion.ago.never');
  const days = daysBetween(todayInZone(new Date(iso)), todayInZone());
  if (days <= 0) return t('fashion.ago.today');
  if (days === 1) return t('fashion.ago.yesterday');
  if (days < 60) return t('fashion.ago.days', { count: days });
  return t('fashion.ago.months', { count: Math.round(days / 30) });
}

export function useMinuteClock(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), 60_000);
    return () => clearInterval(timer);
  }, []);
  return now;
}

export type DayPart = 'morning' | 'afternoon' | 'evening' | 'night';

/** On the business's clock. */
const hourAt = (moment: Date) => Number(localTime(moment, businessZone()).slice(0, 2));

export function dayPartAt(moment: Date): DayPart {
  const hour = hourAt(moment);
  if (hour >= 5 && hour < 12) return 'morning';
  if (hour >= 12 && hour < 17) return 'afternoon';
  return hour >= 17 && hour < 21 ? 'evening' : 'night';
}

/** Nobody is greeted with "good night". */
export function greetingPartAt(moment: Date): DayPart {
  const part = dayPartAt(moment);
  if (part !== 'night') return part;
  return hourAt(moment) < 12 ? 'morning' : 'evening';
}

/** The rays of the time-of-day sun, in degrees. */
export const RAYS = [0, 45, 90, 135, 180, 225, 270, 315];
