/*
 * Starts with one cash tender for the full balance, lets the user change it in the tender editor,
 * and books the result with atelier.pay. The same tendersPayload that builds the payments also
 * decides whether there is anything to save.
 */
import { useApp } from '../../../core/app.ts';
import { useOnce } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { cashTender, TenderEditor, tendersPayload } from '../../../features/tenders/index.ts';
import { Field, FormDialog, useForm } from '../../../kit/index.ts';
import type { OrderDialogProps } from './dialogProps.ts';

/** Collects what a delivered order still owes. */
export function PayModal({ detail: { order }, onClose }: OrderDialogProps) {
  const { t } = useT();
  const callOnce = useOnce();
  const methods = useApp((app) => app.payment_methods) ?? [];
  const form = useForm({
    initial: { tenders: [cashTender(methods, order.balance_due)] },
    bookedSoFar: order.balance_due,
    // Tenders that yield no payment at all put an error on the field. One usable payment makes
    // this false, which means no error.
    check: ({ tenders }) => ({
      tenders: tendersPayload(tenders).length === 0 && t('errors.atelier.enter_amount'),
    }),
    // booked_so_far carries the order's balance as loaded, not the sum of the tenders being sent.
    save: ({ tenders }) =>
      callOnce('atelier.pay', {
        order_id: order.id,
        payments: tendersPayload(tenders),
        booked_so_far: order.balance_due,
      }),
    done: t('fashion.atelier.payment_recorded'),
    failed: t('common.state.did_not_work'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.atelier.payment_on', { order: order.order_no })}
      description={t('fashion.atelier.pay_note', { balance: money(order.balance_due) })}
      saveLabel={t('fashion.atelier.record_payment')}
    >
      <Field name="tenders" group>
        <TenderEditor {...form.field('tenders')} suggested={order.balance_due} />
      </Field>
    </FormDialog>
  );
}
