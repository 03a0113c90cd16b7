/*
 * Encrypts a random database, then opens the result, altered copies of it and a device file built
 * by hand, expecting either the same bytes or a refusal code. The tests share one temporary folder
 * and overwrite its files, so they must run one after another. Altered files are made from
 * `locked` without changing it, which keeps it fit for later tests.
 */
import { createCipheriv, createDecipheriv, hkdfSync, randomBytes, scryptSync } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';

import { type BackupKey, decryptBackup, encryptBackup, type KeyCandidates } from './backupFile.ts';

const folder = mkdtempSync(join(tmpdir(), 'zorvaline-backup-file-'));
/** Longer than one chunk of the streams. */
const DATABASE = randomBytes(600_000);
const KEY = 'ACDE3479XY';
const keys = { keys: [KEY] };
let locked: Buffer;
beforeAll(async () => {
  locked = await encrypted({ mode: 'key', material: KEY });
});
afterAll(() => rmSync(folder, { recursive: true }));

async function encrypted(key: BackupKey): Promise<Buffer> {
  writeFileSync(join(folder, 'source'), DATABASE);
  await encryptBackup(join(folder, 'source'), join(folder, 'locked'), key);
  return readFileSync(join(folder, 'locked'));
}

/** Whether the file gives the database back, or the code of the refusal. */
async function opens(file: Buffer, candidates: KeyCandidates): Promise<boolean | string> {
  const [source, target] = [join(folder, 'received'), join(folder, 'opened')];
  writeFileSync(source, file);
  // A bad header is refused before decryptBackup touches the target, so a file left by an earlier
  // call would fail the absence check below.
  rmSync(target, { force: true });
  try {
    await decryptBackup(source, target, candidates);
    return readFileSync(target).equals(DATABASE);
  } catch (error) {
    expect(existsSync(target)).toBe(false);
    return (error as { code: string }).code;
  }
}

/**
 * The default flips the lowest bit, so the byte is sure to differ: 16 becomes 17. `with` works on
 * a copy.
 */
function changed(at: number, to = locked.at(at)! ^ 1): Buffer {
  return Buffer.from(locked.with(at, to));
}

test('another program can read the file from its documented layout', () => {
  // Key mode has an empty info, which fixes the offsets: salt 10 to 26, info length 26 to 28, IV
  // 28 to 40, tag 40 to 56, then ciphertext.
  expect([...locked.subarray(0, 10)]).toEqual([...Buffer.from('ZRVLBK1'), 3, 15, 16]);
  // N is 2 to the power of the cost byte. At 15 scrypt needs slightly more than Node's default
  // memory limit, hence maxmem.
  const key = scryptSync(KEY, locked.subarray(10, 26), 32, { N: 2 ** 15, maxmem: 2 ** 28 });
  const decipher = createDecipheriv('aes-256-gcm', key, locked.subarray(28, 40));
  decipher.setAAD(locked.subarray(0, 40)).setAuthTag(locked.subarray(40, 56));
  const zipped = Buffer.concat([decipher.update(locked.subarray(56)), decipher.final()]);
  expect(gunzipSync(zipped).equals(DATABASE)).toBe(true);
});

test('a device copy that an older version wrote opens with its secret', async () => {
  const [secret, salt, iv, info] = [
    randomBytes(32),
    randomBytes(16),
    randomBytes(12),
    Buffer.from('zrvl-backup-1:acct'),
  ];
  // The info is 18 bytes long, so the high byte of its two-byte length is 0.
  const header = Buffer.concat([
    Buffer.from('ZRVLBK1\x01\x00\x10'),
    salt,
    Buffer.from([0, info.length]),
    info,
    iv,
  ]);
  const cipher = createCipheriv(
    'aes-256-gcm',
    Buffer.from(hkdfSync('sha256', secret, salt, info, 32)),
    iv,
  ).setAAD(header);
  const body = Buffer.concat([cipher.update(gzipSync(DATABASE)), cipher.final()]);
  // The tag exists only after final(), so the body has to be built first.
  const file = Buffer.concat([header, cipher.getAuthTag(), body]);
  expect(await opens(file, { secrets: [null, randomBytes(32), secret] })).toBe(true);
});

test('a recovery key may be typed loosely; a passphrase must be exact; neither is tried as the other', async () => {
  expect(await opens(locked, { keys: ['', 'WRONGKEY77', 'acde3-479xy '] })).toBe(true);
  // The right text in the wrong list leaves no candidate for the file's mode.
  expect(await opens(locked, { passphrases: [KEY] })).toBe('backup_key');
  const file = await encrypted({ mode: 'passphrase', material: 'Blue moon' });
  expect(await opens(file, { keys: ['Blue moon'], passphrases: ['blue moon'] })).toBe('backup_key');
  expect(await opens(file, { passphrases: ['Blue moon'] })).toBe(true);
});

// Rows hold functions because the table is built before beforeAll fills `locked`. The header ends
// at byte 56: a cut at 55 loses part of the tag and is a format error, while a cut at 56 leaves a
// readable header whose tag can't match.
test.each([
  ['an empty file', () => Buffer.alloc(0), 'backup_format'],
  ['a web page', () => Buffer.from('<!doctype html><title>Sign in to the hotspot</title>'), 'backup_format'],
  ['an unknown mode', () => changed(7, 4), 'backup_format'],
  ['a file cut inside its header', () => locked.subarray(0, 55), 'backup_format'],
  ['a file cut after its header', () => locked.subarray(0, 56), 'backup_key'],
  ['a file without its last byte', () => locked.subarray(0, -1), 'backup_key'],
  ['a cost that asks for all memory', () => changed(8, 255), 'backup_key'],
  ['a changed IV', () => changed(30), 'backup_key'],
  ['a changed tag', () => changed(45), 'backup_key'],
  ['one changed byte of data', () => changed(400_000), 'backup_key'],
])('%s is refused and leaves no file', async (_, file, code) => {
  expect(await opens(file(), keys)).toBe(code);
});
