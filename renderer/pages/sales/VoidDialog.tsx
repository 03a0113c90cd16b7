/*
 * Asks for a reason and then voids a whole sale. The payments are summed in two ways beforehand:
 * cash decides whether a place for the money has to be settled, and money paid earlier only adds a
 * sentence. On confirming, the question about the stock count wraps the approval, and the call
 * inside both carries their answers along with the reason and the cash place.
 */
import { useState } from 'react';
import type { SaleDetail } from '../../../main/services/sales/records.ts';
import { SHORTEST_REASON } from '../../../shared/sales/returns.ts';
import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import { type Authorize, sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import { ReasonDialog, Stack } from '../../kit/index.ts';

type Props = { open: boolean; detail: SaleDetail; authorize: Authorize; onClose: () => void };

export function VoidDialog({ open, detail, authorize, onClose }: Props) {
  const { t } = useT();
  const { sale, items, payments } = detail;
  // Also where other goods, or another table's order, were paid with it.
  const ofTable = items.some(({ source_kind }) => source_kind === 'restaurant_order');
  // Payments of 20 and 15 by such methods add one sentence naming 35. With none the sum is 0 and
  // the sentence is left out.
  const paidEarlier = payments
    .filter(({ method_code }) => isPaidEarlier({ code: method_code }))
    .reduce((sum, { amount }) => sum + amount, 0);
  const { askingCount, countQuestion } = useBeforeCount();
  // Only cash counts here: 50 in cash and 30 by card give 50. This sum is what the cash place is
  // asked for.
  const amount = payments
    .filter(({ method_kind }) => method_kind === 'cash')
    .reduce((sum, { amount }) => sum + amount, 0);
  // Null until a place has been chosen.
  const [place, setPlace] = useState<string | null>(null);
  // The question is live only while the dialog is open, because the component stays mounted when
  // closed, and only if cash was taken. An open question blocks the confirm button, and what was
  // answered is spread into the call as said.
  const { placeField, said, isOpenQuestion } = useCashPlace({
    ...{ value: place, onChange: setPlace, amount },
    enabled: open && amount > 0,
    givesBack: { type: 'sale', id: sale.id },
  });

  // Both before_count and authorized_by arrive as callback arguments, so the call can't go out
  // without passing through the two steps. The promise is returned so that ReasonDialog can follow
  // how it ends.
  function voidSale(reason: string) {
    const words = { title: t('sales.list.approval_title'), message: t('sales.list.void.approval_message') };
    return askingCount((before_count) =>
      sendWithApproval(authorize, words, (authorized_by) =>
        call('sales.void', { id: sale.id, reason, authorized_by, before_count, ...said }),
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
      canConfirm={!isOpenQuestion}
      confirmLabel={t('sales.list.void.submit')}
      done={{ title: t('sales.list.void.done_title'), body: t('sales.list.void.done_body') }}
      failed={t('sales.list.void.failed')}
      onConfirm={voidSale}
      onClose={onClose}
    >
      <Stack>
        <span>
          {t('sales.list.void.explainer')} {ofTable && t('sales.list.void.order_open')}
          {sale.source === 'woocommerce' && sale.paid_total > 0 && t('sales.list.refund.on_website')}
        </span>
        {paidEarlier > 0 && <span>{t('sales.list.void.paid_earlier', { amount: money(paidEarlier) })}</span>}
        {placeField}
      </Stack>
      {countQuestion}
    </ReasonDialog>
  );
}
