import { LANGUAGES } from '../../../shared/i18n/languages.ts';
import { dateTimeFormat } from '../../../shared/i18n/localeFormats.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import { foldName, namePattern } from '../../names.ts';
import {
  codePattern,
  isCodeKey,
  isHiddenKey,
  type Person,
  type PersonKind,
  peopleInMemo,
  personKindOf,
  scrubContacts,
} from './personalData.ts';

export type MaskState = { names: Record<string, string>; counts: Partial<Record<PersonKind, number>> };
/** Further fields that hold a person's name in one result, and those (null) that only seem to. */
export type PeopleKeys = Readonly<Record<string, PersonKind | null>>;

const LABEL = { customer: 'Customer', supplier: 'Supplier', staff: 'Staff', card: 'Gift card' } as const;
const ALIAS = new RegExp(`(?:${Object.values(LABEL).join('|')}) \\d+`, 'g');
const UNFINISHED_ALIAS = new RegExp(`(?:${Object.values(LABEL).join('|')}) \\d*$`);
const SHORTEST_NAME = 3;
/** "Sunday" and "July", as "Domingo" and "Julio", in every language that a question may be asked in. */
const DAYS_AND_MONTHS = LANGUAGES.flatMap(({ intl }) => {
  const names = (part: 'weekday' | 'month', count: number) => {
    const format = dateTimeFormat(intl, { [part]: 'long', timeZone: 'UTC' });
    return Array.from({ length: count }, (_, place) =>
      format.format(part === 'month' ? Date.UTC(2023, place) : Date.UTC(2023, 0, place + 1)),
    );
  };
  return [...names('weekday', 7), ...names('month', 12)];
});
/** Somebody may be called so, but a question without these words can't be understood. A longer name may hold them. */
const EVERYDAY_WORDS = new Set(
  [
    ...DAYS_AND_MONTHS,
    ...['cash', 'credit', 'price', 'sale', 'sales', 'shop', 'stock', 'store', 'today', 'will'],
    ...['cashier', 'customer', 'manager', 'owner', 'staff', 'supplier'],
  ].map(foldName),
);

/** Replaces names with aliases ("Customer 3") on the way to the relay, and puts them back on the way in. */
export class Masker {
  #aliases: Map<string, string>;
  #counts: MaskState['counts'];
  #directory: (text: string) => Person[];
  #codes: (text: string) => string[];

  /** The directory gives those whom a text may name, and `codes` the codes of goods in it. */
  constructor(
    state: Partial<MaskState> = {},
    directory: (text: string) => Person[] = () => [],
    codes: (text: string) => string[] = () => [],
  ) {
    this.#aliases = new Map(Object.entries(state.names ?? {}));
    this.#counts = { ...state.counts };
    this.#directory = directory;
    this.#codes = codes;
  }

  snapshot(): MaskState {
    return { names: Object.fromEntries(this.#aliases), counts: { ...this.#counts } };
  }

  /** A name keeps the alias of the kind under which it was first masked. */
  alias(name: string, kind: PersonKind): string {
    const trimmed = name.trim();
    if (!trimmed) return name;
    let alias = this.#aliases.get(trimmed);
    if (!alias) {
      const count = (this.#counts[kind] ?? 0) + 1;
      this.#counts[kind] = count;
      alias = `${LABEL[kind]} ${count}`;
      this.#aliases.set(trimmed, alias);
    }
    return alias;
  }

  /** A masked copy of a tool's result, without its hidden fields. */
  value(data: unknown, peopleKeys: PeopleKeys = {}): unknown {
    const kindOf = (key: string) => (Object.hasOwn(peopleKeys, key) ? peopleKeys[key] : personKindOf(key));
    // People first: a note may mention somebody who is in a later row, and not in the directory.
    const texts: string[] = [];
    const codes: string[] = [];
    const withAliases = mapTexts(data, (text, key) => {
      const kind = kindOf(key);
      if (kind) return this.alias(text, kind);
      for (const person of peopleInMemo(text)) this.alias(person.name, person.kind);
      if (isCodeKey(key)) codes.push(text);
      texts.push(text);
      return text;
    });
    const mask = this.#textMasker(texts.join('\n'), codes);
    return mapTexts(withAliases, (text, key) => (kindOf(key) ? text : mask(text)));
  }

  text(text: string): string {
    return this.#textMasker(text)(text);
  }

  reveal(text: string): string {
    const names = new Map([...this.#aliases].map(([name, alias]) => [alias, name]));
    return text.replace(ALIAS, (alias) => names.get(alias) ?? alias);
  }

  /** For words that are still arriving: "Customer 1" at their end may yet become "Customer 12". */
  revealSoFar(text: string): string {
    return this.reveal(text.replace(UNFINISHED_ALIAS, ''));
  }

  /** All names are replaced in one pass, so that somebody called "Staff" cannot spoil an alias. */
  #textMasker(texts: string, codes: readonly string[] = []): (text: string) => string {
    const kept = codePattern([...codes, ...this.#codes(texts)]);
    const known = nameFinder(
      this.#directory(texts).filter(({ name }) => name.trim().length >= SHORTEST_NAME),
    );
    // These have their alias already, so the kind is never used.
    const met = nameFinder([...this.#aliases.keys()].map((name) => ({ name, kind: 'customer' })));
    const finders = [met, known];

    return (original) => {
      const text = scrubContacts(original, kept);
      const folded = foldName(text);
      const present = finders.flatMap((find) => find(folded));
      if (present.length === 0) return text;
      return text.replace(namePattern(present.map(({ name }) => name.trim())), (found) => {
        const person = present.find(({ folded }) => folded === foldName(found));
        return this.alias(person?.name ?? found, person?.kind ?? 'customer');
      });
    };
  }
}

type NameFinder = (foldedText: string) => (Person & { folded: string })[];

/** Finds the people whose name occurs in a text. They are grouped by their first letters, as there are thousands. */
function nameFinder(people: readonly Person[]): NameFinder {
  const groups = Map.groupBy(
    people
      .map(({ name, kind }) => ({ name, kind, folded: foldName(name.trim()) }))
      .filter(({ folded }) => !EVERYDAY_WORDS.has(folded)),
    ({ folded }) => folded.slice(0, SHORTEST_NAME),
  );
  return (text) => {
    const starts = new Set<string>();
    for (let at = 0; at < text.length; at++) {
      for (let length = 1; length <= SHORTEST_NAME; length++) starts.add(text.slice(at, at + length));
    }
    return [...starts]
      .flatMap((start) => groups.get(start) ?? [])
      .filter(({ folded }) => text.includes(folded));
  };
}

/** Copies data with every text in a field changed, and without the hidden fields. A list's items count as its field. */
function mapTexts(data: unknown, change: (text: string, key: string) => string, key?: string): unknown {
  if (typeof data === 'string') return key === undefined ? data : change(data, key);
  if (Array.isArray(data)) return data.map((item) => mapTexts(item, change, key));
  if (typeof data !== 'object' || data === null) return data;
  const fields = Object.entries(data).filter(([name]) => !isHiddenKey(name));
  return Object.fromEntries(fields.map(([name, value]) => [name, mapTexts(value, change, name)]));
}

/** A tool call's input with the actual names, at any depth. */
export function revealInput(input: unknown, masker: Masker): unknown {
  if (typeof input === 'string') return masker.reveal(input);
  if (Array.isArray(input)) return input.map((item) => revealInput(item, masker));
  if (!isPlainObject(input)) return input;
  return Object.fromEntries(Object.entries(input).map(([key, value]) => [key, revealInput(value, masker)]));
}
