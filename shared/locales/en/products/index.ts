/*
 * Merges the product texts of the separate topic modules into one flat table of dotted keys.
 */
import { productActions } from './actions.ts';
import { productEditors } from './editors.ts';
import { productForm } from './form.ts';
import { productImport } from './import.ts';
import { productLabels } from './labels.ts';
import { productLists } from './lists.ts';
import { productModifiers } from './modifiers.ts';
import { productsPage } from './page.ts';
import { priceRule } from './priceRule.ts';

/**
 * Later spreads win: a key repeated in priceRule would silently replace the same key from
 * productsPage, so keep keys unique.
 */
export const products = {
  ...productsPage,
  ...productActions,
  ...productForm,
  ...productEditors,
  ...productImport,
  ...productLabels,
  ...productLists,
  ...productModifiers,
  ...priceRule,
} as const;
