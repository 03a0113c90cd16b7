/*
 * Checks, in a temporary profile, that a browser lock naming another computer is removed and one
 * naming this computer stays.
 */
import { lstatSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';

import { prepareProfile } from './profile.ts';

it.runIf(process.platform !== 'win32').each([
  ['the computer’s earlier name', 'old-name-2-4711', false],
  ['this computer', `${hostname()}-4711`, true],
])('a lock that names %s is left to the browser only where it can clear it', (_, owner, stays) => {
  const profile = mkdtempSync(join(tmpdir(), 'zorvaline-profile-'));
  const lock = join(profile, 'SingletonLock');
  symlinkSync(owner, lock);
  prepareProfile(profile);
  // The link points at no existing file, so a check that followed it would report even a kept lock
  // as gone.
  expect(lstatSync(lock, { throwIfNoEntry: false }) !== undefined).toBe(stays);
  rmSync(profile, { recursive: true });
});
