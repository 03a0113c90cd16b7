/*
 * Moves the goods of a transfer out of the source warehouse at dispatch and into the destination
 * at receipt, while the status goes from draft to dispatched to received. requestDispatch asks the
 * approval gate first and dispatches at once unless a request is pending; after an approval the
 * same dispatchTransfer is reached through finalize. The outgoing movements carry the transfer as
 * their reference, and the receipt uses it to find the cost, batches and serials that left. Both
 * steps run in one transaction, so a line that fails undoes the lines before it.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { stockQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { updateRow } from '../../../db/rows.ts';
import { asSameAct } from '../../../db/sameAct.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import type { AreaHandlers } from '../../approvals/areas.ts';
import { gate } from '../../approvals/engine.ts';
import { trail } from '../../approvals/requests.ts';
import { audit } from '../../audit/audit.ts';
import { closeIfEmptied } from '../../users/branches.ts';
import { recordArrival } from '../batches.ts';
import { bringBackSentWith } from '../bins/sentBefore.ts';
import { moveEntered } from '../counts/lateDocuments.ts';
import { STOCK_COST, stockCost } from '../goods.ts';
import { actsOfLines, isMovedElsewhere } from '../movedTwice.ts';
import { portionsToSend, recordPortions, sentByLine, settleBatches, takenOut } from '../portions.ts';
import { landSerials, serialsOf, serialsSentWith, takeSerials } from '../serials.ts';
import { postStockValue } from '../stockValue.ts';
import type { DispatchOutcome, StockTransfer, TransferLine } from './records.ts';
import { getTransfer } from './transfers.ts';

type Dispatch = ChannelData<'inventory.dispatchTransfer'>;

export const transferArea: AreaHandlers = {
  permission: 'inventory.transfer',
  // The amount is worked out from current stock costs whenever it is asked for, not stored on the
  // transfer. TOTAL gives 0 rather than NULL when there are no lines, so amount is a number in
  // that case too.
  describe(ctx, id) {
    const transfer = getTransfer(ctx, id);
    const { amount } = ctx.db
      .prepare<{ amount: number }>(
        `SELECT ROUND(TOTAL(i.quantity * ${STOCK_COST})) AS amount
         FROM stock_transfer_items i JOIN products p ON p.id = i.product_id
         LEFT JOIN product_variants v ON v.id = i.variant_id WHERE i.transfer_id = ?`,
      )
      .get(id)!;
    return {
      reference: transfer.transfer_no,
      summary: `${transfer.from_warehouse_name} → ${transfer.to_warehouse_name}`,
      amount,
      requested_by: transfer.user_id ?? requireUser(ctx).id,
    };
  },
  // An approval brings no dispatch input of its own, so before_count is fixed to true here.
  finalize: (ctx, id) => dispatchTransfer(ctx, { id, before_count: true }),
};

/** Dispatches the transfer, or sends it for approval where a workflow applies. */
export function requestDispatch(ctx: ServiceContext, input: Dispatch): DispatchOutcome {
  const { id } = input;
  // Before the gate, which would open a request for goods that have already left.
  requireDraft(ctx, id);
  const approval = gate(ctx, 'stock_transfer', id);
  // Only a pending request stops the dispatch. With another state the goods leave within this same
  // call.
  if (approval.state === 'pending') return { dispatched: false, approval: approval.request };
  dispatchTransfer(ctx, input);
  return { dispatched: true, approval: trail(ctx, 'stock_transfer', id) };
}

/**
 * Runs before the gate and again inside the dispatch transaction, because finalize calls
 * dispatchTransfer without passing through requestDispatch. The status alone does not decide: a
 * transfer_out that isMovedElsewhere reports for a draft leads to the same refusal.
 */
function requireDraft(ctx: ServiceContext, id: number): StockTransfer {
  const transfer = getTransfer(ctx, id);
  if (transfer.status !== 'draft' || isMovedElsewhere(ctx.db, 'stock_transfer', id, 'transfer_out'))
    throw invalid(msg('errors.inventory.transfer_already_been_dispatched'));
  return transfer;
}

export function dispatchTransfer(ctx: ServiceContext, { id, before_count }: Dispatch): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const transfer = requireDraft(ctx, id);
    const warehouse_id = transfer.from_warehouse_id;
    bringBackSentWith(ctx, transfer.transfer_no);
    const send = (line: TransferLine) => {
      // The cost is fixed on the outgoing movement, where costWhenSent looks it up at receipt.
      const unit_cost = stockCost(ctx, line);
      // The serials stay in_transit, belonging to neither warehouse's stock, until landSerials
      // takes them up at receipt.
      takeSerials(ctx, { ...line, warehouse_id }, serialsOf(line), 'in_transit');
      const movement = {
        ...movementOf(transfer, line),
        movement_type: 'transfer_out',
        warehouse_id,
      } as const;
      // The batch portions are chosen before the movement is posted and are recorded only in the
      // callback, with the goods that moveEntered hands over.
      const portions = takenOut(portionsToSend(ctx, { ...line, warehouse_id }));
      // Outgoing goods count as negative: a line of 24 posts -24.
      const sent = { ...movement, quantity: -line.quantity, unit_cost };
      moveEntered(ctx, sent, { before_count }, (goods) => recordPortions(ctx, goods, portions));
    };
    // Acts are matched to lines by position, so both must come from the same transfer.items in the
    // same order.
    const acts = actsOfLines(ctx.db, transfer.uuid, transfer.items, 'dispatch');
    for (const [place, line] of transfer.items.entries()) asSameAct(ctx, acts[place]!, () => send(line));
    // Written after the lines and in their transaction. If the source cannot cover a line, the
    // transfer stays a draft and can be dispatched later.
    updateRow(ctx, 'stock_transfers', id, { status: 'dispatched', dispatched_at: now() });
    // Has to follow the lines, since only then is it known whether the dispatch emptied the
    // source.
    closeIfEmptied(ctx, warehouse_id);
    audit(ctx, 'transfer.dispatched', 'stock_transfer', id);
  });
}

