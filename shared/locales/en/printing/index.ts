/*
 * Merges the printing texts of the separate topic modules into one flat table, so a text is looked
 * up by its full dotted key.
 */
import { printingFashion } from './fashion.ts';
import { printingInvoice } from './invoice.ts';
import { printingPayslip } from './payslip.ts';
import { printingReceipt } from './receipt.ts';
import { printingSample } from './sample.ts';
import { printingShift } from './shift.ts';
import { printingStatement } from './statement.ts';
import { printingStockIssue } from './stockIssue.ts';
import { printingTickets } from './tickets.ts';
import { printingWork } from './work.ts';

/**
 * A key that occurs in two parts takes the text of the later spread, without a type error, so keys
 * must stay unique across the parts.
 */
export const printing = {
  ...printingFashion,
  ...printingInvoice,
  ...printingPayslip,
  ...printingReceipt,
  ...printingSample,
  ...printingShift,
  ...printingStatement,
  ...printingStockIssue,
  ...printingTickets,
  ...printingWork,
} as const;
