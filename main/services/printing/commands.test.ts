/*
 * Pins down the exact bytes that commands.ts makes from a picture, and how printer addresses and
 * connection errors are read. Small bitmaps made by white() go through packMono into the raster
 * and label commands, so an expected string can be worked out by hand.
 */
import { expect, it } from 'vitest';

import {
  type CapturedBitmap,
  inkHeight,
  labelCommands,
  packMono,
  rasterToEscPos,
  receiptTrailerCommand,
} from './commands.ts';
import { classifyPrinterError, parsePrinterAddress } from './reachability.ts';

const white = (width: number, height: number): CapturedBitmap => ({
  data: new Uint8Array(width * height * 4).fill(255),
  width,
  height,
});

// 300 rows make bands of 128, 128 and 44 (2c), each row 576 / 8 = 72 bytes (48). In all that is 2
// + 3 × 8 + 300 × 72 = 21,626 bytes.
it('sends a picture in bands of 128 rows', () => {
  const commands = [...rasterToEscPos(white(576, 300))].map((command) => Buffer.from(command));
  expect(commands.map((command) => command.toString('hex', 0, 8))).toEqual([
    '1b40',
    '1d76300048008000',
    '1d76300048008000',
    '1d76300048002c00',
  ]);
  expect(Buffer.concat(commands)).toHaveLength(21_626);
});

it.each([
  ['red', [0, 0, 255, 255], 1],
  ['blue', [255, 0, 0, 255], 1],
  ['yellow', [0, 200, 255, 255], 0],
  ['grey just under the threshold', [159, 159, 159, 255], 1],
  ['grey at the threshold', [160, 160, 160, 255], 0],
  ['transparent black', [0, 0, 0, 127], 0],
])('decides whether %s prints', (_name, bgra, dark) => {
  const bitmap = white(1, 3);
  // Four bytes in is the second row of a picture one pixel wide, so a dark pixel gives a height of
  // 2 and the bit 80 in the second byte.
  bitmap.data.set(bgra, 4);
  expect([inkHeight(bitmap), packMono(bitmap).bits[1]]).toEqual([dark * 2, dark * 0x80]);
});

it('writes a label in TSPL, where a 0 bit prints, and in ZPL', () => {
  const bitmap = white(12, 1);
  bitmap.data.set([0, 0, 0, 255]);
  const label = (language: string | null, copies: number, dpi = 203) =>
    labelCommands(
      language,
      packMono(bitmap),
      { widthMm: 38.1, heightMm: 30, gapMm: 2, copies },
      dpi,
    ).toString('latin1');
  // One black pixel of twelve packs to 80 00, which TSPL wants inverted as 7f ff. Zero copies
  // become one.
  expect(label(null, 0)).toBe(
    'SIZE 38.1 mm,30 mm\r\nGAP 2 mm,0 mm\r\nDIRECTION 1,0\r\nREFERENCE 0,0\r\nCLS\r\nBITMAP 0,0,2,1,0,\x7f\xff\r\nPRINT 1,1\r\n',
  );
  // At 300 dpi 38.1 mm are 450 dots and 30 mm are 354, and 2.6 copies round to 3.
  expect(label('zpl', 2.6, 300)).toBe(
    '^XA\n^PW450\n^LL354\n^MNW\n^LH0,0\n^FO0,0^GFA,2,2,2,8000^FS\n^PQ3\n^XZ',
  );
});

// Feeding is rounded, then held between 0 and 10, so 2.5 gives three line feeds.
it.each([
  [{ feed_lines: 12 }, '0a'.repeat(10)],
  [{ feed_lines: -3 }, ''],
  [{ feed_lines: 2.5, cut: true, open_drawer: true }, '0a0a0a1d5642001b700019fa'],
])('ends a roll with %j', (options, hex) => {
  expect(receiptTrailerCommand(options).toString('hex')).toBe(hex);
});

it('reads printer addresses', () => {
  expect([' 192.168.1.50 ', 'bar-printer.local:515'].map(parsePrinterAddress)).toEqual([
    { host: '192.168.1.50', port: 9100 },
    { host: 'bar-printer.local', port: 515 },
  ]);
  const invalid = ['', ':9100', 'a:0', 'a:65536', 'a:100000', 'tcp://a', '::1', 'a b'];
  // The filter keeps what parses, so an empty result means that none of them did.
  expect(invalid.filter(parsePrinterAddress)).toEqual([]);
});

it.each([
  ['econnrefused', 'refused', 'refused the connection'],
  [{ code: 'ETIMEDOUT' }, 'timeout', 'did not answer in time'],
  [{ code: 'ENOTFOUND' }, 'unreachable', 'Nothing answers at a:1'],
  [new Error('odd'), 'unreachable', 'a:1 could not be reached (odd)'],
])('explains the connection error %j', (error, code, words) => {
  expect(classifyPrinterError(error, 'a:1')).toMatchObject({ code, message: expect.stringContaining(words) });
});
