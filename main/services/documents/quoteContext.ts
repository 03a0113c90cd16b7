import type { PaperSize } from '../../../shared/settings/receipt.ts';
import type { InvoiceWithItems } from '../quotes/records.ts';
import type { Letterhead } from './letterhead.ts';

/** All that the quote's document and e-mail are rendered from. */
export type DocumentContext = Letterhead &
  InvoiceWithItems & {
    customer: { name: string; phone?: string | null; email?: string | null; address?: string | null };
    preparedBy: string | null;
    paper: PaperSize;
    /** Of the sale that the quote became. */
    payment: { paid: number; balance: number; due_date: string | null } | null;
  };
