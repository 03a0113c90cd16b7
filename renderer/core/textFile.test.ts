import { expect, it } from 'vitest';
import { readTextFile } from './textFile.ts';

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
  const workbook = new Blob([new Uint8Array([0x50, 0x4b, 3, 4, 20, 0])]);
  await expect(readTextFile(workbook)).rejects.toThrow('Save it as a CSV file');
});
