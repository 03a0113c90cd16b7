import { createHash, randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { cpus, hostname } from 'node:os';
import { join } from 'node:path';
import { writeFileAtomic } from '../files.ts';
import type { PlatformLog } from './platform.ts';
import type { Sealing } from './sealing.ts';

/** What a copied secret can't take along to another computer. */
export interface HostFacts {
  hostName: string;
  system: string;
  architecture: string;
  processor: string;
}

/**
 * Names this computer to the books, to the cloud and to linked tills. It is worked out once for each process, so
 * that one run never carries two ids, even when its secret can't be stored.
 */
export function openDeviceIdentity(
  userData: string,
  sealing: Sealing,
  log: PlatformLog,
  facts: HostFacts = readHostFacts(),
): () => string {
  let id: string | undefined;
  return () => {
    id ??= deriveDeviceId(readSecret(userData, sealing, log) || makeSecret(userData, sealing, log), facts);
    return id;
  };
}

function readSecret(userData: string, sealing: Sealing, log: PlatformLog): string {
  const file = join(userData, 'device.dat');
  if (!existsSync(file)) return '';
  try {
    return sealing.unprotect(readFileSync(file));
  } catch (error) {
    log.warn('Device identity could not be read; a new one will be created', error);
    return '';
  }
}

function makeSecret(userData: string, sealing: Sealing, log: PlatformLog): string {
  const secret = randomBytes(32).toString('hex');
  try {
    writeFileAtomic(join(userData, 'device.dat'), sealing.protect(secret));
  } catch (error) {
    log.error('Device identity could not be stored', error);
  }
  return secret;
}

function deriveDeviceId(secret: string, facts: HostFacts): string {
  const text = [secret, facts.hostName, facts.system, facts.architecture, facts.processor].join('|');
  return formatId(text);
}

/**
 * The id under which this computer works on a main till's database. Its own database goes on under its own id once it
 * leaves, so records of the two must not look as if one of them had made them all.
 */
export function linkedDeviceId(deviceId: string, hubId: string): string {
  return formatId(`${deviceId}|${hubId}`);
}

function formatId(text: string): string {
  const digest = createHash('sha256').update(text).digest('hex').toUpperCase();
  return [0, 8, 16, 24].map((start) => digest.slice(start, start + 8)).join('-');
}

function readHostFacts(): HostFacts {
  return {
    hostName: hostname(),
    system: process.platform,
    architecture: process.arch,
    processor: cpus()[0]?.model ?? '',
  };
}
