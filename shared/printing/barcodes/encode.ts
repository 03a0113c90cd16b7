/**
 * Turns values into module strings: "1" is a bar module and "0" a space, without the quiet zones. Nothing here checks
 * its input; ask `barcodeProblem` first.
 */

import { clamp } from '../../rounding.ts';
import type { SymbologyKey } from './symbologies.ts';
import {
  CODABAR,
  CODE39,
  CODE128,
  CODE128_PATTERNS,
  EAN_WIDTHS,
  EAN13_PARITY,
  GUARD_CENTRE,
  GUARD_NORMAL,
  GUARD_UPCE_END,
  ITF,
  UPCE_PARITY,
} from './tables.ts';

/** `text` is what is printed under the bars. */
export type EncodedBarcode = { modules: string; text: string };

const DEFAULT_RATIO = 2.5;

/** `ratio` is the width of a wide element to a narrow one, for the symbologies that have only these two. */
export function encode(value: string, symbology: SymbologyKey, ratio = DEFAULT_RATIO): EncodedBarcode {
  switch (symbology) {
    case 'ean13':
      return { modules: encodeEan13(value), text: withCheckDigit(value, 13) };
    case 'ean8':
      return { modules: encodeEan8(value), text: withCheckDigit(value, 8) };
    case 'upca':
      return { modules: encodeUpcA(value), text: withCheckDigit(value, 12) };
    case 'upce':
      return { modules: encodeUpcE(value), text: value };
    case 'itf':
    case 'itf14': {
      const text = symbology === 'itf14' ? withCheckDigit(value, 14) : value;
      return { modules: encodeItf(text, ratio), text };
    }
    case 'code39': {
      const text = value.toUpperCase();
      return { modules: encodeCharacters(`*${text}*`, CODE39, ratio), text };
    }
    case 'codabar': {
      const text = withStartAndStop(value.toUpperCase());
      return { modules: encodeCharacters(text, CODABAR, ratio), text };
    }
    case 'code128': {
      const symbols = encodeCode128(value).map((symbol) => fromWidths(CODE128_PATTERNS[symbol]!));
      return { modules: symbols.join(''), text: value };
    }
  }
}

/** Bars and spaces in turn, each as many modules wide as its digit says. */
function fromWidths(pattern: string): string {
  return [...pattern].map((width, i) => (i % 2 === 0 ? '1' : '0').repeat(Number(width))).join('');
}

function fromElements(elements: string, wide: number): string {
  return fromWidths(elements.replaceAll('n', '1').replaceAll('w', String(wide)));
}

// EAN and UPC

export function gs1CheckDigit(digits: string): number {
  const sum = [...digits]
    .reverse()
    .reduce((total, digit, i) => total + Number(digit) * (i % 2 === 0 ? 3 : 1), 0);
  return (10 - (sum % 10)) % 10;
}

function withCheckDigit(value: string, fullLength: number): string {
  return value.length < fullLength ? value + gs1CheckDigit(value) : value;
}

/** Each digit in the set (L, G or R) that stands at its place in `sets`. */
function eanDigits(digits: string, sets: string): string {
  const characters = [...digits].map((digit, i) => {
    const right = fromWidths(EAN_WIDTHS[Number(digit)]!);
    if (sets[i] === 'R') return right;
    return sets[i] === 'G'
      ? [...right].reverse().join('')
      : right.replace(/./g, (bit) => (bit === '1' ? '0' : '1'));
  });
  return characters.join('');
}

function eanSymbol(digits: string, leftSets: string): string {
  const half = digits.length / 2;
  const left = eanDigits(digits.slice(0, half), leftSets);
  const right = eanDigits(digits.slice(half), 'R'.repeat(half));
  return GUARD_NORMAL + left + GUARD_CENTRE + right + GUARD_NORMAL;
}

