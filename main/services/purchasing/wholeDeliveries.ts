import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { costWithoutTakenBack, postNewCosts } from '../inventory/averageCost.ts';
import { wholeCost } from './billedPrices.ts';

/** Goods in stock that go back, and what they are worth there. */
export type GoneBack = { product_id: number; variant_id: number | null; quantity: number; cost: number };
/** `beyond` is what their delivery had cost, with its freight, more than what they were worth. */
type WholeDelivery = { product_id: number; receipt_id: number; beyond: number };

const hasReturn = (condition: string) => `EXISTS (
  SELECT 1 FROM supplier_returns r JOIN supplier_return_items b ON b.return_id = r.id
  WHERE r.purchase_order_id = g.purchase_order_id AND b.product_id = i.product_id AND b.variant_id IS NULL AND ${condition})`;

/** Earlier returns that took some of the product off the shelf since that delivery. Their entries say what it was worth. */
const EARLIER = `SELECT r.id, TOTAL(-m.quantity) AS quantity, TOTAL(ROUND(-m.quantity * m.unit_cost)) - (
    SELECT TOTAL(json_extract(e.revalued, '$."' || p.uuid || '".corrected')) FROM journal_entries e
    WHERE e.reference_type = 'supplier_return' AND e.reference_id = r.id) AS cost
  FROM supplier_returns r JOIN stock_movements m ON m.reference_type = 'supplier_return' AND m.reference_id = r.id
  JOIN products p ON p.id = m.product_id
  WHERE r.purchase_order_id = ?1 AND r.id <> ?2 AND m.product_id = ?3 AND m.variant_id IS NULL
    AND r.created_at >= (SELECT created_at FROM goods_receipts WHERE id = ?4) AND NOT EXISTS (
      SELECT 1 FROM supplier_return_items WHERE return_id = r.id AND product_id = ?3 AND goods_receipt_id IS NOT NULL)
  GROUP BY r.id`;

/**
 * Finds what has gone back by now just as its latest delivery on the order came, such as one that was entered twice or at a
 * wrong price, and notes that delivery with its returns. Where its price was corrected, the average cost is right already. Where
 * nothing else is in stock, no better cost is known. Variants keep theirs: one may have followed its product's before, which
 * others have moved since.
 */
export function wholeDeliveries(
  ctx: ServiceContext,
  { id, purchase_order_id }: { id: number; purchase_order_id: number },
  returned: readonly GoneBack[],
): WholeDelivery[] {
  const latest = ctx.db.prepare<{ receipt_id: number; quantity: number; cost: number; is_corrected: 0 | 1 }>(
    `SELECT g.id AS receipt_id, SUM(i.quantity) AS quantity, SUM(i.quantity * ${wholeCost('i', 'g')}) AS cost,
       ${hasReturn('r.corrects_prices AND IFNULL(b.goods_receipt_id = g.id, TRUE)')} AS is_corrected
     FROM goods_receipts g JOIN goods_receipt_items i ON i.goods_receipt_id = g.id
     WHERE g.purchase_order_id = ?1 AND i.product_id = ?2 AND i.variant_id IS NULL
       AND (SELECT TOTAL(quantity) FROM inventory_levels WHERE product_id = ?2) > 0
       AND NOT ${hasReturn('b.quantity > 0 AND b.goods_receipt_id = g.id')}
     GROUP BY g.id ORDER BY g.created_at DESC, g.id DESC LIMIT 1`,
  );
  const earlier = ctx.db.prepare<{ id: number; quantity: number; cost: number }>(EARLIER);
  const note = ctx.db.prepare(
    'UPDATE supplier_return_items SET goods_receipt_id = ? WHERE return_id = ? AND product_id = ? AND variant_id IS NULL',
  );
  const products = Map.groupBy(
    returned.filter(({ variant_id }) => variant_id === null),
    ({ product_id }) => product_id,
  );
  return [...products].flatMap(([product_id, back]) => {
    const delivery = latest.get(purchase_order_id, product_id);
    if (!delivery || delivery.is_corrected) return [];
    const { receipt_id } = delivery;
    const parts = earlier.all(purchase_order_id, id, product_id, receipt_id);
    const gone = [...back, ...parts].reduce((sum, one) => tidyQuantity(sum + one.quantity), 0);
    if (tidyQuantity(delivery.quantity - gone) !== 0) return [];
    for (const part of [id, ...parts.map((part) => part.id)]) {
      note.run(receipt_id, part, product_id);
      // Its lines sync inside it.
      updateRow(ctx, 'supplier_returns', part, {});
    }
    const worth = [...back, ...parts].reduce((sum, { cost }) => sum + cost, 0);
    return { product_id, receipt_id, beyond: roundMoney(delivery.cost) - worth };
  });
}

/** The goods that stay cost what they would if those deliveries had never come. */
export function forgetDeliveries(ctx: ServiceContext, memo: string, gone: readonly WholeDelivery[]): void {
  const changes = gone.map(({ product_id, beyond }) => {
    const value = costWithoutTakenBack(ctx, product_id, []);
    return [product_id, { sold: -beyond - value }] as const;
  });
  if (changes.length > 0) postNewCosts(ctx, memo, changes);
}
