/*
 * Shows the dispensing orders that still wait for payment, at most 25 of them, and lets each be
 * cancelled or charged at the till. The rows come from one query and are drawn by `DeskTable`.
 * Cancelling asks first and then calls the engine, while charging only moves to the till's page
 * with the order's id.
 */
import { Receipt, Trash2 } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { DispenseOrder } from '../../../main/services/pharmacy/records.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { call } from '../../core/calls.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useAttempt } from '../../kit/index.ts';
import { DeskTable } from './DeskTable.tsx';

export function AwaitingOrders() {
  const { t } = useT();
  const navigate = useNavigate();
  const { attempt } = useAttempt();
  // Until there is data the rows are an empty list. `DeskTable` gets no `none` text here, so the
  // whole section, heading included, stays away then.
  const orders = useQuery('pharmacy.orders', { status: 'awaiting_payment', pageSize: 25 });
  const [cancelLabel, chargeLabel] = [t('inventory.pharmacy.orders.cancel'), t('common.charge_at_till')];

  // The confirming button repeats the row's cancel label, so the way out is labelled as going
  // back; two buttons about cancelling could not be told apart.
  const cancel = ({ id, order_no: ref }: DispenseOrder) =>
    attempt(() => call('pharmacy.cancelOrder', { id }), {
      ask: {
        title: t('inventory.pharmacy.orders.cancel_title', { ref }),
        message: t('inventory.pharmacy.orders.cancel_message'),
        confirmLabel: cancelLabel,
        cancelLabel: t('common.actions.back'),
      },
      failed: t('inventory.pharmacy.orders.cancel_failed'),
    });

  return (
    <DeskTable
      title={t('inventory.pharmacy.orders.heading')}
      icon={Receipt}
      rows={orders.data?.rows ?? []}
      columns={[
        { title: t('inventory.pharmacy.orders.column.order'), field: 'order_no', as: 'code' },
        { title: t('inventory.pharmacy.column.when'), field: 'created_at', as: 'dateTime', phone: 'bare' },
        {
          title: t('inventory.pharmacy.patient'),
          // The dash appears only when both names are null.
          cell: (order) => order.patient_name ?? order.customer_name ?? '—',
        },
        { title: t('inventory.pharmacy.column.prescription'), field: 'prescription_no' },
        {
          title: t('inventory.pharmacy.orders.column.items'),
          // Two items read like "2 × A, 1 × B" in a single cell.
          cell: ({ items }) => items.map(({ quantity, name }) => `${number(quantity)} × ${name}`).join(', '),
          phone: 'bare',
        },
        { title: t('inventory.pharmacy.orders.column.total'), field: 'total', as: 'money', phone: 'end' },
      ]}
      rowActions={(order) => [
        {
          label: cancelLabel,
          ariaLabel: `${cancelLabel}: ${order.order_no}`,
          icon: Trash2,
          onClick: () => cancel(order),
        },
        {
          label: chargeLabel,
          ariaLabel: `${chargeLabel}: ${order.order_no}`,
          primary: true,
          // The same path that the counter opens after saving, so an order left unpaid can be
          // taken up again from here.
          onClick: () => navigate(chargeAtTillPath('dispense', order.id, 'charge')),
        },
      ]}
    />
  );
}
