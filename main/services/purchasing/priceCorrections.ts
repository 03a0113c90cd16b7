/*
 * Books what changes about the cost of goods after a purchase order has been delivered: a right
 * price or tax for single lines, or one amount spread by value over what arrived. Both ways join
 * the order's lines with their deliveries, turn them into corrections and hand these to one
 * booking step. Amounts above zero are credits from the supplier and those below zero are charges.
 * The booking runs inside the caller's transaction and writes a supplier return without
 * quantities, then new costs, journal and supplier balance. Corrected prices are followed by
 * repricing, which extra costs leave out.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { percentOf, roundMoney } from '../../../shared/money.ts';
import {
  type LineAmounts,
  lineCorrections,
  shareExtraCosts,
  sumAmounts,
} from '../../../shared/purchasing/costs.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, nextTime } from '../../db/sameAct.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { cutCosts, postNewCosts } from '../inventory/averageCost.ts';
import { priceCuts } from '../inventory/correctedPrices.ts';
import { branchOfPlace } from '../inventory/places.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { assertAmountFits, changeSupplierBalance } from './balance.ts';
import { deliveredLines } from './billedPrices.ts';
import { orderItems, requireOrder } from './orders.ts';
import type {
  BookedCorrection,
  BookedReturn,
  DeliveredLine,
  PurchaseOrder,
  PurchaseOrderItem,
  Supplier,
} from './records.ts';
import { latestDelivery, repriceArrived, setCost } from './repricing.ts';
import { storedSupplier } from './suppliers.ts';

/** A line of the order as one of its deliveries brought it. */
type DeliveredItem = PurchaseOrderItem & Pick<DeliveredLine, 'goods_receipt_id'>;

/** Those of the delivery that is named, or of all that have arrived. */
function deliveredItems(
  ctx: ServiceContext,
  lines: readonly PurchaseOrderItem[],
  { purchase_order_id, goods_receipt_id }: { purchase_order_id: number; goods_receipt_id?: number | null },
): DeliveredItem[] {
  // A line that came in two deliveries gives two items with the same `id`, so only `id` and
  // `goods_receipt_id` together tell them apart. The delivery's fields are spread last and win
  // over the order's. `lines` must hold every line of the order: one that isn't found would spread
  // as nothing and leave an item without its order fields. A delivery of null, undefined or 0
  // takes them all.
  return deliveredLines(ctx, purchase_order_id)
    .filter((one) => !goods_receipt_id || one.goods_receipt_id === goods_receipt_id)
    .map(({ item_id, ...delivered }) => ({ ...lines.find(({ id }) => id === item_id)!, ...delivered }));
}

/**
 * Books what the supplier credits for a wrong price, or charges beyond the order's. It is a return by which no goods go
 * back, so it doesn't matter how many of them are sold. Correcting the price again takes it back.
 */
