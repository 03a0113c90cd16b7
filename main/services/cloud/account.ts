import type { PlatformAdapter } from '../../platform/platform.ts';
import { readSealedFile, writeSealedFile } from '../../platform/sealedFile.ts';
import type { CloudCredentials } from './wire.ts';

const FILE = 'account.dat';

/** `service_url` is where the cloud service issued the credentials. */
export type CloudAccount = Readonly<CloudCredentials & { service_url?: string }>;

/**
 * The stored record. What it lacks comes from ZVL_CLOUD_TOKEN and ZVL_BUSINESS_CODE and is kept, so whoever installs
 * the program sets these variables for one start only.
 */
export function loadAccount(host: PlatformAdapter): CloudAccount {
  const stored = readAccount(host);
  const token = stored.token || process.env.ZVL_CLOUD_TOKEN?.trim();
  const org_code = stored.org_code || process.env.ZVL_BUSINESS_CODE?.replace(/\D/g, '');
  if (token === stored.token && org_code === stored.org_code) return stored;
  const account = { ...stored, ...(token && { token }), ...(org_code && { org_code }) };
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
