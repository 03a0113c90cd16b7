/** Letters as people type them: case and accents don't matter, nor how a letter is composed. */
export function fold(text: string): string {
  // Most texts need nothing but the case, and long lists are searched at every key.
  if (/^[ -~]*$/.test(text)) return text.toLowerCase();
  return text.normalize('NFKD').replace(/\p{M}/gu, '').toLocaleLowerCase();
}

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
