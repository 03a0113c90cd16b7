// Bundles the halves of the program that are named: "main" into dist/main, "renderer" into dist/renderer.
import { join } from 'node:path';
import { rolldown } from 'rolldown';
import { build } from 'vite';
import { root } from './setup.mjs';

const halves = process.argv.slice(2);

async function buildMain() {
  const bundle = await rolldown({
    cwd: root,
    // The inspector is a program of its own, which the main process starts beside itself.
    input: { main: 'main/main.ts', inspector: 'main/services/backups/inspector.ts' },
    platform: 'node',
  });
  await bundle.write({
    dir: join(root, 'dist', 'main'),
    cleanDir: true,
    entryFileNames: '[name].js',
    chunkFileNames: '[name]-[hash].js',
    sourcemap: true,
  });
  await bundle.close();
}

const buildRenderer = () => build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });

await Promise.all([halves.includes('main') && buildMain(), halves.includes('renderer') && buildRenderer()]);
