import type { IncomingMessage } from 'node:http';

import { isPlainObject } from '../../../../shared/settings/merge.ts';
import { parseJson } from '../../../json.ts';

/** Enough for the largest file that a screen may send, as base64 in a sealed request. */
export const MAX_BODY_BYTES = 64 * 1024 * 1024;
/** In a message of the live connection, which can be as long. Other messages wait behind it. */
export const MAX_FILE_IN_MESSAGE = 32 * 1024 * 1024;

/** Makes a value fit for JSON: bytes travel as `{ __b64 }`. */
export function toWire(value: unknown): unknown {
  if (value instanceof Uint8Array) return { __b64: Buffer.from(value).toString('base64') };
  return mapMembers(value, toWire);
}

export function fromWire(value: unknown): unknown {
  if (isPlainObject(value) && typeof value.__b64 === 'string') return Buffer.from(value.__b64, 'base64');
  return mapMembers(value, fromWire);
}

function mapMembers(value: unknown, convert: (member: unknown) => unknown): unknown {
  if (Array.isArray(value)) return value.map(convert);
  if (!isPlainObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, convert(member)]));
}

/** A body beyond the limit ends its connection. */
export function readBody(message: IncomingMessage, limit = MAX_BODY_BYTES): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const chunks: Buffer[] = [];
    let size = 0;
    const tooLarge = () => message.destroy(new Error('Too large'));
    message.on('error', reject);
    message.on('end', () => resolve(Buffer.concat(chunks)));
    message.on('data', (chunk: Buffer) => {
      size += chunk.length;
      if (size > limit) tooLarge();
      else chunks.push(chunk);
    });
    if (Number(message.headers['content-length']) > limit) tooLarge();
  });
}

export async function readText(message: IncomingMessage, limit?: number): Promise<string> {
  return (await readBody(message, limit)).toString();
}

/** The fields of a JSON object from an unknown sender; none for anything else. */
export function fieldsOf(json: string | Buffer): Readonly<Record<string, unknown>> {
  const value = parseJson(json.toString());
  return isPlainObject(value) ? value : {};
}

export function textsIn(list: unknown): string[] {
  return Array.isArray(list) ? list.filter((item) => typeof item === 'string') : [];
}

export function textOr(value: unknown, fallback = ''): string {
  return typeof value === 'string' && value !== '' ? value : fallback;
}
