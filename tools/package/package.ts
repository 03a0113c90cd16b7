/**
 * `npm run package`: an archive that starts on a computer without Node, and the manifest that tells installed copies
 * of it. Both go into the update feed as they are. Without arguments it makes this system's; `npm run package --
 * win32-x64 darwin-arm64` makes others.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  cpSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type Zippable, zipSync } from 'fflate';

import { BUILD } from '../../shared/build.ts';
import { thriftyMemory } from '../setup.mjs';
import { copyLibatomic, findRuntime, ownTarget, TARGETS, type Target } from './runtimes.ts';
import { buildLauncher } from './windows/launcher.ts';

/**
 * Three levels up: from this file to `tools/package`, to `tools`, to the project's root.
 */
const root = dirname(dirname(dirname(fileURLToPath(import.meta.url))));
const out = join(root, 'dist', 'package');

const run = (command: string, ...args: string[]) =>
  execFileSync(command, args, { cwd: root, stdio: 'inherit' });

/**
 * The first two arguments are Node and this script, so a length above 2 means that targets were
 * named.
 */
const asked = process.argv.length > 2 ? process.argv.slice(2) : [ownTarget];
const targets = asked.filter((name): name is Target => TARGETS.some((target) => target === name));
// One unknown name refuses the whole request, before anything is built or deleted. This also
// covers a system of one's own that is not among the targets.
if (targets.length < asked.length) {
  console.error(`Archives can be made for: ${TARGETS.join(', ')}`);
  process.exit(1);
}

// One build serves all the targets: they differ in runtime and launcher, while the built files are
// the same.
run(process.execPath, 'tools/build.mjs', 'main', 'renderer');
rmSync(out, { recursive: true, force: true });
mkdirSync(out, { recursive: true });
/**
 * Archives by the manifest that lists them. `darwin-arm64` and `darwin-x64` both go into
 * `latest-mac.yml`, so that manifest gets two entries.
 */
const manifests = new Map<string, string[]>();
for (const target of targets) {
  const { archive, manifest } = makeArchive(target);
  manifests.set(manifest, [...(manifests.get(manifest) ?? []), archive]);
  console.log(archive);
}
// Written only after the last archive, because a manifest holds the hash and size of each archive
// in it.
for (const [manifest, archives] of manifests) {
  writeFileSync(join(out, manifest), describeRelease(archives));
  console.log(join(out, manifest));
}

/**
 * Each target is put together in a folder of its own, so files of one system cannot slip into the
 * archive of another. The archive and its manifest go one level higher, into `out`.
 */
function makeArchive(target: Target): { archive: string; manifest: string } {
  const folder = join(out, target);
  // `darwin-arm64` appears as `mac-arm64` in the file name, while the folder keeps the target's
  // own name.
  const name = `Zorvaline-${BUILD.version}-${target.replace('darwin', 'mac')}`;
  if (target.startsWith('darwin')) {
    packMac(target, folder);
    return { archive: zip(folder, `${name}.zip`), manifest: 'latest-mac.yml' };
  }
  const program = join(folder, 'Zorvaline');
  putProgram(target, program);
  if (target.startsWith('win32')) {
    buildLauncher(
      join(program, 'Zorvaline.exe'),
      BUILD.version,
      join(root, 'renderer', 'public', 'icon.png'),
    );
    return { archive: zip(folder, `${name}.zip`), manifest: 'latest.yml' };
  }
  // The launcher finds its folder through `readlink -f`, so it also works when started through a
  // link.
  writeFileSync(join(program, 'zorvaline'), launcher('$(dirname "$(readlink -f "$0")")', '$HOME/.cache'), {
    mode: 0o755,
  });
  const archive = join(out, `${name}.tar.gz`);
  // `-C` starts the paths at `Zorvaline/` without the target's folder, and owner 0 keeps the
  // builder's user number out.
  run('tar', '-czf', archive, '-C', folder, '--owner=0', '--group=0', 'Zorvaline');
  return { archive, manifest: 'latest-linux.yml' };
}

function packMac(target: Target, folder: string): void {
  const bundle = join(folder, 'Zorvaline.app');
  const contents = join(bundle, 'Contents');
  // Comes before the plain `mkdirSync` below, which needs `Contents` to exist already.
  putProgram(target, join(contents, 'Resources', 'app'));
  mkdirSync(join(contents, 'MacOS'));
  writeFileSync(
    join(contents, 'MacOS', 'Zorvaline'),
    launcher('$(cd "$(dirname "$0")/../Resources/app" && pwd)', '$HOME/Library/Caches'),
    { mode: 0o755 },
  );
  writeFileSync(
    join(contents, 'Info.plist'),
    `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0"><dict>
<key>CFBundleExecutable</key><string>Zorvaline</string>
<key>CFBundleIdentifier</key><string>example.zorvaline.desktop</string>
<key>CFBundleName</key><string>Zorvaline</string>
<key>CFBundlePackageType</key><string>APPL</string>
<key>CFBundleShortVersionString</key><string>${BUILD.version}</string>
<key>CFBundleVersion</key><string>${BUILD.version}</string>
</dict></plist>
`,
  );
  // Only a Mac can sign a bundle. The runtime in it keeps the signature of its makers.
  if (process.platform === 'darwin') run('codesign', '--force', '--deep', '--sign', '-', bundle);
}

