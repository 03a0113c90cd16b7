import { createHmac, randomBytes } from 'node:crypto';

import { english } from '../../../shared/i18n/english.ts';
import { platform } from '../../platform/platform.ts';

const SECRET_PREFIX = 'whsec_';

export function newSecret(): string {
  return SECRET_PREFIX + randomBytes(24).toString('hex');
}

export function sealSecret(secret: string): string {
  return Buffer.from(platform().protect(secret)).toString('base64');
}

/** Throws for a secret that was sealed on another computer. */
export function unsealSecret(stored: string): string {
  if (stored.startsWith(SECRET_PREFIX)) return stored;
  try {
    return platform().unprotect(Buffer.from(stored, 'base64'));
  } catch {
    throw new Error(english('errors.stored.signing_secret_unreadable'));
  }
}

/** "t=<Unix seconds>,v1=<hex HMAC-SHA256 of the timestamp, a dot and the body>" */
export function signature(secret: string, timestamp: string, payload: string): string {
  return `t=${timestamp},v1=${createHmac('sha256', secret).update(`${timestamp}.${payload}`).digest('hex')}`;
}
