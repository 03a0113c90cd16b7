import type { PermissionCode } from './catalog.ts';

/** Whoever holds one of these sees what other people are paid. */
export const SEES_PAY: readonly PermissionCode[] = [
  'payroll.view',
  'payroll.run',
  'workforce.manage',
  'hr.sensitive',
];