/** The program's files beside their runtime; `findInstallation` knows them by name. */
function putProgram(target: Target, folder: string): void {
  const runtime = join(folder, 'runtime');
  mkdirSync(runtime, { recursive: true });
  // Downloaded runtimes are kept in `dist/runtimes`, beside `out`, so clearing `out` does not cost
  // a new download.
  cpSync(
    findRuntime(target, join(root, 'dist', 'runtimes')),
    join(runtime, target.startsWith('win32') ? 'node.exe' : 'node'),
  );
  // Throws for a Linux target other than this computer's own, since the library is taken from the
  // running system. Other systems get no such file.
  copyLibatomic(target, runtime);
  for (const half of ['main', 'renderer']) {
    cpSync(join(root, 'dist', half), join(folder, 'dist', half), { recursive: true });
  }
  // `type: module` lets Node read the built `.js` files as ES modules.
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ type: 'module', packaged: true }));
  copyLicenses(join(folder, 'licenses'));
}

function copyLicenses(folder: string): void {
  const { packages }: { packages: Record<string, { dev?: boolean }> } = JSON.parse(
    readFileSync(join(root, 'package-lock.json'), 'utf8'),
  );
  mkdirSync(folder);
  for (const [place, { dev }] of Object.entries(packages)) {
    // Skips development packages, the project's own entry with its empty key, and packages not
    // installed on this computer.
    if (dev || !place || !existsSync(join(root, place))) continue;
    const text = readdirSync(join(root, place)).find((file) => /^(licen[sc]e|ofl|copying)/i.test(file));
    const title = place.slice(place.lastIndexOf('node_modules/') + 13).replace('/', '-');
    if (text) cpSync(join(root, place, text), join(folder, `${title}.txt`));
  }
}

/**
 * `folder` and `caches` are shell code that the user's computer works out at each start. The
 * settings in `thriftyMemory` are written in now, as `NAME=value` pairs on one `export` line. They
 * have to be in the environment before Node starts, which is why the script sets them.
 */
function launcher(folder: string, caches: string): string {
  return `#!/bin/sh
app=${folder}
export NODE_COMPILE_CACHE="\${XDG_CACHE_HOME:-${caches}}/zorvaline"
export ${Object.entries(thriftyMemory)
    .map((pair) => pair.join('='))
    .join(' ')}
export LD_LIBRARY_PATH="$app/runtime\${LD_LIBRARY_PATH:+:$LD_LIBRARY_PATH}"
exec "$app/runtime/node" --enable-source-maps --report-exclude-env "$app/dist/main/main.js" "$@"
`;
}

/** Packs what is in `folder`, with the right to run what may be run. */
function zip(folder: string, name: string): string {
  const files: Zippable = {};
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    // Folders get no entry of their own. They come back from the paths of their files, so an empty
    // one would be lost.
    if (!entry.isFile()) continue;
    const path = join(entry.parentPath, entry.name);
    const { mode } = statSync(path);
    // Zip paths use forward slashes, also when the archive is made on Windows.
    const place = relative(folder, path).replaceAll('\\', '/');
    // In the zip format `os` 3 stands for Unix, and the upper 16 bits of the attributes then hold
    // the file's mode. For mode 0o100755 the shift gives a negative number in JavaScript, and `>>>
    // 0` turns it into the unsigned 0x81ED0000. Without the mode the launcher and the runtime
    // would be unpacked without the right to run.
    files[place] = [readFileSync(path), { os: 3, attrs: (mode << 16) >>> 0 }];
  }
  const archive = join(out, name);
  writeFileSync(archive, zipSync(files, { level: 6 }));
  return archive;
}

/**
 * Reads each finished archive again, so hash and size describe the bytes on the disk. The entries
 * end in a line break and are joined without a separator.
 */
function describeRelease(archives: string[]): string {
  const files = archives.map((archive) => {
    const content = readFileSync(archive);
    return `  - url: ${relative(out, archive)}
    sha512: ${createHash('sha512').update(content).digest('base64')}
    size: ${content.length}
`;
  });
  return `version: ${BUILD.version}\nfiles:\n${files.join('')}`;
}
