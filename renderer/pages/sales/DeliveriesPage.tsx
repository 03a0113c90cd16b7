/*
 * Lists deliveries and lets a user with the right to send move them from one status to the next.
 * Rider names typed into the rows stay in local state, keyed by delivery id, and go to the main
 * process together with a status change. The buttons of a row come from the shared table of
 * permitted moves, so they follow its present status. A small dialog holds the custom fields of
 * one delivery, and it reads its row from the loaded list again on each render, so a reload of the
 * list reaches the open dialog too.
 */
import { ClipboardList, Truck } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import type { DeliveryRow } from '../../../main/services/sales/records.ts';
import { DELIVERY_MOVES, type DeliveryStatus, isOpenDelivery } from '../../../shared/sales/deliveries.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsPanel, useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  type Action,
  filter,
  Input,
  List,
  Modal,
  Stack,
  StatusBadge,
  useAttempt,
  useFilters,
  usePages,
} from '../../kit/index.ts';
import './sales.css';

/**
 * A row shows its buttons in this order, because the filter in moveActions drops entries and never
 * sorts them.
 */
const MOVE_BUTTONS = [
  { status: 'out', label: 'trades.deliveries.out', primary: true },
  { status: 'delivered', label: 'trades.deliveries.delivered', primary: true },
  { status: 'failed', label: 'trades.deliveries.failed', primary: false },
  { status: 'cancelled', label: 'common.actions.cancel', primary: false },
] as const;

/**
 * Looks at the status alone. Whether the person may send at all is a separate question, so callers
 * test maySend as well.
 */
const canBecome = (delivery: DeliveryRow, status: DeliveryStatus) =>
  DELIVERY_MOVES[delivery.status].includes(status);

const useMaySend = () => useApp((app) => app.can('sale.create'));

