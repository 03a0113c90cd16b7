/*
 * Extends a CSS font list with the fonts that a script needs. The list is split into named
 * families and generic keywords, and joined again with the additions between them, because a
 * browser takes the first family that has the character.
 */
import type { Script } from './languages.ts';

/** Fonts that a script needs beside the interface's own, in order of preference. */
const SCRIPT_FONTS: Readonly<Record<Script, readonly string[]>> = {
  latin: [],
  arabic: ['Geeza Pro', 'SF Arabic', 'Segoe UI', 'Noto Sans Arabic', 'Noto Naskh Arabic', 'Tahoma', 'Arial'],
  han: [
    'PingFang SC',
    'Hiragino Sans GB',
    'Microsoft YaHei',
    'Noto Sans SC',
    'Noto Sans CJK SC',
    'Source Han Sans SC',
    'WenQuanYi Micro Hei',
  ],
  devanagari: [
    'Kohinoor Devanagari',
    'Devanagari Sangam MN',
    'Nirmala UI',
    'Mangal',
    'Noto Sans Devanagari',
    'Lohit Devanagari',
  ],
};

const GENERIC = new Set([
  'serif',
  'sans-serif',
  'monospace',
  'cursive',
  'fantasy',
  'system-ui',
  'ui-sans-serif',
  'ui-serif',
  'ui-monospace',
  '-apple-system',
]);

const withoutQuotes = (family: string) => family.replace(/['"]/g, '');

/** A font stack with the fonts of a script put before its generic families. */
export function fontStackFor(stack: string, script: Script): string {
  const fonts = SCRIPT_FONTS[script];
  // Latin gets its stack back untouched, even one without a generic family.
  if (fonts.length === 0) return stack;
  const families = stack.split(',').flatMap((family) => family.trim() || []);
  const named = families.filter((family) => !GENERIC.has(withoutQuotes(family)));
  const generic = families.filter((family) => GENERIC.has(withoutQuotes(family)));
  // Quotes are ignored here: a quoted 'Segoe UI' in the stack keeps its place and is not added
  // twice.
  const present = new Set(named.map(withoutQuotes));
  const added = fonts
    .filter((font) => !present.has(font))
    .map((font) => (/\s/.test(font) ? `'${font}'` : font));
  // A stack that names no generic family ends in sans-serif.
  return [...named, ...added, ...(generic.length ? generic : ['sans-serif'])].join(', ');
}
