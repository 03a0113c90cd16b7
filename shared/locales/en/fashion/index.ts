import { fashionAgo } from './ago.ts';
import { fashionClient } from './client.ts';
import { workshop } from './workshop.ts';

export const fashion = {
  ...fashionAgo,
  ...fashionClient,
  ...workshop,
} as const;
