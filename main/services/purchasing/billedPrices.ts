type LineOf = { order: string; line: string };

/** SQL for how much less a piece of an order line costs since its price was corrected. What arrived later was billed at its own price. */
const priceCutOf = ({ order, line, since = `''` }: LineOf & { since?: string }) => `(SELECT TOTAL(c.price_cut)
  FROM supplier_returns b JOIN supplier_return_items c ON c.return_id = b.id
  WHERE b.purchase_order_id = ${order} AND c.purchase_order_item_id = ${line} AND b.created_at >= ${since})`;

/** SQL for what a piece of a delivery's line `item` has cost with its freight, at the price that holds by now. */
export const deliveredCost = (item: string, receipt: string) =>
  `(${item}.unit_cost - ${priceCutOf({
    order: `${receipt}.purchase_order_id`,
    line: `${item}.purchase_order_item_id`,
    since: `${receipt}.created_at`,
  })})`;

/** SQL for what a piece of an order line was billed at on average, as far as it is corrected. Null where nothing has arrived. */
export const billedPriceOf = (of: LineOf) => `(
  SELECT SUM(i.line_total - i.tax_amount - i.quantity * ${priceCutOf({ ...of, since: 'g.created_at' })}) / SUM(i.quantity)
  FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
  WHERE g.purchase_order_id = ${of.order} AND i.purchase_order_item_id = ${of.line} AND g.deleted_at IS NULL)`;

/** SQL for the price of a piece that somebody has corrected, which is that of the next ones too. Null where the order's holds. */
export const correctedPriceOf = (of: LineOf) => `iif(${priceCutOf(of)} = 0, NULL, ${billedPriceOf(of)})`;
