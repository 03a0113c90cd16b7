/*
 * Asks for a reason and voids a single payment, whether it was taken with a sale or on a
 * customer's account. The kind of payment method steers the form: cash asks for the place the
 * money comes from, and other methods ask for a date. Confirming goes through approval to one
 * call, which carries the reason, the day and the answer about the cash.
 */
import { useState } from 'react';
import type { PaymentListRow } from '../../../main/services/receivables/records.ts';
import { SHORTEST_REASON } from '../../../shared/sales/returns.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useAuthorization } from '../../features/authorization/index.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { useMethodsToPayBy } from '../../features/tenders/index.ts';
import { DateInput, Field, ReasonDialog, Stack } from '../../kit/index.ts';

type Props = { payment: PaymentListRow; onClose: () => void };

export function VoidPaymentDialog({ payment, onClose }: Props) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const { id, kind, sale_id, document_no, customer_name, amount, payment_method_id, created_at } = payment;
  // A method that isn't among those offered gives undefined. The payment is then treated as
  // neither cash nor cheque: the date field is shown, and no cash place is asked for.
  const method = useMethodsToPayBy().find((one) => one.id === payment_method_id)?.kind;
  // The bank takes a cheque back days later. Other money was entered wrongly, and never came.
  const [day, setDay] = useState(() => (method === 'cheque' ? today() : todayInZone(new Date(created_at))));

  // Null until a place for the cash has been chosen.
  const [place, setPlace] = useState<string | null>(null);
  // A payment made with a sale is given back under that sale's id. One without a sale id, or of
  // another kind, is named by its own id as a customer payment.
  const { placeField, said, isOpenQuestion } = useCashPlace({
    ...{ value: place, onChange: setPlace, amount },
    enabled: method === 'cash',
    givesBack: kind === 'sale' && sale_id ? { type: 'sale', id: sale_id } : { type: 'customer_payment', id },
  });

  // The call knows two kinds, so whatever isn't 'sale' is sent as 'account'. An emptied date goes
  // out as null. For cash no date field is shown, and the day sent is the one worked out from
  // created_at when the dialog opened.
  function voidPayment(reason: string) {
    const words = { title: t('sales.list.approval_title'), message: t('sales.list.void.approval_message') };
    return sendWithApproval(authorize, words, (authorized_by) =>
      call('payments.void', {
        id,
        kind: kind === 'sale' ? 'sale' : 'account',
        reason,
        voided_on: day || null,
        authorized_by,
        ...said,
      }),
    );
  }

  // The approval dialog is rendered beside the reason dialog and not among its children, so it
  // isn't part of that form's content.
  return (
    <>
      <ReasonDialog
        title={t('sales.payments.void.action', { number: document_no ?? '' })}
        minLength={SHORTEST_REASON}
        canConfirm={!isOpenQuestion}
        confirmLabel={t('sales.payments.void.submit')}
        done={t('sales.payments.void.done')}
        failed={t('sales.payments.void.failed')}
        onConfirm={voidPayment}
        onClose={onClose}
      >
        <Stack>
          <span>
            {t('sales.payments.void.explainer', { name: customer_name ?? '', amount: money(amount) })}
          </span>
          {method !== 'cash' && (
            <Field label={t('finance.expenses.field.date')}>
              <DateInput value={day} onChange={setDay} happened max={today()} required />
            </Field>
          )}
          {placeField}
        </Stack>
      </ReasonDialog>
      {dialog}
    </>
  );
}
