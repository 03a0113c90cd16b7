import { ArrowDownUp } from 'lucide-react';
import type { ReactNode } from 'react';
import type { WarehouseRow } from '../../../main/services/inventory/records.ts';
import { useT } from '../../core/language.ts';
import { EmptyState, Loaded, Pagination, TableSkeleton, useDebounced, usePages } from '../../kit/index.ts';
import type { MovementFilter } from './filters.ts';
import { MovementFilters } from './MovementFilters.tsx';
import { MovementsTable } from './MovementsTable.tsx';

type Props = {
  /** Stand at the head of the list. */
  tabs: ReactNode;
  places: readonly WarehouseRow[];
  filter: MovementFilter;
  onFilter: (filter: MovementFilter) => void;
};

/** Every change of stock, the newest first. */
export function MovementsTab({ tabs, places, filter, onFilter }: Props) {
  const { t } = useT();
  const { query, table, pagination } = usePages('stock-movements', 'inventory.movements', {
    ...filter,
    search: useDebounced(filter.search, 220),
  });
  return (
    <>
      <MovementFilters tabs={tabs} places={places} filter={filter} onChange={onFilter} />
      <Loaded query={query} waiting={<TableSkeleton rows={8} cols={8} />}>
        {({ rows, total }) =>
          total > 0 ? (
            <>
              <MovementsTable rows={rows} order={table} />
              <Pagination {...pagination} />
            </>
          ) : (
            <EmptyState
              icon={ArrowDownUp}
              title={t('inventory.movements.empty.title')}
              message={t('inventory.movements.empty.message')}
            />
          )
        }
      </Loaded>
    </>
  );
}
