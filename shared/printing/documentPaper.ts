/** The documents whose paper a business chooses, besides the receipt itself. */
export const PRINTED_DOCUMENTS = [
  'kitchen',
  'service',
  'shift',
  'invoice',
  'stock_issue',
  'fashion',
] as const;

export type PrintedDocument = (typeof PRINTED_DOCUMENTS)[number];

/** A paper size, the receipt's paper, or the paper of whichever printer the document is sent to. */
export type DocumentPaper = 'receipt' | 'printer' | 58 | 80 | 'a4' | 'a5' | 'letter';

export const DEFAULT_DOCUMENT_PRINTING: Readonly<Record<PrintedDocument, DocumentPaper>> = {
  kitchen: 'printer',
  service: 'printer',
  shift: 'receipt',
  invoice: 'a4',
  stock_issue: 'a4',
  fashion: 'a5',
};

/** Where a print job without a printer goes. */
export const BROWSER_PRINTER = 'Browser print dialog';

/** Where a roll printer's driver really puts the print, in millimetres. */
export const PRINT_PLACEMENT_LIMITS = {
  left_offset: { min: 0, max: 20 },
  printable_width: { min: 30, max: 80 },
  step: 0.5,
} as const;
