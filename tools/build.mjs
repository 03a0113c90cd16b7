// Bundles the halves of the program that are named: "main" into dist/main, "renderer" into dist/renderer.
import { copyFileSync, globSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { rolldown } from 'rolldown';
import { build } from 'vite';
import { root } from './setup.mjs';
import { inAscii, textsAsJson } from './textsAsJson.ts';

const halves = process.argv.slice(2);

// The test runner sets "test", and the same bundle would then start as people's program with React's slow development
// build in it.
process.env.NODE_ENV = 'production';

/** Spares the main process 5 MB, and each of its workers some. */
const sourceInAscii = {
  name: 'source-in-ascii',
  generateBundle(_, files) {
    for (const file of Object.values(files)) if (file.code) file.code = inAscii(file.code);
  },
};

async function bundleForNode(folder, input) {
  const bundle = await rolldown({
    cwd: root,
    input,
    platform: 'node',
    plugins: [textsAsJson({ inFiles: true }), sourceInAscii],
  });
  await bundle.write({
    dir: join(root, 'dist', folder),
    cleanDir: true,
    entryFileNames: '[name].js',
    chunkFileNames: '[name]-[hash].js',
    sourcemap: true,
    comments: false,
  });
  await bundle.close();
}

async function buildMain() {
  // The main process loads a language by the name of its file, when it is first needed.
  const languages = globSync('*/index.ts', { cwd: join(root, 'shared', 'locales') })
    .map((file) => dirname(file))
    .filter((language) => language !== 'en')
    .map((language) => [`locales/${language}`, `shared/locales/${language}/index.ts`]);
  await bundleForNode('main', {
    main: 'main/main.ts',
    // Runs as a child process.
    inspector: 'main/services/backups/inspector.ts',
    ...Object.fromEntries(languages),
  });
  // A bundle of its own: sharing the services with it would split the main bundle into many files and slow the start.
  await bundleForNode('main/reads', { worker: 'main/host/longReads/worker.ts' });
  // The child process that prints on Windows. Its PDF renderer looks for its WebAssembly beside the bundle.
  await bundleForNode('main/spooler', { child: 'main/host/printing/windows/child.ts' });
  copyFileSync(
    join(root, 'node_modules', '@hyzyla', 'pdfium', 'dist', 'pdfium.wasm'),
    join(root, 'dist', 'main', 'spooler', 'pdfium.wasm'),
  );
}

const buildRenderer = () => build({ configFile: join(root, 'vite.config.ts'), logLevel: 'warn' });

await Promise.all([halves.includes('main') && buildMain(), halves.includes('renderer') && buildRenderer()]);
