/*
 * Lists the stock of products, one row per product, and opens the correction dialog from a row.
 * The filter values form the query for the rows, with the stock chip first turned into two flags.
 * The row being adjusted is held in state beside the list; setting it opens the dialog and null
 * closes it. Permissions decide which columns, buttons and row actions exist at all.
 */
import { Boxes, History, PackagePlus, PackageSearch } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { LevelRow, WarehouseRow } from '../../../main/services/inventory/records.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { Quantity, useStockHistory, warehouseFilter } from '../../features/stock/index.ts';
import {
  Badge,
  Button,
  filter,
  List,
  useAddressFlag,
  useEditedRow,
  useFilters,
  usePages,
} from '../../kit/index.ts';
import { AdjustDialog } from './AdjustDialog.tsx';
import './inventory.css';

/** What is held of every product that keeps stock. */
export function LevelsTab({ warehouses }: { warehouses: readonly WarehouseRow[] | null }) {
  const { t } = useT();
  const mayAdjust = useApp((app) => app.can('inventory.adjust'));
  const seesCost = useSeesCost();
  // Needs both the right to create purchases and access to the page, as the reorder button leads
  // there. It shows only under the low filter.
  const mayOrder = useApp((app) => app.can('purchase.create')) && mayOpen('/purchases');
  const navigate = useNavigate();
  // Null when the history cannot be opened, in which case the row action is left out.
  const openHistory = useStockHistory();

  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.levels.search') }),
    warehouseId: warehouseFilter(warehouses),
    stock: filter.chips({
      param: 'filter',
      label: t('inventory.levels.filter.label'),
      options: [
        { value: 'all', label: t('inventory.levels.filter.all') },
        { value: 'low', label: t('inventory.levels.filter.low') },
        { value: 'out', label: t('inventory.levels.filter.out') },
      ],
    }),
  });
  // The "Adjust stock" shortcut: every product must be there to choose from.
  useAddressFlag('adjust', () => filters.set({ stock: 'all' }));
  // The chip value is taken out because the query knows it only as flags: low sets lowOnly, out
  // sets outOnly, and all leaves both false. Whatever else is in the filters goes through
  // unchanged, so their names must match what the query expects.
  const { stock, ...asked } = filters.values;
  const levels = usePages('stock-levels', 'inventory.levels', {
    ...asked,
    lowOnly: stock === 'low',
    outOnly: stock === 'out',
  });

  // Rows are matched by product_id, the same key that the list uses.
  const [adjusted, setAdjusted] = useEditedRow(levels.rows, ({ product_id }) => product_id);

  return (
    <>
      <List
        {...levels}
        label={t('inventory.page.tab.levels')}
        filters={filters}
        barEnd={
          stock === 'low' &&
          mayOrder && (
            <Button icon={PackageSearch} onClick={() => navigate('/purchases?reorder=1')}>
              {t('purchasing.reorder.open')}
            </Button>
          )
        }
        rowKey={(row) => row.product_id}
        columns={[
          { title: t('inventory.levels.column.product'), field: 'name', sub: (row) => row.sku },
          { title: t('inventory.levels.column.category'), field: 'category_name', phone: 'hidden' },
          {
            title: t('inventory.levels.column.on_hand'),
            field: 'quantity',
            as: 'number',
            // Draws its own cell for the badge, while field still names the column as quantity.
            cell: (row) => <OnHand row={row} />,
            phone: 'end',
          },
          {
            title: t('inventory.levels.column.reorder_at'),
            field: 'reorder_level',
            as: 'number',
            // A reorder level of 0 means that none applies, so a dash stands there instead of a
            // zero.
            cell: (row) => (row.reorder_level > 0 ? <Quantity value={row.reorder_level} /> : '—'),
          },
          seesCost && {
            title: t('inventory.levels.column.stock_value'),
            as: 'money',
            field: 'value',
            sort: false,
          },
        ]}
        rowActions={(row) => [
          openHistory !== null && {
            label: t('inventory.levels.history'),
            ariaLabel: t('inventory.levels.history_for', { name: row.name }),
            icon: History,
            iconOnly: true,
            onClick: () => openHistory({ id: row.product_id }),
          },
          // The stock of a product with variants is kept for each of them.
          mayAdjust &&
            row.has_variants === 0 && {
              label: t('inventory.levels.adjust'),
              ariaLabel: t('inventory.levels.adjust_for', { name: row.name }),
              icon: PackagePlus,
              // The dialog also waits for the warehouses, so with those still null the click has
              // no visible effect until they arrive. It starts in the warehouse that the list is
              // filtered by.
              onClick: () => setAdjusted(row),
            },
        ]}
        empty={{
          icon: Boxes,
          title: t('inventory.levels.empty.title'),
          message: t(stock === 'low' ? 'inventory.levels.empty.low' : 'inventory.levels.empty.other'),
        }}
      />
      {adjusted && warehouses && (
        <AdjustDialog
          row={adjusted}
          warehouses={warehouses}
          startIn={asked.warehouseId}
          onClose={() => setAdjusted(null)}
        />
      )}
    </>
  );
}

/**
 * Marks stock that is out or low, with out taking precedence. With a reorder level of 5, a
 * quantity of 6 is plain, 5 is low, and 0 or below is out. Without a reorder level nothing is ever
 * low, but 0 still counts as out.
 */
function OnHand({ row }: { row: LevelRow }) {
  const { t } = useT();
  // Reaching the level is enough; the quantity need not fall below it.
  const low = row.reorder_level > 0 && row.quantity <= row.reorder_level;
  const tone = row.quantity <= 0 ? 'bad' : low ? 'warn' : undefined;
  return (
    <span className="on-hand">
      {tone && (
        <Badge tone={tone}>
          {t(tone === 'bad' ? 'inventory.levels.badge.out' : 'inventory.levels.badge.low')}
        </Badge>
      )}
      <Quantity value={row.quantity} tone={tone} />
    </span>
  );
}