function encodeEan13(value: string): string {
  const digits = withCheckDigit(value, 13);
  return eanSymbol(digits.slice(1), EAN13_PARITY[Number(digits[0])]!);
}

function encodeEan8(value: string): string {
  return eanSymbol(withCheckDigit(value, 8), 'LLLL');
}

function encodeUpcA(value: string): string {
  return encodeEan13(`0${withCheckDigit(value, 12)}`);
}

/** The ten digits of the UPC-A that a six-digit body stands for. */
function expandUpcE(body: string): string {
  const last = Number(body[5]);
  if (last <= 2) return `${body.slice(0, 2)}${last}0000${body.slice(2, 5)}`;
  if (last <= 4) return `${body.slice(0, last)}00000${body.slice(last, 5)}`;
  return `${body.slice(0, 5)}0000${last}`;
}

export function upcEcheck(numberSystem: string, body: string): number {
  return gs1CheckDigit(numberSystem + expandUpcE(body));
}

function encodeUpcE(value: string): string {
  const digits = value.length === 6 ? `0${value}` : value;
  const numberSystem = digits[0]!;
  const body = digits.slice(1, 7);
  const parity = UPCE_PARITY[Number(digits[7] ?? upcEcheck(numberSystem, body))]!;
  const left = numberSystem === '1' ? 'E' : 'O';
  const sets = parity.replace(/./g, (letter) => (letter === left ? 'L' : 'G'));
  return GUARD_NORMAL + eanDigits(body, sets) + GUARD_UPCE_END;
}

// Symbologies of narrow and wide elements

function wideModules(ratio: number): number {
  return Math.round(clamp(ratio, 2, 3));
}

function encodeItf(digits: string, ratio = DEFAULT_RATIO): string {
  const pairs = digits.replace(/(\d)(\d)/g, (_, bars, spaces) =>
    [...ITF[bars]!].map((bar, i) => bar + ITF[spaces]![i]).join(''),
  );
  return fromElements(`nnnn${pairs}wnn`, wideModules(ratio));
}

function encodeCharacters(text: string, table: Readonly<Record<string, string>>, ratio: number): string {
  return [...text].map((character) => fromElements(table[character]!, wideModules(ratio))).join('0');
}

/** No scanner reads a Codabar symbol without a stop letter, so a value that only brings its start letter gets one. */
function withStartAndStop(value: string): string {
  if (!/^[A-D]/.test(value)) return `A${value}B`;
  return /.[A-D]$/.test(value) ? value : `${value}B`;
}

// Code 128

/** How many digits follow each other from a position. */
function digitRun(text: string, from: number): number {
  return /^\d*/.exec(text.slice(from))![0].length;
}

/** The symbol values, from the start symbol to the stop symbol. */
export function encodeCode128(text: string): number[] {
  const textSetAt = (i: number) => (text.charCodeAt(i) < 32 ? 'A' : 'B');
  const leading = digitRun(text, 0);
  let set: 'A' | 'B' | 'C' = leading >= 4 || (leading === 2 && text.length === 2) ? 'C' : textSetAt(0);
  const values: number[] = [CODE128[`START_${set}`]];

  for (let i = 0; i < text.length; ) {
    const run = digitRun(text, i);
    const code = text.charCodeAt(i);
    let next: 'A' | 'B' | 'C' = set;
    if (set === 'C') next = run < 2 ? textSetAt(i) : 'C';
    else if (run % 2 === 0 && (run >= 4 || i + run === text.length)) next = 'C';
    else if (code < 32 || code >= 96) next = textSetAt(i);

    if (next !== set) values.push(CODE128[`CODE_${next}`]);
    set = next;
    values.push(set === 'C' ? Number(text.slice(i, i + 2)) : code < 32 ? code + 64 : code - 32);
    i += set === 'C' ? 2 : 1;
  }

  const check = values.reduce((sum, value, position) => sum + value * position) % 103;
  return [...values, check, CODE128.STOP];
}
