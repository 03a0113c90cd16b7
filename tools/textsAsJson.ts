import { pathToFileURL } from 'node:url';
import { gzipSync } from 'node:zlib';

import type { Plugin } from 'vite';
import type { Texts } from '../shared/locales/texts.ts';

const INDEX = /\/shared\/locales\/(\w+)\/index\.ts$/;

/**
 * Bundles each language's texts as one JSON string. A start waits for them, and parsing JSON is several times quicker
 * than compiling hundreds of object literals and spreading them into one.
 *
 * `withoutKeys` leaves the keys of the translations to the English file, which every window has, and makes a map of
 * them. It also compresses them, since a window's files pass through the main process and a pipe: a start in another
 * language then fetches a fifth.
 */
export function textsAsJson({ withoutKeys = false, inFiles = false } = {}) {
  return {
    name: 'texts-as-json',
    apply: 'build',
    async load(id: string) {
      const language = INDEX.exec(id.replaceAll('\\', '/'))?.[1];
      if (!language) return null;
      // Resolved at run time, so that Vite does not bundle the texts into its own configuration.
      const read = (file: string | URL): Promise<Record<string, Texts>> => import(String(file));
      const file = pathToFileURL(id);
      const exported = await read(file);
      if (withoutKeys && language !== 'en') {
        const { EN } = await read(new URL('../en/index.ts', file));
        return inOrder(Object.keys(EN!), exported.texts!);
      }
      const lines = Object.entries(exported).map(([name, texts]) => {
        if (!inFiles) return `export const ${name} = ${asJson(texts)};`;
        const asset = this.emitFile({
          type: 'asset',
          name: `${language}.json`,
          source: JSON.stringify(texts),
        });
        return `export const ${name} = JSON.parse(readFileSync(new URL(import.meta.ROLLUP_FILE_URL_${asset}), 'utf8'));`;
      });
      return [...(inFiles ? [`import { readFileSync } from 'node:fs';`] : []), ...lines].join('\n');
    },
  } satisfies Plugin;
}

const asJson = (value: unknown) => `JSON.parse(${JSON.stringify(inAscii(JSON.stringify(value)))})`;

/**
 * Source or JSON with other characters as escapes. The engine keeps it whole, and takes two bytes for every character
 * of a text that has a single one beyond Latin. Texts in another alphabet are shorter as they are.
 */
export function inAscii(text: string): string {
  const escaped = text.replaceAll(
    /[^\0-\x7f]/g,
    (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
  return escaped.length < 2 * text.length ? escaped : text;
}

/** In the order of the English keys, with 0 for a text that is missing. */
const inOrder = (keys: readonly string[], texts: Texts) => `
  import { EN } from '../en/index.ts';
  async function unpack() {
    const binary = atob('${packed(keys.map((key) => texts[key] ?? 0))}');
    // A loop, because a start waits for it: a callback for every byte takes ten times as long.
    const packed = new Uint8Array(binary.length);
    for (let at = 0; at < binary.length; at++) packed[at] = binary.charCodeAt(at);
    const unpacked = new Blob([packed]).stream().pipeThrough(new DecompressionStream('gzip'));
    const translated = await new Response(unpacked).json();
    return new Map(Object.keys(EN).flatMap((key, at) => (translated[at] ? [[key, translated[at]]] : [])));
  }
  export const texts = unpack();`;

const packed = (value: unknown) => gzipSync(JSON.stringify(value), { level: 9 }).toString('base64');
