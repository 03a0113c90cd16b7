import { type ComponentProps, useEffect, useRef } from 'react';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { useT } from '../../core/language.ts';
import { Input, Select } from '../../kit/index.ts';
import { defaultUnit, type UnitPurpose, unitLabel, useProductUnits } from './productUnits.ts';
import './stock.css';

export type UnitQuantityProps = Pick<
  ComponentProps<'input'>,
  'disabled' | 'max' | 'placeholder' | 'aria-label'
> & {
  productId: number;
  quantity: number | string;
  unitId: number | null;
  /** The quantity as typed, in the unit named, one of which holds `factor` stock units. */
  onChange: (quantity: string, unitId: number | null, factor: number) => void;
  purpose?: UnitPurpose;
};

/** A quantity in one of the units that its product is handled in. */
export function UnitQuantity(props: UnitQuantityProps) {
  const { productId, quantity, unitId, onChange, purpose = 'stock', ...input } = props;
  const { t, number } = useT();
  const units = useProductUnits([productId]).get(productId) ?? [];
  const stock = units.find((unit) => unit.is_stock);
  const chosen =
    units.find((unit) => unit.unit_id === unitId) ??
    (unitId === null ? defaultUnit(units, purpose) : undefined) ??
    units[0];
  const report = (typed: string, unit = chosen) => onChange(typed, unit?.unit_id ?? null, unit?.factor ?? 1);

  // Whoever holds the quantity must know which unit it is in, also when nobody touches it.
  const reported = useRef(false);
  useEffect(() => {
    if (!chosen || reported.current) return;
    reported.current = true;
    if (unitId === null && !chosen.is_stock) report(String(quantity));
  });

  const inStock = Number(quantity) * (chosen?.factor ?? 1);
  return (
    <div className="unit-quantity">
      <Input
        type="number"
        min={0}
        step="any"
        aria-label={t('inventory.units.quantity')}
        {...input}
        value={quantity}
        onChange={(event) => report(event.target.value)}
      />
      {units.length > 1 ? (
        <Select
          aria-label={t('inventory.units.unit')}
          disabled={input.disabled}
          value={chosen?.unit_id ?? ''}
          onChange={(event) =>
            report(
              String(quantity),
              units.find((unit) => unit.unit_id === Number(event.target.value)),
            )
          }
        >
          {units.map((unit) => (
            <option key={unit.unit_id} value={unit.unit_id ?? ''}>
              {unitLabel(unit)}
            </option>
          ))}
        </Select>
      ) : (
        <span>{unitLabel(chosen)}</span>
      )}
      {chosen && stock && !chosen.is_stock && inStock > 0 && Number.isFinite(inStock) && (
        <small className="num">
          = {number(tidyQuantity(inStock))} {unitLabel(stock)}
        </small>
      )}
    </div>
  );
}
