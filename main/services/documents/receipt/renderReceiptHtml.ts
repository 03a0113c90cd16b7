import { isThermal } from '../../../../shared/printing/paper.ts';
import type { ReceiptContext } from '../../sales/records.ts';
import { renderRollReceipt } from './roll.ts';
import { renderSheetReceipt } from './sheet.ts';

/** A sale's receipt on the paper of its settings. */
export function renderReceiptHtml(ctx: ReceiptContext): string {
  return isThermal(ctx.settings.paper_width) ? renderRollReceipt(ctx) : renderSheetReceipt(ctx);
}
