import type { ImportedPurchaseLine, LastOrder } from '../../../main/services/purchasing/records.ts';
import { addOrIncrease, increased, keyOf, withAnother } from '../../../shared/catalogue/goodsLines.ts';
import {
  type PriceRule,
  type PriceRuleColumns,
  priceRuleOf,
  sameRule,
} from '../../../shared/catalogue/priceRules.ts';
import { roundMoney } from '../../../shared/money.ts';
import { type LineAmounts, lineAmounts } from '../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { PickedProduct } from '../../features/catalogue/index.ts';
import type { TypedAmount } from '../../kit/index.ts';

/** A line of a new order as it is typed. Its quantity and cost are in its unit, which holds `factor` stock units. */
export type PurchaseFormLine = {
  product_id: number;
  variant_id: number | null;
  name: string;
  quantity: string;
  unit_cost: TypedAmount;
  tax_rate: string;
  /** Nobody has typed its cost, so that follows the supplier. */
  isCostProposed: boolean;
  isTaxProposed: boolean;
  unit_id: number | null;
  factor: number;
  /** What a stock unit cost so far. Unknown for an imported line, like its selling price. */
  cost_so_far: number | null;
  selling_price: number | null;
  /** How the selling price is set; until somebody changes it here, the product's own rule. */
  price_rule: PriceRule | null;
  own_rule: PriceRule | null;
  /** An imported line or a scanned pack counts stock units, so it must not start in the product's buying unit. */
  inStock: boolean;
};

type Lines = readonly PurchaseFormLine[];

/** An empty quantity, or 0, counts as 1. */
export function lineInput(line: PurchaseFormLine) {
  const { product_id, variant_id, quantity, unit_cost, tax_rate, unit_id } = line;
  return {
    product_id,
    variant_id,
    quantity: readNumber(quantity) || 1,
    unit_cost: typeof unit_cost === 'number' ? roundMoney(unit_cost) : 0,
    tax_rate: readNumber(tax_rate) ?? 0,
    unit_id,
  };
}

/**
 * What was chosen for the price once the goods are received: a rule, or null to keep the price. Nothing where the
 * product's own rule stands, which may be another one by then.
 */
export function chosenRule({ price_rule, own_rule }: PurchaseFormLine): PriceRule | null | undefined {
  return sameRule(price_rule, own_rule) ? undefined : price_rule;
}

export function amountsOf(line: PurchaseFormLine): LineAmounts {
  const { quantity, unit_cost, tax_rate } = lineInput(line);
  return lineAmounts(quantity, unit_cost, tax_rate);
}

/** Another unit's price, such as that of a sack for a kilogram, is at least so many times off. */
const OTHER_UNIT = 5;

/** What the line's unit cost so far, if the typed cost is so far from it that it is probably another unit's. */
export function costInDoubt(line: PurchaseFormLine): number | null {
  const { unit_cost } = lineInput(line);
  const so_far = (line.cost_so_far ?? 0) * line.factor;
  const isFar = unit_cost >= so_far * OTHER_UNIT || so_far >= unit_cost * OTHER_UNIT;
  return unit_cost > 0 && so_far > 0 && isFar ? roundMoney(so_far) : null;
}

/** What a stock unit is kept at, if it costs so little that whole cents are far from it: a gram of butter, for one. */
export function roundedCost(line: PurchaseFormLine): number | null {
  const cost = lineInput(line).unit_cost / line.factor;
  const kept = roundMoney(cost);
  return Math.abs(kept - cost) > cost / 4 ? kept : null;
}

/** The cost follows the unit until the supplier's price is typed; the quantity keeps its number. */
export function inOtherUnit(
  line: PurchaseFormLine,
  unit_id: number | null,
  factor: number,
): Partial<PurchaseFormLine> {
  if (factor === line.factor) return { unit_id };
  // A piece of a pack may cost a part of the smallest coin.
  const cost = typeof line.unit_cost === 'number' ? line.unit_cost : 0;
  return { unit_id, factor, unit_cost: roundMoney((cost / line.factor) * factor) };
}

/** The lines at what the chosen supplier charged last, except where somebody has typed a cost or a tax. */
export function atPricesOf(orders: readonly LastOrder[], lines: Lines): PurchaseFormLine[] {
  return lines.map((line) => {
    const last = orders.find((order) => keyOf(order) === keyOf(line));
    if (!last) return line;
    const { unit_cost, tax_rate } = last;
    return {
      ...line,
      ...(line.isCostProposed && unit_cost !== null && { unit_cost: roundMoney(unit_cost * line.factor) }),
      ...(line.isTaxProposed && { tax_rate: String(tax_rate) }),
    };
  });
}

type Picked = Pick<PickedProduct, 'name' | 'price' | 'cost' | 'quantity' | 'purchase_tax'> & {
  product: { id: number } & PriceRuleColumns;
  variant: { id: number } | null;
};

export function withProduct(
  lines: Lines,
  { product, variant, name, price, cost, quantity, purchase_tax = 0 }: Picked,
): PurchaseFormLine[] {
  const added: PurchaseFormLine = {
    product_id: product.id,
    variant_id: variant?.id ?? null,
    name,
    quantity: String(quantity),
    unit_cost: cost,
    tax_rate: String(purchase_tax),
    isCostProposed: true,
    isTaxProposed: true,
    unit_id: null,
    factor: 1,
    cost_so_far: cost,
    selling_price: price,
    price_rule: priceRuleOf(product),
    own_rule: priceRuleOf(product),
    inStock: quantity !== 1,
  };
  return addOrIncrease(lines, added, (line) => ({ quantity: withAnother(line, quantity) }));
}

export function withImported(lines: Lines, imported: ImportedPurchaseLine): PurchaseFormLine[] {
  const { product_id, variant_id, name, quantity, unit_cost, unit_id, factor, tax_rate, price_rule } =
    imported;
  const [isCostProposed, isTaxProposed] = [!imported.has_cost, !imported.has_tax];
  if (product_id === null) return [...lines];
  const increase = (line: PurchaseFormLine): Partial<PurchaseFormLine> => {
    const more = (quantity * factor) / line.factor;
    const now = { quantity: increased(line, more) };
    if (!line.inStock) return now;
    // Suppliers give a second row to free goods and to other batches. Together they cost what both rows say.
    const held = lineInput(line);
    const [before, added] = [held.quantity * held.unit_cost, quantity * unit_cost];
    const cost = before + added;
    const tax = before * held.tax_rate + added * tax_rate;
    return {
      ...now,
      unit_cost: roundMoney(cost / (held.quantity + more)),
      tax_rate: String(cost ? tidyQuantity(tax / cost) : held.tax_rate),
      ...{ isCostProposed, isTaxProposed },
    };
  };
  const added: PurchaseFormLine = {
    product_id,
    variant_id,
    name,
    quantity: String(quantity),
    unit_cost,
    tax_rate: String(tax_rate),
    ...{ isCostProposed, isTaxProposed },
    unit_id,
    factor,
    cost_so_far: null,
    selling_price: null,
    price_rule,
    own_rule: price_rule,
    inStock: true,
  };
  return addOrIncrease(lines, added, increase);
}
