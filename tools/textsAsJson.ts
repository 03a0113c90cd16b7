import { pathToFileURL } from 'node:url';
import type { Plugin } from 'vite';

const INDEX = /\/shared\/locales\/\w+\/index\.ts$/;

/**
 * Bundles each language's texts as one JSON string. A start waits for them, and parsing JSON is several times quicker
 * than compiling hundreds of object literals and spreading them into one.
 */
export function textsAsJson() {
  return {
    name: 'texts-as-json',
    apply: 'build',
    async load(id: string) {
      if (!INDEX.test(id.replaceAll('\\', '/'))) return null;
      // Resolved at run time, so that Vite does not bundle the texts into its own configuration.
      const exported = Object.entries(await import(pathToFileURL(id).href));
      return exported
        .map(
          ([name, texts]) => `export const ${name} = JSON.parse(${JSON.stringify(JSON.stringify(texts))});`,
        )
        .join('\n');
    },
  } satisfies Plugin;
}
