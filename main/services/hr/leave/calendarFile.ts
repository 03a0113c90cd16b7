/*
 * Turns the leave calendar into iCalendar text. Entries are filtered, written as all-day events
 * and wrapped in a calendar header and footer; every line is then folded and ended with a carriage
 * return and line feed.
 */
import { addDays } from '../../../../shared/days.ts';
import type { ServiceContext } from '../../../context.ts';
import { now } from '../../../db/time.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { calendar } from './calendar.ts';

/** Holidays and approved leave as an iCalendar file (RFC 5545). */
export function calendarIcs(
  ctx: ServiceContext,
  range: ChannelData<'leave.calendar'>,
  business: string,
): string {
  // Takes out dashes, colons and fractions of a second: 2025-06-01T08:30:00.000Z becomes
  // 20250601T083000Z.
  const stamp = now().replace(/[-:]|\.\d+/g, '');
  const events = calendar(ctx, range)
    .filter(({ kind, status }) => kind === 'holiday' || status === 'approved')
    .flatMap(({ kind, user_id, date, end_date, title }, index) => [
      'BEGIN:VEVENT',
      `UID:${kind}-${user_id ?? 0}-${date}-${index}@zorvaline`,
      `DTSTAMP:${stamp}`,
      `DTSTART;VALUE=DATE:${icsDate(date)}`,
      // The end is exclusive.
      `DTEND;VALUE=DATE:${icsDate(addDays(end_date, 1))}`,
      `SUMMARY:${icsText(title)}`,
      'TRANSP:TRANSPARENT',
      'END:VEVENT',
    ]);
  const lines = [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//Zorvaline//HR//EN',
    'CALSCALE:GREGORIAN',
    `X-WR-CALNAME:${icsText(`${business} – leave`)}`,
    ...events,
    'END:VCALENDAR',
  ];
  return lines.map((line) => `${fold(line)}\r\n`).join('');
}

function icsDate(day: string): string {
  return day.replaceAll('-', '');
}

function icsText(text: string): string {
  // Backslashes are escaped before line breaks are replaced; the other way round, the backslash of
  // each new \n would be doubled.
  return text.replace(/[\\;,]/g, '\\$&').replace(/\r\n|[\r\n]/g, '\\n');
}

const LINE_BYTES = 75;

/** A long line goes on after a line break and a space, never in the middle of a character. */
function fold(line: string): string {
  let folded = '';
  let bytes = 0;
  // Iterating a string yields whole code points, so an emoji of four bytes is not split.
  for (const character of line) {
    const size = Buffer.byteLength(character);
    if (bytes + size > LINE_BYTES) {
      folded += '\r\n ';
      // The space that opens a continuation line counts towards its limit, which leaves 74 bytes
      // for text.
      bytes = 1;
    }
    folded += character;
    bytes += size;
  }
  return folded;
}
