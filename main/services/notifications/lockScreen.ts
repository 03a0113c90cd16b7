import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { foldName, namePattern } from '../../names.ts';

const EMAIL_ADDRESS = /[a-z\d._%+-]+@[a-z\d.-]+\.[a-z]{2,}/gi;
const PHONE_NUMBER = /(?<![\w.])\+?\d[\d\s().-]{7,}\d(?!\w|\.\d)/g;
const PHONE_DIGITS = 9;
const NAMES_KEPT_MS = 5 * 60_000;

/** The text as a locked phone may show it: without names, addresses and phone numbers, and at most `max` long. */
export function lockScreenText(ctx: ServiceContext, text: string, max: number): string {
  return shorten(withoutPeople(ctx, text), max);
}

export function withoutPeople(ctx: ServiceContext, text: string): string {
  if (text === '') return '';
  const withoutContacts = text
    .replace(EMAIL_ADDRESS, '')
    .replace(PHONE_NUMBER, (match) => (match.replace(/\D/g, '').length >= PHONE_DIGITS ? '' : match));
  return withoutNames(withoutContacts, knownNames(ctx.db))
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

type Name = { name: string; folded: string };

/** A payroll tells everybody the same, one push each, so the last answer is kept with the names. */
function withoutNames(text: string, names: KnownNames): string {
  if (names.last?.text !== text) {
    const masked = replaceNames(
      replaceNames(text, names.customers, english('notifications.notice.a_customer')),
      names.suppliers,
      english('notifications.notice.a_supplier'),
    );
    names.last = { text, masked };
  }
  return names.last.masked;
}

function replaceNames(text: string, names: readonly Name[], replacement: string): string {
  // One pattern of thousands of names is slow to compile, so only those that occur in the text go into it.
  const folded = foldName(text);
  const present = names.filter((known) => folded.includes(known.folded)).map(({ name }) => name);
  return present.length > 0 ? text.replace(namePattern(present), replacement) : text;
}

type KnownNames = {
  customers: Name[];
  suppliers: Name[];
  readAt: number;
  last?: { text: string; masked: string };
};

// Not `db.remember`: a sale updates its customer, so the names would be read again for nearly every push.
const namesByDatabase = new WeakMap<NodeSqliteDriver, KnownNames>();

function knownNames(db: NodeSqliteDriver): KnownNames {
  const cached = namesByDatabase.get(db);
  if (cached && Math.abs(Date.now() - cached.readAt) <= NAMES_KEPT_MS) return cached;
  const read = (sql: string) =>
    db
      .prepare<{ name: string }>(sql)
      .all()
      .map((row) => row.name.trim())
      .filter((name) => name.length >= 3)
      .map((name) => ({ name, folded: foldName(name) }));
  const names = {
    customers: read(
      'SELECT name FROM customers WHERE deleted_at IS NULL AND is_walk_in = 0 ORDER BY updated_at DESC LIMIT 5000',
    ),
    suppliers: read('SELECT name FROM suppliers WHERE deleted_at IS NULL LIMIT 2000'),
    readAt: Date.now(),
  };
  namesByDatabase.set(db, names);
  return names;
}
