/*
 * Turns schedules, report keys and end-of-day checks into text in the user's language. The
 * functions hold no state and take the translator as their first argument, so the list and the
 * dialog can share them.
 */
import type { SchedulableReport } from '../../../../main/services/cycle/schedules/records.ts';
import type { ScheduleTiming } from '../../../../main/services/reports/schedules/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { EndOfDayCheck } from '../../../../shared/reports/endOfDay.ts';
import { intl } from '../../../kit/index.ts';

/** 0 is Sunday. */
export function dayName(translator: Translator, dayOfWeek: number): string {
  // 1 January 2023 was a Sunday.
  return intl(translator, { weekday: 'long' }).format(Date.UTC(2023, 0, 1 + dayOfWeek));
}

/**
 * A missing day reads as 1, the same default the dialog starts from. Weekly with day 5 at '21:00'
 * names Friday, as 6 January 2023 was one.
 */
export function describeSchedule(translator: Translator, schedule: ScheduleTiming): string {
  const { t } = translator;
  const { frequency, day_of_week, day_of_month, time_of_day: time } = schedule;
  if (frequency === 'daily') return t('settings.notifications.schedule.daily', { time });
  return frequency === 'weekly'
    ? t('settings.notifications.schedule.weekly', { day: dayName(translator, day_of_week ?? 1), time })
    : t('settings.notifications.schedule.monthly', { day: day_of_month ?? 1, time });
}

/**
 * The report's own title is the fallback for the translated one, and the bare key the last resort
 * when `reports` does not hold it.
 */
export function scheduledReportTitle(
  { tk }: Translator,
  reports: readonly SchedulableReport[],
  key: string,
): string {
  return tk(`reports.${key}.title`, undefined, reports.find((report) => report.key === key)?.title ?? key);
}

/**
 * The text depends on key and status together, with the check's own message as the fallback.
 */
export function checkText({ tk }: Translator, { key, status, params, message }: EndOfDayCheck): string {
  return tk(`reports.eod.check.${key}.${status}`, params, message);
}
