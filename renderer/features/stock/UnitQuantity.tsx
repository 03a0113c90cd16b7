/*
 * Pairs a number input with a choice among the units of a product and shows what the figure comes
 * to in the stock unit. The parent holds quantity and unit; each edit goes up through `report`,
 * which sends text, unit and factor together so that they cannot drift apart.
 */
import { useEffect, useRef } from 'react';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { classes, NumberInput, type NumberInputProps, Select } from '../../kit/index.ts';
import { defaultUnit, type UnitPurpose, unitLabel, useProductUnits } from './productUnits.ts';
import './stock.css';

export type UnitQuantityProps = Pick<
  NumberInputProps,
  'disabled' | 'max' | 'placeholder' | 'aria-label' | 'className' | 'name'
> & {
  productId: number;
  quantity: number | string;
  unitId: number | null;
  /** The quantity as `NumberInput` reports it, in the unit named, one of which holds `factor` stock units. */
  onChange: (quantity: string, unitId: number | null, factor: number) => void;
  purpose?: UnitPurpose;
};

/** A quantity in one of the units that its product is handled in. */
export function UnitQuantity(props: UnitQuantityProps) {
  const { productId, quantity, unitId, onChange, purpose = 'stock', className, ...input } = props;
  const { t } = useT();
  // Empty until the units have been read; meanwhile a typed figure is reported with no unit and
  // factor 1.
  const units = useProductUnits([productId]).get(productId) ?? [];
  const stock = units.find((unit) => unit.is_stock);
  // The unit named comes first, and a null `unitId` matches a unit whose own id is null. Failing
  // that, null takes the default for the purpose, whereas an id that is not among the units takes
  // the first one.
  const chosen =
    units.find((unit) => unit.unit_id === unitId) ??
    (unitId === null ? defaultUnit(units, purpose) : undefined) ??
    units[0];
  const report = (typed: string, unit = chosen) => onChange(typed, unit?.unit_id ?? null, unit?.factor ?? 1);

  // Whoever holds the quantity must know which unit it is in, also when nobody touches it.
  const reported = useRef(false);
  // Runs after each render because the units may arrive late. The ref is set before reporting,
  // since the report can render this again.
  useEffect(() => {
    if (!chosen || reported.current) return;
    reported.current = true;
    if (unitId === null && !chosen.is_stock) report(String(quantity));
  });

  // With a factor of 12, a quantity of 3 gives 36 stock units. Text that cannot be read counts as
  // 0, which hides the line below.
  const inStock = (readNumber(String(quantity)) ?? 0) * (chosen?.factor ?? 1);
  return (
    <div className={classes('unit-quantity', className)}>
      <NumberInput
        min={0}
        aria-label={t('inventory.units.quantity')}
        {...input}
        value={quantity}
        onChange={(text) => report(text)}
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
      {chosen && stock && !chosen.is_stock && inStock > 0 && (
        <small className="num">
          = {number(tidyQuantity(inStock), 6)} {unitLabel(stock)}
        </small>
      )}
    </div>
  );
}
