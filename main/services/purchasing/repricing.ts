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
import { updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';
import { postingTypedCost } from '../inventory/typedCost.ts';
import { assertAmountFits } from './balance.ts';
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

/** Goods without stock cost what they cost last. */
export function setCost(ctx: ServiceContext, line: PurchaseOrderLine, cost_price: number): void {
  const { product_id, variant_id, name } = line;
  postingTypedCost(ctx, { product_id, name }, () => {
    if (variant_id) updateRow(ctx, 'product_variants', variant_id, { cost_price });
    updateRow(ctx, 'products', product_id, { cost_price });
  });
}
