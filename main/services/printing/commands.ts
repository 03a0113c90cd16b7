/** The byte streams that network printers take: ESC/POS for rolls, TSPL and ZPL for labels. */

import { clamp, roundTo } from '../../../shared/rounding.ts';

/** Four bytes a pixel (blue, green, red, alpha), rows from the top without padding. */
export type CapturedBitmap = { data: Uint8Array; width: number; height: number; threshold?: number };

/** One bit a pixel, the leftmost in the highest bit. A set bit prints. */
export type MonoBitmap = { bytesPerRow: number; height: number; bits: Uint8Array };

export type LabelJob = { widthMm: number; heightMm: number; gapMm: number; copies: number };
export type TrailerOptions = { feed_lines?: number | null; cut?: boolean; open_drawer?: boolean };

const ESC = 0x1b;
const GS = 0x1d;
const LF = 0x0a;
/** Rows per raster command. Cheap printers have no buffer for more. */
const BAND = 128;
const DEFAULT_THRESHOLD = 160;

const ascii = (text: string) => Buffer.from(text, 'latin1');
const mm = (millimetres: number) => String(roundTo(millimetres, 2));
const copiesOf = (job: LabelJob) => Math.max(1, Math.round(job.copies));

/** The luma weights are those of BT.601, in thousandths so that a grey at the threshold compares exactly. */
function isDark(data: Uint8Array, at: number, threshold: number): boolean {
  return (
    114 * data[at]! + 587 * data[at + 1]! + 299 * data[at + 2]! < threshold * 1000 && data[at + 3]! >= 128
  );
}

export function rowsOf(bitmap: CapturedBitmap, from: number, to: number): CapturedBitmap {
  const end = Math.min(to, bitmap.height);
  const rowBytes = bitmap.width * 4;
  return {
    ...bitmap,
    data: bitmap.data.subarray(from * rowBytes, end * rowBytes),
    height: Math.max(0, end - from),
  };
}

/** The number of rows down to the lowest one that prints anything. */
export function inkHeight({ data, width, height, threshold = DEFAULT_THRESHOLD }: CapturedBitmap): number {
  for (let pixel = width * height - 1; pixel >= 0; pixel--) {
    if (isDark(data, pixel * 4, threshold)) return Math.floor(pixel / width) + 1;
  }
  return 0;
}

export function packMono({ data, width, height, threshold = DEFAULT_THRESHOLD }: CapturedBitmap): MonoBitmap {
  const bytesPerRow = Math.ceil(width / 8);
  const bits = new Uint8Array(bytesPerRow * height);
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at += 4) {
      if (isDark(data, at, threshold)) bits[y * bytesPerRow + (x >> 3)]! |= 0x80 >> (x & 7);
    }
  }
  return { bytesPerRow, height, bits };
}

/** The reset, then one raster command per band. A caller that must not block takes them one at a time. */
export function* rasterToEscPos(bitmap: CapturedBitmap): Generator<Uint8Array> {
  yield Uint8Array.of(ESC, 0x40);
  for (let top = 0; top < bitmap.height; top += BAND) {
    const { bytesPerRow, height, bits } = packMono(rowsOf(bitmap, top, top + BAND));
    const header = [GS, 0x76, 0x30, 0, bytesPerRow & 0xff, bytesPerRow >> 8, height & 0xff, height >> 8];
    yield Buffer.concat([Uint8Array.from(header), bits]);
  }
}

function labelToTspl({ bytesPerRow, height, bits }: MonoBitmap, job: LabelJob): Buffer {
  const head = [
    `SIZE ${mm(job.widthMm)} mm,${mm(job.heightMm)} mm`,
    `GAP ${mm(job.gapMm)} mm,0 mm`,
    'DIRECTION 1,0',
    'REFERENCE 0,0',
    'CLS',
    `BITMAP 0,0,${bytesPerRow},${height},0,`,
  ];
  // In TSPL a 0 bit prints.
  const inverted = bits.map((byte) => ~byte);
  return Buffer.concat([ascii(head.join('\r\n')), inverted, ascii(`\r\nPRINT 1,${copiesOf(job)}\r\n`)]);
}

function labelToZpl({ bytesPerRow, bits }: MonoBitmap, job: LabelJob, dpi: number): Buffer {
  const dots = (millimetres: number) => Math.round((millimetres * dpi) / 25.4);
  const hex = Buffer.from(bits).toString('hex').toUpperCase();
  const lines = [
    '^XA',
    `^PW${dots(job.widthMm)}`,
    `^LL${dots(job.heightMm)}`,
    '^MNW',
    '^LH0,0',
    `^FO0,0^GFA,${bits.length},${bits.length},${bytesPerRow},${hex}^FS`,
    `^PQ${copiesOf(job)}`,
    '^XZ',
  ];
  return ascii(lines.join('\n'));
}

export function labelCommands(
  language: string | null | undefined,
  mono: MonoBitmap,
  job: LabelJob,
  dpi: number,
): Buffer {
  return language === 'zpl' ? labelToZpl(mono, job, dpi) : labelToTspl(mono, job);
}

/** A pulse on pin 2 of the drawer connector: 50 ms on, 500 ms off. */
export function drawerKickCommand(): Buffer {
  return Buffer.of(ESC, 0x70, 0, 25, 250);
}

/** Asks whether there is paper. It is answered in its turn: everything before it has been printed by then. */
export function paperStatusCommand(): Buffer {
  return Buffer.of(GS, 0x72, 1);
}

/** That answer, once it is among what a printer said. Some send blocks of four bytes about themselves at any time. */
export function paperStatus(said: readonly number[]): 'paper' | 'no paper' | undefined {
  for (let at = 0; at < said.length; ) {
    const byte = said[at]!;
    if ((byte & 0x90) === 0) return (byte & 0x0c) === 0x0c ? 'no paper' : 'paper';
    at += (byte & 0x93) === 0x10 ? 4 : 1;
  }
  return undefined;
}

/** What follows a roll printout. Empty when nothing is asked. */
export function receiptTrailerCommand({ feed_lines, cut, open_drawer }: TrailerOptions): Buffer {
  return Buffer.concat([
    Buffer.alloc(clamp(Math.round(feed_lines ?? 0), 0, 10), LF),
    ...(cut ? [Buffer.of(GS, 0x56, 66, 0)] : []),
    ...(open_drawer ? [drawerKickCommand()] : []),
  ]);
}
