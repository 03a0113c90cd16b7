import { spawn } from 'node:child_process';
import { accessSync, constants, existsSync, readdirSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import { applicationRoot } from '../../platform/application.ts';
import { runProgram } from '../shell/run.ts';

/** The installed program as one folder that can be replaced whole. */
export interface Installation {
  folder: string;
  /** What a release of it ends in. */
  archive: '.zip' | '.tar.gz';
}

/** What `npm run package` puts beside each other; anything else in the folder belongs to somebody. */
const PROGRAM_FILES = ['zorvaline', 'runtime', 'dist', 'package.json', 'licenses'];

/** Undefined where the program can't or mustn't replace itself: people are then offered the download page. */
export async function findInstallation(root = applicationRoot): Promise<Installation | undefined> {
  const found = process.platform === 'darwin' ? await macBundle(root) : linuxFolder(root);
  return found && isWritable(dirname(found.folder)) ? found : undefined;
}

function linuxFolder(root: string): Installation | undefined {
  if (process.platform !== 'linux' || !existsSync(join(root, 'zorvaline'))) return undefined;
  const onlyProgram = readdirSync(root).every((name) => PROGRAM_FILES.includes(name));
  return onlyProgram ? { folder: root, archive: '.tar.gz' } : undefined;
}

/** A bundle signed by a developer would lose what its signature promises, so it is left to whoever installed it. */
async function macBundle(root: string): Promise<Installation | undefined> {
  const end = `${root}${sep}`.lastIndexOf(`.app${sep}`);
  if (end === -1) return undefined;
  const folder = root.slice(0, end + 4);
  const { problem, output } = await runProgram('codesign', ['--display', '--verbose=2', folder]);
  return /Signature=adhoc|not signed/.test(problem + output) ? { folder, archive: '.zip' } : undefined;
}

function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Unpacks a checked release beside the installation and leaves a small process behind that puts it in place, and
 * starts it, once this process has ended. The caller quits.
 */
export async function replaceWhenEnded(installation: Installation, release: string): Promise<void> {
  const { folder, archive } = installation;
  // On the same disk, so that both moves of the swap are renames.
  const work = await mkdtemp(join(dirname(folder), '.zorvaline-new-'));
  try {
    const { status, problem } =
      archive === '.zip'
        ? await runProgram('ditto', ['-x', '-k', release, work])
        : await runProgram('tar', ['-xzf', release, '-C', work]);
    if (status !== 0) throw new Error(`The update could not be unpacked: ${problem}`);
    const fresh = await findProgram(work, archive);
    // The old program is deleted soon, and a power cut must not leave a new one of empty files.
    await runProgram('sync', archive === '.zip' ? [] : ['-f', work]);
    const start =
      archive === '.zip' ? ['open', folder] : [join(folder, 'zorvaline'), ...process.argv.slice(2)];
    spawn('/bin/sh', ['-c', SWAP, 'sh', String(process.pid), folder, fresh, work, ...start], {
      detached: true,
      stdio: 'ignore',
      cwd: '/',
    }).unref();
  } catch (error) {
    await rm(work, { recursive: true, force: true });
    throw error;
  }
}

async function findProgram(work: string, archive: Installation['archive']): Promise<string> {
  for (const name of await readdir(work)) {
    const folder = join(work, name);
    if (archive === '.zip' ? name.endsWith('.app') : await isProgram(folder)) return folder;
  }
  throw new Error('The update had no application in it');
}

async function isProgram(folder: string): Promise<boolean> {
  try {
    return (
      existsSync(join(folder, 'zorvaline')) &&
      JSON.parse(await readFile(join(folder, 'package.json'), 'utf8')).packaged === true
    );
  } catch {
    return false;
  }
}

/**
 * The old program is deleted last, and only when one stands in its place. Every path arrives as an argument, so
 * nothing in it is read by the shell.
 */
const SWAP = `
pid=$1 installed=$2 fresh=$3 work=$4
shift 4
tries=0
while kill -0 "$pid" 2>/dev/null; do
  tries=$((tries + 1))
  if [ "$tries" -gt 1000 ]; then rm -rf "$work"; exit 1; fi
  sleep 0.3
done
if mv "$installed" "$work/old"; then
  mv "$fresh" "$installed" || mv "$work/old" "$installed"
fi
if [ -e "$installed" ]; then rm -rf "$work"; fi
if [ -x /usr/bin/xattr ]; then xattr -dr com.apple.quarantine "$installed" 2>/dev/null; fi
exec "$@"
`;
