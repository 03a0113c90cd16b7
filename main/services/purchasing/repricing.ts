import {
  type PriceRuleColumns,
  priceFromCost,
  priceRuleColumns,
  priceRuleOf,
  priceRuleProblem,
  sameRule,
} from '../../../shared/catalogue/priceRules.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';
import { postingKnownCost } from '../inventory/typedCost.ts';
import { assertAmountFits } from './balance.ts';
import { deliveredCost } from './billedPrices.ts';
import type { PurchaseOrderLine, Repriced } from './records.ts';

/** The price basis of an order line on which somebody chose to keep the price, whatever rule the product has. */
export const KEEPS_PRICE = 'typed';

/**
 * A selling price that is set by a rule follows the landed cost of the latest delivery, not the average cost. A rule
 * on the order line becomes the product's. Goods that cost nothing, such as a free sample, leave the price alone.
 */
export function repriceFromDelivery(
  ctx: ServiceContext,
  line: PurchaseOrderLine,
  cost: number,
): Repriced | null {
  if (line.price_basis === KEEPS_PRICE) return null;
  const product = ctx.db
    .prepare<PriceRuleColumns & { name: string; selling_price: number; minimum_price: number | null }>(
      `SELECT name, selling_price, minimum_price, price_basis, price_rule_kind, price_rule_value
       FROM products WHERE id = ?`,
    )
    .get(line.product_id);
  if (!product) return null;
  const ownRule = priceRuleOf(product);
  const rule = priceRuleOf(line) ?? ownRule;
  if (!rule || priceRuleProblem(rule)) return null;

  const fromCost = cost > 0 ? priceFromCost(cost, rule) : 0;
  const ruled = fromCost > 0 ? Math.max(fromCost, product.minimum_price ?? 0) : product.selling_price;
  // The other variants may have cost more.
  const selling_price = line.variant_id ? Math.max(ruled, product.selling_price) : ruled;
  assertAmountFits(selling_price);
  const priceChanged = selling_price !== product.selling_price;
  if (!priceChanged && sameRule(rule, ownRule)) return null;
  updateRow(ctx, 'products', line.product_id, { selling_price, ...priceRuleColumns(rule) });
  if (!priceChanged) return null;
  const before = { selling_price: product.selling_price };
  const after = { selling_price, rule, cost: roundMoney(cost), from: 'goods_receipt' };
  audit(ctx, 'product.price_changed', 'product', line.product_id, before, after);
  return { name: product.name, selling_price };
}

/**
 * The same where another cost turns out to be the latest one, after the goods have arrived. The rule on their line became the
 * product's then, and somebody may have chosen another since, or a price of its own.
 */
export function repriceArrived(ctx: ServiceContext, line: PurchaseOrderLine, cost: number): Repriced | null {
  if (line.price_basis === KEEPS_PRICE) return null;
  return repriceFromDelivery(ctx, { ...line, ...priceRuleColumns(null) }, cost);
}

/** Goods without stock cost what they cost last. */
export function setCost(ctx: ServiceContext, line: PurchaseOrderLine, cost_price: number): void {
  const { product_id, variant_id, name } = line;
  postingKnownCost(ctx, { product_id, name }, () => {
    if (variant_id) updateRow(ctx, 'product_variants', variant_id, { cost_price });
    updateRow(ctx, 'products', product_id, { cost_price });
  });
}

/** The last delivery that was paid for and hasn't gone back whole, and what a piece of it cost with its freight. */
export function latestDelivery({ db }: ServiceContext, productId: number) {
  return db
    .prepare<{ line_id: number; goods_receipt_id: number; created_at: string; cost: number }>(
      `SELECT i.purchase_order_item_id AS line_id, i.goods_receipt_id, g.created_at, ${deliveredCost('i', 'g')} AS cost
       FROM goods_receipt_items i JOIN goods_receipts g ON g.id = i.goods_receipt_id
       WHERE i.product_id = ? AND i.line_total > 0 AND NOT EXISTS (
         SELECT 1 FROM supplier_returns r JOIN supplier_return_items b ON b.return_id = r.id
         WHERE r.purchase_order_id = g.purchase_order_id AND b.goods_receipt_id = g.id AND b.product_id = i.product_id AND b.quantity > 0)
       ORDER BY g.created_at DESC, i.id DESC LIMIT 1`,
    )
    .get(productId);
}

/** Once a delivery has gone back whole, the selling price follows the one before it again. */
export function repriceWithout(
  ctx: ServiceContext,
  gone: readonly { product_id: number; receipt_id: number }[],
): Repriced[] {
  return gone.flatMap(({ product_id, receipt_id }) => {
    const latest = latestDelivery(ctx, product_id);
    // A later one has set the price already.
    if (!latest || latest.created_at > findRow(ctx, 'goods_receipts', receipt_id)!.created_at) return [];
    return repriceArrived(ctx, findRow(ctx, 'purchase_order_items', latest.line_id)!, latest.cost) ?? [];
  });
}
