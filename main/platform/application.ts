import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { BUILD } from '../../shared/build.ts';

export const PRODUCT_NAME = 'Zorvaline';

/** The folder that holds package.json: the sources and the bundle in dist/ both find it on their way up. */
export const applicationRoot = findApplicationRoot(import.meta.dirname);

const manifest: { packaged?: boolean } = JSON.parse(
  readFileSync(join(applicationRoot, 'package.json'), 'utf8'),
);

export const applicationVersion = BUILD.version;

/** An installed build; the packaging writes `"packaged": true` into the package.json that it ships. */
export const isPackaged = manifest.packaged === true;

function findApplicationRoot(start: string): string {
  for (let folder = start; ; folder = dirname(folder)) {
    if (existsSync(join(folder, 'package.json'))) return folder;
    if (folder === dirname(folder)) throw new Error(`No package.json above ${start}`);
  }
}
