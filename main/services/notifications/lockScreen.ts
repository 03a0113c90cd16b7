import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { foldName, nameBeginnings, namePattern } from '../../names.ts';

const EMAIL_ADDRESS = /[a-z\d._%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi;
const PHONE_NUMBER = /(?<![\w.])\+?\d[\d\s().-]{7,}\d(?!\w|\.\d)/g;
const PHONE_DIGITS = 9;

/** The text as a locked phone may show it: without names, addresses and phone numbers, and at most `max` long. */
export function lockScreenText(ctx: ServiceContext, text: string, max: number): string {
  return shorten(withoutPeople(ctx, text), max);
}

export function withoutPeople(ctx: ServiceContext, text: string): string {
  if (text === '') return '';
  const withoutContacts = text
    .replace(EMAIL_ADDRESS, '')
    .replace(PHONE_NUMBER, (match) => (match.replace(/\D/g, '').length >= PHONE_DIGITS ? '' : match));
  return withoutNames(ctx, withoutContacts)
    .replace(/\s{2,}/g, ' ')
    .replace(/\s+([,.;:])/g, '$1')
    .trim();
}

export function shorten(text: string, max: number): string {
  if (text.length <= max) return text;
  // The cut may fall inside an emoji.
  const start = text.slice(0, max - 1).replace(/\p{Surrogate}$/u, '');
  return `${start.trimEnd()}…`;
}

/** A payroll tells everybody the same, one push each. */
function withoutNames({ db }: ServiceContext, text: string): string {
  return db.remember(`withoutNames ${text}`, () => {
    const others = replaceNames(
      db,
      text,
      'SELECT name FROM customers WHERE deleted_at IS NULL AND is_walk_in = 0 AND id > 0',
      english('notifications.notice.a_customer'),
    );
    return replaceNames(
      db,
      others,
      'SELECT name FROM suppliers WHERE deleted_at IS NULL',
      english('notifications.notice.a_supplier'),
    );
  });
}

function replaceNames(db: NodeSqliteDriver, text: string, names: string, replacement: string): string {
  // A till waits for the push of its sale, and a large shop knows too many names to read them all.
  const likely = db
    .prepare<{ name: string }>(
      `SELECT known.name FROM json_each(?) beginning CROSS JOIN (${names}) known
       ON known.name COLLATE NOCASE BETWEEN beginning.value AND beginning.value || char(0x10FFFF)
       WHERE octet_length(known.name) > length(known.name) OR ? LIKE '%' || replace(known.name, ' ', '%') || '%'`,
    )
    .all(JSON.stringify(nameBeginnings(text)), text);
  const folded = foldName(text);
  const present = likely
    .map(({ name }) => name.trim())
    .filter((name) => name.length >= 3 && folded.includes(foldName(name)));
  return present.length > 0 ? text.replace(namePattern(present), replacement) : text;
}
