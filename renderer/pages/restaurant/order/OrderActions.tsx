/*
 * Offers what can be done with an open order: change its status, send new dishes to the kitchen,
 * reshape it with other tables, bill it or cancel it. Status changes go through `change`, sending
 * goes straight to the kitchen call after waiting for pending changes, and the rest opens a
 * dialog. One piece of state names the open dialog, so there is never more than one. Actions that
 * end on another order report it through `onSwitch`.
 */
import { ArrowLeftRight, Merge, Plus, Receipt, Send, Split } from 'lucide-react';
import { useState } from 'react';
import type { OrderDetail } from '../../../../main/services/restaurant/records.ts';
import {
  isLiveStatus,
  SERVICE_STATUSES,
  type ServiceStatus,
} from '../../../../shared/restaurant/statuses.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { previewSlips } from '../../../features/kitchenSlips/index.ts';
import { statusLabel } from '../../../features/orderStatus/index.ts';
import { Button, Dropdown, useAttempt, useSurface, useToast } from '../../../kit/index.ts';
import { BillDialog } from './BillDialog.tsx';
import { CancelDialog } from './CancelDialog.tsx';
import { MergeDialog } from './MergeDialog.tsx';
import { MoveDialog } from './MoveDialog.tsx';
import { openSeparateOrder } from './openSeparateOrder.ts';
import { SplitDialog } from './SplitDialog.tsx';
import type { ChangeOrder } from './useOrder.ts';

/**
 * Each `action` is used three times: as the name of the dialog, in the key of its label and in the
 * key of the text that explains a missing permission. A new action needs all three.
 */
const TABLE_SERVICE = [
  { action: 'move', permission: 'restaurant.transfer', icon: ArrowLeftRight },
  { action: 'merge', permission: 'restaurant.merge', icon: Merge },
  { action: 'split', permission: 'restaurant.split', icon: Split },
] as const;

type Props = {
  order: OrderDetail;
  change: ChangeOrder;
  /** Waits for the changes that are on their way. */
  changed: () => Promise<unknown>;
  onSwitch: (orderId: number) => void;
};

