import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomic } from '../files.ts';

const KEY_FILE = 'seal.key';
const MARK = Buffer.from('ZVS1');
const IV_BYTES = 12;
const TAG_BYTES = 16;

export interface Sealing {
  protect(text: string): Uint8Array;
  unprotect(bytes: Uint8Array): string;
}

/**
 * Seals small secrets with AES-256-GCM under a random key that only this user may read. A copied database or
 * backup so gives nothing away; the key file never leaves the user-data folder.
 */
export function openSealing(userData: string): Sealing {
  const file = join(userData, KEY_FILE);
  let known: Buffer | undefined;

  function readKey(): Buffer | undefined {
    if (known) return known;
    try {
      const stored = readFileSync(file);
      if (stored.length === 32) known = stored;
    } catch (error) {
      // A key that is there but can't be read must not be replaced: everything sealed hangs on it.
      if (!(error instanceof Error && 'code' in error && error.code === 'ENOENT')) throw error;
    }
    return known;
  }

  function makeKey(): Buffer {
    const fresh = randomBytes(32);
    mkdirSync(userData, { recursive: true });
    writeFileAtomic(file, fresh);
    known = fresh;
    return fresh;
  }

  return {
    protect(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv('aes-256-gcm', readKey() ?? makeKey(), iv, { authTagLength: TAG_BYTES });
      cipher.setAAD(MARK);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([MARK, iv, cipher.getAuthTag(), sealed]);
    },
    unprotect(bytes) {
      const sealed = Buffer.from(bytes);
      const key = readKey();
      const start = MARK.length + IV_BYTES + TAG_BYTES;
      if (!key || sealed.length < start || !sealed.subarray(0, MARK.length).equals(MARK)) {
        throw new Error('These bytes were not sealed on this computer.');
      }
      const iv = sealed.subarray(MARK.length, MARK.length + IV_BYTES);
      const decipher = createDecipheriv('aes-256-gcm', key, iv, { authTagLength: TAG_BYTES });
      decipher.setAAD(MARK);
      decipher.setAuthTag(sealed.subarray(MARK.length + IV_BYTES, start));
      return Buffer.concat([decipher.update(sealed.subarray(start)), decipher.final()]).toString('utf8');
    },
  };
}
