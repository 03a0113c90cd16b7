import { useEffect } from 'react';
import { useT } from '../../core/language.ts';
import { Field, Select } from '../../kit/index.ts';
import { placeName, useStockPlaces } from './stockPlaces.ts';

export type StockPlaceFieldProps = {
  value: number | null;
  onChange: (warehouseId: number) => void;
  label?: string;
  hint?: string;
  className?: string;
};

/**
 * Where stock lands, or what place it leaves. Without a value it chooses the likely place itself, and it only shows where
 * there is a choice.
 */
export function StockPlaceField({ value, onChange, label, hint, className }: StockPlaceFieldProps) {
  const { t } = useT();
  const { places, preferred } = useStockPlaces();
  const missing = value === null ? preferred?.id : undefined;
  useEffect(() => {
    if (missing) onChange(missing);
  });

  if (places.length < 2) return null;
  const severalBranches = new Set(places.map((place) => place.branch_id)).size > 1;
  return (
    <Field
      className={className}
      label={label ?? t('products.form.location')}
      hint={hint ?? t('products.form.location_hint')}
    >
      <Select value={value ?? ''} onChange={(event) => onChange(Number(event.target.value))}>
        {places.map((place) => (
          <option key={place.id} value={place.id}>
            {placeName(place, severalBranches)}
          </option>
        ))}
      </Select>
    </Field>
  );
}
