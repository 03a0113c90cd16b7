/** Reads what a test printer received. */

import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { crc32, deflateSync } from 'node:zlib';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

import type { MonoBitmap } from '../services/printing/commands.ts';

export type EscPosOutput = {
  /** "picture", "feed", "cut" and "drawer" in the order in which they happen. */
  events: string[];
  pictures: MonoBitmap[];
};

/** Plays an ESC/POS stream as a printer would. Throws at a byte that is no command. */
export function decodeEscPos(bytes: Buffer): EscPosOutput {
  const output: EscPosOutput = { events: [], pictures: [] };
  let picture: MonoBitmap | undefined;
  for (let at = 0; at < bytes.length; ) {
    const next = bytes.toString('hex', at, at + 4);
    if (next === '1d763000') {
      const [bytesPerRow, height] = [bytes.readUInt16LE(at + 4), bytes.readUInt16LE(at + 6)];
      const end = at + 8 + bytesPerRow * height;
      if (end > bytes.length) throw new Error('A band of the picture is cut short');
      if (!picture) {
        picture = { bytesPerRow, height: 0, bits: new Uint8Array() };
        output.pictures.push(picture);
        output.events.push('picture');
      }
      picture.bits = Buffer.concat([picture.bits, bytes.subarray(at + 8, end)]);
      picture.height += height;
      at = end;
      continue;
    }
    picture = undefined;
    const command = COMMANDS.find(({ start }) => next.startsWith(start));
    if (!command) throw new Error(`Unknown command ${next} at byte ${at}`);
    if (command.event) output.events.push(command.event);
    at += command.length;
  }
  return output;
}

const COMMANDS = [
  { start: '1b40', length: 2 },
  { start: '0a', length: 1, event: 'feed' },
  { start: '1d5642', length: 4, event: 'cut' },
  { start: '1b7000', length: 5, event: 'drawer' },
  { start: '1d7201', length: 3 },
];

/** The printed dots as a PNG, to look at or to scan. */
export function toPng({ bytesPerRow, height, bits }: MonoBitmap): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(bytesPerRow * 8, 0);
  header.writeUInt32BE(height, 4);
  header[8] = 1;
  const rows = Buffer.alloc((bytesPerRow + 1) * height);
  bits.forEach((byte, i) => {
    rows[i + Math.floor(i / bytesPerRow) + 1] = ~byte;
  });
  const signature = Buffer.from('89504e470d0a1a0a', 'hex');
  const chunks = [
    pngChunk('IHDR', header),
    pngChunk('IDAT', deflateSync(rows)),
    pngChunk('IEND', Buffer.of()),
  ];
  return Buffer.concat([signature, ...chunks]);
}

function pngChunk(type: string, data: Buffer): Buffer {
  const chunk = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)]);
  chunk.writeUInt32BE(data.length, 0);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), chunk.length - 4);
  return chunk;
}

let scannerReady = false;

/** The texts of the barcodes and QR codes in a PNG. */
export async function scanCodes(png: Uint8Array): Promise<string[]> {
  if (!scannerReady) {
    // Without its own file the library would download one.
    const wasm = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'));
    prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });
    scannerReady = true;
  }
  return (await readBarcodes(png, { tryHarder: true })).map(({ text }) => text);
}
