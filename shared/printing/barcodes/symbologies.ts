import { english } from '../../i18n/english.ts';
import { encode, gs1CheckDigit, upcEcheck } from './encode.ts';
import { CODABAR, CODE39 } from './tables.ts';

export const SYMBOLOGY_KEYS = [
  'code128',
  'ean13',
  'ean8',
  'upca',
  'upce',
  'code39',
  'itf',
  'itf14',
  'codabar',
] as const;
export type SymbologyKey = (typeof SYMBOLOGY_KEYS)[number];

export type Symbology = {
  key: SymbologyKey;
  label: string;
  hint: string;
  /** The value lengths that it accepts; null for any. */
  lengths: readonly number[] | null;
  digitsOnly: boolean;
  sample: string;
};

export const SYMBOLOGIES: readonly Symbology[] = [
  {
    key: 'code128',
    label: 'Code 128',
    hint: english('products.labels.symbology.code128'),
    lengths: null,
    digitsOnly: false,
    sample: 'WIDGET-001',
  },
  {
    key: 'ean13',
    label: 'EAN-13',
    hint: english('products.labels.symbology.ean13'),
    lengths: [12, 13],
    digitsOnly: true,
    sample: '5901234123457',
  },
  {
    key: 'ean8',
    label: 'EAN-8',
    hint: english('products.labels.symbology.ean8'),
    lengths: [7, 8],
    digitsOnly: true,
    sample: '96385074',
  },
  {
    key: 'upca',
    label: 'UPC-A',
    hint: english('products.labels.symbology.upca'),
    lengths: [11, 12],
    digitsOnly: true,
    sample: '036000291452',
  },
  {
    key: 'upce',
    label: 'UPC-E',
    hint: english('products.labels.symbology.upce'),
    lengths: [6, 7, 8],
    digitsOnly: true,
    sample: '123456',
  },
  {
    key: 'code39',
    label: 'Code 39',
    hint: english('products.labels.symbology.code39'),
    lengths: null,
    digitsOnly: false,
    sample: 'ABC-123',
  },
  {
    key: 'itf',
    label: 'Interleaved 2 of 5',
    hint: english('products.labels.symbology.itf'),
    lengths: null,
    digitsOnly: true,
    sample: '12345678',
  },
  {
    key: 'itf14',
    label: 'ITF-14',
    hint: english('products.labels.symbology.itf14'),
    lengths: [13, 14],
    digitsOnly: true,
    sample: '10012345678902',
  },
  {
    key: 'codabar',
    label: 'Codabar',
    hint: english('products.labels.symbology.codabar'),
    lengths: null,
    digitsOnly: false,
    sample: '1234567',
  },
];

const BY_DIGIT_COUNT: Readonly<Record<number, SymbologyKey>> = {
  8: 'ean8',
  12: 'upca',
  13: 'ean13',
  14: 'itf14',
};

/** The symbology that "auto" stands for. No scanner reads a shop's own number as an EAN whose check digit is wrong. */
export function detectSymbology(value: string | null | undefined): SymbologyKey {
  const text = value?.trim() ?? '';
  const hasCheckDigit = /^\d+$/.test(text) && text.endsWith(String(gs1CheckDigit(text.slice(0, -1))));
  return (hasCheckDigit && BY_DIGIT_COUNT[text.length]) || 'code128';
}

/**
 * The symbology for a code that a scanner must read back as it is: the wanted one, or what "auto" stands for where that
 * would add a check digit or Codabar's start and stop letters, keep a wrong check digit, which no scanner reads, or turn
 * small letters into capitals.
 */
export function symbologyToScan(value: string, wanted: SymbologyKey | 'auto'): SymbologyKey {
  const detected = detectSymbology(value);
  if (wanted === 'auto' || Object.values(BY_DIGIT_COUNT).includes(wanted)) return detected;
  if (wanted === 'code39' || wanted === 'codabar')
    return encode(value, wanted).text === value ? wanted : detected;
  if (wanted !== 'upce') return wanted;
  const isWhole = value.length === 8 && value.endsWith(String(upcEcheck(value[0]!, value.slice(1, 7))));
  return isWhole ? wanted : detected;
}

/** Why a value can't be drawn in a symbology, in English; null when it can. A given check digit is not verified. */
export function barcodeProblem(value: string | null | undefined, symbology = 'auto'): string | null {
  const text = value?.trim() ?? '';
  if (!text) return 'There is nothing to encode';
  const wanted = symbology === 'auto' ? detectSymbology(text) : symbology;
  const found = SYMBOLOGIES.find(({ key }) => key === wanted);
  if (!found) return `${symbology} is not a symbology this can print`;

  const { key, label, lengths, digitsOnly } = found;
  if (digitsOnly && !/^\d+$/.test(text)) return `${label} can only carry digits`;
  if (lengths && !lengths.includes(text.length)) {
    return `${label} needs ${lengths.join(' or ')} digits, and this has ${text.length}`;
  }
  if (key === 'itf' && text.length % 2 === 1) {
    return 'Interleaved 2 of 5 encodes digits in pairs, so it needs an even number of them';
  }
  if (key === 'upce' && text.length > 6 && !/^[01]/.test(text)) {
    return 'UPC-E of 7 or 8 digits must begin with 0 or 1';
  }
  const character = firstUnsupportedCharacter(text, key);
  return character === undefined
    ? null
    : english('errors.stored.code_cannot_carry', { kind: label, character });
}

function firstUnsupportedCharacter(text: string, key: SymbologyKey): string | undefined {
  const capitals = [...text.toUpperCase()];
  if (key === 'code39') return capitals.find((character) => character === '*' || !CODE39[character]);
  if (key === 'codabar') return capitals.find((character) => !CODABAR[character]);
  return [...text].find((character) => character.charCodeAt(0) > 127);
}
