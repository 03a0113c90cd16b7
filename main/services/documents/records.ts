import type { SavedFileResult } from '../../platform/records.ts';

/** Where a finished document goes besides a printer. */
export interface DocumentAnswers {
  /** With `inline`, the file itself. */
  'documents.pdf': SavedFileResult | { name: string; base64: string };
  /** "sheet": the system asked where to; "folder": the file waits in its folder. */
  'documents.share': { shared: 'sheet' | 'folder'; path: string };
}

/** What a receipt's barcode or QR code carries, and why it prints as text, if it does. */
export type ReceiptCodeCheck = { value: string; problem: string | null };

export type ReceiptPreview = { html: string; code: ReceiptCodeCheck };
