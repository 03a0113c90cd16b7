import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { claimInstance } from './instance.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-instance-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test('a second start calls the first one forward, and the folder is free again once that has ended', async () => {
  const { promise: called, resolve } = Promise.withResolvers<void>();
  const first = await claimInstance(folder, resolve);
  expect(await claimInstance(folder, () => {})).toBeUndefined();
  await called;
  first?.release();
  const next = await claimInstance(folder, () => {});
  expect(next).toBeDefined();
  next?.release();
});
