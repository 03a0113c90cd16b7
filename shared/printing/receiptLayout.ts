import { THERMAL_FONT } from './pageCss.ts';

export const RECEIPT_FONTS = ['mono', 'mono_condensed', 'sans', 'sans_condensed', 'serif'] as const;

/** The blocks of a receipt, from top to bottom until the business orders them otherwise. */
export const RECEIPT_BLOCKS = [
  'logo',
  'business',
  'contact',
  'tax_id',
  'promo',
  'details',
  'customer',
  'items',
  'totals',
  'payments',
  'loyalty',
  'code',
  'extra_lines',
  'footer',
] as const;

/** What a layout may hide: whole blocks, and single things within them. */
export const RECEIPT_ELEMENTS = [
  ...RECEIPT_BLOCKS,
  'branch',
  'receipt_no',
  'timestamp',
  'cashier',
  'customer_contact',
  'item_prices',
  'subtotal',
  'discounts',
  'tax',
  'total',
  'payment_method',
  'change',
] as const;

export const RECEIPT_DESIGNS = ['classic', 'compact', 'modern', 'detailed'] as const;

export type ReceiptFont = (typeof RECEIPT_FONTS)[number];
export type ReceiptBlock = (typeof RECEIPT_BLOCKS)[number];
export type ReceiptElement = (typeof RECEIPT_ELEMENTS)[number];
export type ReceiptDesign = (typeof RECEIPT_DESIGNS)[number];

/** The block that each inner element prints in. "branch" has none: it prints although the contact block is hidden. */
export const PART_OF: Readonly<Partial<Record<ReceiptElement, ReceiptBlock>>> = {
  receipt_no: 'details',
  timestamp: 'details',
  cashier: 'details',
  customer_contact: 'customer',
  item_prices: 'items',
  subtotal: 'totals',
  discounts: 'totals',
  tax: 'totals',
  total: 'totals',
  payment_method: 'payments',
  change: 'payments',
};

export const RECEIPT_FONT_STACKS: Readonly<Record<ReceiptFont, string>> = {
  mono: THERMAL_FONT,
  mono_condensed: "Consolas, Menlo, 'DejaVu Sans Mono', 'Liberation Mono', monospace",
  sans: "Arial, Helvetica, 'Liberation Sans', 'DejaVu Sans', sans-serif",
  sans_condensed:
    "'Arial Narrow', 'Roboto Condensed', 'Liberation Sans Narrow', 'DejaVu Sans Condensed', Arial, sans-serif",
  serif: "'Times New Roman', 'Liberation Serif', 'DejaVu Serif', serif",
};

export type ReceiptLayout = {
  readonly font: ReceiptFont;
  readonly weight: 'regular' | 'bold';
  /** Per cent, like `spacing` and `logo_scale`. */
  readonly font_scale: number;
  readonly dpi: number;
  /** In millimetres. */
  readonly margins: {
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
    readonly left: number;
  };
  readonly spacing: number;
  readonly order: readonly ReceiptBlock[];
  readonly hidden: readonly ReceiptElement[];
  /** Null is the usual width of the roll. */
  readonly printable_mm: number | null;
  readonly logo_scale: number;
  readonly header_align: 'center' | 'start';
};

/** The layout on a roll; a sheet starts from a font and margins of its own. */
export const DEFAULT_RECEIPT_LAYOUT: ReceiptLayout = {
  font: 'mono',
  weight: 'bold',
  font_scale: 100,
  dpi: 203,
  margins: { top: 2, right: 0, bottom: 2, left: 0 },
  spacing: 100,
  order: RECEIPT_BLOCKS,
  hidden: [],
  printable_mm: null,
  logo_scale: 100,
  header_align: 'center',
};

export const RECEIPT_LIMITS = {
  font_scale: { min: 80, max: 140 },
  dpi: { min: 150, max: 600 },
  spacing: { min: 80, max: 160 },
  margin_roll: { min: 0, max: 10 },
  margin_sheet: { min: 0, max: 30 },
  logo_scale: { min: 50, max: 200 },
  printable_58: { min: 30, max: 58 },
  printable_80: { min: 40, max: 80 },
} as const;

export const RECEIPT_CODE_KINDS = ['none', 'barcode', 'qr'] as const;
export const RECEIPT_CODE_CONTENTS = ['receipt_no', 'website', 'feedback', 'payment', 'custom'] as const;
export const RECEIPT_CODE_POSITIONS = ['after_totals', 'bottom'] as const;
export const RECEIPT_CODE_SIZES = ['small', 'medium', 'large'] as const;

/** A barcode or QR code printed on receipts. */
export type ReceiptCode = {
  readonly kind: (typeof RECEIPT_CODE_KINDS)[number];
  readonly content: (typeof RECEIPT_CODE_CONTENTS)[number];
  readonly text: string;
  readonly caption: string;
  readonly position: (typeof RECEIPT_CODE_POSITIONS)[number];
  readonly size: (typeof RECEIPT_CODE_SIZES)[number];
};

export const DEFAULT_RECEIPT_CODE: ReceiptCode = {
  kind: 'none',
  content: 'receipt_no',
  text: '',
  caption: '',
  position: 'after_totals',
  size: 'medium',
};