export function correctPrices(
  ctx: ServiceContext,
  input: ChannelData<'purchasing.correctPrices'>,
): BookedCorrection {
  // A blank reason is refused before the transaction opens.
  const reason = readReason(input.reason);
  return ctx.db.transaction(() => {
    const order = requireOrder(ctx, input.purchase_order_id);
    const supplier = storedSupplier(ctx, order.supplier_id);
    const lines = orderItems(ctx, order.id);
    const delivered = deliveredItems(ctx, lines, input);
    const corrections = input.items.flatMap(({ item_id, unit_cost, tax_rate }) => {
      // An id from another order is an error, while a line of this order that hasn't arrived just
      // yields no corrections.
      if (!lines.some(({ id }) => id === item_id)) throw notFound(msg('errors.missing.purchase_order_item'));
      return delivered
        .filter(({ id }) => id === item_id)
        .flatMap((line) => {
          // The cut is per piece, though prices are entered per unit. Billed at 24 for a unit of
          // 12 with a right price of 18, a piece gets (24 - 18) / 12 = 0.5 cheaper. A higher right
          // price makes it negative, and no price entered makes it 0.
          const price_cut = (line.billed_in_unit - (unit_cost ?? line.billed_in_unit)) / line.unit_factor;
          const parts = lineCorrections(line, unit_cost ?? undefined, tax_rate ?? undefined);
          // A single part whose difference rounds to nothing is dropped. Where the line splits
          // into several parts they stay even at an unchanged price, as the tax still moves.
          if (parts.length === 1 && roundMoney(line.received_quantity * price_cut) === 0) return [];
          return parts.map(({ tax_rate, ...amounts }, index) => {
            // What was billed with the wrong tax is only credited: the price is that of the other part.
            const cut = index === parts.length - 1 ? price_cut : 0;
            return { ...amounts, line: { ...line, tax_rate }, price_cut: cut, cost_cut: cut };
          });
        });
    });
    // An empty list passes `every` too, so entering the prices as they were is refused here. Each
    // net is tested rather than their sum, so corrections that offset each other are still booked.
    if (corrections.every(({ net }) => net === 0)) throw invalid(msg('errors.purchasing.enter_right_price'));
    // These words tell one correction from another. They name the delivery by its uuid and the
    // line by its place in the order rather than by row ids. The price billed so far is among
    // them, so the same cut made from another price reads differently.
    const prices = corrections.flatMap(({ line, price_cut }) => {
      const place = lines.findIndex(({ id }) => id === line.id);
      const newTax = line.tax_rate === lines[place]!.tax_rate ? [] : [line.tax_rate];
      const { uuid } = findRow(ctx, 'goods_receipts', line.goods_receipt_id)!;
      return [uuid, ...[place, line.billed_in_unit, price_cut, ...newTax].map(String)];
    });
    const booked = bookCorrections(ctx, { order, supplier, reason, corrections, act: ['prices', ...prices] });
    const repriced = corrections.flatMap(({ line, price_cut }) => {
      if (price_cut === 0) return [];
      // Only the product's latest delivery sets its cost and selling prices; correcting an older
      // one leaves both. It is looked up after the booking, so that it is read with the correction
      // in place.
      const latest = latestDelivery(ctx, line.product_id);
      if (latest?.line_id !== line.id || latest.goods_receipt_id !== line.goods_receipt_id) return [];
      // Lines without tracked stock get zero costs in the booking, so their new cost is set here.
      if (!line.track_stock) setCost(ctx, line, roundMoney(latest.cost));
      return repriceArrived(ctx, line, latest.cost) ?? [];
    });
    return { ...booked, repriced };
  });
}

/**
 * Books what is billed or credited as one amount after the goods have arrived, such as a carrier's freight, or what was
 * missing in the credit for goods that went back. It is spread over what arrived by value, as if it had come with it.
 * Selling prices stay, and so does what a piece is credited at when it goes back.
 */
