import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

export default defineConfig({
  root: at('renderer'),
  base: './',
  plugins: [react()],
  build: {
    outDir: at('dist/renderer'),
    emptyOutDir: true,
    // The content security policy allows no data: fonts, and preload tags are the browser's own by now.
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    // Pages come from this computer's own disk.
    chunkSizeWarningLimit: 5000,
  },
});
