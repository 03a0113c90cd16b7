/*
 * Books one amount that is billed or credited for an order after its delivery, with an optional
 * tax rate. The amount is typed as a positive net figure, and the kind decides the sign it is sent
 * with. The button and the warning show it with tax. For the chosen supplier the dialog also looks
 * up earlier bookings, to warn of one that looks the same; the warning does not stop the saving.
 */
import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { percentOf } from '../../../shared/money.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SupplierChoice, useSeesSuppliers } from '../../features/quickCreate/index.ts';
import { mayBeSame } from '../../features/receivables/index.ts';
import {
  Field,
  FormDialog,
  FormGrid,
  MoneyField,
  Notice,
  NumberField,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { DeliveryField, onlyDelivery, receiptId } from './DeliveryField.tsx';

/** Books what a carrier, the customs or the supplier bills or credits as one amount after the goods have come. */
export function AddCostsDialog({ order, onClose }: { order: PurchaseOrderDetail; onClose: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const form = useForm({
    bookedSoFar: order.returns.length,
    initial: {
      delivery: onlyDelivery(order),
      kind: 'bill',
      supplier_id: null as number | null,
      reason: '',
      amount: null as TypedAmount,
      tax_rate: '',
    },
    // A bill of 100 is sent as 100 and a credit of 100 as -100. An empty tax rate and a rate of 0
    // are both sent as null. The supplier can be asserted here because canSave is false without
    // one. The count of returns tells the call which state of the order the dialog was looking at.
    save: ({ delivery, kind, supplier_id, reason, amount, tax_rate }) =>
      once('purchasing.addCosts', {
        purchase_order_id: order.id,
        goods_receipt_id: receiptId(delivery),
        supplier_id: supplier_id!,
        reason,
        amount: kind === 'bill' ? Number(amount) : -Number(amount),
        tax_rate: readNumber(tax_rate) || null,
        booked_so_far: order.returns.length,
      }),
    done: ({ return_no }) => t('purchasing.returns.done', { reference: return_no }),
    failed: t('purchasing.orders.save_failed'),
    onClose,
  });
  const { kind, supplier_id, tax_rate } = form.values;
  // Nothing typed becomes 0, which fails the check for an amount above 0.
  const net = Number(form.values.amount);
  // A net amount of 200 at 19 percent gives 238. Without a readable rate the net amount stands as
  // it is.
  const billed = net + percentOf(net, readNumber(tax_rate) ?? 0);
  const amount = money(billed);
  // A carrier's bill for several orders may stand with another one of them.
  const seesSuppliers = useSeesSuppliers();
  // The 0 merely fills the type: while no supplier is chosen the query is disabled.
  const { data: supplier } = useQuery(
    'suppliers.get',
    { id: supplier_id ?? 0 },
    { enabled: seesSuppliers && supplier_id !== null },
  );
  // Stored totals have the opposite sign of the amounts sent: a bill of 238 is looked for as -238,
  // a credit of 238 as 238. Both the total with tax and a similar reason must match. While the
  // form is busy no match is looked for, as the supplier's returns may by then hold the very
  // booking being saved.
  const recorded =
    net > 0 &&
    !form.busy &&
    supplier?.returns.find(
      ({ total, reason }) =>
        total === (kind === 'bill' ? -billed : billed) && mayBeSame(reason, form.values.reason),
    );

  return (
    <FormDialog
      form={form}
      title={t('purchasing.costs.open')}
      description={`${order.po_number} · ${order.supplier_name}`}
      saveLabel={t(kind === 'bill' ? 'purchasing.prices.confirm_more' : 'purchasing.prices.confirm_credit', {
        amount,
      })}
      canSave={supplier_id !== null && net > 0}
    >
      <p className="muted">{t('purchasing.costs.lead')}</p>
      <DeliveryField {...form.field('delivery')} order={order} />
      <FormGrid>
        <SelectField
          {...form.field('kind')}
          label={t('purchasing.costs.kind')}
          options={[
            { value: 'bill', label: t('purchasing.costs.bill') },
            { value: 'credit', label: t('purchasing.costs.credit') },
          ]}
        />
        <Field name="supplier_id" required label={t('purchasing.col.supplier')}>
          <SupplierChoice {...form.field('supplier_id')} />
        </Field>
        <MoneyField {...form.field('amount')} required label={t('purchasing.orders.subtotal')} />
        <NumberField {...form.field('tax_rate')} label={t('purchasing.col.tax_rate')} />
      </FormGrid>
      <TextField {...form.field('reason')} required maxLength={500} label={t('purchasing.prices.reason')} />
      {recorded && (
        <Notice tone="warn">
          {t('purchasing.costs.recorded_already', {
            amount,
            order: recorded.po_number ?? recorded.return_no,
            date: date(recorded.created_at),
          })}
        </Notice>
      )}
    </FormDialog>
  );
}
