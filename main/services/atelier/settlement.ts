/** What a deposit receipt or a handover sale does to its order, and how a void or refund undoes it. */

import { addDays } from '../../../shared/days.ts';
import { DELIVERED_STAGE, READY_STAGE } from '../../../shared/fashion/stages.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import { BESPOKE_DEPOSITS } from '../../db/documentSums.ts';
import { allIds } from '../../db/largeLists.ts';
import { uuidOf } from '../../db/links.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime, writtenInAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { audit } from '../audit/audit.ts';
import { currentShift } from '../cash/drawer.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { postJournal } from '../ledger/posting.ts';
import { postedCosts } from '../sales/checkout/posting.ts';
import { today } from '../settings/clock.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import type { TradeReversal, TradeSettlement, UndoneSale } from '../tradeWork/providers.ts';
import { releaseApprover } from './approval.ts';
import { handoverCharges } from './charges.ts';
import { onOrderEvent } from './events.ts';
import { addHistory, liveOrder, openOrder } from './orders.ts';
import type { OrderWithNames } from './records.ts';
import { settleSaleCost } from './saleCost.ts';
import { fashionOf } from './settings.ts';

/**
 * Moves the amount from the order's balance to what is paid, and lists it as a payment. A payment
 * on an order with nothing paid yet is a 'deposit', a later one a 'part'. With 10000 due, a
 * payment of 3000 leaves 3000 paid and 7000 due.
 */
export function recordDeposit(
  ctx: ServiceContext,
  id: number,
  { amount, payments, receipt_id, receipt_no }: TradeSettlement,
): void {
  const user = requireUser(ctx);
  const order = openOrder(ctx, id);
  const payment = {
    order_id: id,
    kind: order.paid === 0 ? 'deposit' : 'part',
    amount,
    // The receipt names the methods of a deposit that was split.
    payment_method_id: payments.length === 1 ? payments[0]!.payment_method_id : null,
    reference: receipt_no,
    user_id: user.id,
    shift_id: currentShift(ctx)?.id,
    created_at: now(),
  };
  // The row is written under an act made of the receipt's and the order's uuids. removeDeposit
  // looks it up by the same act, so it still finds the row after the receipt's number has changed.
  asSameAct(ctx, listing(ctx, order, receipt_id), () => insertRow(ctx, 'atelier_payments', payment, false));
  const paid = order.paid + amount;
  updateRow(ctx, 'atelier_orders', id, { paid, balance_due: Math.max(0, order.balance_due - amount) });
  audit(ctx, 'atelier.payment', 'atelier_order', id, { paid: order.paid }, { paid, amount, receipt_no });
  onOrderEvent(ctx, 'payment_received', id, { amount });
}

/** The act that lists a deposit with its order. The receipt may get another number once computers have been apart. */
const listing = (ctx: ServiceContext, { uuid }: { uuid: string }, receiptId: number | null) => [
  uuidOf(ctx.db, 'deposit_receipts', receiptId ?? 0) ?? '',
  'list',
  uuid,
];

/**
 * A delivered order has already used its deposit in the handover, so the void is refused before
 * anything is written. Otherwise it mirrors recordDeposit: 3000 paid and 7000 due become 0 and
 * 10000.
 */
export function voidDeposit(ctx: ServiceContext, id: number, { receipt_id, amount }: TradeReversal): void {
  requireUser(ctx);
  const order = liveOrder(ctx, id);
  if (order.status === 'delivered')
    throw invalid(msg('errors.trade.deposit_already_used', { ref: order.order_no }));
  const receipt_no = removeDeposit(ctx, id, receipt_id);
  const paid = Math.max(0, order.paid - amount);
  updateRow(ctx, 'atelier_orders', id, { paid, balance_due: order.balance_due + amount });
  audit(ctx, 'atelier.payment_voided', 'atelier_order', id, { paid: order.paid }, { paid, receipt_no });
}

/** Takes a deposit off the order's payments, and returns its number. They sync inside the order. */
export function removeDeposit(ctx: ServiceContext, id: number, receiptId: number | null): string | null {
  const receipt_no = findRow(ctx, 'deposit_receipts', receiptId ?? 0)?.receipt_no ?? null;
  const listed = writtenInAct(
    ctx.db,
    'atelier_payments',
    listing(ctx, findRow(ctx, 'atelier_orders', id)!, receiptId),
  );
  // AND binds tighter than OR here: a row found by its act is deleted by its id alone, and the
  // order, kind and reference count only when no act was found. A null receipt number then matches
  // nothing, as SQL's = is never true for NULL.
  ctx.db
    .prepare(
      `DELETE FROM atelier_payments WHERE id = ?1 OR ?1 IS NULL AND order_id = ?2 AND kind IN ('deposit', 'part') AND reference = ?3`,
    )
    .run(listed ?? null, id, receipt_no);
  // No column changes. The delete above went straight to the payments table, and since payments
  // sync inside the order, it is the order's row that must be written.
  updateRow(ctx, 'atelier_orders', id, {});
  return receipt_no;
}

