import { fashionAgo } from './ago.ts';
import { workshop } from './workshop.ts';

export const fashion = {
  ...fashionAgo,
  ...workshop,
} as const;
