/*
 * Lists pre-orders by status and offers what can be done with an open one: charge it at the till,
 * look at its deposits, edit it or cancel it. Charging leaves this page, with a path that says
 * whether the balance or a deposit is due. Dialogs are driven by local state, one for the
 * deposits, one for cancelling and one for editing, while the parent's adding opens the editor for
 * a new pre-order. A new pre-order with a deposit due goes straight on to the till.
 */
import { PackageOpen } from 'lucide-react';
import { useState } from 'react';
import { Link, useNavigate } from 'react-router';
import type { Preorder } from '../../../main/services/readyToWear/records.ts';
import { isOpenPreorder, preorderDepositDue } from '../../../shared/fashion/preorders.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { dotted, money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { CancelDialog, codeWord } from '../../features/atelier/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { WorkDeposits } from '../../features/tradeWork/index.ts';
import { Badge, filter, List, Modal, useEditedRow, useFilters, useSurface } from '../../kit/index.ts';
import { PreorderEditor } from './PreorderEditor.tsx';
import { pieceName, type TabProps } from './tabs.ts';

const TONES = { waiting: 'warn', ready: 'ok', collected: 'neutral', cancelled: 'neutral' } as const;

/**
 * With a total of 500 and 200 paid, 300 is left. Once cancelled nothing is owed any more, whatever
 * was paid.
 */
const balanceOf = ({ status, total, paid }: Preorder) => (status === 'cancelled' ? 0 : total - paid);

