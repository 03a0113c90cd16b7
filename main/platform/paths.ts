import { chmodSync, existsSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { PRODUCT_NAME } from './application.ts';
import type { PlatformLog, PlatformPaths } from './platform.ts';

/** Installations made before the product took its present name keep their folder. */
const LEGACY_NAME = 'Ombrelux POS';

/** The user-data folder: the one named by the switch "user-data-dir", else the program's own of this user. */
export function findUserDataFolder(args: string[] = process.argv, applicationData = applicationDataFolder()) {
  const named = readSwitch(args, 'user-data-dir');
  return named ? resolve(named) : join(applicationData, storageName(applicationData));
}

function storageName(applicationData: string): string {
  const onlyLegacy =
    existsSync(join(applicationData, LEGACY_NAME)) && !existsSync(join(applicationData, PRODUCT_NAME));
  return onlyLegacy ? LEGACY_NAME : PRODUCT_NAME;
}

export function pathsWithin(userData: string): PlatformPaths {
  const data = join(userData, 'data');
  return {
    userData,
    data,
    backups: join(userData, 'backups'),
    uploads: join(userData, 'uploads'),
    logs: join(userData, 'logs'),
    database: join(data, 'zorvaline.sqlite'),
  };
}

/** Closes the folder to the computer's other accounts. On Windows a user's application data is closed already. */
export function makePrivate(folder: string, log: PlatformLog): void {
  if (process.platform === 'win32') return;
  try {
    // The sticky bit marks a folder like /tmp, which the whole system needs.
    if (statSync(folder).mode & 0o1000) throw new Error('It is a shared folder.');
    chmodSync(folder, 0o700);
  } catch (error) {
    log.warn(`Other accounts may be able to read ${folder}`, error);
  }
}

/** The value of `--name=value` or `--name value`. */
export function readSwitch(args: string[], name: string): string | undefined {
  for (const [index, arg] of args.entries()) {
    if (arg.startsWith(`--${name}=`)) return arg.slice(name.length + 3) || undefined;
    if (arg === `--${name}`) return args[index + 1];
  }
  return undefined;
}

function applicationDataFolder(): string {
  const home = homedir();
  if (process.platform === 'win32') return process.env.APPDATA || join(home, 'AppData', 'Roaming');
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support');
  return process.env.XDG_CONFIG_HOME || join(home, '.config');
}
