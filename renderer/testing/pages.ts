import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { build, preview } from 'vite';
import { pauseBeforeEnter } from '../../main/testing/pauseBeforeEnter.ts';
import { openBrowser } from './browser.ts';

/** The gallery of the kit, for tests of what a person does with its controls. */
export const openGallery = () => openPages('gallery/gallery.html');

/** A page of this folder's neighbours in a headless browser. */
export async function openPages(name: string) {
  const outDir = await mkdtemp(join(tmpdir(), 'pages-'));
  const page = resolve(import.meta.dirname, '..', name);
  // Built once: a development server would hand every page its hundred modules one by one.
  await build({ logLevel: 'error', build: { outDir, minify: false, rolldownOptions: { input: page } } });
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0, open: false } });
  const browser = await openBrowser();
  const address = `${server.resolvedUrls?.local[0]}${name}`;

  return {
    /** A fresh page in the given look, such as "section=fields&lang=ar". */
    async open(look = '', size = { width: 1280, height: 900 }) {
      const page = await browser.newPage();
      pauseBeforeEnter(page);
      await page.setViewport(size);
      await page.goto(`${address}?${look}`);
      await page.waitForSelector('main');
      return page;
    },
    async close() {
      await browser.close();
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}

export type Pages = Awaited<ReturnType<typeof openPages>>;
