import type { PaymentListRow } from '../../../main/services/receivables/records.ts';
import { SHORTEST_REASON } from '../../../shared/sales/returns.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useAuthorization } from '../../features/authorization/index.ts';
import { ReasonDialog } from '../../kit/index.ts';

type Props = { payment: PaymentListRow; onClose: () => void };

export function VoidPaymentDialog({ payment, onClose }: Props) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const { id, kind, document_no, customer_name, amount } = payment;

  function voidPayment(reason: string) {
    const words = { title: t('sales.list.approval_title'), message: t('sales.list.void.approval_message') };
    return sendWithApproval(authorize, words, (authorized_by) =>
      call('payments.void', { id, kind: kind === 'sale' ? 'sale' : 'account', reason, authorized_by }),
    );
  }

  return (
    <>
      <ReasonDialog
        title={t('sales.payments.void.action', { number: document_no ?? '' })}
        minLength={SHORTEST_REASON}
        confirmLabel={t('sales.payments.void.submit')}
        done={t('sales.payments.void.done')}
        failed={t('sales.payments.void.failed')}
        onConfirm={voidPayment}
        onClose={onClose}
      >
        {t('sales.payments.void.explainer', { name: customer_name ?? '', amount: money(amount) })}
      </ReasonDialog>
      {dialog}
    </>
  );
}
