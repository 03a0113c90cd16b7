import { pathToFileURL } from 'node:url';
import type { Plugin } from 'vite';

const INDEX = /\/shared\/locales\/en\/index\.ts$/;

/**
 * Bundles the English texts as one JSON string. Both halves load them at every start, and parsing JSON is several
 * times quicker than compiling hundreds of object literals and spreading them into one.
 */
export function englishAsJson() {
  return {
    name: 'english-as-json',
    apply: 'build',
    async load(id: string) {
      if (!INDEX.test(id.replaceAll('\\', '/'))) return null;
      // Resolved at run time, so that Vite does not bundle the texts into its own configuration.
      const { EN } = await import(pathToFileURL(id).href);
      return `export const EN = JSON.parse(${JSON.stringify(JSON.stringify(EN))});`;
    },
  } satisfies Plugin;
}
