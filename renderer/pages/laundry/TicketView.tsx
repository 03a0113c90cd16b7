/*
 * Lays out one ticket: stage and customer, route, trips, garments with their totals, deposits,
 * custom fields and history. The caller builds the stage controls and this view only places them;
 * the one call made here saves custom fields. Whether the ticket is open decides if a deposit is
 * still asked for and if those fields can be edited.
 */
import { Bike, Truck } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TicketDetail } from '../../../main/services/laundry/records.ts';
import { depositDue } from '../../../shared/laundry/pricing.ts';
import { isOpenTicket } from '../../../shared/laundry/stages.ts';
import { call } from '../../core/calls.ts';
import { dateTime, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';
import { SaleLink, StageRoute, WorkDeposits, WorkHistory } from '../../features/tradeWork/index.ts';
import { Columns, Icon, type IconType, LineItems, Notice, Row, Stack } from '../../kit/index.ts';
import { ItemDescription, priceRows, TicketMarks, TicketStage, useStageName } from './labels.tsx';

/** Everything that is known of a ticket. `moves` are the controls under its route. */
export function TicketView({ ticket, moves }: { ticket: TicketDetail; moves: ReactNode }) {
  const { t } = useT();
  const stageName = useStageName();
  // `updated_at` serves as the refresh key of the deposits and the custom fields, so a ticket that
  // arrives with a newer stamp gives both a new key. Without it they would get the same props
  // after a change elsewhere on the ticket.
  const { id, status, updated_at, deposit } = ticket;
  // A ticket that is not open shows no outstanding deposit, even if depositDue would still give an
  // amount.
  const open = isOpenTicket(ticket);
  // The contact number of this ticket wins over the customer's own, and an empty one counts as
  // missing. It is drawn left to right, because a right-to-left screen could otherwise reorder its
  // groups of digits.
  const phone = ticket.contact_phone || ticket.customer_phone;
  return (
    <Stack>
      <Row>
        <TicketStage status={status} />
        <TicketMarks ticket={ticket} />
        <span className="push" />
        <strong>{ticket.customer_name}</strong>
        {phone && <bdi dir="ltr">{phone}</bdi>}
      </Row>
      <StageRoute route={ticket.route} status={status} stageName={stageName} />
      <p className="muted">
        {t('trades.laundry.stage_ready_by', { stage: stageName(status), when: dateTime(ticket.expected_at) })}
      </p>
      {moves}
      <Trips ticket={ticket} />
      <LineItems
        label={t('trades.laundry.garments')}
        lines={ticket.items}
        lineKey={(item) => item.id}
        columns={[
          { header: t('trades.laundry.garment'), cell: (item) => <ItemDescription item={item} /> },
          { header: t('trades.laundry.tag'), width: 140, cell: (item) => <code>{item.tag_no}</code> },
          { header: t('trades.qty'), width: 60, numeric: true, cell: (item) => number(item.quantity) },
          { header: t('trades.total'), width: 110, numeric: true, cell: (item) => money(item.line_total) },
        ]}
        totals={[
          ...priceRows({ t }, ticket),
          { label: t('trades.laundry.deposit_paid'), amount: deposit },
          open &&
            depositDue(ticket) > 0 && { label: t('trades.deposit_still_asked'), amount: depositDue(ticket) },
          { label: t('trades.col.balance'), amount: ticket.balance_due, strong: true },
        ]}
      />
      <SaleLink saleId={ticket.sale_id} />
      {status === 'cancelled' && (
        <Notice tone="bad">
          {t('trades.laundry.cancelled_note', { reason: ticket.cancelled_reason ?? '—' })}
          {ticket.refunded > 0 && <p>{t('trades.deposit_given_back', { amount: money(deposit) })}</p>}
        </Notice>
      )}
      {ticket.special_instructions && <Notice tone="warn">{ticket.special_instructions}</Notice>}
      <WorkDeposits kind="laundry_ticket" id={id} refreshKey={updated_at} closed={!open} />
      <CustomFieldsPanel
        module="laundry_tickets"
        recordKey={ticket.uuid}
        refreshKey={updated_at}
        editable={open}
        save={(custom_fields) => call('laundry.saveDetails', { id, custom_fields })}
      />
      <WorkHistory history={ticket.history} stageName={stageName} />
      <RecordStamp record={ticket} />
    </Stack>
  );
}

/**
 * Each trip shows the time it was asked for until its completion stamp exists, and that stamp from
 * then on. A delivery asked for at 14:00 and stamped 14:25 reads 14:25.
 */
function Trips({ ticket }: { ticket: TicketDetail }) {
  const { t } = useT();
  // The rider is shown in the delivery box alone; a ticket with just a pickup does not show the
  // name.
  const { picked_up_at, delivered_at, rider } = ticket;
  // The two are independent, so a ticket can have one box, both or neither.
  const [pickup, delivery] = [ticket.intake === 'pickup', ticket.return_mode === 'delivery'];
  // Leaves out the whole row, so no empty columns take up space in the stack.
  if (!pickup && !delivery) return null;
  // Null means that no time was set, which is shown in words and not left blank.
  const askedFor = (at: string | null) => (at ? dateTime(at) : t('trades.laundry.runs.any_time'));
  return (
    <Columns>
      {pickup && (
        <Trip icon={Bike} title={t('trades.laundry.intake.pickup')} address={ticket.pickup_address}>
          {picked_up_at
            ? t('trades.laundry.picked_up_at', { when: dateTime(picked_up_at) })
            : askedFor(ticket.pickup_at)}
        </Trip>
      )}
      {delivery && (
        <Trip icon={Truck} title={t('trades.laundry.return.delivery')} address={ticket.delivery_address}>
          {delivered_at
            ? t('trades.laundry.delivered_at', { when: dateTime(delivered_at) })
            : askedFor(ticket.delivery_at)}
          {rider && ` · ${t('trades.laundry.rider_is', { name: rider })}`}
        </Trip>
      )}
    </Columns>
  );
}

/**
 * `children` is the line about time and rider. A null address renders as nothing, but the box
 * stays.
 */
type TripProps = { icon: IconType; title: string; address: string | null; children: ReactNode };

/**
 * The address is isolated with bdi, so text in another script does not disturb the direction of
 * what surrounds it.
 */
function Trip({ icon, title, address, children }: TripProps) {
  return (
    <div className="laundry-box">
      <strong className="with-icon">
        <Icon icon={icon} /> {title}
      </strong>
      <span>
        <bdi>{address}</bdi>
      </span>
      <small className="muted">{children}</small>
    </div>
  );
}
