/*
 * Finds what a heading means by comparing it with catalogue labels. Headings and labels go through
 * the same normalising, so they meet in one form. Languages are tried in their listed order, and
 * the first match wins.
 */
import { fold } from '../fold.ts';
import { catalogueFor } from './catalogues.ts';
import type { MessageCatalogue } from './english.ts';
import type { MessageKey } from './keys.ts';
import { LANGUAGES } from './languages.ts';

/** "Prix d’achat" and "PRIX-D'ACHAT" are one heading, "prix_d_achat". */
export function headingName(heading: string): string {
  // Marks are kept with letters, or Hindi vowel signs would split words.
  return fold(heading)
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, '_')
    .replace(/^_|_$/g, '');
}

/** Answers what a heading stands for by the program's own labels, in every built-in language that is loaded. */
export function labelFinder<Meaning extends string>(
  labels: Readonly<Record<Meaning, readonly MessageKey[]>>,
) {
  const meanings = Object.entries(labels) as [Meaning, readonly MessageKey[]][];
  // Keyed by the catalogue object, so a newly registered catalogue is read afresh.
  const byLanguage = new WeakMap<MessageCatalogue, ReadonlyMap<string, Meaning>>();

  function meaningsIn(texts: MessageCatalogue): ReadonlyMap<string, Meaning> {
    const known = byLanguage.get(texts);
    if (known) return known;
    const names = meanings.flatMap(([meaning, keys]) =>
      keys.map((key): [string, Meaning] => [headingName(texts.get(key) ?? ''), meaning]),
    );
    // Drops missing labels, which would otherwise match an empty heading. When two meanings share
    // a label, the later one wins.
    const read = new Map(names.filter(([name]) => name));
    byLanguage.set(texts, read);
    return read;
  }

  return (heading: string): Meaning | undefined => {
    const name = headingName(heading);
    for (const { code } of LANGUAGES) {
      const texts = catalogueFor(code);
      const meaning = texts && meaningsIn(texts).get(name);
      if (meaning) return meaning;
    }
    return undefined;
  };
}
