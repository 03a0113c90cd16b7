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
  /** The per cent of tax that the price contains. The house doesn't keep it. */
  tax_inside?: number;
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
  const withTax = 1 + (input.tax_inside ?? 0) / 100;
  const kept = selling_price / withTax;
  return {
    materials,
    labour,
    embellishment,
    packaging,
    overhead,
    unit_cost: unitCost,
    suggested_price: roundHalfUp(
      (unitCost * withTax * 100) / (100 - clamp(input.target_margin_percent, 0, 95)),
    ),
    selling_price,
    actual_margin_percent: priced ? roundTo(((kept - unitCost) * 100) / kept, 1) : null,
    profit_per_unit: priced ? roundHalfUp(kept - unitCost) : null,
    break_even_price: roundHalfUp(unitCost * withTax),
  };
}
