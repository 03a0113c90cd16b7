/** Checkout takes deposits that were paid earlier off as an order discount, but the customer saved nothing by them. */

import { roundMoney } from '../../../../shared/money.ts';
import type { ReceiptContext, ReceiptItem } from '../../sales/records.ts';

export function depositsPaid({ work }: ReceiptContext): number {
  return work.reduce((sum, piece) => sum + piece.deposits_paid, 0);
}

/** The sale's discount without the deposits. */
export function discountGiven(ctx: ReceiptContext): number {
  return Math.max(0, ctx.sale.discount_total - depositsPaid(ctx));
}

/** The lines as they were before the deposits came off, which the receipt shows once, under the subtotal. */
export function itemsBeforeDeposits(ctx: ReceiptContext): ReceiptItem[] {
  const deposits = depositsPaid(ctx);
  if (deposits <= 0) return ctx.items;
  const charged = ctx.items.reduce((sum, item) => sum + item.line_total, 0);
  let left = deposits;
  const restore = (item: ReceiptItem, share: number): ReceiptItem => {
    const credit = Math.min(share, left, item.discount_amount);
    left -= credit;
    return { ...item, discount_amount: item.discount_amount - credit, line_total: item.line_total + credit };
  };
  // The deposits were shared out by the lines' value. What rounding leaves goes to the first line with room for it.
  return ctx.items
    .map((item) => restore(item, charged > 0 ? roundMoney((deposits * item.line_total) / charged) : 0))
    .map((item) => restore(item, left));
}
