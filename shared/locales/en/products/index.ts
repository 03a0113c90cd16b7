import { productLists } from './lists.ts';
import { priceRule } from './priceRule.ts';

export const products = { ...productLists, ...priceRule } as const;
