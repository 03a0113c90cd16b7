import { createHash } from 'node:crypto';

/** The uuid that a field or an answer gets on every device: the same field made on two tills is one field. */
export function stableUuid(...parts: string[]): string {
  const hash = createHash('sha1').update(['zorvaline.custom_fields', ...parts].join('\0'), 'utf8');
  const h = hash.digest('hex');
  const variant = ((Number.parseInt(h[16]!, 16) & 3) | 8).toString(16);
  return `${h.slice(0, 8)}-${h.slice(8, 12)}-5${h.slice(13, 16)}-${variant}${h.slice(17, 20)}-${h.slice(20, 32)}`;
}
