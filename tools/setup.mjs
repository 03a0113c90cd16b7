// What `npm start` and `npm test` share. Runs on any Node from 18 up, before anything is installed:
// nothing here may import a package.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** The project's own Node, which arrives with its packages. */
export const projectNode = join(
  root,
  'node_modules',
  'node',
  'bin',
  process.platform === 'win32' ? 'node.exe' : 'node',
);

/** Without this, glibc keeps some 30 MB of workers that have ended. Other systems pass over it. */
export const thriftyMemory = { MALLOC_TRIM_THRESHOLD_: '131072' };

export function run(command, args, options = {}) {
  const path = [join(root, 'node_modules', '.bin'), process.env.PATH].join(delimiter);
  const env = { ...process.env, PATH: path, ...options.env };
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options, env });
  if (error) console.error(`${command} could not be run: ${error.message}`);
  return status ?? 1;
}

export function stop(message) {
  console.error(message);
  process.exit(1);
}

export function installPackages() {
  if (packagesAreThere()) return;
  console.log('Installing the packages (this happens once) …');
  npm(process.execPath, 'ci', '--include=dev', '--loglevel=error');
  // An old Node leaves out the packages made for this very system; the project's own, just installed, adds them.
  if (!packagesAreThere() && existsSync(projectNode)) {
    npm(projectNode, 'install', '--include=dev', '--no-save', '--loglevel=error');
  }
  if (!packagesAreThere()) {
    stop('The packages could not be installed. Look at what npm says above, then try again.');
  }
}

function npm(node, ...args) {
  // Run by npm, this is npm's own program. The command "npm" takes the first Node on the path: the project's own,
  // once that is there. On Windows it is a script that needs a shell.
  const program = process.env.npm_execpath;
  if (program?.endsWith('.js')) run(node, [program, ...args]);
  else run('npm', args, { shell: process.platform === 'win32' });
}

/** npm notes what it installed in a lock file of its own; every package must be there in the version asked for. */
function packagesAreThere() {
  try {
    const read = (file) => JSON.parse(readFileSync(join(root, file), 'utf8')).packages;
    const installed = read('node_modules/.package-lock.json');
    return (
      existsSync(projectNode) &&
      Object.entries(read('package-lock.json')).every(
        ([place, wanted]) =>
          place === '' || installed[place]?.version === wanted.version || !isForThisSystem(wanted),
      )
    );
  } catch {
    return false;
  }
}

function isForThisSystem({ optional, os, cpu, libc }) {
  if (!optional) return true;
  if (!os || !cpu) return false;
  const ownLibc = process.report?.getReport().header.glibcVersionRuntime ? 'glibc' : 'musl';
  return os.includes(process.platform) && cpu.includes(process.arch) && (!libc || libc.includes(ownLibc));
}

const BROWSERS = [
  'google-chrome-stable',
  'google-chrome',
  'chromium',
  'microsoft-edge-stable',
  'chromium-browser',
];

export function installBrowser() {
  if (process.platform !== 'linux' || process.env.ZORVALINE_BROWSER || BROWSERS.some(isOnPath)) return;
  // Ubuntu has it under its older name.
  const name = systemIs('ubuntu') ? 'chromium-browser' : 'chromium';
  installSystemPackages([name], 'Zorvaline draws its windows with Chrome, Edge or Chromium.');
}

function systemIs(name) {
  const release = '/etc/os-release';
  return existsSync(release) && new RegExp(`^ID="?${name}"?$`, 'm').test(readFileSync(release, 'utf8'));
}

/** Debian and Ubuntu only; elsewhere the person is told what to install. */
export function installSystemPackages(names, why) {
  const manual = `${why} Please install: ${names.join(' ')}`;
  if (!isOnPath('apt-get')) stop(manual);
  const asRoot = process.getuid() === 0 ? [] : ['sudo', 'pkexec'].filter(isOnPath).slice(0, 1);
  if (process.getuid() !== 0 && asRoot.length === 0) stop(manual);
  console.log(`${why} Installing ${names.join(', ')} …`);
  const apt = (...args) => {
    const [command, ...rest] = [...asRoot, 'apt-get', ...args];
    return run(command, rest, { env: { DEBIAN_FRONTEND: 'noninteractive' } });
  };
  if (apt('install', '-y', '--no-install-recommends', ...names) === 0) return;
  // A fresh computer has no list of packages yet, an old one a stale list.
  apt('update');
  if (apt('install', '-y', '--no-install-recommends', ...names) !== 0) stop(manual);
}

export function isOnPath(name) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => folder && existsSync(join(folder, name)));
}

const SOURCES = {
  main: ['main', 'shared', 'bridge', 'package-lock.json', 'tools/build.mjs', 'tools/textsAsJson.ts'],
  renderer: [
    'renderer',
    'shared',
    'bridge',
    'package-lock.json',
    'vite.config.ts',
    'tools/build.mjs',
    'tools/textsAsJson.ts',
  ],
};

/** Bundles whichever half changed since it was last bundled. */
export function buildWhatChanged() {
  if (!buildChangedHalves().ok) stop('The program could not be prepared.');
}

/** The same for a caller that goes on after a failed build. */
export function buildChangedHalves() {
  const changed = Object.keys(SOURCES).filter((half) => readStamp(half) !== digestSources(half));
  if (changed.length === 0) return { built: [], ok: true };
  console.log('Preparing the program …');
  const digests = changed.map(digestSources);
  if (run(projectNode, ['tools/build.mjs', ...changed]) !== 0) return { built: [], ok: false };
  mkdirSync(join(root, 'dist'), { recursive: true });
  for (const [index, half] of changed.entries()) writeFileSync(stampFile(half), digests[index]);
  return { built: changed, ok: true };
}

const stampFile = (half) => join(root, 'dist', `${half}.stamp`);

function readStamp(half) {
  return existsSync(stampFile(half)) ? readFileSync(stampFile(half), 'utf8') : '';
}

function digestSources(half) {
  const digest = createHash('sha256');
  const add = (path) => {
    const stat = statSync(join(root, path), { throwIfNoEntry: false });
    if (stat?.isDirectory()) for (const name of readdirSync(join(root, path)).sort()) add(`${path}/${name}`);
    else if (stat && !/\.test\.tsx?$/.test(path)) digest.update(`${path} ${stat.mtimeMs} ${stat.size}\n`);
  };
  for (const path of SOURCES[half]) add(path);
  return digest.digest('hex');
}
