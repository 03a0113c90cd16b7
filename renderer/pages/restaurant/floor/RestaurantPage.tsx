/*
 * Shows the restaurant floor, either as tiles for taking orders or as a plan for arranging tables.
 * One `shown` value decides which drawer or dialog is open, so opening another replaces the
 * current one, as when a newly opened order takes the place of its dialog. The floor is read again
 * on a timer and on QR order events. Settings and permissions decide which actions are offered.
 */
import { Armchair, ChefHat, LayoutGrid, ListPlus, PencilRuler, QrCode, ShoppingBag } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { useApp, useSettings } from '../../../core/app.ts';
import { call, onEvent } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useLive, useQuery } from '../../../core/queries.ts';
import { ModifierGroupsDrawer } from '../../../features/menuOptions/index.ts';
import { Page } from '../../../features/page/index.ts';
import { Actions, EmptyState, Loaded, useAddressFlag, useAttempt } from '../../../kit/index.ts';
import { OrderDrawer } from '../order/OrderDrawer.tsx';
import { QrOrdersSheet } from '../qr/QrOrdersSheet.tsx';
import { FloorEditor } from './FloorEditor.tsx';
import { FloorTiles } from './FloorTiles.tsx';
import { OpenOrderDialog } from './OpenOrderDialog.tsx';
import { SectionsDialog } from './SectionsDialog.tsx';
import { TableBills } from './TableBills.tsx';
import { TableDialog } from './TableDialog.tsx';
import './floor.css';

const RELOAD_MS = 20_000;

/**
 * The kind decides what comes with it, so the order drawer can't be shown without an id, nor the
 * bills without a table.
 */
type Shown =
  | { kind: 'order'; id: number }
  | { kind: 'bills'; table: FloorTable }
  /** Without a table: a takeaway, and a new table. */
  | { kind: 'open' | 'table'; table: FloorTable | null }
  | { kind: 'sections' | 'options' | 'qr' };

