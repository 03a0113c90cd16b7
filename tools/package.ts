/**
 * `npm run package`: one archive that starts on a computer without Node, and the manifest that tells installed
 * copies of it. Both go into the update feed as they are. On macOS this makes an application bundle.
 */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

import { BUILD } from '../shared/build.ts';

/**
 * This file lies in `tools`, so the second `dirname` gives the project's root.
 */
const root = dirname(dirname(fileURLToPath(import.meta.url)));
const out = join(root, 'dist', 'package');
const onMac = process.platform === 'darwin';
const name = `Zorvaline-${BUILD.version}-${onMac ? 'mac' : process.platform}-${process.arch}`;

// Stops before the build and before the old package is deleted.
if (process.platform === 'win32') {
  console.error('No package can be made on Windows yet: the program has no launcher there.');
  process.exit(1);
}
const run = (command: string, ...args: string[]) =>
  execFileSync(command, args, { cwd: root, stdio: 'inherit' });

// Must come first: `putProgram` copies what this build leaves in `dist/main` and `dist/renderer`.
run(process.execPath, 'tools/build.mjs', 'main', 'renderer');
// Clears the last run's files, so none of them gets into this archive. `putProgram` creates the
// folder again with its recursive `mkdirSync`.
rmSync(out, { recursive: true, force: true });
const archive = onMac ? packMac() : packLinux();
const manifest = join(out, onMac ? 'latest-mac.yml' : 'latest-linux.yml');
writeFileSync(manifest, describeRelease(archive));
console.log(`${archive}\n${manifest}`);

function packLinux(): string {
  const folder = join(out, 'Zorvaline');
  putProgram(folder);
  // `$0` is followed through links with `readlink -f`, so a link to the launcher placed elsewhere
  // still finds the program's folder.
  writeFileSync(join(folder, 'zorvaline'), launcher('$(dirname "$(readlink -f "$0")")', '$HOME/.cache'), {
    mode: 0o755,
  });
  const file = join(out, `${name}.tar.gz`);
  // `-C` makes the paths in the archive begin with `Zorvaline/`. The owner is set to 0 so that the
  // builder's own user number is not packed.
  run('tar', '-czf', file, '-C', out, '--owner=0', '--group=0', 'Zorvaline');
  return file;
}

function packMac(): string {
  const contents = join(out, 'Zorvaline.app', 'Contents');
  putProgram(join(contents, 'Resources', 'app'));
  // Not recursive: `Contents` exists by now because `putProgram` has made the folders below it.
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
  const bundle = dirname(contents);
  // Signs last, since a file changed afterwards would break the signature. The identity `-` makes
  // an ad-hoc signature, which needs no certificate.
  run('codesign', '--force', '--deep', '--sign', '-', bundle);
  const file = join(out, `${name}.zip`);
  // `--keepParent` puts the bundle's folder itself into the archive, not just its contents.
  run('ditto', '-c', '-k', '--keepParent', bundle, file);
  return file;
}

/** The program's files beside their runtime; `findInstallation` knows them by name. */
function putProgram(folder: string): void {
  mkdirSync(join(folder, 'runtime'), { recursive: true });
  // The Node that runs this script becomes the runtime, so the archive fits only this system and
  // processor.
  cpSync(process.execPath, join(folder, 'runtime', 'node'));
  copyLibatomic(join(folder, 'runtime'));
  for (const half of ['main', 'renderer']) {
    cpSync(join(root, 'dist', half), join(folder, 'dist', half), { recursive: true });
  }
  // `type: module` lets Node read the built `.js` files as ES modules.
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ type: 'module', packaged: true }));
  copyLicenses(join(folder, 'licenses'));
}

/** The one library that the runtime asks for and that not every desktop has. */
function copyLibatomic(folder: string): void {
  if (onMac) return;
  const needed = execFileSync('ldd', [process.execPath], { encoding: 'utf8' });
  // `ldd` prints a line such as `libatomic.so.1 => /usr/lib/libatomic.so.1 (0x…)`, of which the
  // path is taken. No match means that there is nothing to copy.
  const library = /libatomic\.so\.1 => (\/\S+)/.exec(needed)?.[1];
  // The path is often a link to a numbered file. `dereference` copies the library itself under the
  // name the runtime asks for.
  if (library) cpSync(library, join(folder, 'libatomic.so.1'), { dereference: true });
}

function copyLicenses(folder: string): void {
  const { packages }: { packages: Record<string, { dev?: boolean }> } = JSON.parse(
    readFileSync(join(root, 'package-lock.json'), 'utf8'),
  );
  mkdirSync(folder);
  for (const [place, { dev }] of Object.entries(packages)) {
    // Leaves out development packages, the project's own entry, whose key is empty, and packages
    // that are in the lock file but not installed here, such as those for other systems.
    if (dev || !place || !existsSync(join(root, place))) continue;
    const text = readdirSync(join(root, place)).find((file) => /^(licen[sc]e|ofl|copying)/i.test(file));
    const title = place.slice(place.lastIndexOf('node_modules/') + 13).replace('/', '-');
    if (text) cpSync(join(root, place, text), join(folder, `${title}.txt`));
  }
}

/**
 * Both arguments are pieces of shell code that are worked out on the user's computer, not here.
 * The escaped `\${` likewise reaches the script as it is. `exec` replaces the shell, so signals
 * and the exit code are those of the program itself.
 */
function launcher(folder: string, caches: string): string {
  return `#!/bin/sh
app=${folder}
export NODE_COMPILE_CACHE="\${XDG_CACHE_HOME:-${caches}}/zorvaline"
export LD_LIBRARY_PATH="$app/runtime\${LD_LIBRARY_PATH:+:$LD_LIBRARY_PATH}"
exec "$app/runtime/node" --enable-source-maps --report-exclude-env "$app/dist/main/main.js" "$@"
`;
}

/**
 * Cutting off `out` and the slash after it leaves the bare file name as the `url`. Hash and size
 * come from the same bytes, so they agree with each other.
 */
function describeRelease(file: string): string {
  const content = readFileSync(file);
  return `version: ${BUILD.version}
files:
  - url: ${file.slice(out.length + 1)}
    sha512: ${createHash('sha512').update(content).digest('base64')}
    size: ${content.length}
`;
}
