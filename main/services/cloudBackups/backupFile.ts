import { createCipheriv, createDecipheriv, createHash, hkdfSync, randomBytes, scrypt } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { open, rm } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { createGunzip, createGzip } from 'node:zlib';

import { KEY_MIN, normaliseKey } from '../../../shared/cloud/backups.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { AppError } from '../../errors.ts';

/**
 * The encrypted file in which a database leaves the computer:
 *
 *   magic (7) | mode (1) | cost (1) | salt length (1) | salt | info length (2) | info | IV (12) | tag (16) | ciphertext
 *
 * The ciphertext is AES-256-GCM of the gzipped database, and everything before the tag is authenticated with it.
 * Files are streamed, and gzip and scrypt run in Node's thread pool, so size costs neither memory nor a stalled till.
 */

export const BACKUP_FORMAT = 'zrvl-backup-1';
const BACKUP_MAGIC = Buffer.from('ZRVLBK1');
const MODE_BYTE = { device: 1, passphrase: 2, key: 3 } as const;
const MODES = ['device', 'passphrase', 'key'] as const;
const SCRYPT_LOG_N = 15;
/** Also the most that a file's cost byte can ask for. */
const SCRYPT_MEMORY = 256 * 1024 * 1024;
const SALT_AT = BACKUP_MAGIC.length + 3;
const IV_BYTES = 12;
const TAG_BYTES = 16;
const LONGEST_HEADER = SALT_AT + 0xff + 2 + 0xffff + IV_BYTES + TAG_BYTES;
const CHUNK_BYTES = 256 * 1024;

type KeyMode = (typeof MODES)[number];

export type BackupKey =
  { mode: 'device'; material: Buffer; info_id: string } | { mode: 'passphrase' | 'key'; material: string };

/** What may open a file, in the order to try. Only the list of the file's mode is used. */
export type KeyCandidates = {
  secrets?: readonly (Buffer | null | undefined)[];
  keys?: readonly (string | null | undefined)[];
  passphrases?: readonly (string | null | undefined)[];
};

type KeyParameters = { mode: KeyMode; cost: number; salt: Buffer; info: Buffer };
type BackupHeader = KeyParameters & { iv: Buffer; tag: Buffer; additionalData: Buffer; offset: number };

/** Writes the database file `source` to `target`, compressed and encrypted. */
export async function encryptBackup(source: string, target: string, key: BackupKey): Promise<void> {
  const { mode } = key;
  const salt = randomBytes(16);
  const iv = randomBytes(IV_BYTES);
  const cost = mode === 'device' ? 0 : SCRYPT_LOG_N;
  const info = Buffer.from(mode === 'device' ? `${BACKUP_FORMAT}:${key.info_id}` : '');
  const infoLength = Buffer.alloc(2);
  infoLength.writeUInt16BE(info.length);
  const fixed = Buffer.from([MODE_BYTE[mode], cost, salt.length]);
  const header = Buffer.concat([BACKUP_MAGIC, fixed, salt, infoLength, info, iv]);

  const derived = await deriveKey(key.material, { mode, cost, salt, info });
  const cipher = createCipheriv('aes-256-gcm', derived, iv).setAAD(header);
  await pipeline(
    readFrom(source),
    createGzip({ chunkSize: CHUNK_BYTES }),
    cipher,
    createWriteStream(target, { start: header.length + TAG_BYTES, mode: 0o600 }),
  );
  // The tag stands before the ciphertext but is known only after it.
  await using file = await open(target, 'r+');
  await file.writeFile(Buffer.concat([header, cipher.getAuthTag()]));
}

/** Writes the database in `source` to `target`. Nothing is written before the whole file has been authenticated. */
export async function decryptBackup(
  source: string,
  target: string,
  candidates: KeyCandidates,
): Promise<void> {
  const header = await readBackupHeader(source);
  for (const material of candidatesFor(header.mode, candidates)) {
    try {
      const key = await deriveKey(material, header);
      const check = decipherFor(key, header);
      for await (const chunk of readFrom(source, header.offset)) check.update(chunk);
      check.final();
      await pipeline(
        readFrom(source, header.offset),
        decipherFor(key, header),
        createGunzip({ chunkSize: CHUNK_BYTES }),
        createWriteStream(target, { mode: 0o600 }),
      );
      return;
    } catch (error) {
      await rm(target, { force: true });
      // A full disk must not be reported as a wrong key.
      if (error instanceof Error && 'syscall' in error) throw error;
    }
  }
  const message =
    header.mode === 'passphrase'
      ? msg('errors.cloud_backup.copy_locked_business_passphrase_enter')
      : msg('errors.cloud_backup.copy_locked_another_computer_enter');
  throw new AppError('backup_key', message, { key_mode: header.mode });
}

export async function sha256Hex(file: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const chunk of readFrom(file)) hash.update(chunk);
  return hash.digest('hex');
}

async function readBackupHeader(path: string): Promise<BackupHeader> {
  await using file = await open(path);
  const { buffer, bytesRead } = await file.read(Buffer.alloc(LONGEST_HEADER));
  const notOurs = () =>
    new AppError('backup_format', msg('errors.cloud_backup.file_not_zorvaline_cloud_backup'));
  let offset = 0;
  function take(length: number): Buffer {
    offset += length;
    if (offset > bytesRead) throw notOurs();
    return buffer.subarray(offset - length, offset);
  }

  if (!take(BACKUP_MAGIC.length).equals(BACKUP_MAGIC)) throw notOurs();
  const modeByte = take(1).readUInt8();
  const mode = MODES.find((name) => MODE_BYTE[name] === modeByte);
  if (!mode) throw notOurs();
  const cost = take(1).readUInt8();
  const salt = take(take(1).readUInt8());
  const info = take(take(2).readUInt16BE());
  const iv = take(IV_BYTES);
  const additionalData = buffer.subarray(0, offset);
  const tag = take(TAG_BYTES);
  return { mode, cost, salt, info, iv, tag, additionalData, offset };
}

/** Each candidate costs a key derivation, so blank ones and repeats are dropped first. */
function candidatesFor(mode: KeyMode, { secrets = [], keys = [], passphrases = [] }: KeyCandidates) {
  if (mode === 'device') return secrets.filter((secret): secret is Buffer => Boolean(secret?.length));
  if (mode === 'key') {
    return new Set(keys.map((key) => normaliseKey(key ?? '')).filter((key) => key.length >= KEY_MIN));
  }
  return new Set(passphrases.filter((text): text is string => Boolean(text?.trim())));
}

async function deriveKey(
  material: Buffer | string,
  { mode, cost, salt, info }: KeyParameters,
): Promise<Buffer> {
  if (mode === 'device') return Buffer.from(hkdfSync('sha256', material, salt, info, 32));
  const password = mode === 'key' ? normaliseKey(String(material)) : material;
  return new Promise((resolve, reject) =>
    scrypt(password, salt, 32, { N: 2 ** cost, r: 8, p: 1, maxmem: SCRYPT_MEMORY }, (error, key) =>
      error ? reject(error) : resolve(key),
    ),
  );
}

function decipherFor(key: Buffer, { iv, tag, additionalData }: BackupHeader) {
  return createDecipheriv('aes-256-gcm', key, iv).setAAD(additionalData).setAuthTag(tag);
}

function readFrom(file: string, start = 0) {
  return createReadStream(file, { start, highWaterMark: CHUNK_BYTES });
}
