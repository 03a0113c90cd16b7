/*
 * Loads one order by the id in the address and shows it with the actions its status and the user's
 * rights allow. Status changes go through one helper that checks the allowed transitions, while
 * receiving, returning, correcting prices, adding costs and changing the supplier each open a
 * dialog. Which dialog is open is a single value, so there is at most one. The cards beneath draw
 * from the same loaded order.
 */
import { Check, Container, Download, PackageCheck, ReceiptText, Send, Truck, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { useParams } from 'react-router';
import type { PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { OPEN_STATUSES, type PurchaseStatus, TRANSITIONS } from '../../../shared/purchasing/statuses.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { ApprovalTrail, approvalOutcome } from '../../features/approvals/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, type ConfirmOptions, Loaded, Stack, useAttempt, useToast } from '../../kit/index.ts';
import { AddCostsDialog } from './AddCostsDialog.tsx';
import { ChangeSupplierDialog } from './ChangeSupplierDialog.tsx';
import { CorrectPricesDialog } from './CorrectPricesDialog.tsx';
import { OrderItems, OrderReceipts, OrderReturns, OrderTotals } from './OrderCards.tsx';
import { ReceiveDialog } from './ReceiveDialog.tsx';
import { NOTHING_ENTERED, SupplierReturnDialog } from './SupplierReturnDialog.tsx';
import { usePurchaseExport } from './usePurchaseExport.ts';
import { useSeveralWarehouses } from './warehouses.ts';
import './purchases.css';

/** One order: its lines, what arrived and went back, and what can be done with it next. */
export default function OrderPage() {
  const { t } = useT();
  const query = useQuery('purchasing.get', { id: Number(useParams().id) });
  // The key gives each order its own state, so going from one order to another closes any dialog
  // and drops return entries. Fresh data for the same order keeps both. While loading or after an
  // error, Loaded takes over below.
  if (query.data && !query.error) return <Order key={query.data.id} order={query.data} />;
  return (
    <Page title={t('purchasing.orders.one')} back="/purchases">
      <Loaded query={query}>{() => null}</Loaded>
    </Page>
  );
}

function Order({ order }: { order: PurchaseOrderDetail }) {
  const { t } = useT();
  const { push } = useToast();
  const { id, status, po_number } = order;
  const mayApprove = useApp((app) => app.can('purchase.approve'));
  const mayReceive = useApp((app) => app.can('purchase.receive'));
  // Either right is enough for correcting prices and adding costs. Changing the supplier asks for
  // purchase.approve itself, so someone with supplier.manage alone sees the first two actions but
  // not that one.
  const mayBill = useApp((app) => app.can('purchase.approve') || app.can('supplier.manage'));
  const mayExport = useApp((app) => app.can('reports.export') || app.can('purchase.create'));
  const severalWarehouses = useSeveralWarehouses();
  const exporting = usePurchaseExport({ id }, t('purchasing.orders.order_exported'));
  const [dialog, setDialog] = useState<'receive' | 'return' | 'prices' | 'costs' | 'supplier' | null>(null);
  // Kept here rather than in the dialog, which is unmounted on closing, so that entries are still
  // there when it is opened again.
  const [returnEntries, setReturnEntries] = useState(NOTHING_ENTERED);

  // Stays true after the order is closed, so returns, price corrections and added costs remain
  // possible on a received order.
  const hasArrived = status === 'partially_received' || status === 'received';

  const { attempt, busy } = useAttempt();
  // The order's total goes along as the amount. A toast follows approval alone, and its words
  // depend on the approval the call returns, because asking for approval may not be the end of it.
  async function setStatus(next: PurchaseStatus) {
    const { approval } = await call('purchasing.setStatus', { id, status: next, amount: order.total });
    if (next === 'approved') push(approvalOutcome(approval, po_number, t('purchasing.orders.approved')));
  }
  // Gives an action, or false when the user may not approve or the current status doesn't lead to
  // the next one; the list of actions takes false for "leave out". ask is split off because it
  // belongs to the attempt, not to the button. Approving and marking as ordered pass none. Closing
  // means moving to received, and is offered from partially_received alone, under its own label
  // and question.
  const moveTo = (
    next: PurchaseStatus,
    { ask, ...action }: { label: string; icon?: typeof Check; ask?: ConfirmOptions },
  ) =>
    mayApprove &&
    TRANSITIONS[status].includes(next) && {
      ...action,
      disabled: busy,
      onClick: () => attempt(() => setStatus(next), { ask, failed: t('purchasing.orders.status_failed') }),
    };

  const ordered = t('purchasing.orders.ordered_from', {
    supplier: order.supplier_name,
    date: date(order.order_date),
  });
  // The warehouse is named just when there are several; with one it would tell the reader nothing.
  const delivered = t('purchasing.orders.delivered_to', { warehouse: order.warehouse_name });
  // Two flags deal the order's returns out to three cards. With neither flag a record is a plain
  // return, with corrects_prices alone a price correction, and with adds_costs an added cost. A
  // record with adds_costs must carry corrects_prices too, or it would also appear among the plain
  // returns.
  return (
    <Page
      title={po_number}
      description={severalWarehouses ? `${ordered} · ${delivered}` : ordered}
      back="/purchases"
      actions={
        <Actions
          items={[
            mayExport && { label: t('common.actions.export'), icon: Download, ...exporting },
            moveTo('approved', { label: t('purchasing.orders.approve'), icon: Check }),
            moveTo('ordered', { label: t('purchasing.orders.mark_ordered'), icon: Send }),
            mayReceive &&
              OPEN_STATUSES.includes(status) && {
                label: t('purchasing.receive.title'),
                icon: PackageCheck,
                primary: true,
                // Offered while the status is an open one, so it can stand beside the return
                // action on a partially received order.
                onClick: () => setDialog('receive'),
              },
            mayReceive &&
              hasArrived && {
                label: t('purchasing.returns.open'),
                icon: Undo2,
                onClick: () => setDialog('return'),
              },
            mayBill &&
              hasArrived && {
                label: t('purchasing.prices.open'),
                icon: ReceiptText,
                onClick: () => setDialog('prices'),
              },
            mayBill &&
              hasArrived && {
                label: t('purchasing.costs.open'),
                icon: Container,
                onClick: () => setDialog('costs'),
              },
            mayApprove &&
              hasArrived && {
                label: t('purchasing.orders.change_supplier'),
                icon: Truck,
                onClick: () => setDialog('supplier'),
              },
            status === 'partially_received' &&
              moveTo('received', {
                label: t('purchasing.orders.close_order'),
                ask: {
                  title: t('purchasing.orders.close_title', { number: po_number }),
                  message: t('purchasing.orders.close_message'),
                  confirmLabel: t('purchasing.orders.close_order'),
                  cancelLabel: t('purchasing.orders.keep_order'),
                },
              }),
            moveTo('cancelled', {
              label: t('common.actions.cancel'),
              ask: {
                title: t('purchasing.orders.cancel_title', { number: po_number }),
                message: t('purchasing.orders.cancel_message'),
                confirmLabel: t('purchasing.orders.cancel_order'),
                cancelLabel: t('purchasing.orders.keep_order'),
              },
            }),
          ]}
        />
      }
    >
      <div className="order-layout">
        <Stack>
          <OrderItems order={order} />
          <ApprovalTrail area="purchase_order" entityId={id} framed />
        </Stack>
        <Stack>
          <OrderTotals order={order} />
          <OrderReturns
            title={t('purchasing.orders.returns')}
            returns={order.returns.filter((one) => !one.corrects_prices)}
          />
          <OrderReturns
            title={t('purchasing.prices.list')}
            returns={order.returns.filter((one) => one.corrects_prices && !one.adds_costs)}
          />
          <OrderReturns
            title={t('purchasing.costs.open')}
            returns={order.returns.filter((one) => one.adds_costs)}
          />
          {order.receipts.length > 0 && <OrderReceipts order={order} />}
        </Stack>
      </div>
      {dialog === 'receive' && <ReceiveDialog order={order} onClose={() => setDialog(null)} />}
      {dialog === 'supplier' && <ChangeSupplierDialog order={order} onClose={() => setDialog(null)} />}
      {dialog === 'prices' && <CorrectPricesDialog order={order} onClose={() => setDialog(null)} />}
      {dialog === 'costs' && <AddCostsDialog order={order} onClose={() => setDialog(null)} />}
      {dialog === 'return' && (
        <SupplierReturnDialog
          order={order}
          entries={returnEntries}
          onEntries={setReturnEntries}
          onClose={() => setDialog(null)}
        />
      )}
    </Page>
  );
}
