/** A label's design. Lengths are in millimetres and text sizes in points. */

import type { SymbologyKey } from '../printing/barcodes/symbologies.ts';

export const LABEL_FIELDS = [
  'business',
  'name',
  'variant',
  'category',
  'price',
  'wholesale',
  'barcode',
  'code',
  'sku',
  'date',
  'expiry',
  'batch',
  'collection',
  'style',
  'custom',
] as const;
export type LabelField = (typeof LABEL_FIELDS)[number];

export const LABEL_WEIGHTS = [400, 600, 700, 800, 900] as const;
export const LABEL_ALIGNMENTS = ['left', 'center', 'right'] as const;
export const LABEL_PAGES = ['roll', 'a4', 'letter'] as const;

export const MAX_BLOCKS = 20;
export const MAX_LINE_COPIES = 500;

/** From the label's top-left corner. */
export type LabelBox = { x: number; y: number; w: number; h: number };
export type LabelSize = { width: number; height: number };

/** One line of a label. */
export type LabelBlock = {
  field: LabelField;
  show: boolean;
  size: number;
  weight?: (typeof LABEL_WEIGHTS)[number];
  align?: (typeof LABEL_ALIGNMENTS)[number];
  uppercase?: boolean;
  /** The words of a "custom" line. */
  text?: string;
  /** Its place in the free layout. The stacked layout ignores it. */
  box?: LabelBox;
};

export type LabelBarcode = {
  symbology: SymbologyKey | 'auto';
  /** The narrowest bar. */
  module: number;
  height: number;
  showText: boolean;
  textSize: number;
  ratio: number;
  /** In modules. */
  quietZone: number;
};

/** Where the labels lie on the paper. Older templates lack these, and `labelGeometry` keeps them where they printed. */
type LabelPlacement = {
  gapY?: number;
  rows?: number;
  marginTop?: number;
  marginSide?: number;
  /** Corrects a printer's drift. */
  offsetX?: number;
  offsetY?: number;
  dpi?: number;
  /** The id of the `LabelStock` that the size came from. */
  stock?: string;
};

export type LabelTemplate = LabelSize &
  LabelPlacement & {
    name: string;
    padding: number;
    /** Between labels side by side. */
    gap: number;
    page: (typeof LABEL_PAGES)[number];
    /** On a sheet, 0 is as many as fit. */
    columns: number;
    /** Dashed cutting guides, on sheets only. */
    border: boolean;
    blocks: LabelBlock[];
    barcode: LabelBarcode;
    /** Each line stands in its own box instead of under the one before. */
    freeform?: boolean;
  };

/** The smallest and largest value of each number, for the request schema and the designer's fields alike. */
export const LABEL_BOUNDS = {
  width: [10, 300],
  height: [10, 300],
  padding: [0, 30],
  gap: [0, 30],
  gapY: [0, 30],
  columns: [0, 20],
  rows: [0, 40],
  marginTop: [0, 60],
  marginSide: [0, 60],
  offsetX: [-10, 10],
  offsetY: [-10, 10],
  dpi: [150, 1200],
  size: [0, 72],
} as const;

export const BARCODE_BOUNDS = {
  module: [0.15, 2],
  height: [3, 120],
  textSize: [4, 24],
  ratio: [2, 3],
  quietZone: [0, 30],
} as const;

/** What a stored template is read over. It has no placement, which would move the labels of an older template. */
export const FILLED_IN: LabelTemplate = {
  name: 'Label 40 × 30',
  width: 40,
  height: 30,
  padding: 1.5,
  gap: 0,
  page: 'roll',
  columns: 1,
  border: false,
  blocks: [
    { field: 'business', show: false, size: 6, weight: 600, align: 'center', uppercase: true },
    { field: 'name', show: true, size: 7.5, weight: 700, align: 'center' },
    { field: 'price', show: true, size: 13, weight: 900, align: 'center' },
    { field: 'barcode', show: true, size: 0, align: 'center' },
    { field: 'code', show: true, size: 6.5, weight: 600, align: 'center' },
  ],
  barcode: {
    symbology: 'auto',
    module: 0.33,
    height: 10,
    showText: false,
    textSize: 7,
    ratio: 2.5,
    quietZone: 10,
  },
};

export const DEFAULT_LABEL_TEMPLATE: LabelTemplate = {
  ...FILLED_IN,
  rows: 0,
  marginTop: 0,
  marginSide: 0,
  gapY: 2,
  offsetX: 0,
  offsetY: 0,
  dpi: 203,
  stock: 'roll_40x30',
};

/** As many labels as fit on a plain sheet. */
export const PLAIN_SHEET_LAYOUT = {
  columns: 0,
  rows: 0,
  marginTop: 6,
  marginSide: 6,
  gap: 2,
  gapY: 2,
} as const;

/** The garment tag that a fashion business starts with. The circle marks where the string goes. */
export const HANG_TAG_TEMPLATE: LabelTemplate = {
  name: 'Hang tag 45 × 90',
  width: 45,
  height: 90,
  padding: 3,
  gap: 2,
  page: 'roll',
  columns: 1,
  gapY: 3,
  dpi: 203,
  stock: 'roll_45x90_tag',
  border: false,
  blocks: [
    { field: 'custom', show: true, size: 12, weight: 400, align: 'center', text: '◯' },
    { field: 'business', show: true, size: 9, weight: 800, align: 'center', uppercase: true },
    { field: 'collection', show: true, size: 7, weight: 600, align: 'center', uppercase: true },
    { field: 'name', show: true, size: 10, weight: 700, align: 'center' },
    { field: 'style', show: true, size: 7, weight: 600, align: 'center' },
    { field: 'variant', show: true, size: 11, weight: 800, align: 'center' },
    { field: 'price', show: true, size: 16, weight: 900, align: 'center' },
    { field: 'barcode', show: true, size: 0, align: 'center' },
    { field: 'code', show: true, size: 7, weight: 600, align: 'center' },
  ],
  barcode: { ...FILLED_IN.barcode, symbology: 'code128', module: 0.3, height: 12 },
};
