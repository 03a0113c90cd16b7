/** Letters as people type them: case and accents don't matter, nor how a letter is composed. */
export function fold(text: string): string {
  // Most texts need nothing but the case, and long lists are searched at every key.
  if (/^[ -~]*$/.test(text)) return text.toLowerCase();
  // Accents and the short vowels of Arabic. The vowel signs of Hindi are letters like any other.
  return text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f\u064b-\u065f]/g, '')
    .toLocaleLowerCase();
}

/** For names: telephones type the apostrophe of O’Brien and N’Diaye as a curly one, computers as a straight one. */
export const foldName = (text: string): string => fold(text).replace(/[‘’ʼ]/g, "'");

/** A text that is searched by folded words: in small letters, and without accents too if it has any. */
export function searchWords(text: string): string {
  const [small, folded] = [text.toLowerCase(), fold(text)];
  return small === folded ? small : `${small} ${folded}`;
}
