import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, type Manifest, type ManifestChunk } from 'vite';

import type { BenchRow } from './bench.ts';

/** What every window loads before any page's own part. */
export async function benchScripts(): Promise<BenchRow[]> {
  const outDir = mkdtempSync(join(tmpdir(), 'renderer-'));
  try {
    const configFile = resolve(import.meta.dirname, '../../vite.config.ts');
    await build({ configFile, logLevel: 'error', build: { outDir, manifest: 'manifest.json' } });
    const manifest: Manifest = JSON.parse(readFileSync(join(outDir, 'manifest.json'), 'utf8'));
    const files = new Set<string>();
    const follow = ({ file, imports = [] }: ManifestChunk) => {
      if (files.has(file)) return;
      files.add(file);
      for (const name of imports) follow(manifest[name]!);
    };
    // It takes the splash and the texts along.
    follow(Object.values(manifest).find(({ name }) => name === 'program')!);
    const bytes = [...files].reduce(
      (sum, file) => sum + gzipSync(readFileSync(join(outDir, file))).length,
      0,
    );
    return [{ name: 'scripts of the main page, compressed', value: bytes / 1000, unit: 'KB', limit: 300 }];
  } finally {
    rmSync(outDir, { recursive: true, force: true });
  }
}