export function addCosts(ctx: ServiceContext, input: ChannelData<'purchasing.addCosts'>): BookedReturn {
  const reason = readReason(input.reason);
  return ctx.db.transaction(() => {
    const order = requireOrder(ctx, input.purchase_order_id);
    // The bill may come from someone other than the order's supplier, so the supplier is taken
    // from the input.
    const supplier = storedSupplier(ctx, input.supplier_id);
    if (supplier.deleted_at) throw notFound(msg('errors.missing.supplier'));
    const delivered = deliveredItems(ctx, orderItems(ctx, order.id), input);
    if (delivered.length === 0 || input.amount === 0)
      throw invalid(msg('errors.cash.amount_must_greater_than_zero'), { field: 'amount' });
    const tax_rate = input.tax_rate ?? 0;
    // The tax goes on top before the amount is spread, and each line's share is split again below.
    // With 100 at 10% tax, 110 is spread. A line whose share is 82.50 gets a total of -82.50, a
    // net of -75 and a tax of -7.50; with 10 pieces received, `cost_cut` is -7.5, so each costs
    // 7.5 more.
    const billed = input.amount + percentOf(input.amount, tax_rate);
    const values = delivered.map((line) => (line.received_quantity * line.billed_in_unit) / line.unit_factor);
    const shares = shareExtraCosts(Math.abs(billed), values);
    const corrections = delivered.map((line, index) => {
      // Shares are made from the absolute amount and get their sign here. Subtracting from 0 keeps
      // an empty share at 0, where negating it would give -0.
      const total = billed > 0 ? 0 - shares[index]! : shares[index]!;
      const net = roundMoney((total * 100) / (100 + tax_rate));
      const cost_cut = net / line.received_quantity;
      // Tax is what remains after the net is rounded, so the two always add up to the total.
      // `price_cut` stays 0 because the supplier's price of a piece hasn't changed.
      return { net, tax: total - net, total, line: { ...line, tax_rate }, price_cut: 0, cost_cut };
    });
    const uuid = findRow(ctx, 'goods_receipts', input.goods_receipt_id ?? 0)?.uuid ?? 'all';
    const act = ['costs', supplier.uuid, reason, String(input.amount), uuid];
    return bookCorrections(ctx, { order, supplier, reason, corrections, act, adds_costs: 1 });
  });
}

function readReason(typed: string): string {
  const reason = typed.trim().slice(0, 500);
  if (!reason) throw invalid(msg('errors.purchasing.say_why_prices_change'), { field: 'reason' });
  return reason;
}

/** What is credited for a line. A piece costs `cost_cut` less, and the supplier's price of it is `price_cut` lower. */
type Correction = LineAmounts & { line: DeliveredItem; price_cut: number; cost_cut: number };
/**
 * `act` holds the words that, after the order's uuid, identify the entry. `adds_costs` is 1 for an
 * amount spread over the goods and 0 for corrected prices.
 */
type Corrections = {
  order: PurchaseOrder;
  supplier: Supplier;
  reason: string;
  corrections: readonly Correction[];
  act: readonly string[];
  adds_costs?: number;
};

/**
 * Needs an open transaction, which both callers provide, because it writes to many tables that
 * must agree.
 */
