import { expect, it } from 'vitest';

import { encode, encodeCode128 } from './encode.ts';
import { barcodeProblem, detectSymbology, SYMBOLOGIES, symbologyToScan } from './symbologies.ts';

// That scanners read the symbols is proved in journeys/printedDocuments.journey.ts.

it.each([
  ['12', [105, 12, 14, 106]],
  ['123', [104, 17, 99, 23, 79, 106]],
  ['A1', [104, 33, 17, 68, 106]],
  ['12345', [105, 12, 34, 100, 21, 54, 106]],
  ['AB12345', [104, 33, 34, 17, 99, 23, 45, 7, 106]],
  ['\tA', [103, 73, 33, 36, 106]],
])('Code 128 of %j switches code sets where that is shorter', (text, values) => {
  expect(encodeCode128(text)).toEqual(values);
});

it.each([
  ['ean13', '590123412345', '5901234123457', 95],
  ['ean13', '5901234123450', '5901234123450', 95],
  ['ean8', '9638507', '96385074', 67],
  ['upca', '03600029145', '036000291452', 95],
  ['upce', '123456', '123456', 51],
  ['itf14', '1001234567890', '10012345678902', 135],
  ['code39', 'abc-123', 'ABC-123', 143],
  ['codabar', '12', 'A12B', 51],
  ['codabar', 'B12D', 'B12D', 51],
  ['codabar', 'C12', 'C12B', 51],
] as const)('%s completes %s to %s', (symbology, value, text, modules) => {
  const encoded = encode(value, symbology);
  expect([encoded.text, encoded.modules.length]).toEqual([text, modules]);
});

it('keeps wide elements at two or three modules', () => {
  expect([1, 2.4, 2.5, 5].map((ratio) => encode('12', 'itf', ratio).modules.length)).toEqual([
    22, 22, 27, 27,
  ]);
});

it('chooses the symbology by the number of digits, unless the last is no check digit', () => {
  const values = [
    ' 5901234123457 ',
    '10012345678902',
    '036000291452',
    '96385074',
    '20240001',
    '1234567',
    'ABCDEFGH',
    null,
  ];
  expect(values.map(detectSymbology)).toEqual([
    'ean13',
    'itf14',
    'upca',
    'ean8',
    'code128',
    'code128',
    'code128',
    'code128',
  ]);
  expect(SYMBOLOGIES.filter(({ sample, key }) => barcodeProblem(sample, key))).toEqual([]);
});

it.each([
  ['5901234123457', 'ean13', 'ean13'],
  ['590123412345', 'ean13', 'code128'],
  ['5901234123450', 'ean13', 'code128'],
  ['036000291452', 'ean13', 'upca'],
  ['9638507', 'ean8', 'code128'],
  ['01234565', 'upce', 'upce'],
  ['123456', 'upce', 'code128'],
  ['ABC-123', 'code39', 'code39'],
  ['abc-123', 'code39', 'code128'],
  ['A1234B', 'codabar', 'codabar'],
  ['1234', 'codabar', 'code128'],
  ['1234', 'itf', 'itf'],
] as const)('scanners read %s from a label that wants %s as %s', (value, wanted, symbology) => {
  expect(symbologyToScan(value, wanted)).toBe(symbology);
});

it.each([
  ['  ', 'auto', 'There is nothing to encode'],
  ['1', 'pdf417', 'pdf417 is not a symbology this can print'],
  ['12a', 'ean8', 'EAN-8 can only carry digits'],
  ['12345', 'upce', 'UPC-E needs 6 or 7 or 8 digits, and this has 5'],
  ['2123456', 'upce', 'UPC-E of 7 or 8 digits must begin with 0 or 1'],
  ['123', 'itf', 'Interleaved 2 of 5 encodes digits in pairs, so it needs an even number of them'],
  ['a*b', 'code39', 'Code 39 cannot carry "*"'],
  ['12e', 'codabar', 'Codabar cannot carry "E"'],
  ['café', 'auto', 'Code 128 cannot carry "é"'],
])('says why %j is no %s', (value, symbology, problem) => {
  expect(barcodeProblem(value, symbology)).toBe(problem);
});
