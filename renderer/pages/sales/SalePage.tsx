/*
 * Shows one sale, found by the id in the route, with its cards and the dialogs that act on it.
 * SalePage runs the query and hands the data to LoadedSale; without data, or with an error, it
 * shows the query's state and may offer to open a colleague's sale with approval. LoadedSale works
 * out from the sale's status, balance and lines, and from the user's rights, which actions appear.
 * One state value names the open dialog, so two of those can't be open together. The void and
 * refund dialogs share one authorization hook, whose own dialog is rendered beside them.
 */
import { Ban, HandCoins, Printer, Truck, Undo2 } from 'lucide-react';
import { Fragment, useState } from 'react';
import { useParams } from 'react-router';
import type { SaleDetail } from '../../../main/services/sales/records.ts';
import { rightToCollect } from '../../../shared/sales/collecting.ts';
import { useApp } from '../../core/app.ts';
import { sendWithApproval } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useAuthorization } from '../../features/authorization/index.ts';
import { DeliveryDialog } from '../../features/deliveries/index.ts';
import { Page } from '../../features/page/index.ts';
import { PrintPreview, usePrintPreview } from '../../features/printPreview/index.ts';
import { RecordPaymentDialog } from '../../features/receivables/index.ts';
import { Actions, Button, Loaded, Stack, StatusBadge, useAttempt } from '../../kit/index.ts';
import { DueDateDialog } from './DueDateDialog.tsx';
import { RefundDialog, unitsLeft } from './RefundDialog.tsx';
import { DetailsCard, LinesCard, PaymentsCard, ReturnsCard, TotalsCard } from './saleCards.tsx';
import { VoidDialog } from './VoidDialog.tsx';
import './sales.css';

export default function SalePage() {
  const { t } = useT();
  const { id = '' } = useParams();
  // The route gives text and the call wants a number. A missing id becomes 0, and text that isn't
  // a number becomes NaN.
  const query = useQuery('sales.get', { id: Number(id) });
  // Data that is held beside an error isn't shown. The key is the sale's id, so going from one
  // sale to another mounts LoadedSale anew and drops the dialog that was open for the first one.
  if (query.data && !query.error) return <LoadedSale key={query.data.sale.id} detail={query.data} />;
  return (
    <Page
      title={t('sales.list.detail.title')}
      back="/sales"
      actions={query.error && <OpenOthersSale id={Number(id)} onOpened={query.refresh} />}
    >
      <Loaded query={query}>{() => null}</Loaded>
    </Page>
  );
}

/** For the customer of a colleague, who wants to give something back. */
function OpenOthersSale({ id, onOpened }: { id: number; onOpened: () => Promise<void> }) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const { attempt, busy } = useAttempt();
  // The button waits until the answer lists this very id. While there is no answer, or when the
  // sale couldn't be read for another reason, the value is undefined or false and nothing is
  // rendered.
  const isOthers = useQuery('users.othersRecords', { page: 'sales', ids: [id] }).data?.includes(id);
  if (!isOthers) return null;

  async function open() {
    const message = t('sales.list.refund.approval_message');
    const opened = await sendWithApproval(authorize, { message }, (authorized_by) =>
      call('sales.open', { id, authorized_by }),
    );
    // A falsy result leaves the page as it is. Otherwise the sale's query is refreshed, and once
    // it has data without an error SalePage swaps this view for LoadedSale.
    if (opened) await onOpened();
  }
  return (
    <>
      <Button
        variant="primary"
        loading={busy}
        onClick={() => attempt(open, { failed: t('sales.list.lookup_failed') })}
      >
        {t('pos.cart.ask_supervisor')}
      </Button>
      {dialog}
    </>
  );
}

