import type { SavedFileResult } from '../../host/records.ts';

/** Where a finished document goes besides a printer. */
export interface DocumentAnswers {
  'documents.pdf': SavedFileResult;
  /** "sheet": the system asked where to; "folder": the file waits in its folder. */
  'documents.share': { shared: 'sheet' | 'folder'; path: string };
  'sales.receiptContact': ReceiptContact;
  'sales.sendReceipt': { queued: boolean; recipient: string };
}

export type ReceiptContact = {
  receipt_no: string;
  /** The receipt as plain text. */
  text: string;
  customer_name: string | null;
  phone: string | null;
  email: string | null;
  /** Digits only. */
  calling_code: string | null;
};