export default function RestaurantPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const { attempt, busy } = useAttempt();
  const manages = useApp((app) => app.can('restaurant.manage'));
  const seesKitchen = useApp((app) => app.moduleOn('kds') && app.can('kds.use'));
  const takesQrOrders = useSettings().qr_ordering.enabled;
  const [editing, setEditing] = useState(false);
  const [shown, setShown] = useState<Shown | null>(null);
  const close = () => setShown(null);
  const showOrder = (id: number) => setShown({ kind: 'order', id });
  useAddressFlag('qr', () => setShown({ kind: 'qr' }));

  const floor = useQuery('restaurant.floor', undefined, { keepPrevious: true });
  // The timed reading, every 20 seconds, rests while the plan is edited, so that it doesn't
  // exchange the tables in the middle of a drag.
  useLive(floor.revalidate, { enabled: !editing, everyMs: RELOAD_MS, onChange: false });
  const orderFields = useQuery('customFields.form', { module: 'restaurant_orders' }).data;
  // Asked for only when QR ordering is on. Without data the waiting count is 0, and the action
  // keeps its plain label.
  const qrOrders = useQuery('qr.orders', { limit: 50 }, { enabled: takesQrOrders, keepPrevious: true });
  const waiting = qrOrders.data?.waiting ?? 0;
  // What `onEvent` returns becomes the effect's cleanup, which React runs before subscribing again
  // and when the page goes away.
  useEffect(() => {
    if (!takesQrOrders) return;
    // An order that was accepted automatically has changed the floor too.
    return onEvent('event.qrOrders', () => void Promise.all([qrOrders.revalidate(), floor.revalidate()]));
  }, [takesQrOrders, qrOrders.revalidate, floor.revalidate]);

  // Several open orders are tested first, because such a table may also have a current order and
  // the user must pick a bill. Two open orders lead to the bills, a single one with id 31 to order
  // 31, and a table without a current order to the opening dialog.
  function choose(table: FloorTable) {
    if (table.open_orders > 1) setShown({ kind: 'bills', table });
    else if (table.current_order_id) showOrder(table.current_order_id);
    else setShown({ kind: 'open', table });
  }

  function startTakeaway() {
    // Custom fields need the dialog for their answers. With none, or while the form hasn't loaded,
    // the order is opened directly.
    if (orderFields?.length) return setShown({ kind: 'open', table: null });
    // The empty answers make the main process apply the form's defaults and required fields.
    const takeaway = { order_type: 'takeaway', guest_count: 1, custom_fields: {} } as const;
    // The drawer opens inside the attempt, after the call has answered, so a failure shows the
    // message and no drawer.
    void attempt(async () => showOrder((await call('restaurant.openOrder', takeaway)).id), {
      failed: t('restaurant.toast.open_order_failed'),
    });
  }

  // The kitchen display prefers a window of its own. If the call fails or answers that none was
  // opened, this window goes to the kitchen page instead.
  async function openKitchen() {
    const answer = await call('kds.openWindow').catch(() => null);
    if (!answer?.opened) navigate('/kds');
  }

  const actions = (
    <Actions
      items={[
        manages && {
          label: t('restaurant.floor.menu_options'),
          icon: ListPlus,
          onClick: () => setShown({ kind: 'options' }),
        },
        manages && {
          label: t('restaurant.floor.sections'),
          icon: LayoutGrid,
          onClick: () => setShown({ kind: 'sections' }),
        },
        manages && {
          label: t(editing ? 'restaurant.floor.done_editing' : 'restaurant.floor.edit_floor'),
          icon: PencilRuler,
          primary: editing,
          onClick: () => setEditing(!editing),
        },
        { label: t('restaurant.floor.takeaway'), icon: ShoppingBag, loading: busy, onClick: startTakeaway },
        seesKitchen && { label: t('restaurant.floor.kitchen_display'), icon: ChefHat, onClick: openKitchen },
        takesQrOrders && {
          label:
            waiting > 0
              ? t('restaurant.floor.qr_waiting', { count: waiting })
              : t('restaurant.floor.qr_orders'),
          icon: QrCode,
          primary: waiting > 0,
          onClick: () => setShown({ kind: 'qr' }),
        },
      ]}
    />
  );

  // The table dialog looks its table up by id in the latest floor data, and falls back to the one
  // that was clicked if it is no longer there. For a new table nothing matches, so the dialog gets
  // null.
  return (
    <Page
      title={t('restaurant.floor.title')}
      description={t('restaurant.floor.description')}
      actions={actions}
    >
      <Loaded query={floor}>
        {(view) =>
          editing ? (
            <FloorEditor {...view} onEdit={(table) => setShown({ kind: 'table', table })} />
          ) : view.tables.length > 0 ? (
            <FloorTiles tables={view.tables} onChoose={choose} />
          ) : (
            <EmptyState
              icon={Armchair}
              title={t('restaurant.floor.empty_title')}
              message={t('restaurant.floor.empty_message')}
            />
          )
        }
      </Loaded>
      {shown?.kind === 'order' && <OrderDrawer orderId={shown.id} onSwitch={showOrder} onClose={close} />}
      {shown?.kind === 'bills' && <TableBills table={shown.table} onOpen={showOrder} onClose={close} />}
      {shown?.kind === 'open' && <OpenOrderDialog table={shown.table} onOpened={showOrder} onClose={close} />}
      {shown?.kind === 'table' && (
        <TableDialog
          table={floor.data?.tables.find(({ id }) => id === shown.table?.id) ?? shown.table}
          sections={floor.data?.sections ?? []}
          onClose={close}
        />
      )}
      {shown?.kind === 'options' && <ModifierGroupsDrawer onClose={close} />}
      {shown?.kind === 'sections' && <SectionsDialog onClose={close} />}
      {shown?.kind === 'qr' && (
        <QrOrdersSheet rows={qrOrders.data?.rows ?? []} onOpenOrder={showOrder} onClose={close} />
      )}
    </Page>
  );
}
