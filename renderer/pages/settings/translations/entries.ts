import type { WordingRow } from '../../../../main/services/i18n/records.ts';
import { fold } from '../../../../shared/fold.ts';
import type { MessageCatalogue } from '../../../../shared/i18n/english.ts';
import { messageArguments, messageProblem } from '../../../../shared/i18n/syntax.ts';

/** The areas in the order of the filter. Each is the first part of its messages' keys. */
// biome-ignore format: a plain list of words
export const NAMESPACES = [
  'common', 'nav', 'shell', 'auth', 'onboarding', 'settings', 'translations', 'pos', 'sales', 'products', 'inventory',
  'customers', 'purchasing', 'finance', 'reports', 'dashboard', 'staff', 'restaurant', 'trades', 'fashion', 'printing',
  'errors', 'business', 'notifications', 'help', 'ai', 'hr',
] as const;

export const ENTRY_FILTERS = ['all', 'untranslated', 'machine', 'overridden', 'unreviewed'] as const;

/** One message in the edited language. */
export type Entry = {
  key: string;
  english: string;
  shipped: string | undefined;
  /** May hold no text, when it only marks the message as reviewed. */
  override: WordingRow | undefined;
  status: 'overridden' | 'source' | 'machine' | 'untranslated';
  reviewed: boolean;
  /** Folded once here, so that a keystroke only has to compare. */
  searchText: string;
};

export type EntrySources = {
  lang: string;
  english: MessageCatalogue;
  shipped?: MessageCatalogue;
  shippedReviewed?: readonly string[];
  rows: readonly WordingRow[];
};

export function buildEntries(sources: EntrySources): Entry[] {
  const isEnglish = sources.lang === 'en';
  const overrides = new Map(sources.rows.map((row) => [row.key, row]));
  const shippedReviewed = new Set(sources.shippedReviewed);
  return [...sources.english].map(([key, english]) => {
    const shipped = isEnglish ? undefined : sources.shipped?.get(key);
    const override = overrides.get(key);
    const withoutOverride = isEnglish ? 'source' : shipped ? 'machine' : 'untranslated';
    return {
      key,
      english,
      shipped,
      override,
      status: override?.text ? 'overridden' : withoutOverride,
      reviewed: override?.reviewed === true || shippedReviewed.has(key),
      searchText: fold(`${key} ${english} ${shipped ?? ''} ${override?.text ?? ''}`),
    };
  });
}

export function coverageOf(entries: readonly Entry[]) {
  return {
    total: entries.length,
    done: entries.filter(({ status }) => status !== 'untranslated').length,
    overridden: entries.filter(({ status }) => status === 'overridden').length,
    reviewed: entries.filter(({ reviewed }) => reviewed).length,
  };
}

export type EntryFilters = { area: string; show: (typeof ENTRY_FILTERS)[number]; search: string };

export function filterEntries(entries: readonly Entry[], { area, show, search }: EntryFilters): Entry[] {
  const prefix = area && `${area}.`;
  const wanted = fold(search.trim());
  const shown = ({ status, reviewed }: Entry) =>
    show === 'unreviewed' ? !reviewed && status !== 'source' : show === 'all' || status === show;
  return entries.filter(
    (entry) => entry.key.startsWith(prefix) && shown(entry) && entry.searchText.includes(wanted),
  );
}

/** What is wrong with a typed wording. Only `missing` placeholders leave it fit to save. */
export function checkWording(
  text: string,
  english: string,
): { problem: string | null; unknown: string[]; missing: string[] } {
  const problem = messageProblem(text);
  if (problem || !text.trim()) return { problem, unknown: [], missing: [] };
  const used = messageArguments(text);
  const expected = messageArguments(english);
  return {
    problem,
    unknown: used.filter((name) => !expected.includes(name)),
    missing: expected.filter((name) => !used.includes(name)),
  };
}
