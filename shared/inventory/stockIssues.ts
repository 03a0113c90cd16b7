import type { PermissionCode } from '../permissions/catalog.ts';

/** Any one of them lets a person see stock issues. */
export const ISSUE_PERMISSIONS = [
  'inventory.issue.request',
  'inventory.issue.approve',
  'inventory.issue.issue',
  'inventory.issue.receive',
] as const satisfies readonly PermissionCode[];
