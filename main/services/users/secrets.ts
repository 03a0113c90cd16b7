import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const KEY_BYTES = 64;
const COST = { N: 16_384, r: 8, p: 1 };

const derive = promisify<string, string, number, typeof COST, Buffer>(scrypt);

/** The form in which a password or PIN is kept: "scrypt$salt$key". */
export function hashSecret(secret: string): string {
  // The salt counts as the text that is stored, not as the bytes that it spells.
  const salt = randomBytes(16).toString('hex');
  return `scrypt$${salt}$${scryptSync(secret, salt, KEY_BYTES, COST).toString('hex')}`;
}

/** Works beside the main thread: a PIN may have to be tried on everybody while the tills go on selling. */
export async function verifySecret(secret: string, stored: string | null | undefined): Promise<boolean> {
  const [form, salt, key] = (stored ?? '').split('$');
  if (form !== 'scrypt' || !salt || !key) return false;
  const wanted = Buffer.from(key, 'hex');
  return wanted.length === KEY_BYTES && timingSafeEqual(await derive(secret, salt, KEY_BYTES, COST), wanted);
}
