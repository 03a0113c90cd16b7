import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { BomDetail, BomItem } from '../../../main/services/production/records.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { minorUnits, type TypedAmount } from '../../kit/numbers/readAmount.ts';

/** A bill of materials as its editor holds it. What the editor does not show is carried along, and saved again. */

type Factors = Record<string, number>;

export type MaterialLine = Pick<BomItem, 'component_product_id' | 'component_variant_id' | 'kind'> & {
  key: number;
  name: string;
  /** In the unit of the line, of which one holds `unit_factor` stock units. */
  quantity: string;
  unit_id: number | null;
  unit_factor: number;
  wastage: string;
  factors: string;
  storedFactors: Factors;
};

export type LabourLine = { key: number; stage: string; rate: TypedAmount };

export type BomValues = {
  style: { id: number; name: string } | null;
  is_composite: boolean;
  items: MaterialLine[];
  labour: LabourLine[];
  embellishment_cost: TypedAmount;
  packaging_cost: TypedAmount;
  overhead_percent: string;
  target_margin_percent: string;
};

const USUAL_STAGES = ['cutting', 'sewing', 'finishing'];

export function nextKey(lines: readonly { key: number }[]): number {
  return Math.max(-1, ...lines.map(({ key }) => key)) + 1;
}

/** The reader's words for the stages that are known by a code: in a fashion house, those of its workshop. */
export type StageWords = ReadonlyMap<string, string>;

/** What a person typed as the code that the piece rates of a task go by; a stage of the shop's own stays as typed. */
function stageCode(typed: string, words: StageWords): string {
  const text = typed.trim().toLowerCase();
  return [...words].find(([, word]) => word.toLowerCase() === text)?.[0] ?? typed;
}

export function bomValues(stored: BomDetail | null, words: StageWords): BomValues {
  const bom = stored?.bom;
  const labour =
    stored?.labour ??
    USUAL_STAGES.filter((stage) => words.has(stage)).map((stage) => ({ stage, rate: null }));
  return {
    style: bom ? { id: bom.product_id, name: bom.product_name } : null,
    is_composite: bom?.is_composite === 1,
    items: (stored?.items ?? []).map((item, key) => ({
      key,
      component_product_id: item.component_product_id,
      component_variant_id: item.component_variant_id,
      kind: item.kind,
      name: item.variant_name ? `${item.component_name} · ${item.variant_name}` : item.component_name,
      quantity: String(item.quantity),
      unit_id: null,
      unit_factor: 1,
      wastage: String(item.wastage_percent || ''),
      factors: factorsText(item.size_factors),
      storedFactors: item.size_factors,
    })),
    labour: labour.map(({ stage, rate }, key) => ({ key, stage: words.get(stage) ?? stage, rate })),
    embellishment_cost: bom?.embellishment_cost || null,
    packaging_cost: bom?.packaging_cost || null,
    overhead_percent: String(bom?.overhead_percent ?? ''),
    target_margin_percent: String(bom?.target_margin_percent ?? ''),
  };
}

export function bomInput(
  styleId: number,
  values: BomValues,
  stored: BomDetail | null,
  words: StageWords,
): ChannelInput<'production.saveBom'> {
  return {
    id: stored?.bom.id ?? null,
    name: stored?.bom.name,
    notes: stored?.bom.notes,
    overhead_per_unit: stored?.bom.overhead_per_unit,
    product_id: styleId,
    is_composite: values.is_composite,
    embellishment_cost: minorUnits(values.embellishment_cost),
    packaging_cost: minorUnits(values.packaging_cost),
    overhead_percent: readNumber(values.overhead_percent),
    target_margin_percent: readNumber(values.target_margin_percent),
    items: values.items.map(({ component_product_id, component_variant_id, kind, ...line }) => ({
      component_product_id,
      component_variant_id,
      kind,
      quantity: tidyQuantity((readNumber(line.quantity) ?? 0) * line.unit_factor),
      wastage_percent: readNumber(line.wastage) ?? 0,
      size_factors: parseFactors(line.factors, line.storedFactors),
    })),
    labour: values.labour
      .filter(({ stage, rate }) => stage.trim() !== '' && rate !== null)
      .map(({ stage, rate }) => ({ stage: stageCode(stage, words), rate: minorUnits(rate) })),
  };
}

function factorsText(factors: Factors): string {
  return Object.entries(factors)
    .map(([size, factor]) => `${size}=${factor}`)
    .join(', ');
}

/** A size and its factor. A comma ends the pair, unless it is the decimal mark of "L=1,2". */
const PAIR = /([^=,]*)=\s*(\d+,\d+(?=\s*(?:,|$))|[^,]*)/g;

/** Reads "L=1.2, XL=1.35" and drops whatever is no factor above 0. A factor of 0 that is stored already stays. */
export function parseFactors(text: string, stored: Factors = {}): Factors {
  if (text === factorsText(stored)) return stored;
  const factors = new Map<string, number>();
  for (const [, typedSize = '', typedFactor] of text.matchAll(PAIR)) {
    const [size, factor] = [typedSize.trim(), readNumber(typedFactor, 'decimal')];
    if (size && factor !== null && (factor > 0 || factor === stored[size])) factors.set(size, factor);
  }
  return Object.fromEntries(factors);
}
