/*
 * Checks that one data folder is used by one running copy at a time. The first tests claim the
 * same folder repeatedly within this process and follow the answers: an instance, "came forward"
 * or "no answer". The last group writes the note that names the working computer, to play a second
 * computer sharing the folder.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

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
  // Resolves only when the first copy's callback has run, so the test would hang here if the
  // second start claimed success without reaching it.
  await called;
  first.release();
  const next = (await claimInstance(folder, () => {})) as Instance;
  next.release();
});

test('a start waits for a copy that is about to end, while that writes its last backup', async () => {
  const first = (await claimInstance(folder, () => expect.unreachable())) as Instance;
  // From here on the first copy must not be called forward; its callback fails the test if it is.
  first.beginEnd();
  // The folder is released after 1000 ms, later than the 700 passed here, and the claim must
  // succeed nevertheless.
  const claiming = claimInstance(folder, () => {}, 700);
  setTimeout(first.release, 1000);
  const next = (await claiming) as Instance;
  next.beginEnd();
  expect(await claimInstance(folder, () => {}, 20)).toBe('no answer');
  next.release();
});

test('a copy that takes the call and never answers is not mistaken for one that came forward', async () => {
  const lock = new DatabaseSync(join(folder, 'running.lock'));
  // Holds the lock and listens on the socket without ever replying, which is how a hung copy looks
  // to a new start.
  lock.exec('BEGIN EXCLUSIVE');
  const hung = createServer().listen(join(folder, 'running.sock'));
  expect(await claimInstance(folder, () => {}, 200)).toBe('no answer');

  // One that was only quitting leaves the folder to the new start.
  hung.close();
  const claiming = claimInstance(folder, () => {});
  // The lock is let go only after the claim has begun, so the claim meets a held lock first and
  // has to try again.
  setImmediate(() => lock.close());
  ((await claiming) as Instance).release();
});

describe('in a folder that a cloud service copies between computers', () => {
  const note = () => join(folder, 'running-on.json');
  // `since` is when the computer began to work there and `at` its last sign of life; unless given,
  // both are the same.
  const used = (computer: string, at: number, since = at) =>
    writeFileSync(note(), JSON.stringify({ computer, since, at }));
  const noted = () => JSON.parse(readFileSync(note(), 'utf8'));

  test('a start is refused while another computer works there', async () => {
    used('Counter 1', Date.now() - 60_000);
    await expect(claimInstance(folder, () => {})).rejects.toThrow(
      '"Counter 1" is working with the same data',
    );
    // The same note with a sign of life an hour old no longer blocks the start, while one a minute
    // old did.
    used('Counter 1', Date.now() - 3_600_000);
    const own = (await claimInstance(folder, () => {})) as Instance;
    expect(noted()).toMatchObject({ computer: hostname(), at: expect.any(Number) });
    own.release();
    // Releasing keeps the name but sets `at` to 0, which marks the folder as no longer in use.
    expect(noted()).toMatchObject({ computer: hostname(), at: 0 });
  });

  test('a computer that slept while another started there is told, even if that one has ended again', async () => {
    // Only the interval functions are faked; `Date.now` stays real, so the times in the note
    // remain comparable.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    const own = (await claimInstance(folder, () => {})) as Instance;
    const takenOver = vi.fn();
    own.onTakenOver(takenOver);
    // The other way round it is the other one that slept.
    used('Laptop', Date.now(), noted().since - 1);
    // The laptop began earlier than this copy, so this copy has the newer claim: it writes its own
    // name back and reports nothing.
    vi.advanceTimersByTime(60_000);
    expect(noted().computer).toBe(hostname());
    expect(takenOver).not.toHaveBeenCalled();

    // Now the laptop began later and has already ended, as `at` is 0. The later `since` alone must
    // be enough to count as taken over.
    used('Laptop', 0, noted().since + 1);
    vi.advanceTimersByTime(120_000);
    // Two minutes pass, yet the callback is called just once.
    expect(takenOver.mock.calls).toEqual([['Laptop']]);
    own.release();
    // A copy that was taken over must not overwrite the other computer's note when it ends.
    expect(noted().computer).toBe('Laptop');
  });
});
