import { msg } from '../../../shared/i18n/descriptor.ts';
import { type PurchaseStatus, TRANSITIONS } from '../../../shared/purchasing/statuses.ts';
import type { ServiceContext, SessionUser } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { AreaHandlers } from '../approvals/areas.ts';
import { assertAmountShown, cancelApproval, decide, startApproval } from '../approvals/engine.ts';
import { pendingFor } from '../approvals/requests.ts';
import { audit } from '../audit/audit.ts';
import { findOrder, requireOrder } from './orders.ts';
import type { PurchaseOrder } from './records.ts';
import { storedSupplier } from './suppliers.ts';

export function setPurchaseStatus(
  ctx: ServiceContext,
  { id, status, amount }: ChannelData<'purchasing.setStatus'>,
): void {
  const user = requireUser(ctx);
  ctx.db.transaction(() => {
    const order = requireOrder(ctx, id);
    if (status === 'approved') assertAmountShown(ctx, 'purchase_order', id, amount);
    if (status === 'approved' && order.status === 'draft' && passToWorkflow(ctx, id)) return;
    if (status === 'cancelled') cancelApproval(ctx, 'purchase_order', id, 'Order cancelled');
    if (!TRANSITIONS[order.status].includes(status)) {
      throw invalid(
        msg('errors.purchasing.cannot_change_status_from_po_status', { po_status: order.status, status }),
      );
    }
    if (order.status === 'partially_received' && status === 'received') {
      // Its lines keep what was ordered: what another computer has received meanwhile would be too much otherwise.
      updateRow(ctx, 'purchase_orders', id, { status, closed: 1 });
      audit(ctx, 'purchase.closed', 'purchase_order', id, { status: order.status }, { status });
      return;
    }
    if (status === 'received' || status === 'partially_received') {
      throw invalid(msg('errors.purchasing.use_goods_receiving_mark_items_received'));
    }
    writeStatus(ctx, order, status, user);
  });
}

/**
 * False when no approval workflow applies to the order. Somebody who may not decide the first level only sends the
 * order for approval; asking again once it waits is refused with the reason.
 */
function passToWorkflow(ctx: ServiceContext, id: number): boolean {
  const wasWaiting = pendingFor(ctx, 'purchase_order', id) !== null;
  const request = startApproval(ctx, 'purchase_order', id);
  if (!request) return false;
  if (request.can_decide || wasWaiting) decide(ctx, request.id, { approve: true });
  return true;
}

function writeStatus(
  ctx: ServiceContext,
  order: PurchaseOrder,
  status: PurchaseStatus,
  user: SessionUser,
): void {
  updateRow(ctx, 'purchase_orders', order.id, {
    status,
    approved_by: status === 'approved' ? user.id : null,
  });
  audit(ctx, `purchase.${status}`, 'purchase_order', order.id, { status: order.status }, { status });
}

/** An order that is turned down stays a draft, and can be changed and sent again. */
export const purchaseOrderArea: AreaHandlers = {
  permission: 'purchase.approve',
  describe(ctx, id) {
    const order = requireOrder(ctx, id);
    return {
      reference: order.po_number,
      summary: storedSupplier(ctx, order.supplier_id).name,
      amount: order.total,
      // An order from another till may name somebody whom this one doesn't know.
      requested_by: order.user_id ?? requireUser(ctx).id,
    };
  },
  finalize(ctx, id, approver) {
    const order = findOrder(ctx, id);
    if (order?.status !== 'draft') {
      throw invalid(
        msg('errors.purchasing.po_status_order_cannot_approved', { po_status: order?.status ?? 'missing' }),
      );
    }
    writeStatus(ctx, order, 'approved', approver);
  },
};
