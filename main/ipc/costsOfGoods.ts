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
  'last_unit_cost',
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
  'spent',
  'suggested_price',
  'value',
]);

const WITHHELD = [...COSTS_OF_GOODS, ...AT_COST];

/** The answer without what goods cost. Services may share theirs with a cache, so it changes a copy. */
export function withoutCosts<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || answer === null || ArrayBuffer.isView(answer)) return answer;
  let copy: Answer | undefined;
  let isCosted = false;
  for (const key in answer) {
    const value = answer[key];
    if (typeof value === 'object') {
      const kept = withoutCosts(value);
      if (kept !== value) {
        copy ??= copyOf(answer);
        copy[key] = kept;
      }
    }
    isCosted ||= COSTS_OF_GOODS.has(key);
  }
  if (isStockApproval(answer)) copy = Object.assign(copy ?? copyOf(answer), { amount: undefined });
  if (!isCosted) return copy ?? answer;
  const known: Record<string, unknown> = copy ?? copyOf(answer);
  for (const key of WITHHELD) if (key in known) known[key] = undefined;
  return known as Answer;
}

/** Transfers, counts and issues wait for approval with what their goods cost. */
const isStockApproval = (answer: object) =>
  'total_levels' in answer && 'area' in answer && String(answer.area).startsWith('stock_');

const copyOf = <Answer extends object>(answer: Answer): Answer =>
  Array.isArray(answer) ? (answer.slice() as typeof answer) : { ...answer };