/** The foot of the order drawer, and the dialogs that it opens. */
export function OrderActions({ order, change, changed, onSwitch }: Props) {
  const translator = useT();
  const { t } = translator;
  const { can, moduleOn } = useApp();
  const { isPhone } = useSurface();
  const { push } = useToast();
  // Two separate attempts, so that sending to the kitchen doesn't show the button for a separate
  // order as busy, or the other way round.
  const sending = useAttempt();
  const separating = useAttempt();
  const [dialog, setDialog] = useState<'move' | 'merge' | 'split' | 'bill' | 'cancel' | null>(null);
  const close = () => setDialog(null);
  const { id: order_id, order_no, table_id, items } = order;
  const live = isLiveStatus(order.status);
  // Ids of the lines that the kitchen doesn't have yet. Their number labels the send button, and
  // an empty list disables it.
  const unsent = items.filter((line) => line.status === 'new').map(({ id }) => id);

  // `made` comes along only when cancelling, from the ticks in the cancel dialog; a plain change
  // of status leaves it undefined.
  const setStatus = (status: ServiceStatus | 'cancelled', made?: number[]) =>
    change(
      () => call('restaurant.setStatus', { order_id, status, made }),
      t('restaurant.toast.status_failed'),
    );

  const send = () =>
    sending.attempt(
      async () => {
        // A dish that was just added or altered may still be on its way to being saved. Sending
        // before that is done could reach the kitchen without the change.
        await changed();
        // `unsent` dates from the render in which `send` was called, so the request names the
        // lines that were on screen at the press, whatever the wait brought in.
        previewSlips((await call('restaurant.sendToKitchen', { order_id, unsent })).documents);
      },
      {
        done: t('restaurant.toast.sent_to_kitchen'),
        failed: t('restaurant.toast.send_failed'),
      },
    );

  // Opens a further order on the same table and switches to it. If opening fails, neither the
  // message nor the switch happens, and the attempt around it reports the failure.
  async function separate(tableId: number) {
    const opened = await openSeparateOrder(tableId);
    push({ title: t('restaurant.toast.separate_opened', { order_no: opened.order_no }), level: 'success' });
    onSwitch(opened.id);
  }

  // Without the table service module none of these is offered, and a footnote says so. An order
  // without a table, such as a takeaway, can be merged or split but has no table to move from.
  const reshaping = moduleOn('table_service')
    ? TABLE_SERVICE.filter(({ action }) => table_id || action !== 'move')
    : [];
  // One list for both layouts: a dropdown on a phone, a row of buttons elsewhere. An action that
  // lacks its permission stays visible but disabled, with the reason as its title. An order that
  // is no longer live disables the reshaping actions too, and a split also needs at least one
  // item.
  const tableActions = [
    ...(table_id
      ? [
          {
            label: t('restaurant.order.separate'),
            icon: Plus,
            disabled: separating.busy,
            onClick: () =>
              separating.attempt(() => separate(table_id), {
                failed: t('restaurant.toast.open_order_failed'),
              }),
          },
        ]
      : []),
    ...reshaping.map(({ action, permission, icon }) => ({
      label: t(`restaurant.order.${action}`),
      icon,
      title: can(permission) ? undefined : t(`restaurant.order.not_allowed_${action}`),
      disabled: !live || !can(permission) || (action === 'split' && items.length === 0),
      // Works because the action names are also dialog names.
      onClick: () => setDialog(action),
    })),
  ];

  return (
    <>
      <Dropdown
        label={t('restaurant.order.status')}
        align="left"
        button={{ disabled: !live }}
        items={[
          ...SERVICE_STATUSES.map((status) => ({
            label: statusLabel(translator, status),
            disabled: status === order.status,
            onClick: () => setStatus(status),
          })),
          { label: t('restaurant.order.cancel'), danger: true, onClick: () => setDialog('cancel') },
        ]}
      />
      {isPhone
        ? tableActions.length > 0 && (
            <Dropdown label={t('common.actions.more')} align="left" items={tableActions} />
          )
        : tableActions.map(({ label, ...button }) => (
            <Button key={label} type="button" {...button}>
              {label}
            </Button>
          ))}
      {!moduleOn('table_service') && (
        <small className="order-footnote">{t('restaurant.order.no_table_service')}</small>
      )}
      <div className="order-main-actions">
        <Button
          type="button"
          icon={Send}
          loading={sending.busy}
          disabled={!live || unsent.length === 0}
          onClick={send}
        >
          {t('restaurant.order.send_to_kitchen', { count: unsent.length })}
        </Button>
        {can('sale.create') && (
          <Button
            type="button"
            variant="primary"
            icon={Receipt}
            disabled={!live || items.length === 0}
            onClick={() => setDialog('bill')}
          >
            {t('restaurant.order.bill', { amount: money(order.bill_total) })}
          </Button>
        )}
      </div>

      {dialog === 'bill' && (
        <BillDialog
          order={order}
          onSend={() => {
            // The bill gives way first, so the user is back at the order, where the send button
            // shows the progress.
            close();
            void send();
          }}
          onClose={close}
        />
      )}
      {dialog === 'cancel' && (
        <CancelDialog
          title={t('restaurant.order.cancel_title', { order_no })}
          message={t('restaurant.order.cancel_message')}
          labels={{ keep: t('restaurant.order.keep'), cancel: t('restaurant.order.cancel') }}
          dishes={items}
          onCancel={(made) => setStatus('cancelled', made)}
          onClose={close}
        />
      )}
      {dialog === 'split' && <SplitDialog order={order} onClose={close} />}
      {dialog === 'merge' && <MergeDialog order={order} onClose={close} />}
      {dialog === 'move' && (
        <MoveDialog
          order={order}
          mayMerge={can('restaurant.merge')}
          onMergedInto={onSwitch}
          onClose={close}
        />
      )}
    </>
  );
}
