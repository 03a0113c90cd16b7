import { isCalendarDay } from '../../../../shared/days.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { invalid } from '../../../errors.ts';
import { dateWithNamedMonth } from '../../../platform/importRows.ts';
import type { EmployeeImportResult } from '../records.ts';

const YEAR_FIRST = /^(\d{4})([/.-])(\d{1,2})\2(\d{1,2})$/;
const YEAR_LAST = /^(\d{1,2})([/.-])(\d{1,2})\2(\d{4})$/;

/** Reads dates as the country of the spreadsheet writes them. */
export type DateReader = (text: string | undefined) => string | undefined;

/**
 * A spreadsheet saves the dates of a column in one form, 4 March as 04/03/2026 or, in America, as 03/04/2026. So a
 * date that can be read in one way only decides it for all: the first one here, else `asked` does.
 */
export function dateReader(dates: readonly string[], asked = false): DateReader {
  const monthFirst = dates.map(isMonthFirst).find((known) => known !== undefined) ?? asked;
  return (text) => {
    if (text === undefined) return undefined;
    const date = isoDate(text, monthFirst);
    if (!isCalendarDay(date)) throw invalid(msg('errors.hr.import_bad_date'));
    return date;
  };
}

/** A date of which only the author of the file can tell the month, and the days that it may be. */
export function unclearDate(dates: readonly string[]): EmployeeImportResult['unclear_date'] {
  if (dates.some((text) => isMonthFirst(text) !== undefined)) return undefined;
  return dates
    .map((text) => ({ text, day_first: isoDate(text, false), month_first: isoDate(text, true) }))
    .find(({ day_first, month_first }) => day_first !== month_first);
}

function isMonthFirst(text: string): boolean | undefined {
  const [, first, mark, second] = YEAR_LAST.exec(text) ?? [];
  if (mark === '.' || Number(first) > 12) return false;
  return Number(second) > 12 ? true : undefined;
}

function isoDate(text: string, monthFirst: boolean): string {
  const [, year, , month, day] = YEAR_FIRST.exec(text) ?? [];
  const [, first, , second, lastYear] = YEAR_LAST.exec(text) ?? [];
  const parts = year
    ? [year, month, day]
    : monthFirst
      ? [lastYear, first, second]
      : [lastYear, second, first];
  return parts[0]
    ? parts.map((part) => part!.padStart(2, '0')).join('-')
    : (dateWithNamedMonth(text) ?? text);
}
