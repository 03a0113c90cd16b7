import { fashionAgo } from './ago.ts';
import { fashionClient } from './client.ts';
import { fashionProduction } from './production.ts';
import { fashionTender } from './tender.ts';
import { fashionWorkers } from './workers.ts';
import { workshop } from './workshop.ts';

export const fashion = {
  ...fashionAgo,
  ...fashionClient,
  ...fashionProduction,
  ...fashionTender,
  ...fashionWorkers,
  ...workshop,
} as const;
