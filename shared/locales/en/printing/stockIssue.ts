/**
 * Supplies the English heading and numbered title of the stock issue voucher.
 */
export const printingStockIssue = {
  'printing.stock_issue.heading': 'Stock issue voucher',
  'printing.stock_issue.title': 'Issue voucher {number}',
} as const;
