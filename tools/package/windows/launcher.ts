/*
 * Builds the Windows launcher from `launcher.c`, with an icon and version details inside.
 * `buildLauncher` writes an icon file and a resource script into a work folder, has them compiled
 * to `resources.o`, and then links that with the C source. The order is fixed, since each tool
 * reads what the step before it wrote.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { installSystemPackages, isOnPath } from '../../setup.mjs';

const COMPILER = 'x86_64-w64-mingw32-gcc';
const RESOURCES = 'x86_64-w64-mingw32-windres';

/** Compiles Zorvaline.exe, with the program's icon, on any system that has the cross compiler. */
export function buildLauncher(file: string, version: string, icon: string): void {
  if (!isOnPath(COMPILER)) {
    installSystemPackages(['gcc-mingw-w64-x86-64'], 'The Windows launcher needs a compiler.');
  }
  // Lies beside the result and is removed only after success, so a failed compilation leaves its
  // inputs there to look at.
  const work = `${file}.work`;
  mkdirSync(work, { recursive: true });
  writeFileSync(join(work, 'icon.ico'), asIcon(readFileSync(icon)));
  writeFileSync(join(work, 'launcher.rc'), describe(version));
  // Runs in `work` because the script names `icon.ico` without a folder.
  execFileSync(RESOURCES, ['launcher.rc', 'resources.o'], { cwd: work });
  execFileSync(COMPILER, [
    ...['-O2', '-s', '-municode', '-mwindows', '-static', '-Wall', '-Werror', '-o', file],
    ...[join(import.meta.dirname, 'launcher.c'), join(work, 'resources.o')],
  ]);
  rmSync(work, { recursive: true });
}

/** An icon file may hold one PNG of 256 × 256, which it calls 0 × 0. */
function asIcon(png: Buffer): Buffer {
  // 6 bytes of file header and 16 for the single entry. The width and height at 6 and 7 stay 0,
  // and the picture begins at 22, right after the head.
  const head = Buffer.alloc(22);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(1, 4);
  head.writeUInt16LE(1, 10);
  head.writeUInt16LE(32, 12);
  head.writeUInt32LE(png.length, 14);
  head.writeUInt32LE(head.length, 18);
  return Buffer.concat([head, png]);
}

function describe(version: string): string {
  // Windows wants four numbers: `1.4.2` becomes `1,4,2,0`, and `2.0.1-beta` becomes `2,0,1,0`. The
  // text in `ProductVersion` keeps the version as written.
  const numbers = [...version.split('.').map((part) => Number.parseInt(part, 10) || 0), 0, 0, 0, 0];
  return `1 ICON "icon.ico"
1 VERSIONINFO
FILEVERSION ${numbers.slice(0, 4).join(',')}
PRODUCTVERSION ${numbers.slice(0, 4).join(',')}
BEGIN
  BLOCK "StringFileInfo"
  BEGIN
    BLOCK "040904B0"
    BEGIN
      VALUE "FileDescription", "Zorvaline"
      VALUE "ProductName", "Zorvaline"
      VALUE "ProductVersion", "${version}"
    END
  END
  BLOCK "VarFileInfo"
  BEGIN
    VALUE "Translation", 0x409, 1200
  END
END
`;
}
