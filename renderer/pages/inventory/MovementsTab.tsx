/*
 * Lists stock movements with their filters, page by page. The filter values are passed to the
 * query as they are, so the keys given to useFilters are also the names of the request fields. The
 * columns then turn each row into text, with the warehouse setting adding two of them and the
 * writing direction choosing the arrow between places.
 */
import { ArrowDownUp } from 'lucide-react';
import type { MovementRow, WarehouseRow } from '../../../main/services/inventory/records.ts';
import { STOCK_MOVEMENT_TYPES } from '../../../shared/inventory/stockMovements.ts';
import { statusTone } from '../../../shared/statuses.ts';
import { useSettings } from '../../core/app.ts';
import { time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Quantity, warehouseFilter } from '../../features/stock/index.ts';
import { Badge, filter, List, useFilters, usePages } from '../../kit/index.ts';
import { movementTypeLabel } from './movementTypeLabel.ts';
import './inventory.css';

/** Every change of stock, the newest first. */
export function MovementsTab({ warehouses }: { warehouses: readonly WarehouseRow[] | null }) {
  // The label function needs the whole translator, while the rest gets by with t and dir.
  const translator = useT();
  const { t, dir } = translator;
  // Without warehouses the warehouse and route columns become false and are left out, but the
  // warehouse filter is still built from the list passed in.
  const usesWarehouses = useSettings().inventory.warehouses;

  // The people are queried inside this argument. That is still a hook call on every render, so it
  // must not be moved behind a condition.
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.movements.filter.search') }),
    type: filter.select({
      label: t('inventory.movements.column.type'),
      all: t('inventory.movements.filter.all_types'),
      options: STOCK_MOVEMENT_TYPES.map((value) => ({ value, label: movementTypeLabel(translator, value) })),
    }),
    warehouseId: warehouseFilter(warehouses),
    userId: filter.record({
      label: t('inventory.movements.column.by'),
      all: t('inventory.movements.filter.anyone'),
      records: useQuery('users.directory').data,
      name: (person) => person.full_name,
    }),
    ...filter.period(
      {},
      { from: t('inventory.movements.filter.from'), to: t('inventory.movements.filter.to') },
    ),
  });
  // A new filter reaches the query just by being added above, since nothing is picked out or
  // renamed here.
  const movements = usePages('stock-movements', 'inventory.movements', filters.values);

  return (
    <List
      {...movements}
      label={t('inventory.page.tab.movements')}
      filters={filters}
      labels={{ clearFilters: t('inventory.movements.filter.clear') }}
      columns={[
        {
          title: t('inventory.movements.column.when'),
          field: 'created_at',
          as: 'date',
          // The column itself shows the day, so the time goes beneath it.
          sub: (row) => time(row.created_at),
          phone: 'bare',
        },
        { title: t('inventory.movements.column.product'), field: 'product_name', main: true },
        {
          title: t('inventory.movements.column.type'),
          field: 'movement_type',
          phone: 'bare',
          // A movement flagged as moved_within gets its own wording instead of the type label,
          // though the colour still follows the type.
          cell: ({ movement_type: type, moved_within }) => (
            <Badge tone={statusTone(type)} className="movement-type">
              {moved_within ? t('business.stock_history.moved_within') : movementTypeLabel(translator, type)}
            </Badge>
          ),
        },
        usesWarehouses && { title: t('inventory.movements.column.warehouse'), field: 'warehouse_name' },
        usesWarehouses && {
          title: t('inventory.movements.column.route'),
          // The arrow has to point the way the line is read, so it turns around for languages
          // written from right to left.
          cell: (row) => <Route {...row} arrow={dir === 'rtl' ? '←' : '→'} />,
          phone: 'hidden',
        },
        {
          title: t('inventory.movements.column.change'),
          field: 'quantity',
          as: 'number',
          // Only a quantity above 0 gets the ok tone; everything else, including 0, is shown as
          // bad.
          cell: (row) => <Quantity value={row.quantity} signed tone={row.quantity > 0 ? 'ok' : 'bad'} />,
          phone: 'end',
        },
        {
          title: t('inventory.movements.column.before'),
          field: 'before_quantity',
          as: 'number',
          phone: 'hidden',
        },
        { title: t('inventory.movements.column.after'), field: 'after_quantity', as: 'number' },
        {
          title: t('inventory.movements.column.reference'),
          field: 'note',
          // The note goes through storedText both times, so that the tooltip says the same as the
          // cell. A null or empty note gives a dash.
          cell: ({ note }) =>
            note ? (
              <span className="movement-note" title={storedText(note)}>
                {storedText(note)}
              </span>
            ) : (
              '—'
            ),
        },
        {
          title: t('inventory.movements.column.by'),
          field: 'user_name',
          // A movement without a user name is credited to the system.
          cell: (row) => row.user_name ?? t('inventory.movements.system'),
        },
      ]}
      empty={{
        icon: ArrowDownUp,
        title: t('inventory.movements.empty.title'),
        message: t('inventory.movements.empty.message'),
      }}
    />
  );
}

/** Breaks between the two places, not inside a name. */
function Route({ from_place, to_place, arrow }: MovementRow & { arrow: string }) {
  // One dash is enough when neither place is known. With only one known, the other gets its own
  // dash, so goods that come into Shop from nowhere read "— → Shop". Each name is isolated by bdi,
  // so that a name in another script cannot disturb the order around the arrow.
  if (!from_place && !to_place) return '—';
  return (
    <span className="movement-route">
      <bdi>{from_place || '—'}</bdi> {arrow} <bdi>{to_place || '—'}</bdi>
    </span>
  );
}
