import { productActions } from './actions.ts';
import { productEditors } from './editors.ts';
import { productForm } from './form.ts';
import { productLists } from './lists.ts';
import { productsPage } from './page.ts';
import { priceRule } from './priceRule.ts';

export const products = {
  ...productsPage,
  ...productActions,
  ...productForm,
  ...productEditors,
  ...productLists,
  ...priceRule,
} as const;
