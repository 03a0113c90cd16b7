import {
  createCipheriv,
  createDecipheriv,
  createHash,
  createHmac,
  createPublicKey,
  type DecipherGCM,
  diffieHellman,
  generateKeyPairSync,
  hkdfSync,
  type KeyObject,
  randomBytes,
  timingSafeEqual,
} from 'node:crypto';

/** The link has no TLS: pairing gives two tills a device key, and whatever they say afterwards is sealed with it. */

const IV_BYTES = 12;
const TAG_BYTES = 16;

export type KeyPair = { publicKey: string; privateKey: KeyObject };

export function newKeyPair(): KeyPair {
  const { publicKey, privateKey } = generateKeyPairSync('x25519');
  return { publicKey: publicKey.export({ format: 'der', type: 'spki' }).toString('base64url'), privateKey };
}

/** Throws on a malformed key. */
export function sharedSecret(privateKey: KeyObject, peerPublic: string): Buffer {
  const publicKey = createPublicKey({
    key: Buffer.from(peerPublic, 'base64url'),
    format: 'der',
    type: 'spki',
  });
  return diffieHellman({ privateKey, publicKey });
}

/** Both tills get the same keys only from the same code, which itself never crosses the network. */
export function deriveKeys(
  privateKey: KeyObject,
  peerPublic: string,
  code: string,
  hubPublic: string,
  clientPublic: string,
): { confirm: Buffer; device: Buffer } {
  const secret = sharedSecret(privateKey, peerPublic);
  const salt = createHash('sha256').update(`${code}|${hubPublic}|${clientPublic}`).digest();
  const derive = (label: string) => Buffer.from(hkdfSync('sha256', secret, salt, label, 32));
  return { confirm: derive('zorvaline-lan-confirm'), device: derive('zorvaline-lan-device') };
}

export function proof(confirmKey: Buffer, role: 'client' | 'hub', hubPublic: string, clientPublic: string) {
  return signParts(confirmKey, [role, hubPublic, clientPublic]);
}

export function signParts(key: Buffer, parts: readonly (string | number)[]): string {
  // As JSON, so that no two lists give the same text.
  return createHmac('sha256', key)
    .update(JSON.stringify(parts.map(String)))
    .digest('base64url');
}

/** Compares in constant time. */
export function sameText(a: string, b: string): boolean {
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(a), digest(b));
}

export function nonce(): string {
  return randomBytes(16).toString('base64url');
}

export function seal(key: Buffer, value: unknown): string {
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  const encrypted = [cipher.update(JSON.stringify(value ?? null), 'utf8'), cipher.final()];
  return Buffer.concat([iv, cipher.getAuthTag(), ...encrypted]).toString('base64url');
}

export function unseal(key: Buffer, text: string): unknown {
  const bytes = Buffer.from(text, 'base64url');
  const start = IV_BYTES + TAG_BYTES;
  if (bytes.length <= start) throw new Error('Sealed message too short');
  const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, IV_BYTES));
  decipher.setAuthTag(bytes.subarray(IV_BYTES, start));
  const plain = decipher.update(bytes.subarray(start));
  decipher.final();
  return JSON.parse(plain.toString());
}

export type FileChunks = AsyncIterable<Uint8Array> | Iterable<Uint8Array>;

/** A file on its way to the other till, sealed as it is read. `about` says what was asked for, so no other file fits. */
export async function* sealFile(
  key: Buffer,
  about: readonly (string | number)[],
  chunks: FileChunks,
): AsyncGenerator<Buffer> {
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  cipher.setAAD(Buffer.from(JSON.stringify(about)));
  yield iv;
  for await (const chunk of chunks) yield cipher.update(chunk);
  cipher.final();
  yield cipher.getAuthTag();
}

/**
 * Opens such a file as it arrives. It throws at the end unless the other till sealed it in answer to this question, so
 * nothing of it may be used before.
 */
export async function* unsealFile(
  key: Buffer,
  about: readonly (string | number)[],
  chunks: FileChunks,
): AsyncGenerator<Buffer> {
  let decipher: DecipherGCM | undefined;
  let rest = Buffer.alloc(0);
  for await (const chunk of chunks) {
    rest = Buffer.concat([rest, chunk]);
    if (!decipher) {
      if (rest.length < IV_BYTES) continue;
      decipher = createDecipheriv('aes-256-gcm', key, rest.subarray(0, IV_BYTES));
      decipher.setAAD(Buffer.from(JSON.stringify(about)));
      rest = rest.subarray(IV_BYTES);
    }
    // The last bytes may be the tag.
    const end = rest.length - TAG_BYTES;
    if (end <= 0) continue;
    yield decipher.update(rest.subarray(0, end));
    rest = rest.subarray(end);
  }
  if (!decipher || rest.length < TAG_BYTES) throw new Error('Sealed file too short');
  decipher.setAuthTag(rest);
  decipher.final();
}

/** Undefined for anything but an object sealed with this key. Only the other till can have written it. */
export function unsealObject<T extends object>(key: Buffer, text: string): T | undefined {
  try {
    const value = unseal(key, text);
    return typeof value === 'object' && value !== null ? (value as T) : undefined;
  } catch {
    return undefined;
  }
}
