import type { CatalogueLoader } from '../i18n/catalogues.ts';
import type { Texts } from './texts.ts';

function machineTranslated(
  language: string,
  load: () => Promise<{ texts: Texts }>,
): [string, CatalogueLoader] {
  const loader: CatalogueLoader = async () => {
    const { texts } = await load();
    return { messages: new Map(Object.entries(texts)), meta: { language, machine_translated: true } };
  };
  return [language, loader];
}

/**
 * The languages other than English whose texts ship with the program, each read only when somebody needs it.
 * A language of the language list that is not here yet speaks English and the shop's own wording.
 */
export const SHIPPED: ReadonlyMap<string, CatalogueLoader> = new Map([
  machineTranslated('fr', () => import('./fr/index.ts')),
]);
