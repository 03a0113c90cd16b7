/** Which fields name a person, which never leave this computer, and how contact details look in free text. */

import type { MessageKey, MessageNames } from '../../../shared/i18n/keys.ts';
import { findTexts } from '../../../shared/i18n/sayAgain.ts';
import type { EN } from '../../../shared/locales/en/index.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { normaliseCode } from '../giftCards/codes.ts';

/** Whoever has the code of a gift card can spend it, so it is hidden like a name. */
export type PersonKind = 'customer' | 'supplier' | 'staff' | 'card';
export type Person = { name: string; kind: PersonKind };

const PERSON_KEYS: readonly (readonly [RegExp, PersonKind])[] = [
  [
    /^(customer|client|guest|patient|member|organiser|contact|party|referrer|prescriber)(_name)?$/,
    'customer',
  ],
  [/^(supplier|vendor|partner|payee)(_name)?$|^contact_person$/, 'supplier'],
  [
    /^(staff|cashier|user|waiter|technician|rider|handover_rider|driver|employee|worker|designer|sales_rep|manager|collector|trainer|assignee|responsible)(_name)?$|^(full_name|username|with)$|(?<!^traced)_by(_name)?$/,
    'staff',
  ],
];

export function personKindOf(key: string): PersonKind | undefined {
  return PERSON_KEYS.find(([pattern]) => pattern.test(key))?.[1];
}

/** `details` sums up the changed fields of any record in one text, where their own names no longer protect them. */
const HIDDEN_KEY =
  /^details$|phone|mobile|whatsapp|e_?mail|address|tax_(id|no|number)|nhf_number|bank_account|birthday|anniversary|body_notes|emergency|signature|password|token|(^|_)(tin|pin)$|_path$/i;

export function isHiddenKey(key: string): boolean {
  return HIDDEN_KEY.test(key);
}

const EMAIL_ADDRESS = /[\p{L}\p{N}._%+'-]{1,64}@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)+/gu;
/** Dates and document numbers are matched first, so that their digits are never taken for a phone number. */
const FIGURES =
  /(\b\d{4}-[01]\d-[0-3]\d(?!\d)(?:[T ]\d\d:[\d:.]+)?|\b[0-3]?\d[.-][0-3]?\d[.-]\d{4}\b(?![.-]\d)|\b(?:[A-Z]{2,}-|[A-Za-z][A-Za-z\d]*-20\d\d-)\d{1,8}\b(?!-\d))|[+(]{0,2}\p{Nd}(?:[ ().-]{0,2}(?!\d{4}-[01]\d-[0-3]\d(?!\d))\p{Nd})+/gu;
const PLAIN_AMOUNT = /^[1-9]\d*$|^[1-9]\d{0,2}([ .]\d{3})+$/;

function isPhoneNumber(figures: string): boolean {
  if (/^(0|[1-9]\d{0,7})\.\d{1,6}$/.test(figures)) return false;
  const digits = figures.replace(/\P{Nd}/gu, '').length;
  return digits >= 9 || (digits >= 7 && !PLAIN_AMOUNT.test(figures));
}

/** The text without its e-mail addresses and phone numbers. What `codes` matches stays. */
export function scrubContacts(text: string, codes?: RegExp): string {
  const scrubbed = (part: string) =>
    part.replace(FIGURES, (found, kept?: string) => (kept || !isPhoneNumber(found) ? found : ''));
  const rest = text.replace(EMAIL_ADDRESS, '');
  if (!codes) return scrubbed(rest);
  return rest
    .split(codes)
    .map((part, place) => (place % 2 === 1 ? part : scrubbed(part)))
    .join('');
}

const CODE_KEY = /(^|_)(sku|barcode|serial|imei)$|_no$|^(po|grn)_number$/;

/** Whether a field holds the code of goods or the number of a document, however much it looks like a phone number. */
export function isCodeKey(key: string): boolean {
  return CODE_KEY.test(key);
}

/** Shorter codes are never taken for a phone number, but may be a part of one. */
const isLongCode = (code: string) => code.replace(/\P{Nd}/gu, '').length >= 7;

/** Matches any of these codes as a whole, for `scrubContacts`. */
export function codePattern(codes: readonly string[]): RegExp | undefined {
  const long = [...new Set(codes)].filter(isLongCode).sort((a, b) => b.length - a.length);
  if (long.length === 0) return;
  return new RegExp(
    String.raw`(?<![\p{L}\p{N}+])(${long.map(RegExp.escape).join('|')})(?![\p{L}\p{N}])`,
    'iv',
  );
}

const CODES = /[\p{L}\p{N}]+(?:[._/-][\p{L}\p{N}]+)*/gu;

/** Finds the codes of the business's goods and gift cards that stand in a text. */
export function codesOfGoods(db: NodeSqliteDriver): (text: string) => string[] {
  return (text) => {
    const written = (text.match(CODES) ?? []).filter(isLongCode);
    if (written.length === 0) return [];
    const from = (table: string, column: string) =>
      `SELECT ${column} AS code FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?1))`;
    return db
      .prepare<{ code: string }>(
        [
          from('products', 'sku'),
          from('products', 'barcode'),
          from('product_barcodes', 'barcode'),
          from('product_variants', 'sku'),
          from('product_variants', 'barcode'),
          from('product_serials', 'serial'),
          from('product_batches', 'batch_no'),
          from('repair_jobs', 'serial_no'),
          from('repair_jobs', 'imei'),
          from('gift_cards', 'code'),
        ].join(' UNION '),
      )
      .all(JSON.stringify([...new Set(written)]))
      .map(({ code }) => code);
  };
}

/** Where a name may start: at a word or a sign, and anywhere in scripts that put no space between words. */
const NAME_START = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}]|[\p{L}\p{M}\p{N}]{2,}|\S/gu;

