/*
 * A select for narrowing to one warehouse or to all of them, with null standing for all. The
 * parent holds the choice and hears each change.
 */
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { useT } from '../../core/language.ts';
import { placeName } from '../../features/stock/index.ts';
import { Select } from '../../kit/index.ts';

type Props = {
  places: readonly WarehouseRow[];
  value: number | null;
  /**
   * The empty option gives Number('') = 0, which falls back to null; '7' arrives as 7.
   */
  onChange: (warehouseId: number | null) => void;
};

/** Shows only where there is a choice. */
export function WarehouseFilter({ places, value, onChange }: Props) {
  const { t } = useT();
  if (places.length < 2) return null;
  // Three warehouses of one branch give a set of size 1, hence false.
  const severalBranches = new Set(places.map((place) => place.branch_id)).size > 1;
  return (
    <Select
      aria-label={t('inventory.movements.column.warehouse')}
      value={value ?? ''}
      onChange={(event) => onChange(Number(event.target.value) || null)}
    >
      <option value="">{t('inventory.levels.all_warehouses')}</option>
      {places.map((place) => (
        <option key={place.id} value={place.id}>
          {placeName(place, severalBranches)}
        </option>
      ))}
    </Select>
  );
}
