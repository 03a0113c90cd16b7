/** Page captures as raw pixels. A long receipt has millions, so the work is done in slices between requests. */

import { setImmediate } from 'node:timers/promises';
import { promisify } from 'node:util';
import { inflate } from 'node:zlib';

import type { CapturedBitmap } from '../../services/printing/commands.ts';

const SLICE_MS = 8;

/** Answers a function to await between small steps. It yields to the event loop once a slice is used up. */
export function timeSlices(): () => Promise<void> | undefined {
  let end = performance.now() + SLICE_MS;
  return () => {
    if (performance.now() < end) return undefined;
    return setImmediate().then(() => {
      end = performance.now() + SLICE_MS;
    });
  };
}

/**
 * Reads the PNGs that the browser writes: 8-bit colour with or without alpha, not interlaced. The pixels go to `target`
 * if there is one, such as a part of a larger picture.
 */
export async function decodePng(bytes: Uint8Array, target?: Uint8Array): Promise<CapturedBitmap> {
  const png = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)];
  const [depth, colourType, interlaced] = [png[24], png[25], png[28]];
  if (depth !== 8 || (colourType !== 2 && colourType !== 6) || interlaced) {
    throw new Error('The page was captured in an unknown picture format');
  }
  const channels = colourType === 6 ? 4 : 3;
  const compressed: Buffer[] = [];
  for (let at = 8; at < png.length; at += 12 + png.readUInt32BE(at)) {
    if (png.toString('latin1', at + 4, at + 8) !== 'IDAT') continue;
    compressed.push(png.subarray(at + 8, at + 8 + png.readUInt32BE(at)));
  }
  // Each row begins with the number of its filter.
  const stride = 1 + width * channels;
  // One output chunk, so that it is not copied together on this thread.
  const rows = await promisify(inflate)(Buffer.concat(compressed), { chunkSize: stride * height + 64 });

  const data = target ?? new Uint8Array(width * height * 4);
  const pause = timeSlices();
  let above: Uint8Array = new Uint8Array(stride - 1);
  for (let y = 0; y < height; y++) {
    const row = rows.subarray(y * stride + 1, (y + 1) * stride);
    unfilter(rows[y * stride]!, row, above, channels);
    copyAsBgra(row, channels, data, y * width * 4);
    above = row;
    await pause();
  }
  return { data, width, height };
}

function copyAsBgra(row: Uint8Array, channels: number, data: Uint8Array, start: number): void {
  for (let from = 0, to = start; from < row.length; from += channels, to += 4) {
    data[to] = row[from + 2]!;
    data[to + 1] = row[from + 1]!;
    data[to + 2] = row[from]!;
    data[to + 3] = channels === 4 ? row[from + 3]! : 255;
  }
}

function unfilter(filter: number, row: Uint8Array, above: Uint8Array, channels: number): void {
  if (filter === 0) return;
  for (let i = 0; i < row.length; i++) {
    const left = i < channels ? 0 : row[i - channels]!;
    const up = above[i]!;
    if (filter === 1) row[i]! += left;
    else if (filter === 2) row[i]! += up;
    else if (filter === 3) row[i]! += (left + up) >> 1;
    else row[i]! += paeth(left, up, i < channels ? 0 : above[i - channels]!);
  }
}

function paeth(left: number, up: number, corner: number): number {
  const toLeft = Math.abs(up - corner);
  const toUp = Math.abs(left - corner);
  const toCorner = Math.abs(left + up - 2 * corner);
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}

/** Makes a picture narrower, and shorter in proportion. Each new pixel is the mean of the area that it covers. */
export async function shrinkToWidth(source: CapturedBitmap, width: number): Promise<CapturedBitmap> {
  if (source.width <= width) return source;
  const scale = source.width / width;
  const height = Math.floor(source.height / scale);
  const data = new Uint8Array(width * height * 4);
  const sums = new Float32Array(source.width * 4);
  const pause = timeSlices();
  for (let y = 0; y < height; y++) {
    sumRows(source, y * scale, (y + 1) * scale, sums);
    averageColumns(sums, scale, data.subarray(y * width * 4, (y + 1) * width * 4));
    await pause();
  }
  return { data, width, height };
}

function sumRows({ data, height }: CapturedBitmap, top: number, bottom: number, sums: Float32Array): void {
  sums.fill(0);
  for (let y = Math.floor(top); y < bottom && y < height; y++) {
    const share = Math.min(y + 1, bottom) - Math.max(y, top);
    for (let i = 0, at = y * sums.length; i < sums.length; i++, at++) sums[i]! += data[at]! * share;
  }
}

function averageColumns(sums: Float32Array, scale: number, row: Uint8Array): void {
  for (let i = 0; i < row.length; i++) {
    const left = (i >> 2) * scale;
    const right = Math.min(left + scale, sums.length / 4);
    let sum = 0;
    for (let x = Math.floor(left); x < right; x++) {
      sum += sums[x * 4 + (i & 3)]! * (Math.min(x + 1, right) - Math.max(x, left));
    }
    row[i] = Math.round(sum / (scale * scale));
  }
}
