import { salesCash } from './cash.ts';

export const sales = {
  ...salesCash,
} as const;