/** No money is taken here: deposits and balances are charged at the till. */
export function Preorders({ adding, onCloseAdding }: TabProps) {
  // Kept whole as well as taken apart, because codeWord needs the entire object and not just t.
  const words = useMakingT();
  const { t } = words;
  const navigate = useNavigate();
  const can = useApp((app) => app.can);
  // A rider may sell too, to mark deliveries, and can neither choose goods nor open the till.
  const sells = can('sale.create') && can('product.view');
  const { isPhone } = useSurface();
  const filters = useFilters(
    {
      status: filter.select({
        label: t('fashion.production.show'),
        initial: 'open',
        options: [
          { value: 'open', label: t('fashion.rtw.waiting_or_ready') },
          { value: 'collected', label: t('fashion.preorder_status.collected') },
          { value: 'cancelled', label: t('fashion.preorder_status.cancelled') },
          { value: 'all', label: t('fashion.production.all') },
        ],
      }),
    },
    { local: true },
  );
  // The chosen status is part of the query, so a pre-order whose status changes can drop out of
  // the rows.
  const preorders = useQuery('rtw.preorders', filters.values);
  // An id, not the row: opened is looked up again in the current rows, so the deposits dialog
  // shows fresh data and disappears if the pre-order is no longer listed.
  const [openId, setOpenId] = useState<number | null>(null);
  const [cancelling, setCancelling] = useState<Preorder | null>(null);
  const [edited, setEdited] = useEditedRow(preorders.data);
  const opened = preorders.data?.find(({ id }) => id === openId);

  // Picks between balance and deposit. Say a pre-order with can_collect 1 has a total of 500 and
  // 100 paid, with no deposit due. If it is expected next week, isAsked is true and the till opens
  // for a deposit. If its day has come, or it has no date, the till opens for the balance.
  function charge(preorder: Preorder) {
    const { id, status, total, paid, due_date, can_collect } = preorder;
    const deposit = preorderDepositDue(preorder);
    // Before its day, somebody may come only to pay for it.
    const isAsked = deposit > 0 || (total > paid && (due_date ?? '') > today());
    // A ready one goes to the balance even when a deposit is still due. The deposit passed along
    // can be 0, when somebody pays early without having been asked.
    navigate(
      status === 'ready' || (can_collect === 1 && !isAsked)
        ? chargeAtTillPath('preorder', id, 'balance')
        : chargeAtTillPath('preorder', id, 'deposit', deposit),
    );
  }

  function actionsOf(preorder: Preorder) {
    const { status, total, paid, can_collect } = preorder;
    // Collected and cancelled pre-orders have no actions at all.
    if (!isOpenPreorder(status)) return [];
    // Conditions that fail leave a false or similar value in the list instead of an action. A
    // fully paid pre-order still gets the till action while can_collect is 1. Cancelling is open
    // to those who may refund, even if they can't sell.
    return [
      sells &&
        (can_collect === 1 || total > paid) && {
          label: t('common.charge_at_till'),
          primary: status === 'ready' && !isPhone,
          onClick: () => charge(preorder),
        },
      can('sale.view') &&
        paid > 0 && { label: t('trades.deposits_taken'), onClick: () => setOpenId(preorder.id) },
      sells && { label: t('common.actions.edit'), onClick: () => setEdited(preorder) },
      (sells || can('sale.refund')) && {
        // In a phone's menu, "Cancel" alone would read as closing the menu.
        label: t(isPhone ? 'fashion.rtw.cancel_preorder' : 'common.actions.cancel'),
        onClick: () => setCancelling(preorder),
      },
    ];
  }

  // The deposits dialog is opened from an open pre-order, but its row may change status while it
  // shows, which is why closed is worked out from the current row.
  return (
    <>
      <List
        label={t('fashion.rtw.preorders')}
        query={preorders}
        rows={preorders.data}
        pagedAs="rtw.preorders"
        filters={filters}
        rowActions={actionsOf}
        columns={[
          { title: t('fashion.rtw.preorder'), field: 'preorder_no', as: 'code' },
          {
            title: t('fashion.col.client'),
            field: 'customer_name',
            sub: ({ customer_phone }) => customer_phone && <bdi>{customer_phone}</bdi>,
            phone: 'bare',
          },
          {
            title: t('fashion.rtw.piece'),
            field: 'product_name',
            // The bdi element keeps a name written from right to left from reordering the quantity
            // and the sign before it.
            cell: (preorder) => <bdi>{`${number(preorder.quantity)} × ${pieceName(preorder)}`}</bdi>,
            sub: ({ notes }) => notes,
            phone: 'bare',
          },
          { title: t('fashion.rtw.expected'), field: 'due_date', as: 'date' },
          {
            title: t('fashion.rtw.status'),
            field: 'status',
            phone: 'end',
            cell: ({ status }) => (
              <Badge tone={TONES[status]}>{codeWord(words, 'fashion.preorder_status', status)}</Badge>
            ),
            // The code is encoded because it becomes part of a query string, where a sign such as
            // & would cut it short.
            sub: ({ gift_card }) =>
              gift_card && <Link to={`/gift-cards?q=${encodeURIComponent(gift_card)}`}>{gift_card}</Link>,
          },
          { title: t('fashion.atelier.paid'), field: 'paid', as: 'money' },
          {
            title: t('fashion.col.balance'),
            as: 'money',
            // The balance isn't a field of the row, so sorting gets the same function. It sorts by
            // the number and not by the formatted text.
            cell: (preorder) => money(balanceOf(preorder)),
            sortValue: balanceOf,
          },
        ]}
        empty={{
          icon: PackageOpen,
          title: t('fashion.rtw.no_preorders'),
          message: t('fashion.rtw.no_preorders_message'),
        }}
      />
      {opened && (
        <Modal title={dotted(opened.preorder_no, pieceName(opened))} onClose={() => setOpenId(null)}>
          <WorkDeposits
            kind="preorder"
            id={opened.id}
            refreshKey={opened.updated_at}
            closed={!isOpenPreorder(opened.status)}
          />
        </Modal>
      )}
      {cancelling && <CancelPreorder preorder={cancelling} onClose={() => setCancelling(null)} />}
      {adding && (
        <PreorderEditor
          onSaved={(preorder) => preorderDepositDue(preorder) > 0 && charge(preorder)}
          onClose={onCloseAdding}
        />
      )}
      {edited && (
        <PreorderEditor preorder={edited} onSaved={() => setEdited(null)} onClose={() => setEdited(null)} />
      )}
    </>
  );
}

/**
 * A component of its own, so that the deposits are asked for when a pre-order is being cancelled
 * and not for the whole list.
 */
function CancelPreorder({ preorder, onClose }: { preorder: Preorder; onClose: () => void }) {
  const { id, preorder_no, paid } = preorder;
  // Until the answer is there the dialog shows with no payments, though paid is already known from
  // the row.
  const deposits = useQuery('deposits.forWork', { kind: 'preorder', id }).data ?? [];
  // Voided deposits are left out and the payments of the others joined in one list: deposits with
  // 1, 2 and 1 payments, the second voided, give 2 payments.
  return (
    <CancelDialog
      order={preorder_no}
      paid={paid}
      payments={deposits.filter(({ status }) => status !== 'voided').flatMap(({ payments }) => payments)}
      send={(cancellation) => call('rtw.cancelPreorder', { ...cancellation, id })}
      onClose={onClose}
    />
  );
}
