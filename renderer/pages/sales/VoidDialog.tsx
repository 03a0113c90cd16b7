import type { Sale } from '../../../main/services/sales/records.ts';
import { SHORTEST_REASON } from '../../../shared/sales/returns.ts';
import { type Authorize, sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useMovedByHand, useShortDrawer, useWhichDrawer } from '../../features/cash/index.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import { ReasonDialog } from '../../kit/index.ts';

type Props = { open: boolean; sale: Sale; authorize: Authorize; onClose: () => void };

export function VoidDialog({ open, sale, authorize, onClose }: Props) {
  const { t } = useT();
  const { askingCount, countQuestion } = useBeforeCount();
  const { askingCash, cashQuestion } = useShortDrawer('sales.list.void.cash');
  const { askingByHand, byHandQuestion } = useMovedByHand();
  const { askingDrawer, drawerQuestion } = useWhichDrawer();

  function voidSale(reason: string) {
    const words = { title: t('sales.list.approval_title'), message: t('sales.list.void.approval_message') };
    return askingCash((never_paid) =>
      askingCount((before_count) =>
        askingByHand((moved_by_hand) =>
          askingDrawer((drawer) =>
            sendWithApproval(authorize, words, (authorized_by) =>
              call('sales.void', {
                ...{ id: sale.id, reason, authorized_by },
                ...{ before_count, never_paid, moved_by_hand, drawer },
              }),
            ),
          ),
        ),
      ),
    );
  }

  return (
    <ReasonDialog
      open={open}
      title={t('sales.list.void.title', { receipt: sale.receipt_no })}
      label={t('sales.list.reason')}
      placeholder={t('sales.list.void.reason_placeholder')}
      minLength={SHORTEST_REASON}
      confirmLabel={t('sales.list.void.submit')}
      done={{ title: t('sales.list.void.done_title'), body: t('sales.list.void.done_body') }}
      failed={t('sales.list.void.failed')}
      onConfirm={voidSale}
      onClose={onClose}
    >
      {t('sales.list.void.explainer')} {sale.source === 'restaurant' && t('sales.list.void.order_open')}
      {sale.source === 'woocommerce' && sale.paid_total > 0 && t('sales.list.refund.on_website')}
      {countQuestion}
      {cashQuestion}
      {byHandQuestion}
      {drawerQuestion}
    </ReasonDialog>
  );
}
