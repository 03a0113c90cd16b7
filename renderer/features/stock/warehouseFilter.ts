import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { currentT } from '../../core/language.ts';
import { filter } from '../../kit/index.ts';
import { placeName } from './stockPlaces.ts';

/** For `useFilters`: one warehouse or all. It shows only where there is more than one. */
export function warehouseFilter(warehouses: readonly WarehouseRow[] | null) {
  const { t } = currentT();
  const severalBranches = new Set(warehouses?.map((place) => place.branch_id)).size > 1;
  return filter.record({
    label: t('inventory.movements.column.warehouse'),
    all: t('inventory.levels.all_warehouses'),
    records: warehouses,
    name: (place) => placeName(place, severalBranches),
    hidden: (warehouses?.length ?? 0) < 2,
  });
}
