import type { ReactNode } from 'react';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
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
  work: { kind: TradeWorkKind; id: number };
  /** What has been taken so far. */
  deposit: number;
  texts: Record<'title' | 'action' | 'confirm' | 'done' | 'failed', string>;
  cancel: (request: {
    reason: string | null;
    refund: boolean;
    refund_method_id: number | null;
    drawer: number | 'ask' | 'none';
    booked_so_far: number;
  }) => Promise<unknown>;
  onClose: () => void;
  /** What else the cancellation does. */
  children?: ReactNode;
};

/** Cancels a ticket or job, and gives its deposit back or keeps it. */
export function CancelWorkDialog({ work, deposit, texts, cancel, onClose, children }: Props) {
  const { t } = useT();
  const confirm = useConfirm();
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  const maySee = useApp((app) => app.can('sale.view'));
  const { data: receipts } = useQuery('deposits.forWork', work, { enabled: maySee && deposit > 0 });
  const { methods, usual } = useMethodsToPayBack(
    (receipts ?? []).flatMap(({ payments }) => payments),
    isMoneyMethod,
  );
  const form = useForm({
    bookedSoFar: deposit,
    // The usual method is known once the receipts are here.
    initial: { reason: '', refund: true, method: null as number | null },
    async save({ reason, refund, method }) {
      const sure = await confirm({
        title: texts.title,
        message: texts.confirm,
        confirmLabel: texts.action,
        cancelLabel: t('common.actions.back'),
      });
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
