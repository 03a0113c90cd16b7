import type { ServiceContext } from '../../context.ts';
import { may } from '../../may.ts';
import type { ApprovalsWaiting, WaitingPurchaseOrder, WaitingRequisition } from './records.ts';

/** For the document `d`; takes its approval area. */
const NOT_IN_WORKFLOW = `NOT EXISTS (SELECT 1 FROM approval_requests a
  WHERE a.area = ? AND a.entity_id = d.id AND a.status = 'pending' AND a.deleted_at IS NULL)`;

/**
 * The requisitions and purchase orders that the signed-in user can approve directly. One with a pending request in
 * an approval workflow is left out, since "approvals.list" shows it.
 */
export function approvalsWaiting(ctx: ServiceContext): ApprovalsWaiting {
  const requisitions = may(ctx, 'expense.approve') ? submittedRequisitions(ctx) : [];
  const purchaseOrders = may(ctx, 'purchase.approve') ? draftPurchaseOrders(ctx) : [];
  return { requisitions, purchaseOrders, total: requisitions.length + purchaseOrders.length };
}

function submittedRequisitions(ctx: ServiceContext): WaitingRequisition[] {
  return ctx.db
    .prepare<WaitingRequisition>(
      `SELECT d.id, d.reference_no AS reference, d.amount, d.created_at, u.full_name AS raised_by,
         d.requested_by AS raised_by_id, d.title AS description
       FROM expense_requisitions d LEFT JOIN users u ON u.id = d.requested_by
       WHERE d.status = 'submitted' AND d.deleted_at IS NULL AND ${NOT_IN_WORKFLOW}
       ORDER BY d.id`,
    )
    .all('requisition');
}

function draftPurchaseOrders(ctx: ServiceContext): WaitingPurchaseOrder[] {
  return ctx.db
    .prepare<WaitingPurchaseOrder>(
      `SELECT d.id, d.po_number AS reference, d.total AS amount, d.created_at, u.full_name AS raised_by,
         d.user_id AS raised_by_id, s.name AS supplier_name
       FROM purchase_orders d JOIN suppliers s ON s.id = d.supplier_id LEFT JOIN users u ON u.id = d.user_id
       WHERE d.status = 'draft' AND d.deleted_at IS NULL AND ${NOT_IN_WORKFLOW}
       ORDER BY d.id`,
    )
    .all('purchase_order');
}
