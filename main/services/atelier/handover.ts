/*
 * Plans how an order leaves and, for callers without a till, completes the handover as a sale.
 * prepareHandover writes the plan into the order's own columns. deliverOrder joins the steps in
 * one transaction: plan, bill, then checkout. If one of them throws, a plan stored on the way is
 * undone as well.
 */
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { checkNewValues } from '../customFields/saveValues.ts';
import { checkout } from '../sales/checkout/checkout.ts';
import type { CheckoutInput } from '../sales/checkout/request.ts';
import type { CheckoutResult } from '../sales/records.ts';
import { sumOf } from '../sales/tenders.ts';
import { releaseApprover } from './approval.ts';
import { getOrder, openOrder } from './orders.ts';
import type { OrderTender } from './payments.ts';
import type { AtelierOrderDetail } from './records.ts';
import { atelierWork } from './tillWork.ts';

type HandoverPlan = ChannelData<'atelier.prepareHandover'>;

/** Stores how the order will leave, for the till to read. Each call replaces the whole plan. */
export function prepareHandover(ctx: ServiceContext, plan: HandoverPlan): AtelierOrderDetail {
  requireUser(ctx);
  const { order_id, waive_storage_fee = false } = plan;
  // The address decides whether this is a delivery. When it is missing or blank, the rider, fee
  // and custom fields given with it are dropped, and the null address tells handoverCharges to add
  // no delivery fee.
  const address = plan.delivery?.address?.trim() || null;
  const delivery = address ? plan.delivery : null;
  const fee = Math.max(0, roundMoney(delivery?.fee ?? 0));
  return ctx.db.transaction(() => {
    openOrder(ctx, order_id);
    // The till saves these answers, and has no form in which to correct them.
    checkNewValues(ctx, 'deliveries', delivery?.custom_fields);
    updateRow(ctx, 'atelier_orders', order_id, {
      waive_storage_fee,
      handover_address: address,
      handover_rider: delivery?.rider?.trim() || null,
      handover_fee: fee,
      handover_fields: delivery?.custom_fields ? JSON.stringify(delivery.custom_fields) : null,
      pickup_signature: plan.pickup_signature || null,
      delivery_proof: plan.delivery_proof || null,
    });
    const after = { waive_storage_fee, sent: address !== null, fee };
    audit(ctx, 'atelier.handover_prepared', 'atelier_order', order_id, null, after);
    return getOrder(ctx, order_id);
  });
}

/**
 * The custom_fields picked here go to the sale. The delivery's own answers lie in the plan, under
 * delivery.
 */
type DeliverInput = HandoverPlan & { payments: OrderTender[] } & Pick<
    CheckoutInput,
    'authorized_by' | 'without_shift' | 'custom_fields'
  >;

/** Hands an order over in one call, for callers without a till. */
export function deliverOrder(
  ctx: ServiceContext,
  { payments, authorized_by, without_shift, custom_fields, ...plan }: DeliverInput,
): { order: AtelierOrderDetail; sale: CheckoutResult } {
  requireUser(ctx);
  const { order_id, ...planned } = plan;
  return ctx.db.transaction(() => {
    const order = openOrder(ctx, order_id);
    // With nothing but an order_id, the plan stored earlier stands. One value given, even false,
    // replaces all of it, so a caller has to pass the plan whole.
    if (Object.values(planned).some((value) => value !== undefined)) prepareHandover(ctx, plan);
    // Has to follow the plan, as the storage and delivery charges depend on the columns it writes.
    const bill = atelierWork.bill(ctx, order_id, 'balance', {});
    const tenders = payments.filter(({ amount }) => amount > 0);
    // Tenders that fall short need a release: 10,000 against 12,000 due goes through
    // releaseApprover, while the full sum passes authorized_by on as given.
    const sale = checkout(ctx, {
      lines: bill.lines,
      payments: tenders,
      customer_id: order.customer_id,
      note: english('finance.memo.atelier_order', { number: order.order_no }),
      authorized_by: sumOf(tenders) < bill.due ? releaseApprover(ctx, authorized_by) : authorized_by,
      without_shift,
      custom_fields,
    });
    // Read again, since the order in hand dates from before the plan and the sale.
    return { order: getOrder(ctx, order_id), sale };
  });
}
