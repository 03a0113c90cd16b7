import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

const KEY_BYTES = 64;
const COST = { N: 16_384, r: 8, p: 1 };

/** The form in which a password or PIN is kept: "scrypt$salt$key". */
export function hashSecret(secret: string): string {
  const salt = randomBytes(16).toString('hex');
  return `scrypt$${salt}$${deriveKey(secret, salt).toString('hex')}`;
}

export function verifySecret(secret: string, stored: string | null | undefined): boolean {
  const [form, salt, key] = (stored ?? '').split('$');
  if (form !== 'scrypt' || !salt || !key) return false;
  const wanted = Buffer.from(key, 'hex');
  return wanted.length === KEY_BYTES && timingSafeEqual(deriveKey(secret, salt), wanted);
}

/** The salt counts as the text that is stored, not as the bytes that it spells. */
function deriveKey(secret: string, salt: string): Buffer {
  return scryptSync(secret, salt, KEY_BYTES, COST);
}
