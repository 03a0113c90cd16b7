/*
 * Runs the real replacement on Linux, with small shell scripts as the old and the new program. A
 * test packs a release, and a separate Node process calls replaceWhenEnded on it and ends. The
 * swap then happens in a detached shell, so the outcome is polled from a file that the started
 * program writes beside the installation.
 */
import { execFileSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

let parent: string;
let installed: string;
let started: string;

beforeEach(() => {
  // Quotes and spaces in the path would break a swap script that had paths pasted into its text
  // instead of passed as arguments.
  parent = mkdtempSync(join(tmpdir(), `it's "my" programs-`));
  installed = join(parent, 'Zorvaline');
  started = join(parent, 'started');
  makeProgram(installed, 'old');
});
afterEach(() => rmSync(parent, { recursive: true, force: true }));

/** A program that only tells which one was started, and with what. */
function makeProgram(folder: string, version: string) {
  mkdirSync(folder, { recursive: true });
  // Without this flag isProgram turns the folder down and nothing is unpacked into place.
  writeFileSync(join(folder, 'package.json'), '{"packaged":true}');
  writeFileSync(
    join(folder, 'zorvaline'),
    `#!/bin/sh\necho ${version} "$@" > "$(dirname "$0")/../started"\n`,
    {
      mode: 0o755,
    },
  );
}

function packRelease(fill: (folder: string) => void): string {
  const folder = join(parent, 'release');
  fill(join(folder, 'Zorvaline'));
  const archive = join(parent, 'release.tar.gz');
  execFileSync('tar', ['-czf', archive, '-C', folder, 'Zorvaline']);
  // Removed so that a listing of the parent shows only the archive and what the update left.
  rmSync(folder, { recursive: true });
  return archive;
}

/** A process of its own asks for the update and ends, as the program does. */
function update(archive: string, path = process.env.PATH) {
  const module = new URL('./installation.ts', import.meta.url).href;
  const installation = { folder: installed, archive: '.tar.gz' };
  const script = `import(${JSON.stringify(module)}).then((m) =>
    m.replaceWhenEnded(${JSON.stringify(installation)}, ${JSON.stringify(archive)}))`;
  // With -e, main.js fills the place of the script's path, so slice(2) passes on just the option.
  // Piped output puts the child's error text into the thrown message.
  execFileSync(process.execPath, ['-e', script, '--', 'main.js', '--user-data-dir=a b'], {
    env: { ...process.env, PATH: path },
    stdio: 'pipe',
  });
}

/** The shell makes the file before it writes into it. */
const startedProgram = () => expect.poll(() => existsSync(started) && readFileSync(started, 'utf8').trim());

describe.runIf(process.platform === 'linux')('a program that replaces itself', () => {
  it('puts the new one in its place and starts it with the same arguments', async () => {
    update(packRelease((folder) => makeProgram(folder, 'new')));
    await startedProgram().toBe('new --user-data-dir=a b');
    expect(readdirSync(parent).sort()).toEqual(['Zorvaline', 'release.tar.gz', 'started']);
  });

  it('brings the old one back when the new one cannot take its place', async () => {
    const tools = join(parent, 'tools');
    mkdirSync(tools);
    // The second of the moves fails, as on a disk that has just filled up.
    writeFileSync(
      join(tools, 'mv'),
      `#!/bin/sh\necho x >> "$0.calls"\n[ "$(wc -l < "$0.calls")" -eq 2 ] && exit 1\nexec /bin/mv "$@"\n`,
      { mode: 0o755 },
    );
    // The swap finds this mv first: call 1 sets the old program aside, call 2 fails, call 3 moves
    // the old one back.
    update(
      packRelease((folder) => makeProgram(folder, 'new')),
      `${tools}${delimiter}${process.env.PATH}`,
    );
    await startedProgram().toBe('old --user-data-dir=a b');
  });

  it('refuses an archive with something else in it, and leaves nothing behind', () => {
    const archive = packRelease((folder) => mkdirSync(folder, { recursive: true }));
    expect(() => update(archive)).toThrow('The update had no application in it');
    // Unpacking failed before the swap was spawned, so nothing was started and the work folder is
    // gone.
    expect(readdirSync(parent).sort()).toEqual(['Zorvaline', 'release.tar.gz']);
  });
});
