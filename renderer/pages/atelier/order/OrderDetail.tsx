/*
 * Shows one order in a drawer and opens the dialogs that act on it. OrderDetail loads the order
 * and holds the name of the open dialog; the footer and the body set that name, and the dialog is
 * drawn beside the drawer from the same loaded detail. Dialogs about a single garment line or a
 * single fitting are kept by OrderBody instead. What is offered depends on the user's permissions
 * together with the order's status.
 */
import {
  Ban,
  CalendarDays,
  PackageCheck,
  Pencil,
  Printer,
  ReceiptText,
  ScanLine,
  Scissors,
  Send,
  Wallet,
  Wrench,
} from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { AtelierOrderDetail, OrderLineDetail } from '../../../../main/services/atelier/records.ts';
import { depositDue } from '../../../../shared/fashion/orders.ts';
import { chargeAtTillPath } from '../../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { usePrintDocument } from '../../../features/atelier/index.ts';
import { CustomFieldsPanel } from '../../../features/customFields/index.ts';
import { useRecordTitle } from '../../../features/page/index.ts';
import { WorkDeposits } from '../../../features/tradeWork/index.ts';
import { Actions, Button, Drawer, Loaded, Row, Section, Stack } from '../../../kit/index.ts';
import { CancelModal } from './CancelModal.tsx';
import { DetailsModal } from './DetailsModal.tsx';
import { FittingModal, RecordFittingModal } from './fittingModals.tsx';
import { HandoverModal } from './HandoverModal.tsx';
import { PayModal } from './PayModal.tsx';
import { SendModal } from './SendModal.tsx';
import { Fittings, Garments, History, Materials, OrderMoney, OrderState, Payments } from './sections.tsx';
import { FabricModal, MaterialModal, StageModal } from './workshopModals.tsx';

/**
 * Each of these accepts the same detail and onClose, which lets OrderDetail draw whichever is
 * chosen without a switch. The keys also form the Dialog type, so a new entry can be opened by
 * name at once. A dialog that needs other props, such as FabricModal, cannot go in here.
 */
const DIALOGS = {
  send: SendModal,
  handover: HandoverModal,
  pay: PayModal,
  fitting: FittingModal,
  cancel: CancelModal,
  material: MaterialModal,
  details: DetailsModal,
  stage: StageModal,
};

type Dialog = keyof typeof DIALOGS;

type Props = {
  id: number;
  /** Starts on the payment dialog, if the order was delivered. */
  payFirst: boolean;
  onClose: () => void;
};

export function OrderDetail({ id, payFirst, onClose }: Props) {
  const { t } = useT();
  // Read as a query so that the drawer can be drawn before the order arrives. Until then detail is
  // undefined, and the footer and dialogs are left out.
  const query = useQuery('atelier.order', { id });
  const detail = query.data;
  const { print, dialog: preview } = usePrintDocument();
  // payFirst only sets the starting value. Changing it while the drawer is mounted opens nothing.
  const [dialog, setDialog] = useState<Dialog | null>(payFirst ? 'pay' : null);
  // The payment dialog needs a delivered order, so 'pay' gives false while the order is loading or
  // has another status, and the drawer then shows alone. The other dialogs pass straight through
  // to their component.
  const OpenDialog = dialog && (dialog !== 'pay' || detail?.order.status === 'delivered') && DIALOGS[dialog];

  // The title hook below must run on every render, so it gets an empty string until the order
  // number is known.
  const order = detail?.order.order_no ?? '';
  useRecordTitle(id, order);
  // Common to both print jobs, which ties the job card and the receipt to the same order. They
  // differ in job type, title and the call that produces the HTML.
  const source = { reference: order, source: 'atelier_order', sourceId: id };
  // With a line id this prints one garment's work order, as the garment list does; without one the
  // request names only the order. The HTML is handed over as a function, so it is requested when
  // print calls it.
  const printWorkOrders = (line_id?: number) =>
    print(
      { ...source, jobType: 'job_card', title: t('fashion.atelier.print_work_orders', { order }) },
      async () => (await call('atelier.workOrder', { order_id: id, line_id })).html,
    );
  const printSlip = () =>
    print(
      { ...source, jobType: 'receipt', title: t('fashion.atelier.print_order', { order }) },
      async () => (await call('atelier.orderSlip', { order_id: id })).html,
    );

  return (
    <>
      <Drawer
        widthPx={760}
        title={detail ? `${order} · ${detail.order.customer_name}` : t('fashion.col.order')}
        onClose={onClose}
        footer={
          detail && (
            <>
              <Actions
                items={[
                  {
                    label: t('fashion.atelier.work_orders'),
                    icon: Printer,
                    // Wrapped in an arrow so that no click argument can arrive as line_id.
                    onClick: () => printWorkOrders(),
                  },
                  { label: t('fashion.atelier.client_slip'), icon: ReceiptText, onClick: printSlip },
                  { label: t('fashion.atelier.send'), icon: Send, onClick: () => setDialog('send') },
                ]}
              />
              <span className="push" />
              <MoneyButton detail={detail} onDialog={setDialog} />
            </>
          )
        }
      >
        <Loaded query={query}>
          {(loaded) => <OrderBody detail={loaded} onDialog={setDialog} onPrint={printWorkOrders} />}
        </Loaded>
      </Drawer>
      {detail && OpenDialog && <OpenDialog detail={detail} onClose={() => setDialog(null)} />}
      {preview}
    </>
  );
}

