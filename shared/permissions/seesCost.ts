import type { PermissionCode } from './catalog.ts';

/** Whoever holds one of these sees what goods cost: they read profits, set costs, price work by them or buy. */
export const SEES_COST: readonly PermissionCode[] = [
  'reports.profit',
  'product.create',
  'product.edit',
  'product.import',
  'inventory.adjust',
  'production.manage',
  'atelier.manage',
  'purchase.view',
  'purchase.create',
];
