import type { CatalogueLoader } from '../i18n/catalogues.ts';

/**
 * The languages other than English whose texts ship with the program, each read only when somebody needs it.
 * A language of the language list that is not here yet speaks English and the shop's own wording.
 */
export const SHIPPED: ReadonlyMap<string, CatalogueLoader> = new Map();
