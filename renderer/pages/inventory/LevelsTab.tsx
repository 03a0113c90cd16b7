import { Boxes } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { LevelRow, WarehouseRow } from '../../../main/services/inventory/records.ts';
import { useT } from '../../core/language.ts';
import { StockQuantitiesDialog } from '../../features/stock/index.ts';
import {
  EmptyState,
  Loaded,
  Pagination,
  Row,
  SearchInput,
  Segmented,
  TableSkeleton,
  useDebounced,
  usePages,
} from '../../kit/index.ts';
import type { LevelFilter } from './filters.ts';
import { LevelsTable } from './LevelsTable.tsx';
import { WarehouseFilter } from './WarehouseFilter.tsx';

type Props = {
  /** Stand at the head of the list. */
  tabs: ReactNode;
  places: readonly WarehouseRow[];
  filter: LevelFilter;
  onFilter: (filter: LevelFilter) => void;
};

/** What is held of every product that keeps stock. */
export function LevelsTab({ tabs, places, filter, onFilter }: Props) {
  const { t } = useT();
  const [adjusted, setAdjusted] = useState<LevelRow | null>(null);
  const { query, table, pagination } = usePages('stock-levels', 'inventory.levels', {
    search: useDebounced(filter.search, 220),
    warehouseId: filter.warehouseId,
    lowOnly: filter.stock === 'low',
    outOnly: filter.stock === 'out',
  });
  const change = (patch: Partial<LevelFilter>) => onFilter({ ...filter, ...patch });
  return (
    <>
      <Row className="stock-filters">
        {tabs}
        <SearchInput
          value={filter.search}
          onChange={(search) => change({ search })}
          placeholder={t('inventory.levels.search')}
        />
        <WarehouseFilter
          places={places}
          value={filter.warehouseId}
          onChange={(warehouseId) => change({ warehouseId })}
        />
        <Segmented
          aria-label={t('inventory.levels.filter.label')}
          options={(['all', 'low', 'out'] as const).map((value) => ({
            value,
            label: t(`inventory.levels.filter.${value}`),
          }))}
          value={filter.stock}
          onChange={(stock) => change({ stock })}
        />
      </Row>
      <Loaded query={query} waiting={<TableSkeleton rows={8} cols={6} />}>
        {({ rows, total }) =>
          total > 0 ? (
            <>
              <LevelsTable rows={rows} order={table} onAdjust={setAdjusted} />
              <Pagination {...pagination} />
            </>
          ) : (
            <EmptyState
              icon={Boxes}
              title={t('inventory.levels.empty.title')}
              message={t(
                filter.stock === 'low' ? 'inventory.levels.empty.low' : 'inventory.levels.empty.other',
              )}
            />
          )
        }
      </Loaded>
      {adjusted && (
        <StockQuantitiesDialog
          products={[{ ...adjusted, id: adjusted.product_id, track_stock: 1 }]}
          warehouses={places}
          onClose={() => setAdjusted(null)}
        />
      )}
    </>
  );
}