export default function DeliveriesPage() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const maySend = useMaySend();
  // Typed riders are saved only with a move.
  const [riders, setRiders] = useState<ReadonlyMap<number, string>>(new Map());
  // The row as it was when clicked. The dialog prefers the row with the same id from the list and
  // falls back to this copy, for instance when a filter has taken the delivery out of the list.
  const [opened, setOpened] = useState<DeliveryRow | null>(null);
  // Stays false until the form definition has arrived with at least one field, so the details
  // button doesn't appear for an empty dialog.
  const hasFields = Boolean(useQuery('customFields.form', { module: 'deliveries' }).data?.length);

  const filters = useFilters({
    status: filter.select({
      label: t('trades.deliveries.show'),
      all: t('trades.deliveries.filter.all'),
      options: (['open', 'delivered', 'cancelled'] as const).map((value) => ({
        value,
        label: t(`trades.deliveries.filter.${value}`),
      })),
      initial: 'open',
    }),
  });
  const deliveries = usePages('deliveries', 'deliveries.list', filters.values);
  const customColumns = useCustomColumns('deliveries', deliveries.rows);
  // An emptied field counts as typed: '' is kept by ??, so it is shown and sent as empty. A
  // delivery without an entry in the map falls back to its saved rider.
  const riderOf = (delivery: DeliveryRow) => riders.get(delivery.id) ?? delivery.rider;

  function move(delivery: DeliveryRow, status: DeliveryStatus, click?: MouseEvent) {
    // After the first click of a double click, "Delivered" stands where "Send out" stood, and it can't be undone.
    if (click && click.detail > 1) return;
    // The rider goes along with each move, not just with "out". The map isn't emptied afterwards,
    // so a name typed here is sent again when the same delivery is later marked as delivered.
    const change = { id: delivery.id, status, rider: riderOf(delivery) };
    void attempt(() => call('deliveries.setStatus', change), { failed: t('trades.update_failed') });
  }

  function moveActions(delivery: DeliveryRow): Action[] {
    const { delivery_no } = delivery;
    // Without the right to send nothing passes this filter, and the row is left without move
    // buttons.
    return MOVE_BUTTONS.filter(({ status }) => maySend && canBecome(delivery, status)).map(
      ({ status, label, primary }) => ({
        label: t(label),
        ariaLabel: t('trades.deliveries.action_for', { action: t(label), delivery_no }),
        primary,
        disabled: busy,
        // The event is handed on for its click count, which move() uses to drop the second half of
        // a double click. A call without an event goes straight through.
        onClick: (click?: MouseEvent) => move(delivery, status, click),
      }),
    );
  }

  // Tests the last step first, because a delivery that has arrived can also carry the time it
  // left. One with neither time shows when it was booked.
  function latestStep({ delivered_at, dispatched_at, created_at }: DeliveryRow): string {
    if (delivered_at) return t('trades.deliveries.arrived', { when: dateTime(delivered_at) });
    if (dispatched_at) return t('trades.deliveries.left', { when: dateTime(dispatched_at) });
    return t('trades.deliveries.booked', { when: dateTime(created_at) });
  }

  return (
    <Page title={t('trades.deliveries.title')} description={t('trades.deliveries.description')}>
      <List
        {...deliveries}
        label={t('trades.deliveries.title')}
        filters={filters}
        columns={[
          {
            title: t('trades.deliveries.col.delivery'),
            field: 'delivery_no',
            as: 'code',
            // The total is compared with null, so a sale of zero still prints its amount. The
            // double negation before balance_due matters as well: React would print a bare 0,
            // while it leaves out false.
            sub: ({ receipt_no, total, balance_due, sale_status, goods }) => (
              <>
                <span>{dotted(receipt_no ?? '—', total === null ? null : money(total))}</span>{' '}
                {goods?.map(({ name, quantity }) => (
                  <div key={name}>{`${number(quantity, 6)} × ${name}`}</div>
                ))}
                {/* A rider would collect what was paid, or leave with goods that came back. */}
                {!!balance_due && <div>{`${t('sales.list.detail.balance_due')}: ${money(balance_due)}`}</div>}
                {sale_status && sale_status !== 'completed' && <StatusBadge status={sale_status} />}
              </>
            ),
          },
          {
            title: t('trades.deliveries.col.to'),
            field: 'contact_name',
            // The address is isolated so that its script can't reorder the text around it. The
            // phone number is forced to run left to right, or its plus sign and groups could
            // change places on a right-to-left page.
            sub: ({ address, phone }) => (
              <>
                <bdi>{address}</bdi>
                {phone && (
                  <>
                    {' · '}
                    <bdi dir="ltr" className="delivery-phone">
                      {phone}
                    </bdi>
                  </>
                )}
              </>
            ),
            phone: 'bare',
          },
          {
            title: t('trades.deliveries.col.rider'),
            field: 'rider',
            // The rider can be typed as long as the delivery can still go out; after that the
            // saved name is plain text. A new Map is made for each keystroke because React skips a
            // state update that hands it the same object.
            cell: (delivery) =>
              maySend && canBecome(delivery, 'out') ? (
                <Input
                  className="delivery-rider"
                  aria-label={t('trades.deliveries.rider_for', { delivery_no: delivery.delivery_no })}
                  placeholder={t('trades.deliveries.rider_placeholder')}
                  maxLength={120}
                  value={riderOf(delivery) ?? ''}
                  onChange={(event) => setRiders(new Map(riders).set(delivery.id, event.target.value))}
                />
              ) : (
                delivery.rider || '—'
              ),
          },
          { title: t('trades.deliveries.col.date'), field: 'scheduled_for', as: 'date' },
          { title: t('trades.deliveries.col.status'), field: 'status', as: 'status', sub: latestStep },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        rowActions={(delivery) => [
          hasFields && {
            label: t('trades.more_details'),
            ariaLabel: t('trades.details_of', { ref: delivery.delivery_no }),
            icon: ClipboardList,
            iconOnly: true,
            onClick: () => setOpened(delivery),
          },
          ...moveActions(delivery),
        ]}
        empty={{
          icon: Truck,
          title: t('trades.deliveries.empty_title'),
          message: t('trades.deliveries.empty_message'),
        }}
      />
      {opened && (
        <DeliveryDetails
          delivery={deliveries.rows.find(({ id }) => id === opened.id) ?? opened}
          onClose={() => setOpened(null)}
        />
      )}
    </Page>
  );
}

/**
 * Saves custom fields through a call of their own, without touching status or rider. They can be
 * edited while the delivery is open and by somebody who may send; otherwise the panel gets
 * editable as false.
 */
function DeliveryDetails({ delivery, onClose }: { delivery: DeliveryRow; onClose: () => void }) {
  const maySend = useMaySend();
  return (
    <Modal size="sm" title={dotted(delivery.delivery_no, delivery.contact_name)} onClose={onClose}>
      <Stack>
        <CustomFieldsPanel
          module="deliveries"
          recordKey={delivery.uuid}
          refreshKey={delivery.updated_at}
          editable={maySend && isOpenDelivery(delivery.status)}
          save={(custom_fields) => call('deliveries.saveDetails', { id: delivery.id, custom_fields })}
        />
        <RecordStamp record={delivery} />
      </Stack>
    </Modal>
  );
}
