import { fold } from '../../../shared/fold.ts';

/** True when the text holds every word of the query, in any order. */
export function matchesAll(text: string, query: string): boolean {
  const words = fold(query).split(/\s+/).filter(Boolean);
  if (words.length === 0) return true;
  const searched = fold(text);
  return words.every((word) => searched.includes(word));
}

/** How well the query fits: 2 where each of its words is a word of the text, 1 where each begins one, otherwise 0. */
export function wordsFit(text: string, query: string): 0 | 1 | 2 {
  const searched = ` ${fold(text)} `;
  const words = fold(query).split(/\s+/).filter(Boolean);
  if (words.every((word) => searched.includes(` ${word} `))) return 2;
  return words.every((word) => searched.includes(` ${word}`)) ? 1 : 0;
}
