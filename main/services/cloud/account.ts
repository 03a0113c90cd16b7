import type { PlatformAdapter } from '../../host/platform.ts';
import { readSealedFile, writeSealedFile } from '../../host/sealedFile.ts';
import type { CloudCredentials } from './wire.ts';

const FILE = 'account.dat';

/** `service_url` is where the cloud service issued the credentials. */
export type CloudAccount = Readonly<CloudCredentials & { service_url?: string }>;

/**
 * The stored record. A computer without a token takes the one in ZVL_CLOUD_TOKEN and keeps it, so whoever installs
 * the program sets that variable for one start only.
 */
export function loadAccount(host: PlatformAdapter): CloudAccount {
  const stored = readAccount(host);
  const token = process.env.ZVL_CLOUD_TOKEN?.trim();
  if (stored.token || !token) return stored;
  const account = { ...stored, token };
  try {
    storeAccount(host, account);
  } catch (error) {
    host.log.warn('The cloud account could not be saved', error);
  }
  return account;
}

export function storeAccount(host: PlatformAdapter, account: CloudAccount): void {
  writeSealedFile(host, FILE, account);
}

function readAccount(host: PlatformAdapter): CloudAccount {
  try {
    return readSealedFile<CloudAccount>(host, FILE) ?? {};
  } catch (error) {
    host.log.warn('The cloud account could not be read', error);
    return {};
  }
}
