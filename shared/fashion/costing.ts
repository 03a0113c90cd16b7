import { clamp, roundHalfUp, roundTo } from '../rounding.ts';

/** The costs of one made piece, in minor units. */
export type CostingInput = {
  materials: number;
  labour: number;
  embellishment: number;
  packaging: number;
  /** Of materials and labour. */
  overhead_percent: number;
  overhead_per_unit: number;
  /** A share of the selling price, not a mark-up on cost. */
  target_margin_percent: number;
  /** 0 when the style has no price yet. */
  selling_price: number;
};

export type CostingSheet = Pick<
  CostingInput,
  'materials' | 'labour' | 'embellishment' | 'packaging' | 'selling_price'
> & {
  overhead: number;
  unit_cost: number;
  /** The price that earns the target margin. */
  suggested_price: number;
  actual_margin_percent: number | null;
  profit_per_unit: number | null;
  /** Below this price each piece loses money. */
  break_even_price: number;
};

export function costingSheet(input: CostingInput): CostingSheet {
  const { materials, labour, embellishment, packaging, selling_price } = input;
  const overhead =
    roundHalfUp(((materials + labour) * Math.max(0, input.overhead_percent)) / 100) + input.overhead_per_unit;
  const unitCost = materials + labour + embellishment + packaging + overhead;
  const priced = selling_price > 0;
  return {
    materials,
    labour,
    embellishment,
    packaging,
    overhead,
    unit_cost: unitCost,
    suggested_price: roundHalfUp((unitCost * 100) / (100 - clamp(input.target_margin_percent, 0, 95))),
    selling_price,
    actual_margin_percent: priced ? roundTo(((selling_price - unitCost) * 100) / selling_price, 1) : null,
    profit_per_unit: priced ? selling_price - unitCost : null,
    break_even_price: unitCost,
  };
}
