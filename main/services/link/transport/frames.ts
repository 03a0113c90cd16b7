/*
 * Turns payloads into WebSocket frames and cuts received bytes back into frames. The decoder keeps
 * no state between calls: a caller has to keep the returned `rest`, append what arrives next and
 * call again once `needed` bytes are there. Masking is an XOR, so one helper both applies and
 * removes it.
 */
import { randomBytes } from 'node:crypto';

/** WebSocket frames (RFC 6455), without fragments and extensions. */

export const TEXT = 1;
export const CLOSE = 8;
export const PING = 9;
export const PONG = 10;

export const MAX_FRAME_BYTES = 64 * 1024 * 1024;

export type Frame = { fin: boolean; opcode: number; payload: Buffer };

export function encodeFrame(payload: string | Uint8Array, opcode = TEXT, masked = false): Buffer {
  const body = Buffer.from(payload);
  // A body of 125 bytes puts its length in the second header byte, 126 needs two more bytes, and
  // 65536 needs eight.
  const lengthBytes = body.length < 126 ? 0 : body.length < 65536 ? 2 : 8;
  const header = Buffer.alloc(2 + lengthBytes);
  header[0] = 0x80 | opcode;
  header[1] = (masked ? 0x80 : 0) | (lengthBytes === 0 ? body.length : lengthBytes === 2 ? 126 : 127);
  if (lengthBytes === 2) header.writeUInt16BE(body.length, 2);
  if (lengthBytes === 8) header.writeBigUInt64BE(BigInt(body.length), 2);
  if (!masked) return Buffer.concat([header, body]);
  const mask = randomBytes(4);
  return Buffer.concat([header, mask, applyMask(body, mask)]);
}

/** The complete frames at the start of `bytes`. The next one can't be complete before `rest` is `needed` bytes long. */
export function decodeFrames(
  bytes: Buffer,
  maxFrameBytes = MAX_FRAME_BYTES,
): { frames: Frame[]; rest: Buffer; needed: number } {
  const frames: Frame[] = [];
  let rest = bytes;
  while (rest.length >= 2) {
    const shortLength = rest[1]! & 0x7f;
    const maskAt = shortLength === 127 ? 10 : shortLength === 126 ? 4 : 2;
    if (rest.length < maskAt) return { frames, rest, needed: maskAt };
    const length =
      maskAt === 10 ? Number(rest.readBigUInt64BE(2)) : maskAt === 4 ? rest.readUInt16BE(2) : shortLength;
    // Tested before the wait for the payload, so ten header bytes are enough to refuse a huge
    // frame.
    if (length > maxFrameBytes) throw new Error('Frame too large');

    const start = rest[1]! & 0x80 ? maskAt + 4 : maskAt;
    if (rest.length < start + length) return { frames, rest, needed: start + length };
    // Copied because unmasking writes in place and would otherwise change the caller's buffer.
    const payload = Buffer.from(rest.subarray(start, start + length));
    if (start > maskAt) applyMask(payload, rest.subarray(maskAt, start));
    frames.push({ fin: (rest[0]! & 0x80) !== 0, opcode: rest[0]! & 0x0f, payload });
    rest = rest.subarray(start + length);
  }
  return { frames, rest, needed: 2 };
}

function applyMask(bytes: Buffer, mask: Buffer): Buffer {
  for (let i = 0; i < bytes.length; i++) bytes[i]! ^= mask[i & 3]!;
  return bytes;
}
