/*
 * Joins the inventory texts of the neighbouring modules into one flat object. The keys carry their
 * full path, such as 'inventory.counts.title', so nothing is nested or prefixed here.
 */
import { adjust } from './adjust.ts';
import { batches } from './batches.ts';
import { conversions } from './conversions.ts';
import { counts } from './counts.ts';
import { history } from './history.ts';
import { issues } from './issues.ts';
import { movements } from './movements.ts';
import { page } from './page.ts';
import { pharmacy } from './pharmacy.ts';
import { transfers } from './transfers.ts';
import { warehouse } from './warehouse.ts';

/**
 * Where two groups hold the same key, the later spread wins and TypeScript reports nothing, so a
 * key should live in one group only. This matters most for 'movements', which makes keys under
 * 'inventory.history.' and 'inventory.issues.status.' and is spread before 'history' and 'issues'.
 */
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
  ...issues,
  ...warehouse,
} as const;
