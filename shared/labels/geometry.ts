/** Where labels lie on a sheet or across a roll, in millimetres. */

import { roundTo } from '../rounding.ts';
import type { LabelTemplate } from './template.ts';

export type LabelGeometry = {
  roll: boolean;
  /** On a roll, a page is one row of labels. */
  pageWidth: number;
  pageHeight: number;
  /** The CSS name of a sheet. */
  paper?: 'A4' | 'Letter';
  columns: number;
  rows: number;
  perPage: number;
  marginTop: number;
  marginSide: number;
  gapX: number;
  gapY: number;
  offsetX: number;
  offsetY: number;
  dpi: number;
};

const PAPER = {
  a4: { paper: 'A4', pageWidth: 210, pageHeight: 297 },
  letter: { paper: 'Letter', pageWidth: 215.9, pageHeight: 279.4 },
} as const;

export const DEFAULT_DPI = { roll: 203, sheet: 600 } as const;

export function labelGeometry(template: LabelTemplate): LabelGeometry {
  const { page, width, height, offsetX = 0, offsetY = 0, dpi: askedDpi = 0 } = template;
  const roll = page === 'roll';
  const gapX = Math.max(0, template.gap);
  const marginSide = Math.max(0, template.marginSide ?? (roll ? 0 : 6));
  const dpi = askedDpi >= 150 ? Math.min(askedDpi, 1200) : DEFAULT_DPI[roll ? 'roll' : 'sheet'];
  const common = { roll, marginSide, gapX, offsetX, offsetY, dpi };

  if (roll) {
    const columns = Math.max(1, Math.round(template.columns));
    const pageWidth = roundTo(2 * marginSide + span(columns, width, gapX), 2);
    const gapY = Math.max(0, template.gapY ?? 2);
    return {
      ...common,
      pageWidth,
      pageHeight: height,
      columns,
      rows: 1,
      perPage: columns,
      marginTop: 0,
      gapY,
    };
  }

  const sheet = PAPER[page];
  // Templates from before sheets had margins of their own always printed with one gap both ways.
  const olderForm = template.marginSide === undefined && template.marginTop === undefined;
  const gapY = olderForm ? gapX : Math.max(0, template.gapY ?? gapX);
  const marginTop = Math.max(0, template.marginTop ?? 6);
  const columns = Math.round(template.columns) || howManyFit(sheet.pageWidth - 2 * marginSide, width, gapX);
  const rows = Math.round(template.rows ?? 0) || howManyFit(sheet.pageHeight - 2 * marginTop, height, gapY);
  return { ...common, ...sheet, columns, rows, perPage: columns * rows, marginTop, gapY };
}

/** The length of a row or column of labels. */
export function span(count: number, size: number, gap: number): number {
  return count * size + (count - 1) * gap;
}

function howManyFit(room: number, size: number, gap: number): number {
  // Rounded first, so that an exact fit does not lose a label to a floating-point hair.
  return Math.max(1, Math.floor(roundTo((room + gap) / (size + gap), 6)));
}
