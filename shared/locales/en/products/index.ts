import { productForm } from './form.ts';
import { productLists } from './lists.ts';
import { productsPage } from './page.ts';
import { priceRule } from './priceRule.ts';

export const products = { ...productsPage, ...productForm, ...productLists, ...priceRule } as const;
