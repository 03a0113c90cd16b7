/** Numbers as people type them, on any keyboard and with either decimal mark. */

/** The code points of the Arabic, Persian and Devanagari zeros. */
const ZEROS = [0x660, 0x6f0, 0x966];
const PLAIN = /^[ -~]*$/;

/** The text with Latin digits and signs, and without the invisible direction marks that come with pasting. */
export function latinDigits(text: string): string {
  // Most texts are plain ones, and lists have hundreds of thousands of them.
  if (PLAIN.test(text)) return text;
  return text
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/\p{Nd}/gu, (digit) => {
      const code = digit.charCodeAt(0);
      const zero = ZEROS.find((first) => code >= first && code <= first + 9);
      return zero ? String(code - zero) : digit;
    })
    .replaceAll('−', '-')
    .replaceAll('٫', '.')
    .replaceAll('٬', ' ')
    .replaceAll('،', ',')
    .replaceAll('٪', '%');
}

/** What a PIN, a code or a telephone's digits are kept of. `most` cuts it off. */
export function digitsOnly(text: string, most?: number): string {
  return latinDigits(text).replace(/\D/g, '').slice(0, most);
}

/** What the comma of "1,250" does. Every other use of a comma speaks for itself. */
export type CommaMeaning = 'decimal' | 'thousands';

const AMBIGUOUS = /^[1-9]\d{0,2},\d{3}$/;
const UNGROUPED = /^(\d+[.,]?\d*|[.,]\d+)$/;
/** Each with the mark between its groups. India groups by twos above a thousand. */
const GROUPED = [
  { shape: /^[1-9]\d{0,2}(,\d{2,3})*,\d{3}(\.\d*)?$/, mark: ',' },
  { shape: /^[1-9]\d{0,2}(\.\d{3})+(,\d*)?$/, mark: '.' },
  { shape: /^[1-9]\d{0,2}( \d{3})+([.,]\d*)?$/, mark: ' ' },
  { shape: /^[1-9]\d{0,2}(['’]\d{3})+([.,]\d*)?$/, mark: /['’]/g },
];

/**
 * The number in a typed text; null where there is none. "0,5" is a half. "1,250" could be wrong by a factor of a
 * thousand, so it is no number unless the caller says what its comma means.
 */
export function readNumber(text = '', comma?: CommaMeaning): number | null {
  const typed = latinDigits(text).trim();
  const plain = withoutGroups(typed.replace(/^[+-]/, ''), comma);
  if (plain === null) return null;
  const value = Number(plain.replace(',', '.'));
  if (!Number.isFinite(value)) return null;
  return typed.startsWith('-') ? 0 - value : value;
}

function withoutGroups(digits: string, comma?: CommaMeaning): string | null {
  if (AMBIGUOUS.test(digits) && comma !== 'decimal') return comma ? digits.replace(',', '') : null;
  if (UNGROUPED.test(digits)) return digits;
  const grouped = GROUPED.find(({ shape }) => shape.test(digits));
  return grouped ? digits.replaceAll(grouped.mark, '') : null;
}

/** A quantity field's text, where an empty one means 1. A typed 0 stays 0, which the service refuses. */
export function quantityOrOne(text: string): number {
  return text.trim() === '' ? 1 : (readNumber(text) ?? 0);
}

/** How a business writes its amounts: "1.250,00" has two decimals and a decimal comma. */
export type AmountNotation = { decimals: number; decimalComma: boolean };

const ONE_GROUP = /^([+-]?[1-9]\d{0,2})([.,])(\d{3})$/;

/**
 * The amount in a typed text, in major units; null where there is none. "1.250" and "1,250" are thousands, unless
 * the business writes its decimals so or the currency has three of them.
 */
export function readMajorUnits(text: string, { decimals, decimalComma }: AmountNotation): number | null {
  const typed = latinDigits(text).trim();
  const [, thousands, mark, rest] = ONE_GROUP.exec(typed) ?? [];
  if (mark) {
    const pointIsDecimal = decimals > 2 || (decimals > 0 && !decimalComma);
    const isDecimal = mark === '.' ? pointIsDecimal : decimals > 0 && decimalComma;
    return Number(thousands + (isDecimal ? '.' : '') + rest);
  }
  // Where no amount has decimals and a comma groups, "12,50" can only be a slip for "1,250".
  const commasGroup = decimals === 0 && !decimalComma && !typed.includes('.');
  return readNumber(commasGroup ? typed.replaceAll(',', '') : typed);
}

/** Whether something is typed that is no number. It must not count as nothing. */
export function isUnreadNumber(text = ''): boolean {
  return text.trim() !== '' && readNumber(text) === null;
}
