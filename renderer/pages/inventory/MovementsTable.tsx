/*
 * Draws stock movements as a hand-built table from rows and table props that the caller supplies.
 * Each row is turned into cells in one pass, with a type badge that can appear in a second place
 * on a phone. The warehouse and route columns depend on one flag that both the header and the body
 * read, which keeps the cells under their headings.
 */
import type { ComponentProps } from 'react';
import type { MovementRow } from '../../../main/services/inventory/records.ts';
import { statusTone } from '../../../shared/statuses.ts';
import { useApp } from '../../core/app.ts';
import { date, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Quantity } from '../../features/stock/index.ts';
import { Badge, Table, useSurface } from '../../kit/index.ts';
import { movementTypeLabel } from './movementTypeLabel.ts';

type Props = {
  /**
   * Shown in the given order; the id of each row serves as its key.
   */
  rows: readonly MovementRow[];
  /** From `usePages`. */
  order: ComponentProps<typeof Table>;
};

/**
 * Holds no state of its own. The header cells carry the sort keys, and the route has none because
 * it is put together from two fields.
 */
export function MovementsTable({ rows, order }: Props) {
  // Passed on whole to movementTypeLabel, which needs more than the t function.
  const translator = useT();
  const { t, dir } = translator;
  // On a phone the type badge is repeated under the product name, in addition to its own cell.
  const { isPhone } = useSurface();
  // The settings may be absent, and the strict comparison then gives false, so the two place
  // columns stay out until warehouses are known to be on.
  const severalPlaces = useApp((app) => app.settings?.inventory.warehouses === true);
  return (
    <Table {...order} className="stock-movements">
      <thead>
        <tr>
          <th data-sort-key="created_at">{t('inventory.movements.column.when')}</th>
          <th data-sort-key="product_name">{t('inventory.movements.column.product')}</th>
          <th data-sort-key="movement_type" className="extra">
            {t('inventory.movements.column.type')}
          </th>
          {severalPlaces && (
            <>
              <th data-sort-key="warehouse_name" className="extra">
                {t('inventory.movements.column.warehouse')}
              </th>
              <th className="extra">{t('inventory.movements.column.route')}</th>
            </>
          )}
          <th data-sort-key="quantity" className="num">
            {t('inventory.movements.column.change')}
          </th>
          <th data-sort-key="before_quantity" className="num extra">
            {t('inventory.movements.column.before')}
          </th>
          <th data-sort-key="after_quantity" className="num extra">
            {t('inventory.movements.column.after')}
          </th>
          <th data-sort-key="note" className="extra">
            {t('inventory.movements.column.reference')}
          </th>
          <th data-sort-key="user_name" className="extra">
            {t('inventory.movements.column.by')}
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => {
          // Built once per row because two cells can use it, and both then show the same label and
          // tone.
          const type = (
            <Badge tone={statusTone(row.movement_type)}>
              {movementTypeLabel(translator, row.movement_type)}
            </Badge>
          );
          return (
            <tr key={row.id}>
              <td className="stock-when">
                {date(row.created_at)}
                <small>{time(row.created_at)}</small>
              </td>
              <td className="stock-words">
                <strong>{row.product_name}</strong>
                {isPhone && type}
              </td>
              <td className="extra">{type}</td>
              {severalPlaces && (
                <>
                  <td className="extra">{row.warehouse_name}</td>
                  <td className="extra">{routeOf(row, dir === 'rtl' ? '←' : '→')}</td>
                </>
              )}
              <td className="num">
                <Quantity value={row.quantity} signed tone={row.quantity > 0 ? 'ok' : 'bad'} />
              </td>
              <td className="num extra">
                <Quantity value={row.before_quantity} />
              </td>
              <td className="num extra">
                <Quantity value={row.after_quantity} />
              </td>
              <td className="extra stock-words">{row.note || '—'}</td>
              <td className="extra">{row.user_name ?? t('inventory.movements.system')}</td>
            </tr>
          );
        })}
      </tbody>
    </Table>
  );
}

/**
 * Gives the route as plain text. From Shop to nowhere reads "Shop → —", and with neither place
 * known a single dash is left.
 */
function routeOf({ from_place, to_place }: MovementRow, arrow: string): string {
  // The "or" binds tighter than the conditional, so one known place is enough for the arrow form.
  // Empty strings count as unknown, just like null.
  return from_place || to_place ? `${from_place || '—'} ${arrow} ${to_place || '—'}` : '—';
}