/**
 * The fields that both directions share. costWhenSent searches by this reference type and id, so a
 * change here must be made there too.
 */
function movementOf({ id, transfer_no }: StockTransfer, { product_id, variant_id }: TransferLine) {
  return { product_id, variant_id, reference_type: 'stock_transfer', reference_id: id, note: transfer_no };
}

/** What is missing of a line left the source and arrives nowhere: it is written off. */
export function receiveTransfer(
  ctx: ServiceContext,
  { id, received, before_count }: ChannelData<'inventory.receiveTransfer'>,
): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const transfer = getTransfer(ctx, id);
    if (transfer.status !== 'dispatched' || isMovedElsewhere(ctx.db, 'stock_transfer', id, 'transfer_in')) {
      throw invalid(msg('errors.inventory.transfer_must_dispatched_before_received'));
    }
    // With received null the map is empty and the whole transfer arrives as sent. If an item_id is
    // listed twice, the last quantity counts.
    const entered = new Map(received?.map((entry) => [entry.item_id, entry.quantity]));
    const lineIds = new Set(transfer.items.map((line) => line.id));
    // Checked before goods move, so one foreign line id refuses the whole receipt. An empty map
    // passes.
    if (!entered.keys().every((lineId) => lineIds.has(lineId)))
      throw notFound(msg('errors.missing.transfer_line'));

    const source = {
      reference_type: 'stock_transfer',
      reference_id: id,
      warehouse_id: transfer.from_warehouse_id,
    };
    // Read once for all lines and matched by position, like the acts below.
    const sent = sentByLine(ctx, source, transfer.items);
    const acts = actsOfLines(ctx.db, transfer.uuid, transfer.items, 'receive');
    // The net value of what is missing over all lines. At a unit cost of 100, 24 sent and 18
    // received add 600, while 36 received take off 1200.
    let lost = 0;
    for (const [place, line] of transfer.items.entries()) {
      // Undefined and 0 differ: a line that was not entered arrives in full, a line entered as 0
      // arrives not at all. Entered quantities are in the line's own unit, so 1.5 boxes of 12
      // become 18 pieces.
      const inUnit = entered.get(line.id);
      const quantity =
        inUnit === undefined ? line.quantity : stockQuantity(inUnit, line.unit_factor, line.quantity, line);
      // Deliveries may have changed the average cost while the goods were on their way.
      const unit_cost = costWhenSent(ctx, id, line) ?? stockCost(ctx, line);
      const warehouse_id = transfer.to_warehouse_id;
      const arrival = { ...movementOf(transfer, line), warehouse_id, quantity, unit_cost };
      asSameAct(ctx, acts[place]!, () =>
        moveEntered(
          ctx,
          { ...arrival, movement_type: 'transfer_in' },
          { before_count, sent_at: transfer.dispatched_at },
          (goods) => recordArrival(ctx, goods, sent[place]!),
        ),
      );
      settleBatches(ctx, arrival);
      landSerials(ctx, { ...line, warehouse_id, quantity }, serialsSentWith(ctx, source, line));
      // Written for 0 as well, so that null keeps meaning not yet received.
      updateRow(ctx, 'stock_transfer_items', line.id, { received_quantity: quantity }, false);
      // Only a shortage gets an audit entry. A surplus shows in the received quantity and in the
      // value posted below.
      if (quantity < line.quantity) {
        const shortfall = {
          item_id: line.id,
          product_id: line.product_id,
          expected: line.quantity,
          received: quantity,
        };
        audit(ctx, 'transfer.shortfall', 'stock_transfer', id, null, shortfall);
      }
      // More than was sent is a find.
      lost += roundMoney((line.quantity - quantity) * unit_cost);
    }
    const memo = english('finance.memo.short_on_arrival', { number: transfer.transfer_no });
    // One posting covers the whole transfer. The sign turns around here: a loss of 600 is posted
    // as -600, and a net find as a positive correction.
    asSameAct(ctx, [transfer.uuid, 'receive'], () => postStockValue(ctx, { corrected: -lost }, memo));
    updateRow(ctx, 'stock_transfers', id, { status: 'received', received_at: now() });
    audit(ctx, 'transfer.received', 'stock_transfer', id);
  });
}

/**
 * Gives undefined when no outgoing movement with a cost is found, and the caller then takes the
 * current cost. The search goes by product and variant, not by line. IS is needed for goods
 * without a variant, because = never matches NULL in SQL.
 */
function costWhenSent(
  ctx: ServiceContext,
  id: number,
  { product_id, variant_id }: TransferLine,
): number | undefined {
  const sent = ctx.db.prepare<{ unit_cost: number }>(
    `SELECT unit_cost FROM stock_movements WHERE reference_type = 'stock_transfer' AND reference_id = ?
       AND movement_type = 'transfer_out' AND +product_id = ? AND variant_id IS ? AND unit_cost IS NOT NULL`,
  );
  return sent.get(id, product_id, variant_id)?.unit_cost;
}
