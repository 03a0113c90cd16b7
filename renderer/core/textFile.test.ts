/*
 * Checks how the bytes of a chosen file become text, and which files are refused rather than read
 * wrongly. Bytes go in as a Blob, just as a file picker would hand them over, and the result is
 * compared with the expected text or with part of the English error message. The last case goes
 * one step further and checks rows against their headings.
 */
import { expect, it } from 'vitest';
import { isHeadings } from '../../shared/catalogue/importColumns.ts';
import { readCsvFile, readTextFile } from './textFile.ts';

// 0xe8 followed by an ASCII letter is no valid UTF-8, so the first row falls back to the Windows
// encoding; the second is valid and never gets there.
it.each([
  ['fr', [0x43, 0x72, 0xe8, 0x6d, 0x65], 'Crème'],
  ['fr', [0x43, 0x72, 0xc3, 0xa8, 0x6d, 0x65], 'Crème'],
  ['ar', [0xd4, 0xc7, 0xed], 'شاي'],
  ['zh', [0xb2, 0xe8], '茶'],
  ['en', [0xff, 0xfe, 0x36, 0x83], '茶'],
])('reads a %s text in UTF-8, in UTF-16 or as Windows saves it', async (language, bytes, text) => {
  expect(await readTextFile(new Blob([new Uint8Array(bytes)]), language)).toBe(text);
});

it('asks for a CSV file in place of a workbook', async () => {
  // Just the first four bytes, 80,75,3,4, are compared; the rest is filler.
  const workbook = new Blob([new Uint8Array([0x50, 0x4b, 3, 4, 20, 0])]);
  await expect(readTextFile(workbook)).rejects.toThrow('Save it as a CSV file');
});

it.each([
  ['an Arabic one', [0xd4, 0xc7, 0xed]],
  ['a Macintosh one', [0x43, 0x61, 0x66, 0x8e]],
  ['a Polish one', [0x6d, 0xb9, 0x6b, 0x61]],
  ['a Turkish one', [0x59, 0x6f, 0xf0, 0x75, 0x72, 0x74]],
  ['a Romanian one', [0x52, 0x6f, 0xfe, 0x69, 0x69]],
  ['one of MS-DOS', [0x43, 0x61, 0x66, 0x82]],
  ['one of MS-DOS in Spanish', [0x4e, 0x69, 0xa4, 0x6f]],
])('takes %s text for no Western one', async (_, bytes) => {
  await expect(readTextFile(new Blob([new Uint8Array(bytes)]), 'en')).rejects.toThrow('CSV UTF-8');
});

it('reads the signs of Western texts', async () => {
  const text =
    'L\x92\xe9t\xe9 cr\xe9\xe9e\x85 \x93PORT\xc3O\x94 Paris\x96Lyon c\x9cur Coca\x99 5\x80 \xa35 N\xba 3 L\xb4eau';
  // Every letter above is below 0x100, so each one becomes exactly one byte.
  const bytes = Uint8Array.from(text, (letter) => letter.charCodeAt(0));
  expect(await readTextFile(new Blob([bytes]), 'fr')).toBe(
    'L’été créée… “PORTÃO” Paris–Lyon cœur Coca™ 5€ £5 Nº 3 L´eau',
  );
});

it('reads the thousands of French spreadsheets, whose blanks have become question marks', async () => {
  // "Vis?" has no digit before its sign and "1?2500" has four after it, so both keep theirs.
  const text = 'Vis?;1?250;1?649?900,50 F;1?2500';
  expect(await readTextFile(new Blob([text]), 'fr')).toBe('Vis?;1 250;1 649 900,50 F;1?2500');
});

it('refuses a row whose decimal commas would move its values into other columns', async () => {
  // Tea's fourth cell is blank and passes. Jam's holds "3", and the headings count as row 1, which
  // makes Jam row 3.
  const read = (row: string) => readCsvFile(new Blob([`name,price,qty\nTea,1,2,\n${row}`]), isHeadings);
  await expect(read('Jam,12,50,3')).rejects.toThrow('Row 3');
  expect(await read('Jam,"12,50",3')).toContain('12,50');
});
