import type { ComponentProps } from 'react';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { StampCell } from '../../core/people.tsx';
import { useCustomFieldColumns } from '../../customFields/index.ts';
import { Badge, openRow, ProductThumb, Table } from '../../kit/index.ts';
import { isLow } from './productData.ts';

export type ProductTableProps = {
  rows: readonly ProductListRow[];
  /** From `useServerSort`. */
  order: ComponentProps<typeof Table>;
  /** Those ticked so far, also on other pages; without it there is nothing to tick. */
  picked?: readonly ProductListRow[];
  onPick: (picked: readonly ProductListRow[]) => void;
  onOpen: (row: ProductListRow) => void;
};

export function ProductTable({ rows, order, picked, onPick, onOpen }: ProductTableProps) {
  const { t, number } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const own = useCustomFieldColumns(
    'products',
    rows.map((row) => row.uuid),
  );
  const pickedIds = new Set(picked?.map((row) => row.id));
  const listedIds = new Set(rows.map((row) => row.id));
  const others = picked?.filter((row) => !listedIds.has(row.id)) ?? [];
  return (
    <Table {...order}>
      <thead>
        <tr>
          {picked && (
            <th>
              <input
                type="checkbox"
                aria-label={t('products.bulk_select.all')}
                checked={rows.every((row) => pickedIds.has(row.id))}
                onChange={(event) =>
                  onPick(
                    event.target.checked
                      ? [...picked, ...rows.filter((row) => !pickedIds.has(row.id))]
                      : others,
                  )
                }
              />
            </th>
          )}
          <th aria-label={t('products.table.picture')} />
          <th data-sort-key="name">{t('products.table.name')}</th>
          <th data-sort-key="sku">{t('products.table.sku_barcode')}</th>
          <th data-sort-key="category_name">{t('products.table.category')}</th>
          <th data-sort-key="cost_price" className="num">
            {t('products.table.cost')}
          </th>
          <th data-sort-key="selling_price" className="num">
            {t('products.table.price')}
          </th>
          {countsStock && (
            <th data-sort-key="stock_on_hand" className="num">
              {t('products.table.stock')}
            </th>
          )}
          {own.fields.map((field) => (
            <th key={field.uuid}>{field.label}</th>
          ))}
          <th data-sort-key="updated_at">{t('common.record.updated')}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr
            key={row.id}
            {...openRow(() => onOpen(row))}
            aria-label={t('products.table.view_row', { name: row.name })}
            aria-selected={pickedIds.has(row.id)}
          >
            {picked && (
              <td>
                <input
                  type="checkbox"
                  aria-label={t('products.bulk_select.one', { name: row.name })}
                  checked={pickedIds.has(row.id)}
                  onChange={(event) =>
                    onPick(
                      event.target.checked ? [...picked, row] : picked.filter((other) => other.id !== row.id),
                    )
                  }
                />
              </td>
            )}
            <td>
              <ProductThumb path={row.image_path} size={34} alt={row.name} zoomable />
            </td>
            <td>
              <strong>{row.name}</strong>
              {row.is_active === 0 && <Badge>{t('products.table.inactive')}</Badge>}
            </td>
            <td>
              {row.sku}
              {row.barcode && <small>{row.barcode}</small>}
            </td>
            <td>{row.category_name ?? '—'}</td>
            <td className="num">{money(row.cost_price)}</td>
            <td className="num">
              <strong>{money(row.selling_price)}</strong>
            </td>
            {countsStock && (
              <td className={isLow(row) ? 'num products-low' : 'num'}>
                {row.track_stock ? number(row.stock_on_hand) : t('products.table.service')}
              </td>
            )}
            {own.fields.map((field) => (
              <td key={field.uuid}>{own.cell(row.uuid, field)}</td>
            ))}
            <td>
              <StampCell record={row} />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
