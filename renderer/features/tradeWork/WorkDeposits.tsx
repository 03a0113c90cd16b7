/*
 * Lists the deposit receipts taken for one job or ticket and lets a receipt be voided from its
 * row. The rows come from the `deposits.forWork` query. A row's button stores its receipt in
 * `voiding`, which mounts the dialog, and the dialog sends `deposits.void` with the reason, the
 * approval and what the cash place field adds. A row shows only this work's share, while the
 * dialog deals with the whole receipt; `standing` works out both sums.
 */
import { useEffect, useRef, useState } from 'react';
import type { DepositReceipt } from '../../../main/services/sales/records.ts';
import { SHORTEST_REASON } from '../../../shared/sales/returns.ts';
import type { TradeWorkKind } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Badge, Button, ReasonDialog, Section, Stack } from '../../kit/index.ts';
import { useAuthorization } from '../authorization/index.ts';
import { useCashPlace } from '../cash/index.ts';
import './workDeposits.css';

type Props = {
  kind: TradeWorkKind;
  id: number;
  /** Changes whenever the work does: its `updated_at`. */
  refreshKey?: string | number | null;
  /** The deposits of closed work were counted, given back or kept, and can no longer be voided, unless one is left over. */
  closed: boolean;
};

/** The deposit receipts of one job or ticket, each with the part of it that went to this work. */
export function WorkDeposits({ kind, id, refreshKey, closed }: Props) {
  const { t } = useT();
  const maySee = useApp((app) => app.can('sale.view'));
  const { data: receipts, revalidate } = useQuery('deposits.forWork', { kind, id }, { enabled: maySee });
  const [voiding, setVoiding] = useState<DepositReceipt | null>(null);
  // Starts with the key of the first render, so the effect does nothing on mount, when the query
  // loads by itself. Only a later change of the key fetches again.
  const loadedFor = useRef(refreshKey);
  useEffect(() => {
    if (loadedFor.current === refreshKey) return;
    loadedFor.current = refreshKey;
    void revalidate();
  }, [refreshKey, revalidate]);

  // Must stay below the hooks, which have to run on every render.
  if (!maySee || !receipts?.length) return null;
  // A receipt can hold lines of several works. Kind and id are compared together, since an id
  // alone does not say which kind of work it belongs to.
  const shareOf = ({ lines }: DepositReceipt) =>
    standing(lines.filter((line) => line.source_kind === kind && line.source_id === id));

  return (
    <Section title={t('trades.deposits_taken')}>
      <ul className="work-deposits">
        {receipts.map((receipt) => {
          const { receipt_no } = receipt;
          // A voided receipt stays in the list, struck through. A `legacy` receipt gets no button,
          // even while the work is open.
          const voided = receipt.status === 'voided';
          return (
            <li key={receipt.id}>
              <div>
                <code>{voided ? <s className="muted">{receipt_no}</s> : receipt_no}</code>
                <small className="muted">{dateTime(receipt.created_at)}</small>
              </div>
              {voided && <Badge tone="bad">{t('trades.deposit_voided')}</Badge>}
              {!voided && (!closed || receipt.left_over) && !receipt.legacy && (
                <Button
                  type="button"
                  size="sm"
                  aria-label={t('trades.deposit_void.action_for', { receipt: receipt_no })}
                  onClick={() => setVoiding(receipt)}
                >
                  {t('trades.deposit_void.action')}
                </Button>
              )}
              <span className="num">{money(shareOf(receipt))}</span>
            </li>
          );
        })}
      </ul>
      {voiding && <VoidDepositDialog receipt={voiding} onClose={() => setVoiding(null)} />}
    </Section>
  );
}

/** Returns of the work or its cancellation may have given some of it back. */
function standing(lines: DepositReceipt['lines']): number {
  // `kept` is added back after `released` is taken off: 5000 taken, 1000 paid back, 3000 released
  // and 500 kept leaves 1500. No lines give 0.
  return lines.reduce(
    (sum, { amount, paid_back, released, kept }) => sum + amount - paid_back - released + kept,
    0,
  );
}

function VoidDepositDialog({ receipt, onClose }: { receipt: DepositReceipt; onClose: () => void }) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const notCash = receipt.payments
    .filter(({ method_kind }) => method_kind !== 'cash')
    .reduce((sum, { amount }) => sum + amount, 0);
  // The part that has to come out of cash: 5000 standing with 2000 paid by card leaves 3000. At 0
  // or below, the cash place field is switched off.
  const amount = standing(receipt.lines) - notCash;
  const [place, setPlace] = useState<string | null>(null);
  const { placeField, said, isOpenQuestion } = useCashPlace({
    ...{ value: place, onChange: setPlace, amount },
    enabled: amount > 0,
    givesBack: { type: 'deposit_receipt', id: receipt.id },
  });

  // The request is built inside the callback because `authorized_by` is known only once
  // `sendWithApproval` calls it. The promise is returned so that the reason dialog can follow the
  // outcome.
  function voidDeposit(reason: string) {
    const words = { title: t('sales.list.approval_title'), message: t('sales.list.void.approval_message') };
    return sendWithApproval(authorize, words, (authorized_by) =>
      call('deposits.void', { id: receipt.id, reason, authorized_by, ...said }),
    );
  }

  return (
    <>
      <ReasonDialog
        title={t('trades.deposit_void.title', { receipt: receipt.receipt_no })}
        minLength={SHORTEST_REASON}
        canConfirm={!isOpenQuestion}
        confirmLabel={t('trades.deposit_void.submit')}
        done={t('trades.deposit_void.done')}
        failed={t('trades.deposit_void.failed')}
        onConfirm={voidDeposit}
        onClose={onClose}
      >
        <Stack>
          <span>{t('trades.deposit_void.explainer', { amount: money(standing(receipt.lines)) })}</span>
          {placeField}
        </Stack>
      </ReasonDialog>
      {dialog}
    </>
  );
}
