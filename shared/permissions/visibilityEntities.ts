import type { PermissionGroup, WrittenPermissionCode } from './written.ts';

/** A kind of record of which a person sees either everybody's or only their own. */
export type VisibilityEntity = {
  readonly key: string;
  readonly group: PermissionGroup;
  readonly noun: string;
  /** Holding any of these already opens the person's own records. "audit.view" opens those of which an auditor only reads reports. */
  readonly base: readonly WrittenPermissionCode[];
  /** Who counts as the owner, in words. */
  readonly owner: string;
};

const ENTITIES = [
  {
    key: 'dashboard',
    group: 'Dashboard',
    noun: 'dashboard figures',
    base: ['dashboard.view'],
    owner: 'the sales and payments they took',
  },
  {
    key: 'sale',
    group: 'Sales',
    noun: 'sales, returns and held sales',
    base: ['sale.view', 'pos.use', 'sale.create'],
    owner: 'the cashier',
  },
  {
    key: 'payment',
    group: 'Sales',
    noun: 'payments received on account',
    base: ['sale.view', 'customer.view', 'customer.credit'],
    owner: 'who took the payment',
  },
  {
    key: 'invoice',
    group: 'Sales',
    noun: 'invoices and quotes',
    base: ['invoice.view'],
    owner: 'who wrote it',
  },
  { key: 'delivery', group: 'Sales', noun: 'deliveries', base: ['sale.view'], owner: 'who booked it' },
  {
    key: 'shift',
    group: 'Cash',
    noun: 'cash shifts and their reports',
    base: ['cash.shift', 'cash.shift.any', 'audit.view'],
    owner: 'the cashier on the shift',
  },
  {
    key: 'giftcard',
    group: 'Customers',
    noun: 'gift cards and gift card batches',
    base: ['customer.view', 'loyalty.manage'],
    owner: 'who issued them',
  },
  {
    key: 'appointment',
    group: 'Customers',
    noun: 'appointments',
    base: ['customer.view'],
    owner: 'the staff member booked',
  },
  { key: 'expense', group: 'Expenses', noun: 'expenses', base: ['expense.view'], owner: 'who recorded it' },
  {
    key: 'requisition',
    group: 'Expenses',
    noun: 'expense requests',
    base: ['expense.view', 'expense.request', 'expense.approve'],
    owner: 'who asked',
  },
  {
    key: 'purchase',
    group: 'Purchasing',
    noun: 'purchase orders, receipts and supplier returns',
    base: ['purchase.view'],
    owner: 'who raised it',
  },
  {
    key: 'stock',
    group: 'Inventory',
    noun: 'stock transfers and counts',
    base: ['inventory.view', 'inventory.transfer', 'inventory.count'],
    owner: 'who made it',
  },
  {
    key: 'laundry',
    group: 'Laundry',
    noun: 'laundry tickets',
    base: ['laundry.use', 'audit.view'],
    owner: 'who took the ticket',
  },
  {
    key: 'repair',
    group: 'Repair',
    noun: 'repair jobs',
    base: ['repair.use', 'repair.technician', 'audit.view'],
    owner: 'the technician (unassigned jobs are open to all)',
  },
  {
    key: 'atelier',
    group: 'Atelier',
    noun: 'bespoke orders',
    base: ['atelier.use'],
    owner: 'the sales representative',
  },
  {
    key: 'project',
    group: 'Projects',
    noun: 'projects',
    base: ['project.view'],
    owner: 'the project manager, or anyone working on it',
  },
  {
    key: 'crm',
    group: 'CRM',
    noun: 'leads and their activity',
    base: ['crm.view'],
    owner: 'the lead owner',
  },
  { key: 'cheque', group: 'Cheques', noun: 'cheques', base: ['cheque.view'], owner: 'who recorded it' },
  {
    key: 'leave',
    group: 'HR',
    noun: 'leave requests',
    base: ['leave.approve', 'hr.view'],
    owner: 'the person on leave, or their manager',
  },
  {
    key: 'performance',
    group: 'HR',
    noun: 'goals and reviews',
    base: ['performance.manage'],
    owner: 'the person reviewed, or their reviewer',
  },
  {
    key: 'audit',
    group: 'Administration',
    noun: 'audit log entries',
    base: ['audit.view'],
    owner: 'who did it',
  },
] as const satisfies readonly VisibilityEntity[];

export type VisibilityEntityKey = (typeof ENTITIES)[number]['key'];
type Row = VisibilityEntity & { readonly key: VisibilityEntityKey };

export const VISIBILITY_ENTITIES: readonly Row[] = ENTITIES;

export const VISIBILITY_BY_KEY: ReadonlyMap<string, Row> = new Map(ENTITIES.map((row) => [row.key, row]));
