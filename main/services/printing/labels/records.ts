/*
 * Types only: what each label channel answers with, and the shapes that pass between reading and
 * drawing. `LabelItem` rows come from the product queries and go into the sheet layout, which
 * gives back a `LabelSheetLayout`. Saving and deleting answer with the whole list of templates.
 */
import type { LabelStock } from '../../../../shared/labels/stocks.ts';
import type { LabelTemplate } from '../../../../shared/labels/template.ts';
import type { LabelWarning } from '../../../../shared/labels/warnings.ts';
import type { Symbology } from '../../../../shared/printing/barcodes/symbologies.ts';

export interface LabelAnswers {
  'labels.templates': {
    templates: SavedLabelTemplate[];
    symbologies: readonly Symbology[];
    /** What the designer opens on while nothing is saved. */
    fallback: LabelTemplate;
    stocks: readonly LabelStock[];
  };
  'labels.saveTemplate': SavedLabelTemplate[];
  'labels.deleteTemplate': SavedLabelTemplate[];
  'labels.render': LabelSheetLayout;
  'products.labelHtml': { html: string };
}

/**
 * `is_default` is 0 or 1, as SQLite stores it.
 */
export type SavedLabelTemplate = { id: number; name: string; is_default: number; config: LabelTemplate };

/** What one product's label is drawn from. Prices are in minor units. */
export type LabelItem = {
  name: string;
  sku: string | null;
  barcode: string | null;
  /**
   * Zero means that there is no price to show, not that the goods are free.
   */
  selling_price: number;
  wholesale_price?: number | null;
  category?: string | null;
  variant?: string | null;
  collection?: string | null;
  style_code?: string | null;
  batch_no?: string | null;
  expiry_date?: string | null;
  /**
   * Counts as one when left out.
   */
  copies?: number;
};

export type LabelSheetLayout = {
  html: string;
  /** Problems first. */
  warnings: LabelWarning[];
  /**
   * Counts copies, not items; on an alignment page, the numbered positions.
   */
  labels: number;
  pages: number;
  perPage: number;
};
