import { dialled, typedPhone } from '../../../shared/customers/contact.ts';
import { fold, foldName } from '../../../shared/fold.ts';

/** Fewer digits than these say nothing about a telephone. */
const SHORTEST_PHONE = 5;

/** True when the text holds every word of the query, in any order, or the telephone number, however it is spaced. */
export function matchesAll(text: string, query: string): boolean {
  const words = foldName(query).split(/\s+/).filter(Boolean);
  const searched = foldName(text);
  if (words.every((word) => searched.includes(word))) return true;
  const phone = typedPhone(query);
  return phone.length >= SHORTEST_PHONE && dialled(text).includes(phone);
}

/** How well the query fits: 2 where each of its words is a word of the text, 1 where each begins one, otherwise 0. */
export function wordsFit(text: string, query: string): 0 | 1 | 2 {
  const searched = ` ${fold(text)} `;
  const words = fold(query).split(/\s+/).filter(Boolean);
  if (words.every((word) => searched.includes(` ${word} `))) return 2;
  return words.every((word) => searched.includes(` ${word}`)) ? 1 : 0;
}
