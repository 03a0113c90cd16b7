import { adjust } from './adjust.ts';
import { batches } from './batches.ts';
import { conversions } from './conversions.ts';
import { counts } from './counts.ts';
import { history } from './history.ts';
import { movements } from './movements.ts';
import { page } from './page.ts';
import { pharmacy } from './pharmacy.ts';
import { transfers } from './transfers.ts';

export const inventory = {
  ...adjust,
  ...movements,
  ...page,
  ...transfers,
  ...counts,
  ...batches,
  ...pharmacy,
  ...conversions,
  ...history,
} as const;
