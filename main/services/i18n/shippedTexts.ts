import { createRequire } from 'node:module';
import { setImmediate } from 'node:timers/promises';

import { catalogueFor, registerCatalogue } from '../../../shared/i18n/catalogues.ts';
import { BUILTIN_CODES, primaryTag } from '../../../shared/i18n/languages.ts';
import { SHIPPED, shippedCatalogue } from '../../../shared/locales/shipped.ts';
import { applicationRoot } from '../../platform/application.ts';

const require = createRequire(import.meta.url);

/**
 * Loads a language's shipped texts the first time that they are needed. Synchronous, because receipts and messages
 * are written inside transactions. The bundle has one file for each language.
 */
export function loadShippedTexts(lang: string): void {
  const tag = primaryTag(lang);
  if (!SHIPPED.has(tag) || catalogueFor(tag)) return;
  const file = import.meta.url.endsWith('.ts')
    ? `shared/locales/${tag}/index.ts`
    : `dist/main/locales/${tag}.js`;
  try {
    const { messages, meta } = shippedCatalogue(tag, require(`${applicationRoot}/${file}`).texts);
    registerCatalogue(tag, messages, meta);
  } catch {
    // A damaged file must not cost the sale: the text is English, and the next use tries again.
  }
}

/**
 * For what is compared with the program's own texts in any language, such as the headings of a spreadsheet. Loads one
 * language at a time, so that sales go on.
 */
export async function loadAllShippedTexts(): Promise<void> {
  for (const code of BUILTIN_CODES) {
    if (catalogueFor(code)) continue;
    loadShippedTexts(code);
    await setImmediate();
  }
}
