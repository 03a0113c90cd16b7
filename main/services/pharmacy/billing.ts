/*
 * Offers dispense orders to the till as work to be charged. An order awaiting payment is listed by
 * open and priced by bill; settle ties it to the sale and writes the register, and reverse puts it
 * back to awaiting payment. The order's sale_id links these steps, as a reversal changes the order
 * only while it still points at the sale being reversed.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { computeCartTotals } from '../../../shared/sales/cart.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { AppError, invalid } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { workSearch } from '../tradeWork/billing.ts';
import type { TradeWorkProvider } from '../tradeWork/providers.ts';
import { checkDispensable, fefoPlan, restrictedNames } from './batchPlan.ts';
import { getOrder, orderLines, orderTotal, readOrders, requireUnpaidOrder } from './orders.ts';
import type { DispenseOrder } from './records.ts';
import { takeReturnsOffLines, voidLines, writeRegisterLines } from './register.ts';

const kind = 'dispense';

export const dispenseWork: TradeWorkProvider = {
  kind,
  module: 'pharmacy',
  saleSource: 'pharmacy',

  open(ctx, { search, limit }) {
    const found = workSearch(search, {
      names: ['o.patient_name', 'c.name'],
      phones: ['c.phone'],
      others: ['o.order_no', 'o.prescription_no'],
    });
    // The search conditions stand before LIMIT, so their values must come before the limit in the
    // call below.
    const waiting = `o.status = 'awaiting_payment'${found.sql} ORDER BY o.id DESC LIMIT ?`;
    return readOrders(ctx, waiting, ...found.args, limit).map((order) => ({
      kind,
      id: order.id,
      ref: order.order_no,
      title: [english('pos.work_line.prescription', { number: order.order_no }), order.patient_name]
        .filter(Boolean)
        .join(' · '),
      customer_id: order.customer_id,
      customer_name: order.customer_name ?? order.patient_name,
      phone: order.customer_phone,
      status: order.status,
      amount_due: amountDue(ctx, order),
      parts: ['charge'],
      at: order.created_at,
    }));
  },

  bill(ctx, id, part) {
    const order = requireUnpaidOrder(ctx, id);
    if (part !== 'charge') throw invalid(msg('errors.trade.part_not_offered'));
    // Planned anew at each billing, since the stock may have changed since the order was written
    // up. It throws before any line is priced.
    checkDispensable(fefoPlan(ctx, { lines: order.items }), order);
    const lines = orderLines(ctx, order);
    return {
      source: { kind, id, part },
      ref: order.order_no,
      title: english('pos.work_line.prescription', { number: order.order_no }),
      customer_id: order.customer_id,
      customer_name: order.customer_name,
      lines,
      prior_discount: 0,
      deposit_credit: 0,
      due: computeCartTotals(lines).total,
      owing_after: 0,
    };
  },

  settle(ctx, id, _part, { sale_id }) {
    if (!sale_id) throw invalid(msg('errors.trade.part_not_offered'));
    const order = getOrder(ctx, id);
    const { order_no, prescription_no, prescriber } = order;
    writeRegisterLines(ctx, order, sale_id);
    updateRow(ctx, 'dispense_orders', id, { status: 'paid', sale_id });
    // Only the names of restricted medicines are taken from this plan; its allocations and
    // shortfalls play no part here.
    const restricted = restrictedNames(fefoPlan(ctx, { lines: order.items }));
    audit(ctx, 'pharmacy.dispensed', 'sale', sale_id, null, {
      order_no,
      restricted,
      prescription_no,
      prescriber,
    });
  },

  reverse(ctx, id, _part, { sale_id, by, returned_before }) {
    if (!sale_id) return;
    // The register lines of this sale are voided even when the order has since been tied to
    // another sale. In that case the next line leaves the order itself alone.
    voidLines(ctx, id, sale_id);
    if (findRow(ctx, 'dispense_orders', id)?.sale_id !== sale_id) return;
    const left = leaveOutReturned(ctx, id, returned_before);
    updateRow(ctx, 'dispense_orders', id, { ...left, status: 'awaiting_payment', sale_id: null });
    audit(ctx, 'pharmacy.dispense_reversed', 'dispense_order', id, null, { sale_id, by });
  },

  passOn: (ctx, id, { sale_id }) => voidLines(ctx, id, sale_id),
  returnPart: (ctx, id, { sale_id }) => takeReturnsOffLines(ctx, id, sale_id),
};

/** The order without the medicines that had been refunded alone. */
function leaveOutReturned(ctx: ServiceContext, id: number, returned: readonly number[]) {
  // With nothing returned, the empty object leaves the stored items and total as they are.
  if (!returned.some(Boolean)) return {};
  const order = getOrder(ctx, id);
  // Returned quantities are matched to items by position, so the order of the items must not
  // change. 3 with 1 returned leaves 2, and an item returned in full drops out. Tidying is needed
  // because 0.3 - 0.1 gives 0.19999999999999998.
  const items = order.items
    .map((item, place) => ({ ...item, quantity: tidyQuantity(item.quantity - (returned[place] ?? 0)) }))
    .filter(({ quantity }) => quantity > 0);
  return { items_json: JSON.stringify(items), total: amountDue(ctx, { ...order, items }) };
}

/** An order whose product is gone is still listed, with the total that it was written up at. */
function amountDue(ctx: ServiceContext, order: DispenseOrder): number {
  try {
    return orderTotal(ctx, order);
  } catch (error) {
    // Only a missing record falls back to the stored total, so that one such order does not break
    // the whole list. Other errors go on to the caller.
    if (error instanceof AppError && error.code === 'not_found') return order.total;
    throw error;
  }
}
