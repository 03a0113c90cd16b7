import { roundHalfUp } from '../rounding.ts';

/** How a selling price follows from the cost. */
export type PriceRule = {
  /** A markup is a share of the cost, a margin a share of the selling price. */
  basis: 'markup' | 'margin';
  kind: 'percent' | 'flat';
  /** Per cent, or minor units on top of the cost for "flat". */
  value: number;
};

export const LARGEST_RULE_VALUE = 1e12;

export type PriceRuleColumns = {
  price_basis: string | null;
  price_rule_kind: string | null;
  price_rule_value: number | null;
};

type StoredRule = { [column in keyof PriceRuleColumns]?: string | number | null };

export function priceRuleOf(row: StoredRule): PriceRule | null {
  const { price_basis: basis, price_rule_kind: kind, price_rule_value: value } = row;
  if (basis !== 'markup' && basis !== 'margin') return null;
  if (kind !== 'percent' && kind !== 'flat') return null;
  if (value == null || String(value).trim() === '' || !Number.isFinite(Number(value))) return null;
  return { basis, kind, value: Number(value) };
}

export function priceRuleColumns(rule: PriceRule | null | undefined): PriceRuleColumns {
  return {
    price_basis: rule?.basis ?? null,
    price_rule_kind: rule?.kind ?? null,
    price_rule_value: rule?.value ?? null,
  };
}

export function sameRule(a: PriceRule | null, b: PriceRule | null): boolean {
  return a?.basis === b?.basis && a?.kind === b?.kind && a?.value === b?.value;
}

export function priceRuleProblem(rule: PriceRule): 'negative' | 'margin_too_high' | null {
  if (!Number.isFinite(rule.value) || rule.value < 0) return 'negative';
  if (rule.basis === 'margin' && rule.kind === 'percent' && rule.value >= 100) return 'margin_too_high';
  return null;
}

/** A product's selling price and what it follows from. */
export type Priced = {
  cost_price: number;
  selling_price: number;
  minimum_price?: number | null;
  price_rule?: PriceRule | null;
};

/**
 * The selling price after an edit. A rule gives a new one only when it, the cost or the minimum was changed: a delivery
 * prices by its own cost, which is not the average cost that the product shows.
 */
export function priceAfterEdit(edited: Priced, before: Priced | null): number {
  const { price_rule: rule, cost_price, minimum_price = null } = edited;
  if (!rule) return edited.selling_price;
  const unchanged =
    before !== null &&
    cost_price === before.cost_price &&
    minimum_price === (before.minimum_price ?? null) &&
    sameRule(rule, before.price_rule ?? null);
  return unchanged ? before.selling_price : priceFromCost(cost_price, rule);
}

/** The selling price in whole minor units; a rule with a problem leaves the cost as the price. */
export function priceFromCost(cost: number, rule: PriceRule): number {
  const from = Math.max(cost, 0);
  if (priceRuleProblem(rule)) return roundHalfUp(from);
  if (rule.kind === 'flat') return roundHalfUp(from + rule.value);
  // One division at the end keeps exact halves exact.
  return rule.basis === 'markup'
    ? roundHalfUp((from * (100 + rule.value)) / 100)
    : roundHalfUp((from * 100) / (100 - rule.value));
}
