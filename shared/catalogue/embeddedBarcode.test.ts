import { expect, it } from 'vitest';
import { parseEmbeddedBarcode } from './embeddedBarcode.ts';

it.each([
  ['2123456012347', {}, { itemCode: '123456', kind: 'price', price: 1234 }],
  [' 212345601234 ', {}, { itemCode: '123456', kind: 'price', price: 1234 }],
  ['2100123405678', { prefixes: ['21'] }, { itemCode: '001234', kind: 'price', price: 567 }],
  ['2123456012347', { kind: 'weight', decimals: 3 }, { itemCode: '123456', kind: 'weight', weight: 1.234 }],
  ['2123456012347', { itemDigits: 11 }, null],
  ['3123456012347', {}, null],
  ['21234560123', {}, null],
  ['21234560123456', {}, null],
  ['2123456O12347', {}, null],
] as const)('%s with %j', (code, layout, want) => expect(parseEmbeddedBarcode(code, layout)).toEqual(want));
