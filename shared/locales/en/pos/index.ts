/*
 * Joins the texts of the point of sale into one flat object, the same way as the inventory texts
 * are joined. The groups already hold complete keys such as 'pos.pad.backspace', so they can be
 * spread side by side.
 */
import { posCart } from './cart.ts';
import { posDisplay } from './display.ts';
import { posOrderTypes } from './orderTypes.ts';
import { posPad } from './pad.ts';
import { posPayment } from './payment.ts';
import { posSheets } from './sheets.ts';
import { posShiftBreakdown } from './shiftBreakdown.ts';
import { posTill } from './till.ts';
import { posWorkLines } from './workLines.ts';
import { posWorkSheet } from './workSheet.ts';

/**
 * A key that occurs in two groups takes its text from the one spread later, without an error.
 * Keeping a prefix for each group, such as 'pos.display.' or 'pos.work_line.', avoids that.
 */
export const pos = {
  ...posDisplay,
  ...posSheets,
  ...posWorkSheet,
  ...posShiftBreakdown,
  ...posOrderTypes,
  ...posPad,
  ...posCart,
  ...posPayment,
  ...posTill,
  ...posWorkLines,
} as const;
