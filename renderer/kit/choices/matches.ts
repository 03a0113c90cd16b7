import { fold } from '../../../shared/fold.ts';

/** True when the text holds every word of the query, in any order. */
export function matchesAll(text: string, query: string): boolean {
  const words = fold(query).split(/\s+/).filter(Boolean);
  if (words.length === 0) return true;
  const searched = fold(text);
  return words.every((word) => searched.includes(word));
}

/** Whether each word of the query begins a word of the text. */
export function beginsWords(text: string, query: string): boolean {
  const searched = ` ${fold(text)}`;
  const words = fold(query).split(/\s+/).filter(Boolean);
  return words.every((word) => searched.includes(` ${word}`));
}
