import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import type { ImportedPurchaseLine } from '../../../main/services/purchasing/records.ts';
import { type PriceRule, priceRuleOf } from '../../../shared/catalogue/priceRules.ts';
import { roundMoney } from '../../../shared/money.ts';
import { type LineAmounts, lineAmounts } from '../../../shared/purchasing/costs.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import type { TypedAmount } from '../../kit/index.ts';

/** A line of a new order as it is typed. Its quantity and cost are in its unit, which holds `factor` stock units. */
export type PurchaseFormLine = {
  product_id: number;
  name: string;
  quantity: string;
  unit_cost: TypedAmount;
  tax_rate: string;
  unit_id: number | null;
  factor: number;
  /** Unknown for an imported line. */
  selling_price: number | null;
  price_rule: PriceRule | null;
  /** An imported line counts stock units, so it must not start in the product's buying unit. */
  inStock: boolean;
};

type Lines = readonly PurchaseFormLine[];

/** An empty quantity, or 0, counts as 1. */
export function lineInput({ product_id, quantity, unit_cost, tax_rate, unit_id }: PurchaseFormLine) {
  return {
    product_id,
    quantity: readNumber(quantity) || 1,
    unit_cost: typeof unit_cost === 'number' ? unit_cost : 0,
    tax_rate: readNumber(tax_rate) ?? 0,
    unit_id,
  };
}

export function amountsOf(line: PurchaseFormLine): LineAmounts {
  const { quantity, unit_cost, tax_rate } = lineInput(line);
  return lineAmounts(quantity, unit_cost, tax_rate);
}

/** The cost follows the unit until the supplier's price is typed; the quantity keeps its number. */
export function inOtherUnit(
  line: PurchaseFormLine,
  unit_id: number | null,
  factor: number,
): Partial<PurchaseFormLine> {
  if (factor === line.factor) return { unit_id };
  return { unit_id, factor, unit_cost: roundMoney((lineInput(line).unit_cost / line.factor) * factor) };
}

type Product = Pick<
  ProductListRow,
  'id' | 'name' | 'cost_price' | 'selling_price' | 'price_basis' | 'price_rule_kind' | 'price_rule_value'
>;

export function withProduct(lines: Lines, product: Product): PurchaseFormLine[] {
  return addOrIncrease(lines, () => 1, {
    product_id: product.id,
    name: product.name,
    quantity: '1',
    unit_cost: product.cost_price,
    tax_rate: '0',
    unit_id: null,
    factor: 1,
    selling_price: product.selling_price,
    price_rule: priceRuleOf(product),
    inStock: false,
  });
}

export function withImported(lines: Lines, imported: ImportedPurchaseLine): PurchaseFormLine[] {
  const { product_id, name, quantity, unit_cost, tax_rate } = imported;
  if (product_id === null) return [...lines];
  return addOrIncrease(lines, (line) => quantity / line.factor, {
    product_id,
    name,
    quantity: String(quantity),
    unit_cost,
    tax_rate: String(tax_rate),
    unit_id: null,
    factor: 1,
    selling_price: null,
    price_rule: null,
    inStock: true,
  });
}

/** An order has one line for each product. */
function addOrIncrease(
  lines: Lines,
  more: (line: PurchaseFormLine) => number,
  added: PurchaseFormLine,
): PurchaseFormLine[] {
  const index = lines.findIndex(({ product_id }) => product_id === added.product_id);
  const line = lines[index];
  if (!line) return [...lines, added];
  return lines.with(index, {
    ...line,
    quantity: String(tidyQuantity(lineInput(line).quantity + more(line))),
  });
}
