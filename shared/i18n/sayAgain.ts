import { englishCatalogue } from './english.ts';
import { kept } from './kept.ts';
import { compile, type MessageNode } from './syntax.ts';
import type { Translator } from './translator.ts';

type Speaker = Pick<Translator, 'tk' | 'list'>;
/** What a text's places hold besides words. */
type Kinds = Map<string, 'count' | 'day'>;
type Pattern = { matches: RegExp; kinds: Kinds };
/** A text with places to fill, the longest words between those, and how long all its own words are. */
type Filled = { key: string; text: string; words: string; length: number };

/** The keys whose texts the main process writes in English: for a log, for many readers, or into another text. */
const PREFIXES = [
  'errors.print_problem.',
  'errors.unavailable.',
  'errors.stored.',
  'errors.answer.',
  'errors.import.',
  'errors.hr.import_',
  'common.number.ambiguous',
  'errors.approvals.',
  'errors.sale_line.',
  'business.module.',
  'business.modifiers.problem.',
  'settings.deleted.kind.',
  'settings.printing.title.',
  'shell.search_hit.',
  'settings.receipt.toast.test_sent',
  'staff.users.method.biometric',
  'errors.privacy.open_',
  'notifications.notice.',
  'hr.notice.',
  'staff.audit.action.',
  'finance.memo.',
  'ai.draft.title.',
  'pos.register.reason.',
  'pos.work_line.',
  'reports.value.not_recorded',
  'settings.custom_fields.record.',
];

/** What joins several such texts in one. */
const JOINS = ['\n', ' · ', '; ', ' — '];

type EnglishTexts = { whole: ReadonlyMap<string, string>; filled: readonly Filled[] };

let texts: EnglishTexts | undefined;

function englishTexts(): EnglishTexts {
  if (texts) return texts;
  const whole = new Map<string, string>();
  const filled: Filled[] = [];
  const listed = new RegExp(`^(?:${PREFIXES.map(RegExp.escape).join('|')})`);
  for (const [key, text] of englishCatalogue()) {
    // Any refusal may have been stored as the reason why something failed.
    if (!key.startsWith('errors.') && !listed.test(key)) continue;
    if (!text.includes('{')) whole.set(text, key);
    else if (listed.test(key))
      filled.push({ key, text, words: longestWords(text), length: text.replace(/\{\w+\}/g, '').length });
  }
  // "Cheque 12 to Ada is due" is also a "Cheque 12 to …": the text with more words of its own is meant.
  filled.sort((a, b) => b.length - a.length);
  texts = { whole, filled };
  return texts;
}

/** Empty for a text with choices or signs of the syntax in its words. */
function longestWords(text: string): string {
  const pieces = text.split(/\{\w+(?:, \w+)*\}/);
  if (pieces.some((piece) => /[{}<']/.test(piece))) return '';
  return pieces.reduce((longest, piece) => (piece.length > longest.length ? piece : longest));
}

const patterns = new Map<string, Pattern>();

/** What fills the places of an English text, or null for another text. */
function placesIn({ text, words }: Filled, said: string) {
  // Hundreds of patterns take a till 50 ms to make, and a text is like one or two.
  if (!said.includes(words)) return null;
  const { matches, kinds } = kept(patterns, text, () => {
    const kinds: Kinds = new Map();
    return { matches: new RegExp(`^${sourceOf(compile(text), kinds)}$`, 's'), kinds };
  });
  const found = matches.exec(said);
  return found && { values: found.groups ?? {}, kinds };
}

function sourceOf(nodes: readonly MessageNode[], kinds: Kinds, counted = ''): string {
  const sources = nodes.map((node) => {
    if (typeof node === 'string') return RegExp.escape(node);
    if (node.type === 'arg' && node.format === 'date') kinds.set(node.name, 'day');
    // The number of a document is one word with digits, which tells "Sale SALE-000012" from what people write.
    if (node.type === 'arg') return `(?<${node.name}>${node.name === 'number' ? '\\S*\\d\\S*' : '.+'})`;
    if (node.type === 'pound') return `(?<${counted}>[\\d.,]+)`;
    if (node.type !== 'plural') return '';
    kinds.set(node.name, 'count');
    const branches = [...node.options.values()].map((branch) => sourceOf(branch, kinds, node.name));
    return `(?:${branches.join('|')})`;
  });
  return sources.join('');
}

/** An English text of the main process in the reader's language. What people, a printer or the system said stays. */
export function sayAgain(translator: Speaker, text: string): string {
  const { whole, filled } = englishTexts();
  const known = whole.get(text);
  if (known) return translator.tk(known);
  for (const one of filled) {
    const found = placesIn(one, text);
    if (!found) continue;
    const params = Object.entries(found.values).map(([name, value]) => [
      name,
      figureIn(found.kinds.get(name), value) ?? sayValue(translator, name, value),
    ]);
    return translator.tk(one.key, Object.fromEntries(params));
  }
  const join = joinOf(text);
  if (!join) return text;
  const parts = text.split(join);
  return parts.map((part) => sayAgain(translator, part)).join(join);
}

/** "1,200" is 1200, and "Dec 27, 2026" the day 2026-12-27. */
function figureIn(kind: 'count' | 'day' | undefined, value: string): number | string | undefined {
  if (kind === 'count') return Number(value.replaceAll(',', ''));
  const day = kind === 'day' ? new Date(`${value} UTC`) : undefined;
  return day && !Number.isNaN(day.getTime()) ? day.toISOString().slice(0, 10) : undefined;
}

const joinOf = (text: string) => JOINS.find((sign) => text.includes(sign));

export type FoundText = { key: string; values: Readonly<Record<string, string>> };

/** Which English texts with this beginning of their key stand in a text, alone or joined, and what fills their places. */
export function findTexts(prefix: string, text: string): FoundText[] {
  for (const one of englishTexts().filled) {
    const found = one.key.startsWith(prefix) && placesIn(one, text);
    if (found) return [{ key: one.key, values: found.values }];
  }
  const join = joinOf(text);
  return join ? text.split(join).flatMap((part) => findTexts(prefix, part)) : [];
}

function sayValue(translator: Speaker, name: string, value: string): string {
  if (name === 'roles') return translator.list(value.split(' or '), 'disjunction');
  if (name === 'right') return rightInSentence(translator, value);
  if (name === 'status') return translator.tk(`business.status.${value.replaceAll(' ', '_')}`, {}, value);
  if (name === 'record') return translator.tk(`common.record_name.${value}`, {}, value.replaceAll('_', ' '));
  return sayAgain(translator, value);
}

/** "purchase approve" is the right "purchase.approve". */
function rightInSentence({ tk }: Speaker, right: string): string {
  return tk(`business.permission.${right.replace(' ', '.')}`, {}, right).replace(/^\p{L}/u, (first) =>
    first.toLowerCase(),
  );
}
