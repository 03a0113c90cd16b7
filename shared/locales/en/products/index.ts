import { productLists } from './lists.ts';

export const products = { ...productLists } as const;
