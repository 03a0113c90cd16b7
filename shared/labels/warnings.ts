/** What is wrong with a label layout. Screens show a warning by the key "products.labels.warning.<code>". */

import { roundTo } from '../rounding.ts';
import { labelGeometry, span } from './geometry.ts';
import type { LabelTemplate } from './template.ts';

/** A problem prints wrongly. A caution prints, with a compromise or a risk. */
const LEVELS = {
  sheet_too_wide: 'problem',
  sheet_too_tall: 'problem',
  barcode_too_wide: 'problem',
  module_unreadable: 'problem',
  bad_code: 'problem',
  content_tall: 'problem',
  edge_to_edge: 'caution',
  padding_small: 'caution',
  small_label_dpi: 'caution',
  quiet_zone_raised: 'caution',
  barcode_reduced: 'caution',
  barcode_undersized: 'caution',
  barcode_oversized: 'caution',
  content_fitted: 'caution',
} as const;

export type LabelWarning = {
  code: keyof typeof LEVELS;
  level: 'problem' | 'caution';
  values: Record<string, string | number>;
};

/** In modules. */
export const LEAST_QUIET_ZONE = 10;
/** An office printer can't print closer to the edge of the sheet, in millimetres. */
const PRINTER_EDGE = 3;
const LEAST_PADDING = 1.5;
const SHEET_TOLERANCE = 0.5;

export function labelWarning(code: LabelWarning['code'], values: LabelWarning['values']): LabelWarning {
  return { code, level: LEVELS[code], values };
}

/** Warnings about the template itself, whatever is printed on it. */
export function labelLayoutWarnings(template: LabelTemplate): LabelWarning[] {
  const { width, height, padding, barcode, blocks } = template;
  const page = labelGeometry(template);
  const across = roundTo(2 * page.marginSide + span(page.columns, width, page.gapX), 2);
  const down = roundTo(page.marginTop + span(page.rows, height, page.gapY), 2);
  const sheet = !page.roll;
  const hasBarcode = blocks.some(({ field, show }) => show && field === 'barcode');
  return [
    sheet &&
      across > page.pageWidth + SHEET_TOLERANCE &&
      labelWarning('sheet_too_wide', { needed: across, paper: page.pageWidth }),
    sheet &&
      down > page.pageHeight + SHEET_TOLERANCE &&
      labelWarning('sheet_too_tall', { needed: down, paper: page.pageHeight }),
    sheet &&
      Math.min(page.marginSide, page.marginTop) < PRINTER_EDGE &&
      labelWarning('edge_to_edge', { edge: PRINTER_EDGE }),
    padding < LEAST_PADDING && labelWarning('padding_small', { least: LEAST_PADDING }),
    page.roll && width < 30 && page.dpi < 300 && labelWarning('small_label_dpi', { width }),
    hasBarcode &&
      barcode.quietZone < LEAST_QUIET_ZONE &&
      labelWarning('quiet_zone_raised', { least: LEAST_QUIET_ZONE }),
  ].filter((warning) => warning !== false);
}