export function recordHandover(ctx: ServiceContext, id: number, settlement: TradeSettlement): void {
  const cashier = requireUser(ctx).id;
  const order = openOrder(ctx, id);
  const { sale_id, amount } = settlement;
  // This must come before the order gets its sale_id below. leftOwing adds up the balances of the
  // orders that already name this sale, and this order must not be counted among them.
  const owing = leftOwing(ctx, settlement);
  // An approver is asked for only when something stays owed. It comes before the writes, so a
  // refusal there stops the handover early.
  const approved_by = owing > 0 ? releaseApprover(ctx, settlement.authorized_by) : null;

  // A scan can't set the delivered stage, as targetStage refuses it. All garments of the order
  // reach it here together, whatever stage each stood at.
  setLineStages(ctx, id, DELIVERED_STAGE);
  addHistory(ctx, {
    order_id: id,
    from_stage: order.stage,
    to_stage: DELIVERED_STAGE,
    note: approved_by && approved_by !== cashier ? english('finance.memo.handed_over_owing') : null,
    photo_path: order.delivery_proof,
  });
  // What stays owed is taken out of the sum paid. With 3000 paid before, an amount of 7000 and
  // 2000 owing, paid becomes 8000 and the balance 2000.
  updateRow(ctx, 'atelier_orders', id, {
    status: 'delivered',
    stage: DELIVERED_STAGE,
    delivered_at: now(),
    paid: order.paid + amount - owing,
    balance_due: owing,
    storage_fee: handoverCharges(ctx, order).storage,
    sale_id,
    override_by: approved_by,
    warranty_until: addDays(today(ctx), fashionOf(ctx).alteration_warranty_days),
  });
  if (order.handover_address) bookDelivery(ctx, order, order.handover_address, sale_id);
  // The override is audited for every approval, also when the cashier gave it. The note in the
  // history above appears only when somebody else approved.
  if (approved_by)
    audit(ctx, 'atelier.pickup_override', 'atelier_order', id, null, { owing, approved_by, cashier });
  audit(ctx, 'atelier.delivered', 'atelier_order', id, { status: 'open' }, { status: 'delivered', sale_id });
  onOrderEvent(ctx, 'order_delivered', id);
}

/** Every order of a sale is told the sale's whole balance, of which those settled earlier already carry a part. */
function leftOwing(ctx: ServiceContext, { sale_id, balance, amount }: TradeSettlement): number {
  // TOTAL gives 0 and not NULL when no row matches, so the first order settled for a sale finds
  // nothing carried.
  const { carried } = ctx.db
    .prepare<{ carried: number }>(
      'SELECT TOTAL(balance_due) AS carried FROM atelier_orders WHERE sale_id = ? AND balance_due > 0',
    )
    .get(sale_id)!;
  // Say a sale leaves 3000 unpaid over orders of 2000 and 5000. The first carries min(2000, 3000 -
  // 0) = 2000 and the second min(5000, 3000 - 2000) = 1000, so together they owe the 3000 once.
  return Math.max(0, Math.min(amount, balance - carried));
}

function bookDelivery(
  ctx: ServiceContext,
  order: OrderWithNames,
  address: string,
  sale_id: number | null,
): void {
  const delivery = {
    delivery_no: nextDocumentNumber(ctx, 'delivery'),
    sale_id,
    customer_id: order.customer_id,
    contact_name: order.customer_name,
    phone: order.customer_phone,
    address,
    rider: order.handover_rider,
    status: 'pending',
    user_id: requireUser(ctx).id,
    reference_type: 'atelier_order',
    reference_id: order.id,
    fee: Math.max(0, order.handover_fee),
  } as const;
  // Another computer may be handing it over too, and its garments go out once.
  const act = nextTime(ctx.db, 'deliveries', [order.uuid, 'deliver']);
  const id = asSameAct(ctx, act, () => insertRow(ctx, 'deliveries', delivery));
  // The field values belong to the delivery's id, so they can be saved only after the insert.
  saveValuesForId(ctx, 'deliveries', id, parseJson(order.handover_fields) ?? undefined, { creating: true });
  audit(ctx, 'delivery.created', 'delivery', id, null, { order: order.order_no });
}

