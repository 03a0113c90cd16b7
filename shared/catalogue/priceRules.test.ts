/*
 * Checks how a selling price follows from a cost and a rule, which rules are refused, and when
 * stored columns make up a rule at all.
 */
import { expect, it } from 'vitest';
import { type PriceRule, priceFromCost, priceRuleOf, priceRuleProblem } from './priceRules.ts';

it.each([
  [600, 'markup', 'percent', 40, 840],
  [600, 'margin', 'percent', 40, 1000],
  [600, 'margin', 'flat', 250, 850],
  [1, 'margin', 'percent', 99.5, 200],
  [333, 'markup', 'percent', 15, 383],
  [50, 'markup', 'percent', 15, 58],
  [600, 'margin', 'percent', 100, 600],
  [-20, 'markup', 'flat', 5, 5],
] as const)('a cost of %i with %s %s %f sells at %s', (cost, basis, kind, value, price) => {
  // A 40% margin on 600 is 600 * 100 / 60 = 1000, while a 40% markup gives 840. A markup of 15% on
  // 50 is 57.5 and rounds up to 58. A margin of 100% would divide by zero, so the cost stays the
  // price; a cost below 0 counts as 0.
  expect(priceFromCost(cost, { basis, kind, value })).toBe(price);
});

it('names what is wrong with a rule', () => {
  const problem = (rule: Partial<PriceRule>) =>
    priceRuleProblem({ basis: 'margin', kind: 'percent', value: 1, ...rule });
  // NaN shares the answer for negative values. Only a margin in per cent has to stay below 100.
  expect(
    [{ value: -1 }, { value: Number.NaN }, { value: 100 }, { value: 250, basis: 'markup' as const }].map(
      problem,
    ),
  ).toEqual(['negative', 'negative', 'margin_too_high', null]);
});

it('reads a rule only from three sound columns', () => {
  const row = { price_basis: 'markup', price_rule_kind: 'percent', price_rule_value: 10 };
  expect(priceRuleOf(row)).toEqual({ basis: 'markup', kind: 'percent', value: 10 });
  expect(priceRuleOf({ ...row, price_rule_value: null })).toBeNull();
  expect(priceRuleOf({ ...row, price_rule_kind: 'half' })).toBeNull();
});
