import type { PermissionCode } from '../permissions/catalog.ts';

/** Any one of them lets a person see stock issues. */
export const ISSUE_PERMISSIONS = [
  'inventory.issue.request',
  'inventory.issue.approve',
  'inventory.issue.issue',
  'inventory.issue.receive',
] as const satisfies readonly PermissionCode[];

/** Any one of them lets a person see which warehouses there are: kitchen staff ask a store, and somebody may only count. */
export const PLACE_PERMISSIONS = [
  'inventory.view',
  'inventory.count',
  ...ISSUE_PERMISSIONS,
] as const satisfies readonly PermissionCode[];
