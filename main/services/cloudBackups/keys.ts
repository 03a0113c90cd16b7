import { randomInt } from 'node:crypto';
import { existsSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import { KEY_LENGTH, normaliseKey, validKey } from '../../../shared/cloud/backups.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import { writeFileAtomic } from '../../files.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { readSealedFile, writeSealedFile } from '../../platform/sealedFile.ts';
import { fileStamp } from '../backups/backups.ts';
import type { BackupKey, KeyCandidates } from './backupFile.ts';
import type { EarlierKey, RecoveryKeySet, TypedKeys } from './records.ts';

const KEYS_FILE = 'backup-key.dat';
const PASSPHRASE_FILE = 'backup-passphrase.dat';
/** Older versions locked their copies with this secret. It is only read. */
const LEGACY_FILE = 'backup-secret.dat';
/** No character that is easily mistaken for another when read off paper. */
const KEY_ALPHABET = '3479ACDEFHJKLMNPQRTUVWXY';
const EARLIER_KEYS_KEPT = 20;

type StoredRecoveryKeys = { current: string; since: string; previous: EarlierKey[] };

function newRecoveryKey(): string {
  return Array.from({ length: KEY_LENGTH }, () => KEY_ALPHABET[randomInt(KEY_ALPHABET.length)]).join('');
}

/** The legacy secret from its text in base64 or base64url. */
function parseRecoveryKey(text: string): Buffer | null {
  const compact = text.replace(/\s/g, '');
  const secret = /^[\w+/-]+=*$/.test(compact) ? Buffer.from(compact, 'base64') : null;
  return secret?.length === 32 ? secret : null;
}

/** This computer's keys for online copies. They are kept in sealed files, never in the database that they lock. */
export class BackupKeys {
  #host: PlatformAdapter;

  constructor(host: PlatformAdapter) {
    this.#host = host;
  }

  /** The key that locks new copies. */
  key(): BackupKey {
    const passphrase = this.passphrase();
    return passphrase
      ? { mode: 'passphrase', material: passphrase }
      : { mode: 'key', material: this.recoveryKeys().recovery_key };
  }

  /** The owner types one text and need not know which kind of key it is, so it is tried as each. */
  keysFor({ secret, recovery_key, passphrase }: TypedKeys): KeyCandidates {
    const typed = [secret, recovery_key, passphrase].filter((text): text is string => Boolean(text?.trim()));
    const own = this.#readKeys();
    return {
      secrets: [...typed.map(parseRecoveryKey), this.#legacySecret()],
      keys: [...typed, own?.current, ...(own?.previous ?? []).map(({ key }) => key)],
      passphrases: [...typed, ...typed.map((text) => text.trim()), this.passphrase()],
    };
  }

  /** Makes the first key when there is none yet. */
  recoveryKeys(): RecoveryKeySet {
    const { current, since, previous } = this.#readKeys() ?? this.#startKeys(newRecoveryKey());
    return {
      recovery_key: current,
      since,
      previous,
      legacy_key: this.#legacySecret()?.toString('base64') ?? null,
    };
  }

  /** The replaced key is kept, since the copies already online stay locked with it. */
  setRecoveryKey(own?: string | null): void {
    if (own && !validKey(own)) throw invalid(msg('errors.cloud_backup.recovery_key_rules'));
    const current = own ? normaliseKey(own) : newRecoveryKey();
    const stored = this.#readKeys();
    if (!stored) this.#startKeys(current);
    else if (stored.current !== current) {
      const since = now();
      const previous = [{ key: stored.current, from: stored.since, until: since }, ...stored.previous];
      this.#writeKeys({ current, since, previous: previous.slice(0, EARLIER_KEYS_KEPT) });
    }
  }

  passphrase(): string | null {
    return this.#readText(PASSPHRASE_FILE, 'The backup passphrase could not be read');
  }

  /** A blank passphrase counts as none, because blank texts are never tried on a copy. */
  setPassphrase(passphrase: string | null): void {
    const file = this.#path(PASSPHRASE_FILE);
    if (passphrase?.trim()) writeFileAtomic(file, this.#host.protect(passphrase));
    else rmSync(file, { force: true });
  }

  #readKeys(): StoredRecoveryKeys | null {
    try {
      const stored = readSealedFile<StoredRecoveryKeys>(this.#host, KEYS_FILE);
      if (!stored?.current || typeof stored.current !== 'string') return null;
      return { ...stored, previous: stored.previous ?? [] };
    } catch {
      // Without the error: one from the JSON parser would quote the keys.
      this.#host.log.warn('The backup recovery key could not be read; a new one is made');
      return null;
    }
  }

  #startKeys(current: string): StoredRecoveryKeys {
    const file = this.#path(KEYS_FILE);
    // A locked keyring is enough to make the file unreadable, and it may hold the only keys to older copies.
    if (existsSync(file)) renameSync(file, `${file}.unreadable-${fileStamp(now())}`);
    return this.#writeKeys({ current, since: now(), previous: [] });
  }

  #writeKeys(keys: StoredRecoveryKeys): StoredRecoveryKeys {
    writeSealedFile(this.#host, KEYS_FILE, keys);
    return keys;
  }

  #legacySecret(): Buffer | null {
    return parseRecoveryKey(this.#readText(LEGACY_FILE, 'The old backup secret could not be read') ?? '');
  }

  #readText(name: string, warning: string): string | null {
    const file = this.#path(name);
    try {
      return (existsSync(file) && this.#host.unprotect(readFileSync(file))) || null;
    } catch (error) {
      this.#host.log.warn(warning, error);
      return null;
    }
  }

  #path(name: string): string {
    return join(this.#host.paths.userData, name);
  }
}
