import { addDays, weekdayOf } from '../../../../shared/days.ts';
import type { Severity } from '../../../../shared/insights/anomalies.ts';
import { daysEnding } from '../../reports/businessFigures.ts';
import type { Days } from '../../reports/records.ts';
import { type Sql, sql } from '../../reports/sql.ts';

export const CURRENT_WEEK = -1;

export const currentWeek = (today: string): Days => daysEnding(today, 7);

/** The current week and the eight before it. */
export const withHistory = (today: string): Days => daysEnding(today, 63);

/** `CURRENT_WEEK`, or the whole weeks between a day and the current week's first day. */
export function weekNumber(day: Sql, today: string): Sql {
  const { from } = currentWeek(today);
  return sql`IIF(${day} >= ${from}, ${CURRENT_WEEK}, CAST((julianday(${from}) - julianday(${day})) / 7 AS INTEGER))`;
}

export function mondayOf(day: string): string {
  return addDays(day, -((weekdayOf(day) + 6) % 7));
}

export function severityFrom(value: number, medium: number, high: number): Severity {
  if (value >= high) return 'high';
  return value >= medium ? 'medium' : 'low';
}

/** The threshold at normal sensitivity. Detectors without a z score scale their limit by the ratio to it. */
export const NORMAL_THRESHOLD = 3.5;
