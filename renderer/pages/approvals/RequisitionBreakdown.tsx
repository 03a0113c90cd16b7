/*
 * Lays out a requisition for the person deciding on it, with the facts above and the requested
 * items below. Like the order's breakdown, it only formats the record it receives.
 */
import type { RequisitionRow } from '../../../main/services/expenses/records.ts';
import { date, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Facts, LineItems } from '../../kit/index.ts';

/**
 * Each line has a category of its own, shown apart from the one in the facts, which belongs to the
 * requisition as a whole.
 */
export function RequisitionBreakdown({ requisition }: { requisition: RequisitionRow }) {
  const { t } = useT();
  // The amount is the requisition's own and serves as the total; it is not summed from items. The
  // category and the requester may be null and then show a dash, while an empty needed_by shows
  // the text for no date.
  const { title, needed_by, category_name, requester_name, reason, items, amount } = requisition;
  return (
    <>
      <Facts
        items={[
          { label: t('staff.approvals.col.for'), value: title },
          {
            label: t('staff.approvals.needed_by'),
            value: needed_by ? date(needed_by) : t('staff.approvals.no_date'),
          },
          { label: t('staff.approvals.category'), value: category_name ?? '—' },
          { label: t('staff.approvals.asked_by'), value: requester_name ?? '—' },
          { label: t('staff.approvals.why'), value: reason },
        ]}
      />
      <LineItems
        label={t('staff.approvals.breakdown')}
        lines={items}
        lineKey={({ id }) => id}
        columns={[
          { header: t('staff.approvals.category'), cell: (line) => line.category_name },
          { header: t('staff.roles.role_description'), cell: (line) => line.description ?? '—' },
          { header: t('staff.approvals.qty'), numeric: true, cell: (line) => number(line.quantity) },
          { header: t('staff.approvals.each'), numeric: true, cell: (line) => money(line.unit_amount) },
          { header: t('staff.approvals.col.amount'), numeric: true, cell: (line) => money(line.amount) },
        ]}
        totals={[{ label: t('staff.approvals.total'), amount, strong: true }]}
      />
    </>
  );
}
