/*
 * Records money paid to a supplier, or money the supplier pays back, in one form. The amount,
 * discount and withholding rate are worked into the sum that changes hands, which goes to the cash
 * place, the notice and the look for payments already recorded. Saving sends the typed figures,
 * not that sum. The cash place depends on the form's values, and the save function in turn reads
 * what the cash place gives back.
 */
import { useState } from 'react';

import type { Supplier } from '../../../main/services/purchasing/records.ts';
import { percentOf } from '../../../shared/money.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { RecordedAlready } from '../../features/receivables/index.ts';
import { useMethodsToPayBy } from '../../features/tenders/index.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  MoneyField,
  Notice,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

type Props = {
  supplier: Supplier;
  /** What they may pay back. Without it, it records a payment. */
  mostRefund?: number;
  onClose: () => void;
};

export function PaySupplierDialog({ supplier, mostRefund, onClose }: Props) {
  const { t } = useT();
  const once = useOnce();
  // Fixed when the dialog opens, so a later change of mostRefund cannot turn a refund into a
  // payment halfway. A mostRefund of 0 still counts as a refund, since only undefined means a
  // payment.
  const [refund] = useState(mostRefund !== undefined);
  // A balance of 250 suggests 250. A balance of 0 or below gives 0, which the form starts with as
  // a blank amount.
  const most = mostRefund ?? Math.max(0, supplier.balance);
  const methods = useMethodsToPayBy();
  // Starts with the cash method if there is one, otherwise with the first in the list, or null if
  // there are none.
  const form = useForm({
    bookedSoFar: supplier.balance,
    initial: {
      amount: (most || null) as TypedAmount,
      payment_method_id: (methods.find(({ kind }) => kind === 'cash') ?? methods[0])?.id ?? null,
      paid_on: today(),
      reference: '',
      withholding_rate: '',
      discount: '' as TypedAmount,
      place: null as string | null,
    },
    // said and isInDrawer are declared further down, which works because save is called after the
    // render, when both have values; called during useForm it would throw. An empty or zero rate
    // goes as null, but an empty discount goes as 0.
    save: ({ amount, payment_method_id, paid_on, reference, withholding_rate, discount }) =>
      once('suppliers.pay', {
        supplier_id: supplier.id,
        amount: Number(amount),
        payment_method_id,
        paid_on,
        reference: reference.trim() || null,
        withholding_rate: readNumber(withholding_rate) || null,
        discount: Number(discount),
        from_drawer: isInDrawer,
        refund,
        ...said,
        booked_so_far: supplier.balance,
      }),
    done: t(refund ? 'purchasing.refund.done' : 'purchasing.pay.done'),
    failed: t(refund ? 'purchasing.refund.failed' : 'purchasing.pay.failed'),
    onClose,
  });
  // Anything but a number counts as 0, and canSave then refuses it, as it does a discount larger
  // than the amount.
  const amount = typeof form.values.amount === 'number' ? form.values.amount : 0;
  // Undefined if no method matches, which turns off the cash place and the look for earlier
  // payments.
  const kind = methods.find(({ id }) => id === form.values.payment_method_id)?.kind;
  const discount = Number(form.values.discount);
  // The discount comes off before the rate applies. With an amount of 1000, a discount of 100 and
  // a rate of 5, the rate is taken on 900, so 45 is withheld and 855 handed over.
  const withheld = percentOf(amount - discount, readNumber(form.values.withholding_rate) ?? 0);
  const handedOver = amount - discount - withheld;
  // Has to follow the sums above, because it needs handedOver. While isInDrawer is true the date
  // field is not drawn.
  const { placeField, said, isInDrawer } = useCashPlace({
    ...form.field('place'),
    enabled: kind === 'cash',
    amount: handedOver,
    cameIn: refund,
    day: form.values.paid_on,
  });

  return (
    <FormDialog
      form={form}
      title={t(refund ? 'purchasing.refund.title' : 'purchasing.pay.title', { name: supplier.name })}
      description={t(refund ? 'purchasing.refund.credit' : 'purchasing.pay.outstanding', {
        amount: money(most),
      })}
      saveLabel={t(refund ? 'purchasing.refund.open' : 'purchasing.pay.confirm')}
      canSave={amount > 0 && discount <= amount}
    >
      <FormGrid>
        <MoneyField {...form.field('amount')} required autoFocus label={t('purchasing.pay.amount')} />
        <SelectField
          {...form.field('payment_method_id')}
          label={t('purchasing.pay.method')}
          options={optionsOf(methods)}
        />
        {!isInDrawer && (
          <DateField
            {...form.field('paid_on')}
            happened
            max={today()}
            required
            label={t('finance.expenses.field.date')}
          />
        )}
        <TextField
          {...form.field('reference')}
          maxLength={200}
          label={t('purchasing.pay.reference')}
          hint={t('purchasing.pay.reference_hint')}
        />
        {!refund && (
          <>
            <NumberField
              {...form.field('withholding_rate')}
              label={t('purchasing.pay.withholding')}
              hint={t('purchasing.pay.withholding_hint')}
            />
            <MoneyField
              {...form.field('discount')}
              label={t('purchasing.pay.discount')}
              hint={t('purchasing.pay.discount_hint')}
            />
          </>
        )}
      </FormGrid>
      {placeField}
      {(withheld > 0 || discount > 0) && (
        <Notice>
          {dotted(
            t('purchasing.pay.hand_over', { amount: money(handedOver) }),
            withheld > 0 && t('purchasing.pay.kept_back', { withheld: money(withheld) }),
          )}
        </Notice>
      )}
      {kind && !refund && !form.busy && (
        <RecordedAlready
          supplierId={supplier.id}
          kind={kind}
          amount={handedOver}
          reference={form.values.reference}
          paidOn={form.values.paid_on}
        />
      )}
    </FormDialog>
  );
}
