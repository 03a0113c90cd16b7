/*
 * Builds the renderer with Vite into a temporary folder, follows the manifest's imports from the
 * chunk named `program`, and adds up the gzipped sizes. The folder is removed even when the build
 * fails.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, type Manifest } from 'vite';

import type { BenchRow } from './bench.ts';

/** What every window loads before any page's own part; the English texts come beside the program's own script. */
export async function benchScripts(): Promise<BenchRow[]> {
  const outDir = mkdtempSync(join(tmpdir(), 'renderer-'));
  try {
    const configFile = resolve(import.meta.dirname, '../../vite.config.ts');
    await build({ configFile, logLevel: 'error', build: { outDir, manifest: 'manifest.json' } });
    const manifest: Manifest = JSON.parse(readFileSync(join(outDir, 'manifest.json'), 'utf8'));
    const sizes = new Map<string | undefined, number>();
    const follow = (key: string) => {
      // `imports` lists static imports only; what a chunk loads dynamically stands elsewhere in
      // the manifest and is not counted.
      const { name, file, imports = [] } = manifest[key]!;
      // The size is noted before the imports are followed, so a shared chunk counts once and a
      // circular import ends here.
      if (sizes.has(name)) return;
      sizes.set(name, gzipSync(readFileSync(join(outDir, file))).length / 1000);
      imports.forEach(follow);
    };
    follow(Object.keys(manifest).find((key) => manifest[key]?.name === 'program')!);
    const texts = sizes.get('english') ?? 0;
    const all = [...sizes.values()].reduce((sum, size) => sum + size, 0);
    return [
      { name: 'scripts of the main page, compressed', value: all - texts, unit: 'KB', limit: 300 },
      { name: 'English texts, compressed', value: texts, unit: 'KB', limit: 300 },
    ];
  } finally {
    rmSync(outDir, { recursive: true, force: true });
  }
}