function bookCorrections(
  ctx: ServiceContext,
  { order, supplier, reason, corrections, act: named, adds_costs = 0 }: Corrections,
): BookedReturn {
  const user = requireUser(ctx);
  const sums = sumAmounts(corrections);
  const { subtotal, tax_total, total } = sums;
  assertAmountFits(Math.abs(total));

  const return_no = nextDocumentNumber(ctx, 'supplier_return');
  const memo = english('finance.memo.prices_corrected', { name: supplier.name, number: return_no });
  // Two computers that enter the same corrections have read one credit note or bill.
  const act = nextTime(ctx.db, 'supplier_returns', [order.uuid, ...named]);
  const return_id = asSameAct(ctx, act, () => {
    const id = insertRow(ctx, 'supplier_returns', {
      ...{ return_no, supplier_id: supplier.id, purchase_order_id: order.id, reason, ...sums },
      ...{ warehouse_id: order.warehouse_id, branch_id: branchOfPlace(ctx, order.warehouse_id) },
      ...{ user_id: user.id, corrects_prices: 1, adds_costs },
    });
    // What is handed on as `price_cut` is the `cost_cut`, so that extra costs, whose own
    // `price_cut` is 0, still reach the cost of the goods.
    const prices = corrections.map(({ line: { id: line_id, goods_receipt_id }, cost_cut: price_cut }) => {
      return { line_id, goods_receipt_id, price_cut };
    });
    const cuts = priceCuts(ctx.db, prices);
    const newCosts = corrections.map(({ line, price_cut, cost_cut, total: line_total }) => {
      const { id: purchase_order_item_id, goods_receipt_id, product_id, variant_id, name, tax_rate } = line;
      const costs = line.track_stock ? cuts.costsOf(line) : { cost_cut: 0, variant_cost_cut: 0 };
      // The quantity is 0 as no goods go back. `unit_cost` is rounded to money, while `price_cut`
      // keeps the exact cut per piece.
      const returnLine = {
        ...{
          return_id: id,
          purchase_order_item_id,
          goods_receipt_id,
          product_id,
          variant_id,
          name,
          ...costs,
        },
        ...{ quantity: 0, unit_cost: roundMoney(price_cut), tax_rate, line_total, price_cut },
      };
      insertRow(ctx, 'supplier_return_items', returnLine, false);
      correctBatches(ctx, line, cost_cut);
      return [product_id, cutCosts(ctx, line, costs)] as const;
    });
    // Products made of the corrected goods change in cost as well. Their batches are updated
    // before the check for zero, which only spares the return line and the new cost.
    for (const made of cuts.madeOfThem()) {
      const costs = cuts.costsOf(made);
      for (const { id, cost_price, cost_cut } of made.batches)
        updateRow(ctx, 'product_batches', id, { cost_price: Math.max(0, roundMoney(cost_price - cost_cut)) });
      if (costs.cost_cut === 0 && costs.variant_cost_cut === 0) continue;
      const { product_id, variant_id, name } = made;
      const returnLine = { return_id: id, product_id, variant_id, name, ...costs };
      insertRow(
        ctx,
        'supplier_return_items',
        { ...returnLine, quantity: 0, unit_cost: 0, line_total: 0 },
        false,
      );
      newCosts.push([product_id, cutCosts(ctx, made, costs)]);
    }
    postNewCosts(ctx, memo, newCosts);
    // The net of lines without tracked stock is booked apart from the rest. With 100 net tracked,
    // 40 untracked and 14 tax, the journal lines are 154, 40 - 140 = -100, -40 and -14, which add
    // up to 0.
    const uncounted = corrections.reduce((sum, { line, net }) => sum + (line.track_stock ? 0 : net), 0);
    postJournal(ctx, {
      memo,
      reference_type: 'supplier_return',
      reference_id: id,
      lines: [
        signedLine('2000', total),
        signedLine('5000', uncounted - subtotal),
        signedLine('5200', -uncounted),
        signedLine('2100', -tax_total),
      ],
    });
    return id;
  });
  // A credit of 50 passes -50 and a charge of 110, whose total is -110, passes 110.
  changeSupplierBalance(ctx, supplier.id, -total);
  audit(ctx, 'purchase.prices_corrected', 'purchase_order', order.id, null, { return_no, total, reason });
  return { return_id, return_no, total };
}

/** The batches that the delivery began say what a piece of them cost. */
function correctBatches(ctx: ServiceContext, line: DeliveredItem, costCut: number): void {
  // Only a batch whose earliest stock movement is this very delivery qualifies; one that existed
  // before keeps its cost. An earliest movement of another kind gives NULL, which `IS` never
  // matches with a delivery's id. DISTINCT keeps a batch named by two receipt items to one update.
  const batches = ctx.db
    .prepare<{ id: number; cost_price: number }>(
      `SELECT DISTINCT b.id, b.cost_price FROM goods_receipt_items i JOIN product_batches b ON b.id = i.batch_id
       WHERE i.goods_receipt_id = ? AND i.purchase_order_item_id = ? AND b.deleted_at IS NULL AND i.goods_receipt_id IS (
         SELECT iif(reference_type = 'goods_receipt', reference_id, NULL) FROM stock_movements
         WHERE product_id = b.product_id AND batch_id = b.id ORDER BY created_at LIMIT 1)`,
    )
    .all(line.goods_receipt_id, line.id);
  // The cost stops at 0: a piece at 3 with a cut of 5 becomes 0, not -2. A negative cut raises it.
  for (const { id, cost_price } of batches)
    updateRow(ctx, 'product_batches', id, { cost_price: Math.max(0, roundMoney(cost_price - costCut)) });
}
