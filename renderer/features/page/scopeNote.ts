import type { VisibilityEntityKey } from '../../../shared/permissions/visibilityEntities.ts';

/** Whose visibility decides what the list of a page holds, by the first part of its address, or the first two. */
export const LISTED: ReadonlyMap<string, VisibilityEntityKey> = new Map<string, VisibilityEntityKey>([
  ['sales', 'sale'],
  ['payments', 'payment'],
  ['invoices', 'invoice'],
  ['deliveries', 'delivery'],
  ['cash', 'shift'],
  ['gift-cards', 'giftcard'],
  ['appointments', 'appointment'],
  ['expenses', 'expense'],
  ['approvals', 'requisition'],
  ['purchases', 'purchase'],
  ['inventory/transfers', 'stock'],
  ['inventory/counts', 'stock'],
  ['laundry', 'laundry'],
  ['repair', 'repair'],
  ['atelier', 'atelier'],
  ['projects', 'project'],
  ['crm', 'crm'],
  ['cheques', 'cheque'],
  ['audit', 'audit'],
]);

/** Pages under such a route, and tabs of them, that show or work on everybody's records. */
export const OPEN_TO_ALL: ReadonlySet<string> = new Set([
  '/atelier/measurements',
  '/atelier/scan',
  '/atelier/groups',
  '/cheques?tab=banks',
  '/crm?tab=segments',
  '/crm?tab=campaigns',
  '/expenses?tab=budgets',
  '/laundry/services',
  '/laundry?tab=runs',
  '/repair/technicians',
]);
