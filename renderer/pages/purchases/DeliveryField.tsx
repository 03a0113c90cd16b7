import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { SelectField } from '../../kit/index.ts';

/** The id of a goods receipt, or all of them. Empty until somebody has chosen. */
export type ChosenDelivery = number | 'all' | '';

/** Nobody has to choose where there was only one. */
export const onlyDelivery = ({ receipts }: PurchaseOrderDetail): ChosenDelivery =>
  receipts.length > 1 ? '' : 'all';

export const receiptId = (chosen: ChosenDelivery) => (typeof chosen === 'number' ? chosen : null);

/** Asks which delivery of an order an invoice, a bill or a credit note is for. */
export function DeliveryField({
  order: { receipts },
  ...field
}: {
  order: PurchaseOrderDetail;
  name: string;
  value: ChosenDelivery;
  onChange: (chosen: ChosenDelivery) => void;
}) {
  const { t } = useT();
  if (receipts.length < 2) return null;
  const deliveries = receipts.map(
    ({ id, grn_number, received_on, created_at, supplier_invoice_no: invoice }) => ({
      value: id,
      label: [date(received_on ?? created_at), grn_number, invoice].filter(Boolean).join(' · '),
    }),
  );
  return (
    <SelectField<ChosenDelivery>
      {...field}
      required
      label={t('purchasing.prices.delivery')}
      options={[...deliveries.reverse(), { value: 'all', label: t('purchasing.prices.all_deliveries') }]}
    />
  );
}
