import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { createTestPlatform } from '../testing/platform.ts';
import { openDeviceIdentity } from './deviceIdentity.ts';
import { openLog } from './log.ts';
import { findUserDataFolder } from './paths.ts';
import { platform, runWithPlatform, setPlatform } from './platform.ts';
import { openSealing } from './sealing.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-host-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('each request keeps its own platform across its waits, and the rest of the process sees the shared one', async () => {
  expect(() => platform()).toThrow('No platform adapter has been installed for this process.');
  const [shared, first, second] = ['shared', 'first', 'second'].map((name) =>
    createTestPlatform(folder, { name }),
  );
  setPlatform(shared!);
  const ask = async () => {
    await wait(2);
    const inner = await runWithPlatform(shared!, async () => platform().name);
    await wait(2);
    return [platform().name, inner];
  };
  const answers = Promise.all([runWithPlatform(first!, ask), runWithPlatform(second!, ask)]);
  expect(platform().name).toBe('shared');
  expect(await answers).toEqual([
    ['first', 'shared'],
    ['second', 'shared'],
  ]);
});

describe('the device id', () => {
  const facts = { hostName: 'till-1', system: 'linux', architecture: 'x64', processor: 'Some CPU' };
  const open = (changed = {}) =>
    openDeviceIdentity(folder, openSealing(folder), openLog({ folder, console: 'nothing' }), {
      ...facts,
      ...changed,
    })();

  test('stays the same from start to start, and its secret is neither readable nor shared', () => {
    const id = open();
    expect(id).toMatch(/^([0-9A-F]{8}-){3}[0-9A-F]{8}$/);
    expect(open()).toBe(id);
    expect(open({ hostName: 'till-2' })).not.toBe(id);
    expect(readFileSync(join(folder, 'device.dat'), 'latin1')).not.toMatch(/[0-9a-f]{64}/);
    for (const file of ['device.dat', 'seal.key'])
      expect(statSync(join(folder, file)).mode & 0o777).toBe(0o600);
  });

  test('is made anew, with a warning, when its file was damaged', () => {
    const id = open();
    writeFileSync(join(folder, 'device.dat'), 'a'.repeat(64));
    const renewed = open();
    expect(renewed).not.toBe(id);
    expect(open()).toBe(renewed);
    expect(readFileSync(join(folder, 'main.log'), 'utf8')).toMatch(
      /^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d{3}\] \[warn\] Device identity could not be read; a new one will be created Error/,
    );
  });

  test('holds for the whole run when nothing can be stored', () => {
    const blocked = join(folder, 'file');
    writeFileSync(blocked, '');
    const deviceId = openDeviceIdentity(
      blocked,
      openSealing(blocked),
      openLog({ folder, console: 'nothing' }),
    );
    expect(deviceId()).toBe(deviceId());
    expect(readFileSync(join(folder, 'main.log'), 'utf8')).toContain('Device identity could not be stored');
  });
});

test('a sealed secret opens only unchanged and only with the key of this user-data folder', () => {
  const sealing = openSealing(folder);
  const sealed = sealing.protect('пароль ✓');
  expect(openSealing(folder).unprotect(sealed)).toBe('пароль ✓');
  const changed = Uint8Array.from(sealed);
  changed[changed.length - 1]! ^= 1;
  expect(() => sealing.unprotect(changed)).toThrow();
  expect(() => openSealing(join(folder, 'elsewhere')).unprotect(sealed)).toThrow(
    'not sealed on this computer',
  );
});

test('a full log is set aside, and a log that cannot be written costs nobody anything', () => {
  const log = openLog({ folder, console: 'nothing', fileLimit: 300 });
  for (let line = 0; line < 4; line++) log.info(`line ${line}`, { filling: 'x'.repeat(60) });
  expect(readFileSync(join(folder, 'main.log'), 'utf8')).toContain('line 3');
  expect(readFileSync(join(folder, 'main.old.log'), 'utf8')).toContain('line 1');
  expect(statSync(join(folder, 'main.log')).size).toBeLessThanOrEqual(300);

  writeFileSync(join(folder, 'taken'), '');
  openLog({ folder: join(folder, 'taken'), console: 'nothing' }).info('nowhere to go');
});

test('an installation made under the former name keeps its folder until the present one exists', () => {
  const find = (...args: string[]) => findUserDataFolder(['node', 'main.mjs', ...args], folder);
  expect(find()).toBe(join(folder, 'Zorvaline'));
  mkdirSync(join(folder, 'Ombrelux POS'));
  expect(find()).toBe(join(folder, 'Ombrelux POS'));
  expect(find('--user-data-dir=/srv/till')).toBe('/srv/till');
  mkdirSync(join(folder, 'Zorvaline'));
  expect(find()).toBe(join(folder, 'Zorvaline'));
});
