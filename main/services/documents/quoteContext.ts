import type { PaperSize } from '../../../shared/settings/receipt.ts';
import type { Invoice, InvoiceItem } from '../quotes/records.ts';
import type { Letterhead } from './letterhead.ts';

/** All that the quote's document and e-mail are rendered from. */
export type DocumentContext = Letterhead & {
  invoice: Pick<Invoice, 'invoice_no' | 'effective_status' | 'issue_date' | 'valid_until' | 'note'> &
    Pick<Invoice, 'subtotal' | 'discount_total' | 'tax_total' | 'total' | 'receipt_no' | 'cancel_reason'>;
  items: (Pick<InvoiceItem, 'name' | 'sku' | 'note' | 'quantity' | 'unit_price' | 'discount_amount'> &
    Pick<InvoiceItem, 'tax_rate' | 'tax_amount' | 'line_total'>)[];
  customer: { name: string; phone?: string | null; email?: string | null; address?: string | null };
  preparedBy: string | null;
  paper: PaperSize;
  /** Of the sale that the quote became. `returned` is what goods that came back took off its balance. */
  payment: { paid: number; balance: number; returned: number; due_date: string | null } | null;
};
