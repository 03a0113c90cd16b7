import { fashionAgo } from './ago.ts';
import { fashionClient } from './client.ts';
import { fashionTender } from './tender.ts';
import { workshop } from './workshop.ts';

export const fashion = {
  ...fashionAgo,
  ...fashionClient,
  ...fashionTender,
  ...workshop,
} as const;