type MemoWithName = {
  [Key in MessageKey]: Key extends `finance.memo.${string}`
    ? 'name' extends MessageNames<(typeof EN)[Key]>
      ? Key
      : never
    : never;
}[MessageKey];

/** Whose `name` each of the program's own memos holds; null for the name of goods. The type asks for every new one. */
const NAMED_IN_MEMO: Readonly<Record<MemoWithName, PersonKind | null>> = {
  'finance.memo.customer_payment': 'customer',
  'finance.memo.customer_paid_cash': 'customer',
  'finance.memo.cheque_cleared': 'customer',
  'finance.memo.cheque': 'supplier',
  'finance.memo.cheque_bounced': 'supplier',
  'finance.memo.cheque_cancelled': 'supplier',
  'finance.memo.supplier_payment': 'supplier',
  'finance.memo.supplier_payment_voided': 'supplier',
  'finance.memo.supplier_refund': 'supplier',
  'finance.memo.prices_corrected': 'supplier',
  'finance.memo.sent_back_to': 'supplier',
  'finance.memo.returned_to': 'supplier',
  'finance.memo.consigned_to': 'supplier',
  'finance.memo.back_from': 'supplier',
  'finance.memo.loan': 'staff',
  'finance.memo.advance': 'staff',
  'finance.memo.repayment': 'staff',
  'finance.memo.leave_for': 'staff',
  'finance.memo.bought': null,
  'finance.memo.depreciation': null,
  'finance.memo.disposed': null,
  'finance.memo.opening_stock_of': null,
  'finance.memo.cost_changed': null,
  'finance.memo.in_bundle': null,
  'finance.memo.chosen_option': null,
};
/** Tells "RET-000012 to Ada" from "5 to 10" and from two dates. */
const DOCUMENT_NUMBER = /\p{L}.*-\d/u;

/** Those whom one of the program's own memos names. It keeps the name that they had when it was written. */
export function peopleInMemo(text: string): Person[] {
  return findTexts('finance.memo.', text).flatMap(({ key, values: { name, number } }) => {
    const kind = NAMED_IN_MEMO[key as MemoWithName];
    return kind && name && (number === undefined || DOCUMENT_NUMBER.test(number)) ? [{ name, kind }] : [];
  });
}

/** Shorter ones are everyday figures and words, and could be guessed anyway. */
const SHORTEST_CARD_CODE = 8;

/**
 * Finds those whom a text may name: all suppliers and staff, and the customers whose names start like one of its words.
 * Deleted people are among them, as old records go on naming them. So are the gift cards whose codes stand in it.
 */
export function directory(db: NodeSqliteDriver): (text: string) => Person[] {
  const others = db
    .prepare<Person>(
      `SELECT name, 'supplier' AS kind FROM suppliers
       UNION ALL SELECT full_name, 'staff' FROM users
       UNION ALL SELECT name, 'customer' FROM customers WHERE deleted_at IS NOT NULL AND is_walk_in = 0`,
    )
    .all();
  const customers = db.prepare<Person>(
    `SELECT c.name, 'customer' AS kind FROM json_each(?) start CROSS JOIN customers c
     ON c.name COLLATE NOCASE BETWEEN start.value AND start.value || char(1114111)
     WHERE c.is_walk_in = 0 AND c.deleted_at IS NULL AND c.id > 0`,
  );
  const cards = db.prepare<Person>(
    `SELECT code AS name, 'card' AS kind FROM gift_cards WHERE code IN (SELECT value FROM json_each(?))`,
  );
  return (text) => {
    const codes = (text.match(CODES) ?? [])
      .filter((code) => code.length >= SHORTEST_CARD_CODE)
      .map(normaliseCode);
    // Both cases, as SQLite knows only those of A to Z.
    const starts = [text.toLowerCase(), text.toUpperCase()].flatMap((written) =>
      [...written.matchAll(NAME_START)].map(({ 0: word, index }) =>
        word.length > 1 ? word : written.slice(index, index + 2),
      ),
    );
    return [
      ...customers.all(JSON.stringify([...new Set(starts)])),
      ...cards.all(JSON.stringify([...new Set(codes)])),
      ...others,
    ];
  };
}
