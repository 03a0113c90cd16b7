import { readFileSync } from 'node:fs';
import { crc32, deflateSync } from 'node:zlib';

/** A PNG file of the XWD file in which Xvfb keeps a screen of 24 bits. Equal screens give equal bytes. */
export function readScreenAsPng(path: string): Buffer {
  const xwd = readFileSync(path);
  const field = (index: number) => xwd.readUInt32BE(index * 4);
  const [width, height, bytesPerLine] = [field(4), field(5), field(12)];
  // The pixels follow the header and the colour table, each as blue, green, red and a spare byte.
  const start = field(0) + field(19) * 12;

  // Each row of a PNG begins with a byte that names its filter: none.
  const rows = Buffer.alloc(height * (1 + width * 3));
  for (let y = 0, to = 1; y < height; y++, to++) {
    for (let x = 0, from = start + y * bytesPerLine; x < width; x++, from += 4) {
      rows[to++] = xwd[from + 2]!;
      rows[to++] = xwd[from + 1]!;
      rows[to++] = xwd[from]!;
    }
  }
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', Buffer.concat([uint32(width), uint32(height), Buffer.from([8, 2, 0, 0, 0])])),
    chunk('IDAT', deflateSync(rows, { level: 1 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), body, uint32(crc32(body))]);
}

function uint32(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}
