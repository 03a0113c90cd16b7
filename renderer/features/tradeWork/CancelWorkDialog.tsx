/*
 * Asks for a reason and, where a deposit was taken, whether and how to pay it back. Saving runs in
 * a fixed order: the person confirms, the drawer is settled, and only then does the caller's
 * `cancel` get the request. The caller supplies the texts and the request itself, so the same
 * dialog serves different kinds of work.
 */
import type { ReactNode } from 'react';
import type { PaidBy } from '../../../main/services/sales/records.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  FormDialog,
  optionsOf,
  SelectField,
  TextareaField,
  ToggleField,
  useConfirm,
  useForm,
} from '../../kit/index.ts';
import { useWhichDrawer } from '../cash/index.ts';
import { useMethodsToPayBack } from '../tenders/index.ts';

type Props = {
  /** What has been taken so far, and how it was paid. */
  work: { deposit: number; deposit_payments: PaidBy[] };
  texts: Record<'title' | 'action' | 'confirm' | 'done' | 'failed', string>;
  cancel: (request: {
    reason: string | null;
    /**
     * True only where there is a deposit above 0, whatever the toggle holds.
     */
    refund: boolean;
    /**
     * Filled in even when `refund` is false, so `refund` has to be read first.
     */
    refund_method_id: number | null;
    drawer: number | 'ask' | 'none';
    booked_so_far: number;
  }) => Promise<unknown>;
  onClose: () => void;
  /** What else the cancellation does. */
  children?: ReactNode;
};

/** Cancels a ticket or job, and gives its deposit back or keeps it. */
export function CancelWorkDialog({ work, texts, cancel, onClose, children }: Props) {
  const { deposit } = work;
  const { t } = useT();
  const confirm = useConfirm();
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  // Amounts are summed per method: 3000 in and 3000 back by one, and 2000 by another, proposes the
  // other if it is offered.
  const { methods, usual } = useMethodsToPayBack(work.deposit_payments, isMoneyMethod);
  // A `method` of null means that nobody has chosen yet; the field then shows `usual`, and saving
  // sends it.
  const form = useForm({
    bookedSoFar: deposit,
    initial: { reason: '', refund: true, method: null as number | null },
    async save({ reason, refund, method }) {
      const sure = await confirm({
        title: texts.title,
        message: texts.confirm,
        confirmLabel: texts.action,
        cancelLabel: t('common.actions.back'),
      });
      // Saying no to the confirmation ends here with false: no drawer is asked for and `cancel` is
      // not called.
      return (
        sure &&
        askingDrawer((drawer) =>
          cancel({
            reason: reason.trim() || null,
            refund: refund && deposit > 0,
            refund_method_id: method ?? usual,
            drawer,
            booked_so_far: deposit,
          }),
        )
      );
    },
    done: texts.done,
    failed: texts.failed,
    onClose,
  });
  const { refund } = form.values;
  return (
    <FormDialog
      form={form}
      size="sm"
      danger
      title={texts.title}
      saveLabel={texts.action}
      cancelLabel={t('common.actions.back')}
    >
      {children}
      <TextareaField
        {...form.field('reason')}
        label={t('trades.laundry.cancel_reason')}
        rows={2}
        maxLength={500}
        autoFocus
      />
      {deposit > 0 && (
        <ToggleField
          {...form.field('refund')}
          label={t('trades.laundry.refund_deposit', { amount: money(deposit) })}
          hint={refund ? undefined : t('trades.deposit_kept_hint')}
        />
      )}
      {deposit > 0 && refund && (
        <SelectField
          {...form.field('method')}
          value={form.values.method ?? usual}
          label={t('trades.laundry.refund_by')}
          options={optionsOf(methods)}
        />
      )}
      {drawerQuestion}
    </FormDialog>
  );
}
