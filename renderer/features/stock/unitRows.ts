import type { ProductUnit } from '../../../main/services/inventory/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { isPosError } from '../../core/refusals.ts';
import type { ConfirmOptions } from '../../kit/index.ts';

/** A unit beside the stock unit, as it is being edited. */
export type UnitRow = {
  /** Tells the rows apart while they come and go. */
  key: string;
  unit_id: number | null;
  /** How many stock units one holds; 0 while that is not known. */
  factor: number;
  is_purchase_default: boolean;
  is_issue_default: boolean;
};

export function blankRow(): UnitRow {
  return {
    key: crypto.randomUUID(),
    unit_id: null,
    factor: 0,
    is_purchase_default: false,
    is_issue_default: false,
  };
}

export function rowsFrom(units: readonly ProductUnit[]): UnitRow[] {
  return units
    .filter((unit) => !unit.is_stock && unit.unit_id)
    .map(({ unit_id, factor, is_purchase_default, is_issue_default }) => ({
      key: String(unit_id),
      unit_id,
      factor,
      is_purchase_default,
      is_issue_default,
    }));
}

/** The rows after one of them changed. Only one unit can be the usual one to buy in, and one to issue in. */
export function changeRow(rows: readonly UnitRow[], key: string, patch: Partial<UnitRow>): UnitRow[] {
  return rows.map((row) => {
    if (row.key === key) return { ...row, ...patch };
    return {
      ...row,
      is_purchase_default: row.is_purchase_default && !patch.is_purchase_default,
      is_issue_default: row.is_issue_default && !patch.is_issue_default,
    };
  });
}

/** The factor that a typed amount means: stock units in one of this unit, or the other way round. */
export function readFactor(text: string, reversed: boolean): number {
  const amount = readNumber(text);
  if (amount === null || amount <= 0) return 0;
  return tidyQuantity(reversed ? 1 / amount : amount);
}

export function factorText(factor: number, reversed: boolean): string {
  return factor > 0 ? String(tidyQuantity(reversed ? 1 / factor : factor)) : '';
}

/** Saves a product's units, or answers null when the person does not let the stock unit be split for them. */
export async function saveProductUnits(
  product_id: number,
  rows: readonly UnitRow[],
  confirm: (options: ConfirmOptions) => Promise<boolean>,
  { t }: Translator,
): Promise<ProductUnit[] | null> {
  const units = rows.flatMap(({ key: _, unit_id, ...row }) =>
    unit_id && row.factor > 0 ? [{ unit_id, ...row }] : [],
  );
  try {
    return await call('productUnits.save', { product_id, units });
  } catch (refusal) {
    if (!isPosError(refusal) || refusal.code !== 'unit_needs_decimals') throw refusal;
    const { stock = '', unit = '' } = refusal.params ?? {};
    const agreed = await confirm({
      title: t('products.units.allow_parts_title'),
      message: t('products.units.allow_parts', { stock, unit }),
      confirmLabel: t('products.units.allow_parts_confirm'),
      tone: 'primary',
    });
    return agreed ? call('productUnits.save', { product_id, units, allow_decimals: true }) : null;
  }
}
