import { existsSync, mkdirSync, readdirSync, readFileSync, readlinkSync, rmSync, statfsSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { writeFileAtomic } from '../../files.ts';
import { noSpaceLeft } from '../cannotStart.ts';

/** A till is shared: the browser must not remember what one person typed and offer it to the next. */
const PREFERENCES: Record<string, unknown> = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  'profile.password_manager_leak_detection': false,
  'autofill.profile_enabled': false,
  'autofill.credit_card_enabled': false,
  'translate.enabled': false,
  'browser.enable_spellchecking': false,
  'spellcheck.use_spelling_service': false,
};

/** Saved passwords, and what was typed into forms, each with its journal. */
const REMEMBERED_INPUT = /^(Login Data|Web Data|Account Web Data)/;

/** A browser that can't write its new profile ends without a word. It takes some 3 MB. */
const NEW_PROFILE = 8 * 1024 * 1024;

type Preferences = Record<string, unknown>;

/** Before every start of the browser, which undoes whatever was switched on or saved in an earlier one. */
export function prepareProfile(profile: string): void {
  const folder = join(profile, 'Default');
  const isNew = !existsSync(join(folder, 'Preferences'));
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (isNew && !hasRoomForProfile(folder)) throw noSpaceLeft();
  removeForeignLock(profile);
  for (const name of readdirSync(folder)) {
    if (REMEMBERED_INPUT.test(name)) removeUnlessLocked(join(folder, name));
  }
  const file = join(folder, 'Preferences');
  const preferences = readPreferences(file);
  const before = JSON.stringify(preferences);
  for (const [path, value] of Object.entries(PREFERENCES)) setAt(preferences, path.split('.'), value);
  const after = JSON.stringify(preferences);
  if (after !== before) writeFileAtomic(file, after);
}

export function hasRoomForProfile(folder: string): boolean {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize >= NEW_PROFILE;
}

/**
 * A browser that was not closed leaves a lock that names its computer and process. It clears one of this computer, but
 * refuses every start over one of another name. Nobody else uses this folder, which the running program has claimed.
 */
function removeForeignLock(profile: string): void {
  let owner: string;
  try {
    owner = readlinkSync(join(profile, 'SingletonLock'));
  } catch {
    return;
  }
  if (owner.replace(/-\d+$/, '') === hostname()) return;
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) {
    rmSync(join(profile, name), { force: true });
  }
}

function removeUnlessLocked(path: string): void {
  try {
    rmSync(path, { force: true });
  } catch {
    // On Windows a browser that is still closing holds its files. The next start removes them.
  }
}

function readPreferences(file: string): Preferences {
  try {
    return asGroup(JSON.parse(readFileSync(file, 'utf8')));
  } catch {
    return {};
  }
}

function setAt(group: Preferences, [name = '', ...rest]: string[], value: unknown): Preferences {
  group[name] = rest.length === 0 ? value : setAt(asGroup(group[name]), rest, value);
  return group;
}

function asGroup(value: unknown): Preferences {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Preferences) : {};
}
