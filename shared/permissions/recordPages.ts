import type { VisibilityEntityKey } from './visibilityEntities.ts';

/** Pages that show one record by its id, and may be closed for somebody who sees only their own. */
export const RECORD_PAGES = {
  sales: { entity: 'sale', channel: 'sales.get' },
  purchases: { entity: 'purchase', channel: 'purchasing.get' },
  invoices: { entity: 'invoice', channel: 'invoices.get' },
  atelier: { entity: 'atelier', channel: 'atelier.order' },
  repair: { entity: 'repair', channel: 'repair.get' },
} as const satisfies Record<string, { entity: VisibilityEntityKey; channel: string }>;

export type RecordPage = keyof typeof RECORD_PAGES;
