/*
 * Turns a stock issue into the HTML of its voucher. The issue is read with its lines, the
 * letterhead supplies business, currency and translations, and the renderer receives quantities
 * already converted.
 */
import { STOCK_ISSUE_STATUS_LABELS } from '../../../../shared/inventory/stockMovements.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import type { ServiceContext } from '../../../context.ts';
import { requireUser } from '../../../errors.ts';
import { letterhead } from '../../documents/letterhead.ts';
import { renderStockIssueVoucher } from '../../documents/stockIssueVoucher.ts';
import { holds } from './access.ts';
import { getIssue } from './issues.ts';

/** The printed voucher. Each line counts in the unit that it was asked for in. */
export function issueVoucher(ctx: ServiceContext, id: number, paper: PaperSize) {
  const issue = getIssue(ctx, id);
  const { t, organization, currency } = letterhead(ctx);
  // The cost is multiplied by the unit factor because the quantities are swapped for those in the
  // requested unit. 24 pieces at 5 become 2 boxes of 12 at 60, and both make 120. Costs show only
  // to holders of the profit permission.
  const html = renderStockIssueVoucher({
    business: organization,
    issue: {
      ...issue,
      status_label: t.tk(
        `inventory.issues.status.${issue.status}`,
        undefined,
        STOCK_ISSUE_STATUS_LABELS[issue.status],
      ),
    },
    items: issue.items.map((line) => ({
      ...line,
      quantity_requested: line.requested_in_unit,
      quantity_issued: line.issued_in_unit,
      quantity_received: line.received_in_unit,
      quantity_returned: line.returned_in_unit,
      unit_cost: line.unit_cost * line.unit_factor,
    })),
    consumed: !issue.to_warehouse_id,
    show_cost: holds(requireUser(ctx), 'reports.profit'),
    currency,
    paper,
    t,
  });
  return { html, issue_no: issue.issue_no };
}
