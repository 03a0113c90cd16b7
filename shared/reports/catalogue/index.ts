/*
 * Joins the reports of each area into one catalogue, and keeps apart the links that open a screen
 * of their own. The access rules filter both lists by module and permission, while lookup by key
 * covers the reports alone.
 */
import type { ReportDefinition, ReportLink } from '../report.ts';
import { FASHION_REPORTS } from './fashion.ts';
import { FINANCE_REPORTS } from './finance.ts';
import { HR_REPORTS } from './hr.ts';
import { INVENTORY_REPORTS } from './inventory.ts';
import { OPERATIONS_REPORTS } from './operations.ts';
import { PURCHASING_REPORTS } from './purchasing.ts';
import { SALES_REPORTS } from './sales.ts';

/** In the order of every list of reports. Each has its query under the same key in `main/services/reports/queries/`. */
export const REPORT_DEFINITIONS: readonly ReportDefinition[] = [
  ...SALES_REPORTS,
  ...FINANCE_REPORTS,
  ...INVENTORY_REPORTS,
  ...PURCHASING_REPORTS,
  ...OPERATIONS_REPORTS,
  ...FASHION_REPORTS,
  ...HR_REPORTS,
];

/**
 * Has no module, so the permission alone decides who is offered it.
 */
export const REPORT_LINKS: readonly ReportLink[] = [
  {
    key: 'activity_log',
    title: 'Activity Log',
    group: 'Operations',
    description: 'Who did what and when: sign-ins, sales, voids, refunds and every change, on its own screen',
    permission: 'audit.view',
    route: '/audit',
    keywords: ['activity log', 'audit', 'audit trail', 'history', 'who changed'],
  },
];

/**
 * Gives undefined for an unknown key and for a link such as 'activity_log'.
 */
export function findReport(key: string): ReportDefinition | undefined {
  return REPORT_DEFINITIONS.find((report) => report.key === key);
}
