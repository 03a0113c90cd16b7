/** The printable width of each receipt paper. */
export const RECEIPT_ACROSS_MM = {
  '58': { mm: 48, roll: true, label: '58 mm roll' },
  '80': { mm: 72, roll: true, label: '80 mm roll' },
  a4: { mm: 210, roll: false, label: 'A4' },
  a5: { mm: 148, roll: false, label: 'A5' },
  letter: { mm: 215.9, roll: false, label: 'US Letter' },
} as const;
export type ReceiptPaper = keyof typeof RECEIPT_ACROSS_MM;

/** For rolls whose printer names no printable width. */
export const ROLL_PRINTABLE_MM = {
  '58': RECEIPT_ACROSS_MM['58'].mm,
  '80': RECEIPT_ACROSS_MM['80'].mm,
} as const;

/** What the side margins must leave to print on. */
export const RECEIPT_MIN_PRINTABLE_MM = 30;
