import { takeBack } from '../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { creditPerPiece, pieceCut } from '../inventory/correctedPrices.ts';
import type { DeliveredLine } from './records.ts';

type LineOf = { order: string; line: string };

const CORRECTIONS =
  'supplier_returns b JOIN supplier_return_items c ON c.return_id = b.id AND b.corrects_prices';

/** The corrections `b`, with their lines `c`, of an order line as this delivery `g` brought it. */
const correctionsOf = (line: string, g: string) => `${CORRECTIONS}
  WHERE b.purchase_order_id = ${g}.purchase_order_id AND c.purchase_order_item_id = ${line}
    AND IFNULL(c.goods_receipt_id = ${g}.id, b.created_at >= ${g}.created_at)`;

/** SQL for how much less a piece of an order line costs since the price of this delivery `g` was corrected. */
const priceCutOf = (line: string, g: string) => `(SELECT TOTAL(c.price_cut) FROM ${correctionsOf(line, g)})`;

/** SQL for what a piece of a delivery's line `item` has cost with its freight, at the price that holds by now. */
export const deliveredCost = (item: string, receipt: string) =>
  `(${item}.unit_cost - ${priceCutOf(`${item}.purchase_order_item_id`, receipt)})`;

const net = (item: string) => `(${item}.line_total - ${item}.tax_amount)`;

/**
 * SQL for what a piece of it has cost in all, also with what was billed or credited later, such as a carrier's freight. A screw
 * may cost a part of the smallest coin. Goods that came free have only their freight.
 */
export const wholeCost = (item: string, receipt: string, cut = pieceCut) => `(
  IFNULL(${net(item)} * (1 + iif(${receipt}.extra_costs = 0, 0, ${receipt}.extra_costs / (
    SELECT NULLIF(TOTAL${net('billed')}, 0) FROM goods_receipt_items billed WHERE billed.goods_receipt_id = ${receipt}.id
  ))) / ${item}.quantity, ${item}.unit_cost)
  - (SELECT TOTAL(${cut('b', 'c')}) FROM ${correctionsOf(`${item}.purchase_order_item_id`, receipt)}))`;

/** SQL for what was paid for all that it brought. What went back is credited by its return. */
export const spentOn = (item: string, receipt: string) =>
  `${item}.quantity * ${wholeCost(item, receipt, creditPerPiece)}`;

/** What the lines `i` of the deliveries `g` were billed at, as far as it is corrected. */
const BILLED = `SUM(i.line_total - i.tax_amount - i.quantity * ${priceCutOf('i.purchase_order_item_id', 'g')}) / SUM(i.quantity)`;

const deliveriesOf = ({ order, line }: LineOf) =>
  `FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
  WHERE g.purchase_order_id = ${order} AND i.purchase_order_item_id = ${line} AND g.deleted_at IS NULL`;

/** SQL for what a piece of an order line was billed at on average. Null where nothing has arrived. */
export const billedPriceOf = (of: LineOf) => `(SELECT ${BILLED} ${deliveriesOf(of)})`;

/**
 * SQL for what a piece of an order line was billed at last, once somebody has corrected its price: that of the next ones too.
 * Null where the order's holds.
 */
export const correctedPriceOf = (of: LineOf) => `(SELECT ${BILLED} ${deliveriesOf(of)} AND EXISTS (
    SELECT 1 FROM ${CORRECTIONS}
    WHERE b.purchase_order_id = ${of.order} AND c.purchase_order_item_id = ${of.line} AND c.price_cut <> 0)
  GROUP BY g.id ORDER BY g.created_at DESC, g.id DESC LIMIT 1)`;

/** SQL for the tax rate that a correction has put right, the latest of `corrections`. It bills again what it credits with the wrong one. */
const correctedTax = (corrections: string) => `(SELECT c.tax_rate FROM ${corrections} AND NOT b.adds_costs
  ORDER BY b.created_at DESC, c.line_total LIMIT 1)`;

/** SQL for the tax rate of an order line by now, which later orders go on from. Null where the order's holds. */
export const correctedTaxOf = ({ order, line }: LineOf) =>
  correctedTax(`${CORRECTIONS} WHERE b.purchase_order_id = ${order} AND c.purchase_order_item_id = ${line}`);

/** SQL for the tax rate of what a delivery `g` brought as `i` of an order line `l`, as far as it is corrected. */
export const DELIVERED_TAX = `COALESCE(${correctedTax(correctionsOf('l.id', 'g'))}, i.tax_rate, l.tax_rate)`;

type Moved = Omit<DeliveredLine, 'goods_receipt_id'> & { goods_receipt_id: number | null };

/**
 * The lines of each delivery of an order. Goods are taken to go back from the latest that had come by then. Where two computers
 * have booked one delivery, the later time stands, so some may have gone back before it.
 */
export function deliveredLines({ db }: ServiceContext, orderId: number): DeliveredLine[] {
  const moved = db
    .prepare<Moved>(
      `SELECT goods_receipt_id, item_id, received_quantity, returned_quantity, billed_in_unit, tax_rate FROM (
         SELECT g.id AS goods_receipt_id, l.id AS item_id, SUM(i.quantity) AS received_quantity, 0 AS returned_quantity,
           MAX(0, ${BILLED}) * COALESCE(NULLIF(l.unit_factor, 0), 1) AS billed_in_unit,
           ${DELIVERED_TAX} AS tax_rate, g.created_at
         FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
         JOIN purchase_order_items l ON l.id = i.purchase_order_item_id
         WHERE g.purchase_order_id = ?1 AND g.deleted_at IS NULL GROUP BY g.id, l.id
         UNION ALL SELECT NULL, i.purchase_order_item_id, 0, i.quantity, 0, 0, r.created_at
         FROM supplier_returns r JOIN supplier_return_items i ON i.return_id = r.id
         WHERE r.purchase_order_id = ?1 AND r.deleted_at IS NULL AND i.quantity <> 0
       ) ORDER BY created_at, goods_receipt_id IS NULL, goods_receipt_id`,
    )
    .all(orderId);
  const delivered: DeliveredLine[] = [];
  const gone = new Map<number, number>();
  for (const { goods_receipt_id, returned_quantity, ...line } of moved) {
    if (goods_receipt_id !== null) delivered.push({ ...line, goods_receipt_id, returned_quantity: 0 });
    const ofLine = delivered.filter(({ item_id }) => item_id === line.item_id);
    const back = (gone.get(line.item_id) ?? 0) + returned_quantity;
    gone.set(line.item_id, back);
    takeBack(ofLine, tidyQuantity(ofLine.reduce((left, one) => left - one.returned_quantity, back)));
  }
  return delivered;
}
