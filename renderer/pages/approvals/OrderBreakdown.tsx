/*
 * Lays out a purchase order for the person deciding on it: the facts first, then the lines with
 * their totals. It only formats the order it is given, and neither loads nor changes anything.
 */
import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { date, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Facts, LineItems } from '../../kit/index.ts';

/**
 * The totals are the order's own fields and are not added up from the lines, so they show what the
 * record holds. A missing expected date gets a text of its own.
 */
export function OrderBreakdown({ order }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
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
      <LineItems
        label={t('staff.approvals.breakdown')}
        lines={order.items}
        lineKey={(item) => item.id}
        columns={[
          {
            header: t('staff.approvals.item'),
            cell: (item) => (
              <>
                {item.name}
                <div className="muted">{item.sku}</div>
              </>
            ),
          },
          {
            header: t('staff.approvals.qty'),
            numeric: true,
            // The unit may be missing, in which case the quantity stands alone.
            cell: (item) => `${number(item.quantity_in_unit)} ${item.unit ?? ''}`,
          },
          {
            header: t('staff.approvals.unit_cost'),
            numeric: true,
            // The cost per unit_cost_in_unit goes with quantity_in_unit beside it, so both columns
            // have to speak of the same unit.
            cell: (item) => money(item.unit_cost_in_unit),
          },
          {
            header: t('staff.approvals.tax'),
            numeric: true,
            // A rate of 0 shows a dash just as a missing one does; 15 shows as 15%.
            cell: (item) => (item.tax_rate ? `${number(item.tax_rate)}%` : '—'),
          },
          { header: t('staff.approvals.line'), numeric: true, cell: (item) => money(item.line_total) },
        ]}
        totals={[
          { label: t('staff.approvals.subtotal'), amount: order.subtotal },
          { label: t('staff.approvals.tax'), amount: order.tax_total },
          { label: t('staff.approvals.total'), amount: order.total, strong: true },
        ]}
      />
    </>
  );
}
