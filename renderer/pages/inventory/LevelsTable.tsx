/*
 * Draws stock levels as a hand-built table, without loading or filtering anything itself. The
 * caller supplies the rows and the table props, and gets a row back when somebody wants to adjust
 * it. The sort keys sit on the header cells; stock value has none, being multiplied out and
 * rounded here for each row. Header and body list their cells separately, so a column must be
 * added to both in the same position.
 */
import { History, PackagePlus } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { LevelRow } from '../../../main/services/inventory/records.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Quantity, useStockHistory } from '../../features/stock/index.ts';
import { Badge, Button, IconButton, Row, Table, useSurface } from '../../kit/index.ts';

type Props = {
  /**
   * Drawn in the order given; nothing here sorts them again.
   */
  rows: readonly LevelRow[];
  /** From `usePages`. */
  order: ComponentProps<typeof Table>;
  /**
   * Gets the whole row, and is reached only with the adjust permission and for a product without
   * variants.
   */
  onAdjust: (row: LevelRow) => void;
};

/**
 * Permission, device and history access are looked up once for the table rather than in each row,
 * so the rows differ only by their own data.
 */
export function LevelsTable({ rows, order, onAdjust }: Props) {
  const { t } = useT();
  const mayAdjust = useApp((app) => app.can('inventory.adjust'));
  // On a phone the adjust button loses its text but keeps its aria-label, which names the product,
  // so a screen reader can still tell the rows apart.
  const { isPhone } = useSurface();
  // May be null, and then no row gets a history button.
  const openHistory = useStockHistory();
  return (
    <Table {...order}>
      <thead>
        <tr>
          <th data-sort-key="name">{t('inventory.levels.column.product')}</th>
          <th data-sort-key="category_name" className="extra">
            {t('inventory.levels.column.category')}
          </th>
          <th data-sort-key="quantity" className="num">
            {t('inventory.levels.column.on_hand')}
          </th>
          <th data-sort-key="reorder_level" className="num extra">
            {t('inventory.levels.column.reorder_at')}
          </th>
          <th className="num extra">{t('inventory.levels.column.stock_value')}</th>
          <th>
            <span className="visually-hidden">{t('inventory.levels.column.actions')}</span>
          </th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={row.product_id}>
            <td>
              <strong>{row.name}</strong>
              <small>{row.sku}</small>
            </td>
            <td className="extra">{row.category_name ?? '—'}</td>
            <td className="num">
              <OnHand row={row} />
            </td>
            <td className="num extra">
              {row.reorder_level > 0 ? <Quantity value={row.reorder_level} /> : '—'}
            </td>
            <td className="num extra">{money(roundHalfUp(row.quantity * row.cost_price))}</td>
            <td className="num">
              <Row gap="xs">
                {openHistory && (
                  <IconButton
                    icon={History}
                    label={t('inventory.levels.history_for', { name: row.name })}
                    title={t('inventory.levels.history')}
                    onClick={() => openHistory({ id: row.product_id })}
                  />
                )}
                {mayAdjust && row.has_variants === 0 && (
                  <Button
                    size="sm"
                    icon={PackagePlus}
                    iconOnly={isPhone}
                    aria-label={t('inventory.levels.adjust_for', { name: row.name })}
                    onClick={() => onAdjust(row)}
                  >
                    {!isPhone && t('inventory.levels.adjust')}
                  </Button>
                )}
              </Row>
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}

/**
 * Shows the quantity with a badge when it needs attention.
 */
function OnHand({ row }: { row: LevelRow }) {
  const { t } = useT();
  // Comes first because a quantity of 0 also lies below any reorder level, and would otherwise be
  // shown as low. Negative stock ends here too.
  if (row.quantity <= 0) {
    return (
      <>
        <Badge tone="bad">{t('inventory.levels.badge.out')}</Badge>
        <Quantity value={row.quantity} tone="bad" />
      </>
    );
  }
  // The first condition keeps products without a reorder level out. With a level of 10, both 10
  // and 4 are low, and 11 is not.
  const low = row.reorder_level > 0 && row.quantity <= row.reorder_level;
  return (
    <>
      {low && <Badge tone="warn">{t('inventory.levels.badge.low')}</Badge>}
      <Quantity value={row.quantity} tone={low ? 'warn' : undefined} />
    </>
  );
}