type PartProps = { detail: AtelierOrderDetail; onDialog: (dialog: Dialog) => void };

/** The one way in which money can come in on the order as it stands. Up to the handover that is the till. */
function MoneyButton({ detail: { order, can_collect }, onDialog }: PartProps) {
  const { t } = useT();
  const navigate = useNavigate();
  // Both permissions are read before the first return, because hooks must run in the same order on
  // every render.
  const mayCharge = useApp((app) => app.can('atelier.payment'));
  const mayUseTill = useApp((app) => app.can('pos.use'));
  // An open order is charged at the till, so it needs the till permission as well. For any other
  // status the payment permission is enough.
  if (!mayCharge || (order.status === 'open' && !mayUseTill)) return null;
  // Comes before the balance check, so an order that is already paid in full can still be handed
  // over.
  if (can_collect) {
    return (
      <Button variant="primary" icon={PackageCheck} onClick={() => onDialog('handover')}>
        {t('fashion.atelier.hand_over')}
      </Button>
    );
  }
  // With nothing owed there is nothing to collect, and the button disappears.
  if (order.balance_due <= 0) return null;
  // An open order goes to the till with depositDue as the proposed amount. Otherwise the balance
  // is taken in the payment dialog, without leaving the drawer.
  return order.status === 'open' ? (
    <Button
      icon={Wallet}
      onClick={() => navigate(chargeAtTillPath('atelier_order', order.id, 'deposit', depositDue(order)))}
    >
      {t('common.charge_at_till')}
    </Button>
  ) : (
    <Button variant="primary" icon={Wallet} onClick={() => onDialog('pay')}>
      {t('fashion.atelier.collect_balance')}
    </Button>
  );
}

function OrderBody({ detail, onDialog, onPrint }: PartProps & { onPrint: (lineId: number) => void }) {
  const { t } = useT();
  const navigate = useNavigate();
  const { order } = detail;
  const mayOrder = useApp((app) => app.can('atelier.order'));
  // Controls editing, booking and recording fittings, fabric, custom fields and cancelling. The
  // alteration button uses mayOrder instead, because it appears on delivered orders, where mayEdit
  // is false.
  const mayEdit = mayOrder && order.status === 'open';
  // A separate permission from mayEdit, so somebody may move garments and issue materials without
  // being able to edit the order. The useApp call has to stay on the left: behind the status test
  // it would be skipped for closed orders, which breaks the rule on hooks.
  const mayMove = useApp((app) => app.can('atelier.stage')) && order.status === 'open';
  const [recordedId, setRecordedId] = useState<number | null>(null);
  // Holds the whole line because FabricModal takes a line, whereas a fitting is recorded by its id
  // alone. Garments gets the setter only when the order may be edited.
  const [withoutFabric, setWithoutFabric] = useState<OrderLineDetail | null>(null);

  // WorkDeposits and CustomFieldsPanel receive identifiers instead of the loaded detail, so the
  // order's updated_at goes with them as their refresh key.
  return (
    <Stack>
      <OrderState detail={detail}>
        {mayEdit && (
          <Button size="sm" icon={Pencil} onClick={() => onDialog('details')}>
            {t('common.actions.edit')}
          </Button>
        )}
      </OrderState>
      <Section title={t('fashion.atelier.garments')}>
        <Garments detail={detail} onPrint={onPrint} onFabric={mayEdit ? setWithoutFabric : undefined} />
        {mayMove && (
          <Row>
            <Button size="sm" icon={ScanLine} onClick={() => onDialog('stage')}>
              {t('fashion.atelier.move_stage')}
            </Button>
            <Button size="sm" icon={Scissors} onClick={() => onDialog('material')}>
              {t('fashion.atelier.issue_materials')}
            </Button>
          </Row>
        )}
      </Section>
      <OrderMoney detail={detail} />
      <Section
        title={t('fashion.atelier.fittings')}
        action={
          mayEdit && (
            <Button size="sm" icon={CalendarDays} onClick={() => onDialog('fitting')}>
              {t('fashion.atelier.book_fitting')}
            </Button>
          )
        }
      >
        <Fittings detail={detail} onRecord={mayEdit ? setRecordedId : undefined} />
      </Section>
      <Payments detail={detail} />
      <WorkDeposits
        kind="atelier_order"
        id={order.id}
        refreshKey={order.updated_at}
        closed={order.status !== 'open'}
      />
      <Materials detail={detail} />
      <CustomFieldsPanel
        module="atelier_orders"
        recordKey={order.uuid}
        refreshKey={order.updated_at}
        editable={mayEdit}
        save={(custom_fields) => call('atelier.updateOrder', { id: order.id, custom_fields })}
      />
      <History detail={detail} />
      {mayOrder && order.status === 'delivered' && (
        <Row>
          <Button icon={Wrench} onClick={() => navigate(`/atelier/new?alter=${order.id}`)}>
            {t('fashion.order_type.alteration')}
          </Button>
        </Row>
      )}
      {mayEdit && (
        <Row>
          <Button variant="danger" icon={Ban} onClick={() => onDialog('cancel')}>
            {t('fashion.atelier.cancel_order')}
          </Button>
        </Row>
      )}
      {withoutFabric && <FabricModal line={withoutFabric} onClose={() => setWithoutFabric(null)} />}
      {recordedId && <RecordFittingModal id={recordedId} onClose={() => setRecordedId(null)} />}
    </Stack>
  );
}
