import { createHmac } from 'node:crypto';

import { parseJson } from '../../../json.ts';
import { sameText } from '../transport/crypto.ts';

/**
 * Counted from the sign-in, however busy the till is. After a day it would sign a cook out in the middle of dinner who
 * came at the same hour yesterday, and the main till signs nobody out at all.
 */
export const SESSION_HOURS = 30 * 24;

/**
 * Who is signed in at a linked till: user, branch, outlet, whether they practise, the till's reference and the expiry
 * in milliseconds.
 */
export type TokenClaims = {
  u: number;
  b: number | null;
  o: number | null;
  p?: boolean;
  d: number;
  exp: number;
};

function sign(secret: Buffer, body: string): string {
  return createHmac('sha256', secret).update(body).digest('base64url');
}

export function issueToken(secret: Buffer, claims: TokenClaims): string {
  const body = Buffer.from(JSON.stringify(claims)).toString('base64url');
  return `${body}.${sign(secret, body)}`;
}

/** Null unless this main till issued the token to that very till, and it is still valid. */
export function verifyToken(secret: Buffer, token: unknown, ref: number): TokenClaims | null {
  const [body, signature] = typeof token === 'string' ? token.split('.') : [];
  if (!body || !signature || !sameText(signature, sign(secret, body))) return null;
  const claims = parseJson(Buffer.from(body, 'base64url').toString()) as TokenClaims | undefined;
  return claims?.d === ref && claims.exp >= Date.now() ? claims : null;
}
