import {
  type PriceRuleColumns,
  priceFromCost,
  priceRuleColumns,
  priceRuleOf,
  priceRuleProblem,
  sameRule,
} from '../../../shared/catalogue/priceRules.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';
import { assertAmountFits } from './balance.ts';
import type { PurchaseOrderLine } from './records.ts';

/**
 * A selling price that is set by a rule follows the landed cost of the latest delivery, not the average cost. A rule
 * on the order line becomes the product's.
 */
export function repriceFromDelivery(ctx: ServiceContext, line: PurchaseOrderLine, cost: number): void {
  const product = ctx.db
    .prepare<PriceRuleColumns & { selling_price: number }>(
      'SELECT selling_price, price_basis, price_rule_kind, price_rule_value FROM products WHERE id = ?',
    )
    .get(line.product_id);
  if (!product) return;
  const ownRule = priceRuleOf(product);
  const rule = priceRuleOf(line) ?? ownRule;
  if (!rule || priceRuleProblem(rule)) return;

  const ruled = priceFromCost(cost, rule);
  // The other variants may have cost more.
  const selling_price = line.variant_id ? Math.max(ruled, product.selling_price) : ruled;
  assertAmountFits(selling_price);
  const priceChanged = selling_price !== product.selling_price;
  if (!priceChanged && sameRule(rule, ownRule)) return;
  updateRow(ctx, 'products', line.product_id, { selling_price, ...priceRuleColumns(rule) });
  if (priceChanged) {
    const after = { selling_price, rule, cost, from: 'goods_receipt' };
    audit(
      ctx,
      'product.price_changed',
      'product',
      line.product_id,
      { selling_price: product.selling_price },
      after,
    );
  }
}
