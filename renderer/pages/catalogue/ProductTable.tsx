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
  onOpen: (row: ProductListRow) => void;
};

export function ProductTable({ rows, order, onOpen }: ProductTableProps) {
  const { t, number } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const own = useCustomFieldColumns(
    'products',
    rows.map((row) => row.uuid),
  );
  return (
    <Table {...order}>
      <thead>
        <tr>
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
          >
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
