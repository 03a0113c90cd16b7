/*
 * Asks for confirmation before a lay-by payment is voided and, for cash, where the money is or
 * went. The form and the cash question depend on each other: the question writes to the form's
 * `place` field, and saving sends on what the question made of it as `said`. An unanswered
 * question blocks the save button.
 */
import type { HeldSaleRow, LaybyInstalment } from '../../../../main/services/sales/records.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useCashPlace } from '../../../features/cash/index.ts';
import { FormDialog, useForm } from '../../../kit/index.ts';
import { voidLaybyPayment } from '../actions/held.ts';
import { withPracticeNote } from '../actions/register.ts';
import { useTill } from '../tillContext.ts';

type Props = { layby: HeldSaleRow; payment: LaybyInstalment; onClose: () => void };

export function VoidLaybyPayment({ layby, payment, onClose }: Props) {
  const { t } = useT();
  const till = useTill();
  const amount = money(payment.amount);
  const form = useForm({
    initial: { place: null as string | null },
    // `said` is declared further down. That works because this function runs on saving, after the
    // whole component has been evaluated; reading `said` while the form is being set up would
    // throw.
    save: () => voidLaybyPayment(till, layby, payment, said),
    done: t('sales.payments.void.done'),
    failed: t('sales.payments.void.failed'),
    onClose,
  });
  // Must come after `useForm`, whose field it is bound to. Payments by other methods than cash
  // leave it disabled.
  const { placeField, said, isOpenQuestion } = useCashPlace({
    ...form.field('place'),
    amount: payment.amount,
    enabled: payment.method_kind === 'cash',
    givesBack: { type: 'layby_payment', id: payment.id },
    // Lay-bys stay on their computer, and so does what was paid on them.
    offers: ['took', 'never_paid', 'own', 'open', 'counted', 'by_hand', 'none'],
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      danger
      title={t('sales.payments.void.action', { number: amount })}
      saveLabel={t('sales.payments.void.submit')}
      canSave={!isOpenQuestion}
    >
      <p>
        {withPracticeNote(
          till,
          t('sales.payments.void.explainer', { name: layby.customer_name ?? '', amount }),
        )}
      </p>
      {placeField}
    </FormDialog>
  );
}
