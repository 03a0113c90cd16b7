/*
 * Books deliveries against purchase orders and stores the supplier's invoice number with a
 * receipt, each in one transaction. For a delivery, the input is matched with its order lines,
 * priced and checked against acts booked elsewhere; then the receipt is inserted and each item is
 * booked with its batch, stock movement, serial numbers, receipt line and price. The items share
 * one receipt object, in which changes of stock value gather, and they raise the received quantity
 * on the line objects in memory. The ledger entries and the order's status come last, because they
 * read what the items have written.
 */
import { isCalendarDay } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { percentOf, roundMoney } from '../../../shared/money.ts';
import { shareExtraCosts } from '../../../shared/purchasing/costs.ts';
import { OPEN_STATUSES } from '../../../shared/purchasing/statuses.ts';
import { stockQuantity, tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { postNewCosts, weighDelivery } from '../inventory/averageCost.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import { moveInPlaceOf, typedElsewhere } from '../inventory/counts/movedByHand.ts';
import { stockCost } from '../inventory/goods.ts';
import { actsOfLines } from '../inventory/movedTwice.ts';
import { recordMovement, type StockMovementRequest, stockLevel } from '../inventory/movements.ts';
import { defaultWarehouseId } from '../inventory/places.ts';
import { beginBatches, settleBatches } from '../inventory/portions.ts';
import { receiveSerials } from '../inventory/serials.ts';
import type { ValueChange } from '../inventory/stockValue.ts';
import { fromStock } from '../inventory/units.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { today } from '../settings/clock.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { assertAmountFits, changeSupplierBalance } from './balance.ts';
import { orderItems, requireOrder } from './orders.ts';
import type { BookedReceipt, PurchaseOrder, PurchaseOrderItem, Repriced } from './records.ts';
import { repriceFromDelivery, setCost } from './repricing.ts';

type ReceiptInput = ChannelData<'purchasing.receive'>;
type Item = ReceiptInput['items'][number];
/**
 * Shared by the items of one delivery. The order is a copy whose warehouse may differ from the
 * stored one, and newCosts starts empty and grows with each stocked item.
 */
type Receipt = Pick<ReceiptInput, 'before_count'> & {
  id: number;
  number: string;
  received_on: string;
  order: PurchaseOrder;
  arrivals: readonly Arrival[];
  /** What its goods change in the value of the stock beyond what they cost, by product. */
  newCosts: [number, ValueChange][];
};
/** An item of the delivery with its order line, its tax, and what it costs before tax and freight, unrounded. */
type Arrival = { item: Item; line: PurchaseOrderItem; goodsValue: number; tax: number };

/** Books a delivery against an order: stock, costs, prices, the supplier's balance and the ledger, or nothing. */
export function receiveGoods(ctx: ServiceContext, input: ReceiptInput): BookedReceipt {
  const user = requireUser(ctx);
  // Lines with zero or less are dropped, so a form may send the whole order. Only a delivery with
  // nothing left is refused.
  const items = input.items.filter(({ quantity }) => quantity > 0);
  if (items.length === 0) throw invalid(msg('errors.purchasing.enter_received_quantities'));

  return ctx.db.transaction(() => {
    // Copied because the warehouse may be replaced in it below.
    const order = { ...requireOrder(ctx, input.purchase_order_id) };
    // Where goods usually land, when the warehouse was switched off since.
    if (!findRow(ctx, 'warehouses', order.warehouse_id)?.is_active)
      order.warehouse_id = defaultWarehouseId(ctx);
    const received_on = dayReceived(ctx, input.received_on);
    const extra_costs = Math.max(0, input.extra_costs ?? 0);
    const lines = orderItems(ctx, order.id);
    const arrivals = items.map((item): Arrival => {
      const line = lines.find(({ id }) => id === item.item_id);
      if (!line) throw notFound(msg('errors.missing.purchase_order_item'));
      // Rounded to stock pieces first and then turned back into the ordered unit, so the value
      // follows what enters stock. With 0.33 of a case of 12 at 1200, 4 pieces are 4 / 12 of a
      // case and cost 400, not 396. A price given with the delivery goes before the order's.
      const quantity =
        stockQuantity(item.quantity, line.unit_factor, outstanding(line), line) / line.unit_factor;
      const goodsValue = quantity * (item.unit_cost ?? line.next_in_unit);
      return { item, line, goodsValue, tax: percentOf(goodsValue, line.next_tax_rate) };
    });
    const names = actsOfLines(ctx.db, order.uuid, lines, 'receive');
    // The quantity received so far is part of the name. Without it, a second delivery of the same
    // amount on the same day would look like the first one over again.
    const nameOf = (line: PurchaseOrderItem) => [
      ...names[lines.indexOf(line)]!,
      String(line.received_quantity),
    ];
    // Serial numbers and lines are sorted, so the same delivery gets the same name in whatever
    // order it was typed.
    const arrived = arrivals.map(({ item, line }) =>
      [...nameOf(line), item.quantity, ...(item.serials ?? []).toSorted()].join(),
    );
    // Two computers that book as much of the same lines for one day, with the same numbers, have received one delivery.
    const act = [order.uuid, 'receive', received_on, ...arrived.sort()];
    const acts = [act, ...arrivals.map(({ line }) => [...act, ...nameOf(line)])];
    // The delivery as a whole and its single lines are looked up. One hit makes the order count as
    // received, so it meets the same refusal as a closed order.
    const po_status = acts.some((one) => isDoneElsewhere(ctx, one)) ? 'received' : order.status;
    if (!OPEN_STATUSES.includes(po_status)) {
      const message = msg('errors.purchasing.purchase_order_po_status_cannot_receive', { po_status });
      throw new AppError('invalid_status', message);
    }
    // True only if nothing in the delivery has a price. Beside priced goods a free line weighs 0
    // and bears no freight; if all are free, goods worth 900 and 100 in stock share a freight of
    // 100 as 90 and 10.
    const isFree = arrivals.every(({ goodsValue }) => goodsValue === 0);
    const shares = shareExtraCosts(
      extra_costs,
      // Free goods, such as replacements, share it by what they are worth in stock.
      arrivals.map(({ item, line, goodsValue }) =>
        isFree ? item.quantity * line.unit_factor * stockCost(ctx, line) : goodsValue,
      ),
    );
    // Each line is rounded before it is added, just as its receipt line stores it. The total of
    // the receipt therefore equals its lines plus the freight.
    const goods = arrivals.reduce((sum, { goodsValue }) => sum + roundMoney(goodsValue), extra_costs);
    const tax = arrivals.reduce((sum, arrival) => sum + arrival.tax, 0);
    const total = goods + tax;
    const grn_number = nextDocumentNumber(ctx, 'goods_receipt');
    const heading = {
      grn_number,
      purchase_order_id: order.id,
      user_id: user.id,
      note: input.note || null,
      supplier_invoice_no: invoiceNoOf(input),
      received_on,
      extra_costs,
      total,
    };
    const id = asSameAct(ctx, act, () => insertRow(ctx, 'goods_receipts', heading));
    const receipt: Receipt = {
      ...{ id, number: grn_number, received_on, order, arrivals },
      ...{ before_count: input.before_count, newCosts: [] },
    };
    // By product, so one that comes on several lines is reported once, with its last new price.
    const repriced = new Map<number, Repriced>();
    for (const [index, arrival] of arrivals.entries()) {
      // The name passed below is built before receiveItem raises the received quantity. A line
      // named twice thus gets a second name for its second item, which is not taken for a
      // repetition of the first.
      const { line } = arrival;
      // One delivery may name a line twice, for two batches.
      const changed = asSameAct(ctx, [...act, ...nameOf(line)], () =>
        receiveItem(ctx, receipt, arrival, shares[index]!),
      );
      if (changed) repriced.set(line.product_id, changed);
    }

    assertAmountFits(total);
    changeSupplierBalance(ctx, order.supplier_id, total);
    // Reads the receipt lines written in the loop above. TOTAL gives 0 where no line matches; SUM
    // would give null and spoil the subtraction below.
    const { stocked, uncounted } = ctx.db
      .prepare<{ stocked: number; uncounted: number }>(
        `SELECT TOTAL(ROUND(i.quantity * i.unit_cost)) FILTER (WHERE p.track_stock = 1) AS stocked,
           TOTAL(ROUND(i.quantity * i.unit_cost)) FILTER (WHERE p.track_stock = 0) AS uncounted
         FROM goods_receipt_items i JOIN products p ON p.id = i.product_id WHERE i.goods_receipt_id = ?`,
      )
      .get(id)!;
    // What rounding the cost of a piece gained or lost. 10,000 screws at 1.4 are stocked at 1
    // each, 10,000, though they cost 14,000, so 4000 is left; at 1.6 they are stocked at 2 and the
    // rest is -4000. Posting it makes the debits add up to the credit for the supplier.
    const rounded = goods - stocked - uncounted;
    const memo = english('finance.memo.goods_received', { number: grn_number });
    asSameAct(ctx, act, () => postNewCosts(ctx, memo, receipt.newCosts));
    asSameAct(ctx, act, () =>
      postJournal(ctx, {
        memo,
        reference_type: 'goods_receipt',
        reference_id: id,
        lines: [
          { account: '1200', debit: stocked },
          // What has no stock is paid for now. Its sales take their cost from here again.
          { account: '5200', debit: uncounted },
          // A gram or a nail may cost a part of the smallest coin, which no sale could take out of Inventory again.
          signedLine('5000', rounded),
          { account: '2100', debit: tax },
          { account: '2000', credit: total },
        ],
      }),
    );
    // Looks at every line of the order, not just those delivered. The quantities are those in
    // memory, which receiveItem has already raised.
    const complete = lines.every((line) => outstanding(line) <= 0);
    // Stores the warehouse the order was received for, which is the default one if its own was
    // switched off.
    updateRow(ctx, 'purchase_orders', order.id, {
      status: complete ? 'received' : 'partially_received',
      warehouse_id: order.warehouse_id,
    });
    audit(ctx, 'purchase.received', 'purchase_order', order.id, null, {
      grn_number,
      value: total,
      items: items.length,
    });
    saveValuesForId(ctx, 'goods_receipts', id, input.custom_fields, { creating: true });
    return { grn_id: id, grn_number, repriced: [...repriced.values()] };
  });
}

/**
 * Blank and missing numbers both become null, so the comparison in saveInvoiceNo sees no change
 * between them.
 */
const invoiceNoOf = ({ supplier_invoice_no }: Pick<ReceiptInput, 'supplier_invoice_no'>) =>
  supplier_invoice_no?.trim() || null;

/** The invoice often comes days after its goods. Returns the order. */
export function saveInvoiceNo(ctx: ServiceContext, input: ChannelData<'purchasing.saveInvoiceNo'>): number {
  return ctx.db.transaction(() => {
    const receipt = requireRow(ctx, 'goods_receipts', input.id, msg('errors.missing.purchase_order'));
    const { purchase_order_id, grn_number, supplier_invoice_no: before } = receipt;
    const supplier_invoice_no = invoiceNoOf(input);
    // Saving the same number again writes neither a row nor an audit entry.
    if (supplier_invoice_no !== before) {
      updateRow(ctx, 'goods_receipts', input.id, { supplier_invoice_no });
      const was = { grn_number, supplier_invoice_no: before };
      const is = { grn_number, supplier_invoice_no };
      audit(ctx, 'purchase.invoice_numbered', 'purchase_order', purchase_order_id, was, is);
    }
    return purchase_order_id;
  });
}

/**
 * An empty or missing day means today by the shop's clock; earlier days are accepted. Days are
 * compared as text, which works because year, month and day stand in that order, and a day such as
 * 2026-02-30 is refused under the same message as a future one.
 */
function dayReceived(ctx: ServiceContext, sent: string | null | undefined): string {
  const day = sent || today(ctx);
  if (!isCalendarDay(day) || day > today(ctx)) {
    throw invalid(msg('errors.purchasing.received_on_future'), { field: 'received_on' });
  }
  return day;
}

/**
 * Counted in stock pieces, not in the ordered unit: 1.42 cases of 12 stand on the line as 17.
 * Tidied because repeated sums of fractions could otherwise leave a tiny rest that keeps the order
 * open.
 */
function outstanding(line: PurchaseOrderItem): number {
  return tidyQuantity(line.quantity - line.received_quantity);
}

/** Returns the selling price if the delivery changes it. */
function receiveItem(
  ctx: ServiceContext,
  receipt: Receipt,
  arrival: Arrival,
  extraCosts: number,
): Repriced | null {
  const { item, line, goodsValue, tax } = arrival;
  const { product_id, variant_id } = line;
  const { supplier_id, po_number } = receipt.order;
  // Worked out again, because an earlier item of this delivery may have taken part of the same
  // line. If 2 are ordered and the items bring 1 and 2, the second meets a rest of 1 and is
  // refused.
  const quantity = stockQuantity(item.quantity, line.unit_factor, outstanding(line), line);
  // The input was above zero, but a small enough part of a case can round to no piece. The cost
  // below is divided by this quantity.
  if (quantity <= 0) throw invalid(msg('errors.inventory.quantities_must_positive'));
  if (quantity > outstanding(line)) {
    throw invalid(
      msg('errors.purchasing.cannot_receive_quantity_name_only', {
        quantity: String(item.quantity),
        it_name: line.name,
        remaining: String(fromStock(outstanding(line), line.unit_factor)),
      }),
    );
  }
  // Per stock piece with its share of the freight, without tax: (2400 + 240) / 24 = 110. The
  // unrounded value is kept for pricing, since 1.4 with a markup of 200% gives 4, but 1 would give
  // 3.
  const landedCost = (goodsValue + extraCosts) / quantity;
  const unit_cost = roundMoney(landedCost);
  assertAmountFits(unit_cost);
  // A product may come on several lines or in several batches. The look for stock typed earlier
  // needs the amount of the whole delivery, not of this item.
  const whole = receipt.arrivals
    .filter((other) => other.line.product_id === product_id && other.line.variant_id === variant_id)
    .reduce((sum, other) => sum + other.item.quantity * other.line.unit_factor, 0);
  const delivered = { product_id, variant_id, warehouse_id: receipt.order.warehouse_id, quantity, whole };
  const typed = line.track_stock ? typedElsewhere(ctx, delivered, receipt) : null;
  // If such stock is found, its warehouse replaces the order's, for the batch, the movement and
  // the serial numbers alike.
  const { warehouse_id } = typed ?? delivered;
  // A batch is needed where the product tracks batches. Other stocked goods get one if a number
  // was typed, or if they track expiry and a date was given.
  const batch_id =
    line.track_batches || (line.track_stock && (item.batch_no || (line.track_expiry && item.expiry_date)))
      ? batchOf(ctx, { supplier_id, warehouse_id }, arrival, unit_cost)
      : null;
  const goods = { product_id, variant_id, batch_id, quantity, unit_cost };
  // A function, because the level is read before the movement and again after it.
  const held = () => stockLevel(ctx, product_id, warehouse_id, variant_id);
  const before = held();

  if (line.track_stock) {
    const movement: StockMovementRequest = {
      ...goods,
      warehouse_id,
      movement_type: 'purchase',
      reference_type: 'goods_receipt',
      reference_id: receipt.id,
      note: `${receipt.number} (${po_number})`,
      // Goods that have arrived are never refused, also when they don't make up for all that was oversold.
      allow_negative: true,
    };
    const record = (goods: StockMovementRequest) => recordMovement(ctx, goods);
    // Goods that were typed as stock before are booked in place of that entry, so they are not
    // counted twice.
    if (typed) moveInPlaceOf(ctx, movement, typed.at, record, typed.opened_with);
    else moveEntered(ctx, movement, { ...receipt, whole }, record);
    settleBatches(ctx, movement);
  }
  const numbered = line.track_serials && moduleEnabled(ctx.db, 'serials');
  // If the movement has left the level as it was, the goods were in stock already, and their
  // serial numbers may be on record too. This must therefore run after the movement.
  const serials =
    numbered &&
    receiveSerials(ctx, {
      product_id,
      variant_id,
      serials: item.serials ?? [],
      quantity,
      warehouse_id,
      goods_receipt_id: receipt.id,
      supplier_id,
      name: line.name,
      were_there: line.track_stock === 1 && held() === before,
    });
  // Both kinds of line sync inside their documents.
  const receiptLine = {
    ...goods,
    goods_receipt_id: receipt.id,
    purchase_order_item_id: line.id,
    line_total: roundMoney(goodsValue) + tax,
    tax_amount: tax,
    tax_rate: line.next_tax_rate,
    batch_no: item.batch_no || null,
    expiry_date: item.expiry_date || null,
    unit_id: line.unit_id,
    unit_uuid: line.unit_uuid,
    unit_factor: line.unit_factor,
    serials_json: serials ? JSON.stringify(serials) : null,
  };
  // The sums for the ledger are taken from these rows, so a line missing here would be missing
  // from Inventory as well.
  insertRow(ctx, 'goods_receipt_items', receiptLine, false);
  // Kept on the line too, for a delivery that names it twice.
  line.received_quantity = tidyQuantity(line.received_quantity + quantity);
  updateRow(ctx, 'purchase_order_items', line.id, { received_quantity: line.received_quantity }, false);

  // Stocked goods are averaged with what is there, and the change in value waits in the receipt
  // for one common entry. Goods without stock have nothing to average with and simply take the new
  // cost.
  if (line.track_stock) receipt.newCosts.push([product_id, weighDelivery(ctx, product_id, goods)]);
  else setCost(ctx, line, unit_cost);
  // Freight alone is no cost to price by.
  return repriceFromDelivery(ctx, line, goodsValue > 0 ? landedCost : 0);
}

/**
 * A batch that is there already keeps its expiry date and its cost. Milk is told apart by its date alone; medicines are
 * recalled by their batch number.
 */
function batchOf(
  ctx: ServiceContext,
  { supplier_id, warehouse_id }: Pick<PurchaseOrder, 'supplier_id' | 'warehouse_id'>,
  { item, line }: Arrival,
  cost: number,
): number {
  // A number may be left out only for goods that track expiry, and only while the pharmacy module
  // is off.
  const needsNumber = !line.track_expiry || moduleEnabled(ctx.db, 'pharmacy');
  const named = item.batch_no?.trim();
  if (!named && needsNumber)
    throw invalid(msg('errors.purchasing.batch_number_required_name', { it_name: line.name }));
  if (line.track_expiry && !item.expiry_date)
    throw invalid(msg('errors.purchasing.expiry_date_required_name', { it_name: line.name }));
  // The date is present whenever it is needed here: without a number the product must track
  // expiry, and a missing date was refused just above.
  const batch_no = named || item.expiry_date!;
  beginBatches(ctx, line.product_id);
  // The till sells a variant only out of its own batches, so two variants of one lot are two batches.
  const known = ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM product_batches
       WHERE product_id = ? AND warehouse_id = ? AND variant_id IS ? AND batch_no = ? AND deleted_at IS NULL`,
    )
    .get(line.product_id, warehouse_id, line.variant_id, batch_no);
  // The lookup compares variants with IS, so that goods without a variant find their batch again;
  // = matches no null and would open a new batch each time. A new batch starts at 0, because the
  // stock movement that follows brings in its pieces.
  return (
    known?.id ??
    insertRow(ctx, 'product_batches', {
      product_id: line.product_id,
      variant_id: line.variant_id,
      batch_no,
      expiry_date: item.expiry_date || null,
      cost_price: cost,
      quantity: 0,
      warehouse_id,
      supplier_id,
    })
  );
}
