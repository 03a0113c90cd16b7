/*
 * Draws product rows as a table whose columns depend on the modules in use, the custom fields and
 * what the caller passes in. Rows appear in the order given, since sorting is left to the props
 * spread onto the table, to which the sort keys on the headings belong. Opening a row and ticking
 * it are handed back to the caller, while stock history is opened from here. The stock column
 * leaves its content to a small cell component of its own.
 */
import { History } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { StampCell } from '../../core/people.tsx';
import { useCustomFieldColumns } from '../../features/customFields/index.ts';
import { useStockHistory } from '../../features/stock/index.ts';
import { Badge, IconButton, openRow, PickBox, type Picks, ProductThumb, Table } from '../../kit/index.ts';
import { isLow } from './productData.ts';

/**
 * The caller owns the rows, the sort order and the picks; the table keeps no state of its own for
 * them.
 */
export type ProductTableProps = {
  rows: readonly ProductListRow[];
  /** From `useServerSort`. */
  order: ComponentProps<typeof Table>;
  /** Without it there is nothing to tick. */
  picks?: Picks<ProductListRow>;
  /**
   * Gets the whole list row, not just its id.
   */
  onOpen: (row: ProductListRow) => void;
};

/**
 * Head and body are written out separately, so a condition on a heading must be repeated on its
 * cell. Picks, stock, custom fields and history each appear in both places under the same test and
 * in the same position; changing one side alone would shift the later cells under the wrong
 * headings.
 */
export function ProductTable({ rows, order, picks, onOpen }: ProductTableProps) {
  const { t } = useT();
  // Decides on the stock heading and the stock cells together.
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  // May be empty, in which case the last column is left out altogether. When it is there, a row
  // whose stock is not tracked still gets an empty cell, which keeps the columns aligned.
  const openHistory = useStockHistory();
  // Asks for the custom fields of the rows on show, by their uuids. The update stamps are joined
  // into one string because strings compare by content: the same stamps give an equal value on the
  // next render, and a changed stamp on one row gives a different one.
  const own = useCustomFieldColumns(
    'products',
    rows.map((row) => row.uuid),
    rows.map((row) => row.updated_at).join(),
  );
  // Columns without a sort key are the tick box, the picture, the custom fields and the history
  // button. Two headings carry text that is visually hidden, so that a screen reader still has a
  // name for columns that show none.
  return (
    <Table {...order}>
      <thead>
        <tr>
          {picks && (
            <th className="extra">
              <PickBox picks={picks} rows={rows} aria-label={t('products.bulk_select.all')} />
            </th>
          )}
          <th>
            <span className="visually-hidden">{t('products.table.picture')}</span>
          </th>
          <th data-sort-key="name">{t('products.table.name')}</th>
          <th data-sort-key="sku" className="extra">
            {t('products.table.sku_barcode')}
          </th>
          <th data-sort-key="category_name" className="extra">
            {t('products.table.category')}
          </th>
          <th data-sort-key="cost_price" className="num extra">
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
            <th key={field.uuid} className="extra">
              {field.label}
            </th>
          ))}
          <th data-sort-key="updated_at" className="extra">
            {t('common.record.updated')}
          </th>
          {openHistory && (
            <th className="extra">
              <span className="visually-hidden">{t('products.table.actions')}</span>
            </th>
          )}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr
            key={row.id}
            {...openRow(() => onOpen(row))}
            aria-label={t('products.table.view_row', { name: row.name })}
            aria-selected={picks?.has(row)}
          >
            {picks && (
              <td className="extra">
                <PickBox
                  picks={picks}
                  rows={[row]}
                  aria-label={t('products.bulk_select.one', { name: row.name })}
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
            <td className="extra product-code">
              {row.sku}
              {row.barcode && <small>{row.barcode}</small>}
            </td>
            <td className="extra">{row.category_name ?? '—'}</td>
            <td className="num extra">{money(row.cost_price)}</td>
            <td className="num">
              <strong>{money(row.selling_price)}</strong>
            </td>
            {countsStock && (
              <td className={isLow(row) ? 'num products-low' : 'num'}>
                <StockCell row={row} />
              </td>
            )}
            {own.fields.map((field) => (
              <td key={field.uuid} className="extra">
                {own.cell(row.uuid, field)}
              </td>
            ))}
            <td className="extra">
              <StampCell record={row} />
            </td>
            {openHistory && (
              <td className="extra">
                {row.track_stock === 1 && (
                  <IconButton
                    icon={History}
                    label={t('products.table.stock_history_for', { name: row.name })}
                    onClick={() => openHistory(row)}
                  />
                )}
              </td>
            )}
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

/** The product's own stock, by which it is sorted and judged low. Each variant has a stock of its own beside it. */
function StockCell({ row }: { row: ProductListRow }) {
  // For a stock of 12 and 3 variants the cell shows 12, then a smaller note with the count 3. That
  // count is the number of variants, not of pieces, so the two must not be added up.
  const { t, number } = useT();
  // Comes before the number is formatted, so an untracked product shows a word and not a stock of
  // zero.
  if (!row.track_stock) return t('products.table.service');
  return (
    <>
      {number(row.stock_on_hand)}
      {row.variant_count > 0 && (
        <small> + {t('products.table.variants', { count: row.variant_count })}</small>
      )}
    </>
  );
}
