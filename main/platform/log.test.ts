/*
 * Runs the log in a child process, whose stderr can be broken without harm to the test runner.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';

test('a program whose terminal was closed goes on logging to its file, and only what happened', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'log-'));
  const program = `
    import { logUnhandledErrors, openLog } from ${JSON.stringify(join(import.meta.dirname, 'log.ts'))};
    const log = openLog({ folder: process.argv[1], console: 'everything' });
    logUnhandledErrors(log);
    process.stdin.once('end', () => {
      log.info('first');
      setTimeout(() => log.info('last'), 100);
    }).resume();`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', program, folder]);
  // Closes the reading end before stdin ends, so the child's first line already meets a broken
  // pipe. "last" follows 100 ms later, when that error has been raised.
  child.stderr.destroy();
  child.stdin.end();
  await once(child, 'exit');
  const lines = readFileSync(join(folder, 'main.log'), 'utf8').trim().split('\n');
  // Leaves only the messages, so a logged pipe error would show as an extra line.
  expect(lines.map((line) => line.replace(/^.*\] /, ''))).toEqual(['first', 'last']);
  rmSync(folder, { recursive: true });
});
