/*
 * Collects a reason and the terms of a refund, then cancels an order through the caller's `send`.
 * Saving passes through the question of the drawer, then through approval, and only then reaches
 * `send`. Both helpers bring their own dialogs, which have to be rendered beside the form or their
 * questions would never show. The button stays disabled until the reason holds more than blanks,
 * and Enter doesn't save.
 */
import type { ReactNode } from 'react';
import { keptOnCancellation } from '../../../shared/fashion/orders.ts';
import { isMoneyMethod } from '../../../shared/settings/paymentMethods.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  optionsOf,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { useAuthorization } from '../authorization/index.ts';
import { useWhichDrawer } from '../cash/index.ts';
import { useSettings } from '../settings/index.ts';
import { useMethodsToPayBack } from '../tenders/index.ts';

/**
 * `payment_method_id` matters only when `refund_as` is 'cash', which here means money back by any
 * of the methods offered, not just notes and coins.
 */
type Refund = {
  reason: string;
  refund_as: 'store_credit' | 'cash' | 'none';
  payment_method_id: number | null;
};

type Props = {
  /** The number of the order or pre-order. */
  order: string;
  /**
   * With 0 the money fields aren't drawn, and their initial values are sent as they stand.
   */
  paid: number;
  /** How that was paid. They may still be loading. */
  payments: Parameters<typeof useMethodsToPayBack>[0];
  /**
   * Resolves with the code of a gift card if one was issued, which the closing message then shows;
   * null leaves that message without a body.
   */
  send: (
    cancellation: Refund & {
      /**
       * In minor units, unlike the typed amount in the form.
       */
      keep_amount: number;
      authorized_by: number | undefined;
      drawer: number | 'ask' | 'none' | undefined;
    },
  ) => Promise<{ gift_card: string | null }>;
  onClose: () => void;
  /** What else to know before. */
  children?: ReactNode;
};

/** Asks why an order is cancelled, and what becomes of the money that was paid on it. */
export function CancelDialog({ order, paid, payments, send, onClose, children }: Props) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const { cancellation_keep_percent } = useSettings().fashion;
  // Only methods that move money are offered; `usual` is the one preselected.
  const { methods, usual } = useMethodsToPayBack(payments, isMoneyMethod);
  const { askingDrawer, drawerQuestion } = useWhichDrawer();
  // An id that isn't in the list, null included, counts as not cash.
  const isCash = (id: number | null) => methods.find((method) => method.id === id)?.kind === 'cash';

  const form = useForm({
    // Proposes the share that the settings let the house keep, which the user can still change.
    // The method starts as null rather than `usual`, because the payments may still be loading
    // when the form opens.
    initial: (): Refund & { keep_amount: TypedAmount } => ({
      reason: '',
      keep_amount: keptOnCancellation(paid, cancellation_keep_percent),
      refund_as: 'store_credit',
      payment_method_id: null,
    }),
    // `payment_method_id` is taken out of the values because null there means that the user left
    // the proposal alone.
    save({ payment_method_id, ...values }) {
      // The select falls back to `usual` in the same way, so what is sent is what was shown.
      // Change both together.
      const method = payment_method_id ?? usual;
      // The innermost function runs once the drawer and the approval are settled, so the request
      // is built with both at hand.
      return askingDrawer((drawer) =>
        sendWithApproval(authorize, { title: t('fashion.atelier.cancel_an_order') }, (authorized_by) =>
          send({
            ...values,
            keep_amount: minorUnits(values.keep_amount),
            payment_method_id: values.refund_as === 'cash' ? method : null,
            drawer: isCash(method) ? drawer : undefined,
            authorized_by,
          }),
        ),
      );
    },
    // The store credit is named together with its code, since the customer needs that to spend it.
    done: ({ gift_card }) => ({
      title: t('fashion.atelier.order_cancelled', { order }),
      body: gift_card ? dotted(t('fashion.atelier.store_credit'), gift_card) : undefined,
    }),
    failed: t('fashion.atelier.cancel_failed'),
    onClose,
  });

  return (
    <>
      <FormDialog
        form={form}
        danger
        title={t('fashion.atelier.cancel_title', { order })}
        cancelLabel={t('fashion.atelier.keep_order')}
        saveLabel={t('fashion.atelier.cancel_the_order')}
        canSave={form.values.reason.trim() !== ''}
        enterSaves={false}
      >
        {children}
        <TextField
          {...form.field('reason')}
          label={t('fashion.atelier.why')}
          maxLength={500}
          required
          autoFocus
        />
        {paid > 0 && (
          <>
            <p className="muted">{t('fashion.atelier.cancel_paid_note', { paid: money(paid) })}</p>
            <FormGrid>
              <MoneyField {...form.field('keep_amount')} label={t('fashion.atelier.house_keeps')} />
              <SelectField
                {...form.field('refund_as')}
                label={t('fashion.atelier.rest_goes_back')}
                options={[
                  { value: 'store_credit', label: t('fashion.atelier.store_credit') },
                  { value: 'cash', label: t('fashion.atelier.money_back') },
                  { value: 'none', label: t('fashion.atelier.nothing_back') },
                ]}
              />
              {form.values.refund_as === 'cash' && (
                <SelectField
                  {...form.field('payment_method_id')}
                  value={form.values.payment_method_id ?? usual}
                  label={t('fashion.atelier.paid_back_by')}
                  options={optionsOf(methods)}
                />
              )}
            </FormGrid>
          </>
        )}
      </FormDialog>
      {dialog}
      {drawerQuestion}
    </>
  );
}
