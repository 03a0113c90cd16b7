import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { date, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Facts, Table, Totals } from '../../kit/index.ts';

export function OrderBreakdown({ order }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
  const amount = (value: number) => (
    <td className="num" data-sort-value={value}>
      {money(value)}
    </td>
  );
  return (
    <>
      <Facts
        items={[
          { label: t('staff.approvals.supplier'), value: order.supplier_name },
          { label: t('staff.approvals.into'), value: order.warehouse_name },
          { label: t('staff.approvals.ordered'), value: date(order.order_date) },
          {
            label: t('staff.approvals.expected'),
            value: order.expected_date ? date(order.expected_date) : t('staff.approvals.no_date'),
          },
          { label: t('staff.approvals.note'), value: order.note },
        ]}
      />
      <Table aria-label={t('staff.approvals.breakdown')}>
        <thead>
          <tr>
            <th>{t('staff.approvals.item')}</th>
            <th className="num">{t('staff.approvals.qty')}</th>
            <th className="num">{t('staff.approvals.unit_cost')}</th>
            <th className="num">{t('staff.approvals.tax')}</th>
            <th className="num">{t('staff.approvals.line')}</th>
          </tr>
        </thead>
        <tbody>
          {order.items.map((item) => (
            <tr key={item.id}>
              <td>
                {item.name}
                <div className="muted">{item.sku}</div>
              </td>
              <td className="num" data-sort-value={item.quantity_in_unit}>
                {number(item.quantity_in_unit)} {item.unit}
              </td>
              {amount(item.unit_cost_in_unit)}
              <td className="num">{item.tax_rate ? `${number(item.tax_rate)}%` : '—'}</td>
              {amount(item.line_total)}
            </tr>
          ))}
        </tbody>
      </Table>
      <Totals
        rows={[
          { label: t('staff.approvals.subtotal'), amount: order.subtotal },
          { label: t('staff.approvals.tax'), amount: order.tax_total },
          { label: t('staff.approvals.total'), amount: order.total, strong: true },
        ]}
      />
    </>
  );
}