/** The order waits at "ready" again, holding what was paid before the handover. */
export function reopenOrder(
  ctx: ServiceContext,
  id: number,
  { sale_id, by, paid_back }: TradeReversal,
): void {
  const order = requireRow(ctx, 'atelier_orders', id, msg('errors.missing.order'));
  // The order may be open already, or be delivered by another sale. Its stage, payments and
  // balance then stay untouched, and only deliveries booked for the undone sale move on to the
  // sale that the order names.
  if (order.status !== 'delivered' || order.sale_id !== sale_id) {
    passDeliveryOn(ctx, order, sale_id);
    return;
  }
  // Two computers that worked apart may both have taken the rest of the sale back.
  asSameAct(ctx, [order.uuid, 'paid back', findRow(ctx, 'sales', sale_id ?? 0)?.uuid ?? null], () => {
    for (const { receipt_no, amount } of paid_back) {
      // With the number of its deposit, so that voiding that takes both rows away.
      const row = { order_id: id, kind: 'part', amount: -amount, reference: receipt_no, created_at: now() };
      insertRow(ctx, 'atelier_payments', { ...row, user_id: ctx.user?.id }, false);
    }
  });
  // Read again once the paid-back rows are in. order.paid can't serve, because recordHandover
  // added to it what the handover sale settled.
  const { paid } = ctx.db
    .prepare<{ paid: number }>(`SELECT ${BESPOKE_DEPOSITS} AS paid FROM atelier_orders AS own WHERE id = ?`)
    .get(id)!;

  if (by === 'refund' && sale_id) takeMaterialBack(ctx, order, sale_id);
  setLineStages(ctx, id, READY_STAGE);
  const note = english(by === 'void' ? 'finance.memo.sale_voided' : 'finance.memo.sale_refunded');
  addHistory(ctx, { order_id: id, from_stage: DELIVERED_STAGE, to_stage: READY_STAGE, note });
  // Clears what recordHandover set. The balance is worked out from the total: 10000 less 3000
  // still paid gives 7000. Dropping sale_id also keeps the order out of leftOwing's sum for that
  // sale.
  updateRow(ctx, 'atelier_orders', id, {
    status: 'open',
    stage: READY_STAGE,
    delivered_at: null,
    paid,
    balance_due: Math.max(0, order.total - paid),
    storage_fee: 0,
    sale_id: null,
    override_by: null,
    warranty_until: null,
  });
  // Only deliveries still pending for this very sale are cancelled. One with any other status
  // keeps it.
  const pending = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM deliveries
       WHERE sale_id = ? AND reference_type = 'atelier_order' AND reference_id = ? AND status = 'pending'`,
    )
    .all(sale_id, id);
  for (const delivery of pending) updateRow(ctx, 'deliveries', delivery.id, { status: 'cancelled' });
  audit(
    ctx,
    'atelier.reopened',
    'atelier_order',
    id,
    { status: 'delivered' },
    { status: 'open', sale_id, by },
  );
}

/** The order holds its cloth again, whatever was chosen about restocking. A void has undone the whole sale's entry. */
function takeMaterialBack(ctx: ServiceContext, order: Tables['atelier_orders'], sale_id: number): void {
  const lines = ctx.db
    .prepare<Tables['sale_items']>('SELECT * FROM sale_items WHERE sale_id = ? AND source_uuid = ?')
    .all(sale_id, order.uuid);
  const { cost_total, service_cost } = postedCosts(ctx, lines);
  // Both sides balance however the cost splits: a total of 3500 with 500 for services debits 3000
  // and 500 and credits 3500.
  postJournal(ctx, {
    memo: english('finance.memo.refund', { number: order.order_no }),
    reference_type: 'atelier_order',
    reference_id: order.id,
    reverses: { reference_type: 'sale', reference_id: sale_id },
    lines: [
      { account: '1200', debit: cost_total - service_cost },
      { account: '5200', debit: service_cost },
      { account: '5000', credit: cost_total },
    ],
  });
}

/** The sale that the order names now bears the cost of its cloth, in place of the one that was undone. */
export function passMaterialOn(ctx: ServiceContext, id: number, { sale_id, by }: UndoneSale): void {
  const order = requireRow(ctx, 'atelier_orders', id, msg('errors.missing.order'));
  if (by === 'refund') takeMaterialBack(ctx, order, sale_id);
  // Of the sales still standing that handed this order over, settleSaleCost puts the whole
  // material cost on the one that the order names and 0 on the others.
  settleSaleCost(ctx, new Set([id]));
  passDeliveryOn(ctx, order, sale_id);
}

/** Where two computers handed the order over, its delivery goes on for the sale that still pays for it. */
function passDeliveryOn(ctx: ServiceContext, order: Tables['atelier_orders'], undone: number | null): void {
  // An order that names no sale has none to pass its deliveries to. Otherwise they move whatever
  // their status.
  if (!order.sale_id) return;
  const deliveries = allIds(
    ctx.db,
    `SELECT id FROM deliveries WHERE reference_type = 'atelier_order' AND reference_id = ? AND sale_id = ?`,
    [order.id, undone],
  );
  for (const id of deliveries) updateRow(ctx, 'deliveries', id, { sale_id: order.sale_id });
}

/**
 * This writes to the table directly and not by updateRow. Both callers update the order's own row
 * afterwards.
 */
function setLineStages(ctx: ServiceContext, orderId: number, stage: string): void {
  ctx.db.prepare('UPDATE atelier_order_lines SET stage = ? WHERE order_id = ?').run(stage, orderId);
}
