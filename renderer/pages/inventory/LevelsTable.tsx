import { History, PackagePlus } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useNavigate } from 'react-router';
import type { LevelRow } from '../../../main/services/inventory/records.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Button, Row, Table, useSurface } from '../../kit/index.ts';
import { hasPage } from '../../shell/menu.ts';
import { Quantity } from '../../stock/index.ts';

type Props = {
  rows: readonly LevelRow[];
  /** From `usePages`. */
  order: ComponentProps<typeof Table>;
  onAdjust: (row: LevelRow) => void;
};

export function LevelsTable({ rows, order, onAdjust }: Props) {
  const { t } = useT();
  const navigate = useNavigate();
  const mayAdjust = useApp((app) => app.can('inventory.adjust'));
  const { isPhone } = useSurface();
  const hasHistory = hasPage('/inventory/history');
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
          <th aria-label={t('inventory.levels.column.actions')} />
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
                {hasHistory && (
                  <Button
                    variant="subtle"
                    size="sm"
                    icon={History}
                    iconOnly
                    aria-label={t('inventory.levels.history_for', { name: row.name })}
                    title={t('inventory.levels.history')}
                    onClick={() => navigate(`/inventory/history?product=${row.product_id}`)}
                  />
                )}
                {mayAdjust && row.has_variants === 0 && (
                  <Button
                    size="sm"
                    icon={PackagePlus}
                    iconOnly={isPhone}
                    aria-label={isPhone ? t('inventory.levels.adjust') : undefined}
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

function OnHand({ row }: { row: LevelRow }) {
  const { t } = useT();
  if (row.quantity <= 0) {
    return (
      <>
        <Badge tone="bad">{t('inventory.levels.badge.out')}</Badge>
        <Quantity value={row.quantity} tone="bad" />
      </>
    );
  }
  const low = row.reorder_level > 0 && row.quantity <= row.reorder_level;
  return (
    <>
      {low && <Badge tone="warn">{t('inventory.levels.badge.low')}</Badge>}
      <Quantity value={row.quantity} tone={low ? 'warn' : undefined} />
    </>
  );
}
