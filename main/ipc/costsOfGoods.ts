/** What a column or a figure at cost is called, in whatever answer. */
export const COSTS_OF_GOODS: ReadonlySet<string> = new Set([
  'actual_cost',
  'cost_cut',
  'cost_over',
  'cost_price',
  'cost_set_at',
  'cost_total',
  'embellishment_cost',
  'estimated_cost',
  'line_cost',
  'material_cost',
  'overhead_cost',
  'packaging_cost',
  'set_cost',
  'unit_cost',
  'unit_cost_in_unit',
  'variant_cost_cut',
]);

/** Other figures have these names too. Beside a cost they are at cost, or give it away. */
const AT_COST: ReadonlySet<string> = new Set([
  'actual_margin_percent',
  'break_even_price',
  'embellishment',
  'labour',
  'labour_cost',
  'materials',
  'overhead',
  'packaging',
  'profit_per_unit',
  'suggested_price',
  'value',
]);

/** The answer without what goods cost. Answers are shared with their caches, so it is a copy. */
export function withoutCosts(answer: unknown): unknown {
  if (Array.isArray(answer)) return answer.map(withoutCosts);
  if (typeof answer !== 'object' || answer === null || ArrayBuffer.isView(answer)) return answer;
  const keys = Object.keys(answer);
  const isCosted = keys.some((key) => COSTS_OF_GOODS.has(key));
  const kept = isCosted ? keys.filter((key) => !COSTS_OF_GOODS.has(key) && !AT_COST.has(key)) : keys;
  return Object.fromEntries(kept.map((key) => [key, withoutCosts((answer as Record<string, unknown>)[key])]));
}
