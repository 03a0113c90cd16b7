import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { claimInstance, type Instance } from './instance.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-instance-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('a second start calls the first one forward, and the folder is free again once that has ended', async () => {
  const { promise: called, resolve } = Promise.withResolvers<void>();
  const first = (await claimInstance(folder, resolve)) as Instance;
  expect(await claimInstance(folder, () => {})).toBe('came forward');
  await called;
  first.release();
  const next = (await claimInstance(folder, () => {})) as Instance;
  next.release();
});

test('a copy that takes the call and never answers is not mistaken for one that came forward', async () => {
  const lock = new DatabaseSync(join(folder, 'running.lock'));
  lock.exec('BEGIN EXCLUSIVE');
  const hung = createServer().listen(join(folder, 'running.sock'));
  expect(await claimInstance(folder, () => {}, 200)).toBe('no answer');

  // One that was only quitting leaves the folder to the new start.
  hung.close();
  const claiming = claimInstance(folder, () => {});
  setImmediate(() => lock.close());
  ((await claiming) as Instance).release();
});

test('a folder that another computer works with is refused, as no lock reaches through a cloud folder', async () => {
  const note = join(folder, 'running-on.json');
  const used = (computer: string, at: number) => writeFileSync(note, JSON.stringify({ computer, at }));
  used('Counter 1', Date.now() - 60_000);
  await expect(claimInstance(folder, () => {})).rejects.toThrow('"Counter 1" is working with the same data');
  used('Counter 1', Date.now() - 3_600_000);
  const own = (await claimInstance(folder, () => {})) as Instance;
  expect(existsSync(note)).toBe(true);
  own.release();
  expect(existsSync(note)).toBe(false);
});
