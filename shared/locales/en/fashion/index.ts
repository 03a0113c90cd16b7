import { fashionAgo } from './ago.ts';
import { fashionAtelier } from './atelier.ts';
import { fashionClient } from './client.ts';
import { fashionGroups } from './groups.ts';
import { fashionScan } from './scan.ts';
import { fashionTender } from './tender.ts';
import { fashionWords } from './words.ts';
import { workshop } from './workshop.ts';

export const fashion = {
  ...fashionAgo,
  ...fashionGroups,
  ...fashionScan,
  ...fashionAtelier,
  ...fashionWords,
  ...fashionClient,
  ...fashionTender,
  ...workshop,
} as const;
