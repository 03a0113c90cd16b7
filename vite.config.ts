import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { DOCUMENT_FONTS_FILE } from './shared/printing/fallbackFonts.ts';
import { textsAsJson } from './tools/textsAsJson.ts';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const splash = new Set<string>();
const program = new Set<string>();

/** Notes what the splash and then the first screen need: a file each, however many pages share parts of them. */
function noteFirstFiles(): Plugin {
  return {
    name: 'note-first-files',
    apply: 'build',
    buildEnd() {
      const reach = (id: string, files: Set<string>) => {
        if (files.has(id)) return;
        files.add(id);
        for (const next of this.getModuleInfo(id)?.importedIds ?? []) reach(next, files);
      };
      reach(at('renderer/start.ts'), splash);
      reach(at('renderer/main.tsx'), program);
    },
  };
}

/** The page asks for the program at once, not only when the splash has run. */
function fetchProgramEarly(): Plugin {
  return {
    name: 'fetch-program-early',
    apply: 'build',
    transformIndexHtml: (_page, { bundle = {} }) => {
      const program = Object.values(bundle).find((file) => file.type === 'chunk' && file.name === 'program');
      if (program?.type !== 'chunk') return [];
      return [
        ...[program.fileName, ...program.imports].map((file) => ({
          rel: 'modulepreload',
          href: `./${file}`,
        })),
        ...[...(program.viteMetadata?.importedCss ?? [])].map((file) => ({
          rel: 'preload',
          as: 'style',
          href: `./${file}`,
        })),
      ].map((attrs) => ({ tag: 'link', attrs: { ...attrs, crossorigin: true }, injectTo: 'head' as const }));
    },
  };
}

export default defineConfig({
  root: at('renderer'),
  base: './',
  plugins: [react(), textsAsJson({ withoutKeys: true }), noteFirstFiles(), fetchProgramEarly()],
  build: {
    outDir: at('dist/renderer'),
    emptyOutDir: true,
    // The content security policy allows no data: fonts, and preload tags are the browser's own by now.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    // Pages come from this computer's own disk.
    chunkSizeWarningLimit: 5000,
    rolldownOptions: {
      input: { index: at('renderer/index.html'), documentFonts: at('renderer/theme/documentFonts.css') },
      output: {
        assetFileNames: ({ names }) =>
          names.includes('documentFonts.css') ? DOCUMENT_FONTS_FILE : 'assets/[name]-[hash][extname]',
        codeSplitting: {
          groups: [
            { name: 'splash', test: (id) => splash.has(id), priority: 3 },
            // The texts grow with every domain; they are fetched beside the program while the splash shows.
            { name: 'english', test: /\/shared\/locales\/en\//, priority: 2 },
            { name: 'program', test: (id) => program.has(id), priority: 1 },
          ],
        },
      },
    },
  },
});