function LoadedSale({ detail }: { detail: SaleDetail }) {
  const { sale, items, returns } = detail;
  const { t } = useT();
  const mayReprint = useApp((app) => app.can('sale.reprint'));
  const managesCredit = useApp((app) => app.can('customer.credit'));
  const right = rightToCollect(sale, items);
  // Here right is the permission needed to collect on this particular sale. When it is null nobody
  // collects this way, and the user must also be allowed to use the till.
  const collects = useApp((app) => right !== null && app.can('pos.use') && app.can(right));
  const [dialog, setDialog] = useState<'void' | 'refund' | 'payment' | 'dueDate' | 'delivery' | null>(null);
  const approval = useAuthorization();
  const preview = usePrintPreview();
  const { attempt } = useAttempt();

  const voided = sale.status === 'voided';
  // A balance alone isn't enough. A voided sale, or one without a customer, counts as not owing
  // and offers neither a payment nor a change of the due date.
  const owing = !voided && sale.balance_due > 0 && sale.customer_id !== null;
  // Either right will do, but they lead to different dialogs: with customer.credit the payment
  // dialog gets no onlySale, while somebody who only collects gets this sale passed as onlySale.
  const collectable = owing && (managesCredit || collects);
  // One line with units left is enough. Delivery builds on this value too, so a change here moves
  // both actions.
  const returnable = !voided && items.some((item) => unitsLeft(item) > 0);
  // The till offers this right after the sale. Others ask for it later, or have moved the day.
  const delivers = useApp((app) => app.moduleOn('delivery') && app.can('sale.create'));
  // A sale that already has a delivery number isn't offered another delivery. The check for voided
  // sales comes in through returnable.
  const deliverable = delivers && returnable && !detail.delivery_no;
  const onClose = () => setDialog(null);

  // The receipt's HTML is fetched inside the callback, so the call is made when the reprint is
  // asked for and not when the page renders. It carries a copy label, which tells this print from
  // the first one.
  const reprint = () =>
    preview.showAsync(
      {
        jobType: 'receipt',
        title: t('sales.list.detail.reprint_title', { receipt: sale.receipt_no }),
        reference: sale.receipt_no,
        source: 'sale',
        sourceId: sale.id,
      },
      async () => (await call('sales.receiptHtml', { id: sale.id, copyLabel: 'REPRINT' })).html,
    );

  // Return and Void show for everybody: their dialogs ask for the PIN of somebody who has the right.
  const actions = (
    <Actions
      items={[
        mayReprint && {
          label: t('sales.list.detail.reprint'),
          icon: Printer,
          onClick: () => attempt(reprint, { failed: t('sales.list.detail.print_failed') }),
        },
        collectable && {
          label: t('sales.list.detail.record_payment'),
          icon: HandCoins,
          primary: true,
          onClick: () => setDialog('payment'),
        },
        deliverable && {
          label: t('pos.done.deliver'),
          icon: Truck,
          onClick: () => setDialog('delivery'),
        },
        returnable && {
          label: t('sales.list.detail.return_items'),
          icon: Undo2,
          onClick: () => setDialog('refund'),
        },
        sale.status === 'completed' && {
          label: t('sales.list.detail.void'),
          icon: Ban,
          // The condition is stricter than the one for returning, which only rules out voided
          // sales. A partially refunded sale with units left can have more returned, but it can't
          // be voided.
          onClick: () => setDialog('void'),
        },
      ]}
    />
  );

  // The void and refund dialogs stay mounted and are shown through their open prop, so state such
  // as the cash place chosen for a void outlives closing the dialog, until the key changes. The
  // payment, delivery and due date dialogs are mounted only while chosen and start afresh each
  // time.
  return (
    <Page
      title={sale.receipt_no}
      description={dotted(dateTime(sale.created_at), sale.cashier_name)}
      back="/sales"
      status={<StatusBadge status={sale.status} />}
      actions={actions}
    >
      <div className="sale-columns">
        <LinesCard detail={detail} />
        <Stack>
          <TotalsCard
            detail={detail}
            onChangeDueDate={owing && managesCredit ? () => setDialog('dueDate') : undefined}
          />
          <PaymentsCard detail={detail} />
          <DetailsCard sale={sale} />
          {returns.length > 0 && <ReturnsCard returns={returns} />}
        </Stack>
      </div>

      {/* What was typed about a sale is dropped when the sale changes, here or at another till. */}
      <Fragment key={sale.updated_at}>
        <VoidDialog
          open={dialog === 'void'}
          detail={detail}
          authorize={approval.authorize}
          onClose={onClose}
        />
        <RefundDialog
          open={dialog === 'refund'}
          detail={detail}
          authorize={approval.authorize}
          onClose={onClose}
        />
      </Fragment>
      {dialog === 'payment' && sale.customer_id && (
        <RecordPaymentDialog
          customer={{ id: sale.customer_id, name: sale.customer_name ?? '' }}
          saleId={sale.id}
          onlySale={managesCredit ? undefined : sale}
          onClose={onClose}
        />
      )}
      {dialog === 'delivery' && <SaleDelivery detail={detail} onClose={onClose} />}
      {dialog === 'dueDate' && <DueDateDialog sale={sale} onClose={onClose} />}
      {approval.dialog}
      {preview.request && (
        <PrintPreview
          {...preview.request}
          open
          printLabel={t('sales.list.detail.reprint')}
          onClose={preview.hide}
        />
      )}
    </Page>
  );
}

/**
 * Picks the contact that the delivery dialog starts with. Whoever the goods were last sent to
 * comes first, then the sale's customer. The walk-in customer's record gives null, as it describes
 * nobody to deliver to.
 */
function SaleDelivery({ detail, onClose }: { detail: SaleDetail; onClose: () => void }) {
  const { sale, last_sent_to } = detail;
  // Without the right to see customers, or without a customer, the query is switched off. The id 0
  // below then only fills the place of the missing one.
  const enabled = useApp((app) => app.can('customer.view')) && sale.customer_id !== null;
  const { data, loading } = useQuery('customers.get', { id: sale.customer_id ?? 0 }, { enabled });
  // The focus goes to the first field that the shop can't fill in.
  if (loading) return null;
  return (
    <DeliveryDialog
      saleId={sale.id}
      contact={last_sent_to ?? (data?.is_walk_in ? null : data)}
      onClose={onClose}
    />
  );
}
