/*
 * Shows the appointments of one day and moves each of them through its states up to the payment.
 * The day comes from the address, and one query for that day feeds the list, the custom columns
 * and the details dialog. Row actions either change the status directly, open a dialog through the
 * page's state, or go to the till. New and changed bookings share one dialog, and the page keeps
 * the last used slot between bookings.
 */
import { CalendarClock, ChevronLeft, ChevronRight, ListChecks, Plus, Receipt } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { DiaryAppointment } from '../../../main/services/appointments/records.ts';
import { type AppointmentStatus, isCalledOff } from '../../../shared/appointments/appointments.ts';
import { addDays, isCalendarDay, WEEKDAY_NAMES, weekdayOf } from '../../../shared/days.ts';
import { navLabel } from '../../../shared/navigation/labels.ts';
import { chargeAtTillPath } from '../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { RecordStamp } from '../../core/people.tsx';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { CustomFieldsPanel, useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  type Action,
  Actions,
  Button,
  DateInput,
  Field,
  IconButton,
  List,
  type ListColumn,
  Modal,
  Row,
  Stack,
  singlePress,
  useAddress,
  useAddressFlag,
  useAttempt,
  useEditedRow,
  weekdayName,
} from '../../kit/index.ts';
import { BookingDialog, USUAL_SLOT } from './BookingDialog.tsx';
import './appointments.css';

export default function AppointmentsPage() {
  const translator = useT();
  const { t } = translator;
  const address = useAddress();
  // The address is the only place where a picked day is kept. The day bar sets it to null for
  // today, so an address without a day means the present day.
  const asked = address.params.get('day') ?? '';
  const [present] = useDatedState(today);
  // Text from the address may be anything, so only a real calendar day is used. A missing or
  // impossible one, such as 2025-02-30, falls back to the present day.
  const day = isCalendarDay(asked) ? asked : present;
  const diary = useQuery('appointments.day', { day });
  const [booking, setBooking] = useState(false);
  // Kept here and not in the dialog, which is unmounted on closing. That way the next booking
  // starts with the time, length and staff member of the last one.
  const [slot, setSlot] = useState(USUAL_SLOT);
  const [detailsId, setDetailsId] = useState<number | null>(null);
  const columns = useDiaryColumns(diary.data);
  const [changing, setChanging] = useEditedRow(diary.data);
  const rowActions = useRowActions(setDetailsId, setChanging);
  useAddressFlag('new', () => setBooking(true));

  // Only the id is in state, and the row is looked up on each render. The dialog therefore gets
  // the newest data after a reload, and disappears when the row is no longer in the loaded day.
  const details = diary.data?.find(({ id }) => id === detailsId);
  // A fashion house calls them fittings.
  const entry = useApp((app) => app.profile?.nav.find(({ key }) => key === 'appointments'));
  // The name from the profile's navigation wins, so that the heading and the menu agree. The fixed
  // title is used while there is no profile or no such entry.
  const title = entry ? navLabel(translator, entry) : t('trades.appointments.title');
  const book = {
    label: t('trades.appointments.book'),
    icon: Plus,
    primary: true,
    onClick: () => setBooking(true),
  };
  return (
    <Page
      title={title}
      description={t('trades.appointments.description')}
      actions={<Actions items={[book]} />}
    >
      <DayBar day={day} onChange={(next) => address.set({ day: next === today() ? null : next })} />
      <List
        query={diary}
        rows={diary.data}
        label={title}
        columns={columns}
        rowActions={rowActions}
        empty={{
          icon: CalendarClock,
          title: t('trades.appointments.empty_title'),
          message: t('trades.appointments.empty_message'),
        }}
      />
      {booking && (
        <BookingDialog day={day} slot={slot} onBooked={setSlot} onClose={() => setBooking(false)} />
      )}
      {changing && (
        <BookingDialog
          day={day}
          slot={slot}
          stored={changing}
          onBooked={setSlot}
          onClose={() => setChanging(null)}
        />
      )}
      {details && <DetailsDialog booking={details} onClose={() => setDetailsId(null)} />}
    </Page>
  );
}

/**
 * Has no state of its own: each control reports the wanted day and the new one comes back through
 * `day`. Clearing the date field gives an empty value, which is ignored so that there is a day at
 * all times. The button for today shows only on other days.
 */
function DayBar({ day, onChange }: { day: string; onChange: (day: string) => void }) {
  const translator = useT();
  const { t } = translator;
  return (
    <Row className="diary-days">
      <IconButton
        icon={ChevronLeft}
        label={t('trades.appointments.day_before')}
        onClick={() => onChange(addDays(day, -1))}
      />
      <Field>
        <DateInput
          aria-label={t('trades.appointments.day')}
          value={day}
          onChange={(typed) => typed && onChange(typed)}
        />
      </Field>
      <IconButton
        icon={ChevronRight}
        label={t('trades.appointments.day_after')}
        onClick={() => onChange(addDays(day, 1))}
      />
      <strong>{weekdayName(translator, WEEKDAY_NAMES[weekdayOf(day)]!)}</strong>
      {day !== today() && <Button onClick={() => onChange(today())}>{t('trades.appointments.today')}</Button>}
    </Row>
  );
}

/**
 * Puts the custom columns between the status and the time of the last update. The branch is shown
 * under the staff member only when the business has more than one.
 */
function useDiaryColumns(rows: readonly DiaryAppointment[] | null): ListColumn<DiaryAppointment>[] {
  const { t } = useT();
  const customColumns = useCustomColumns('appointments', rows);
  const severalBranches = useApp((app) => (app.branches?.length ?? 0) > 1);
  const columns: ListColumn<DiaryAppointment>[] = [
    {
      title: t('trades.appointments.time'),
      as: 'code',
      strong: true,
      // The time is cut out of the text and not read through a Date, so no time zone can shift it:
      // '2025-03-04T10:30:00' gives '10:30'.
      cell: ({ starts_at }) => starts_at.slice(11, 16),
      sub: ({ duration_minutes: count }) => t('trades.appointments.minutes', { count }),
      phone: 'end',
    },
    {
      title: t('trades.customer'),
      field: 'customer_name',
      main: true,
      sub: ({ phone }) => phone && <bdi dir="ltr">{phone}</bdi>,
    },
    {
      title: t('trades.appointments.for'),
      field: 'service',
      cell: ({ service }) => service && storedText(service),
      // Without a price there is no second line. With one, the word for paid is added as soon as a
      // sale is linked to the appointment.
      sub: ({ price, sale_id }) =>
        price > 0 && `${money(price)}${sale_id ? ` · ${t('trades.appointments.paid')}` : ''}`,
      phone: 'bare',
    },
    {
      title: t('trades.appointments.with'),
      field: 'staff_name',
      sub: ({ branch_name }) => severalBranches && branch_name,
    },
    { title: t('trades.appointments.status'), field: 'status', as: 'status', phone: 'bare' },
    ...customColumns,
    { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
  ];
  // Applied after the list is complete so that the custom columns are covered too. Appointments
  // that were called off are muted across the whole row. The tone comes last in the spread and
  // would replace one that a column sets itself.
  return columns.map((column) => ({ ...column, tone: ({ status }) => isCalledOff(status) && 'muted' }));
}

/**
 * Gives back a function that works out the buttons for one row, since hooks can't be called per
 * row. Steps that don't apply are false entries. A booked one can be changed, cancelled, marked as
 * not shown up or as arrived; an arrived one can be marked as done, and cancelled while unpaid; a
 * done one with a price and no sale can be charged.
 */
function useRowActions(
  showDetails: (id: number) => void,
  change: (booking: DiaryAppointment) => void,
): (booking: DiaryAppointment) => (Action | false)[] {
  const { t } = useT();
  const navigate = useNavigate();
  const { attempt } = useAttempt();
  const mayCharge = useApp((app) => app.can('sale.create'));
  // The details button appears only if the form for appointments has at least one field. While the
  // form is loading there is no data, so the button stays away.
  const hasDetails = Boolean(useQuery('customFields.form', { module: 'appointments' }).data?.length);

  return (booking) => {
    const { id, appointment_no: ref, customer_name, status, price, sale_id } = booking;
    // The next step's button takes the place of the one that was pressed, so a double click must count once.
    const step = (label: string, act: () => unknown): Action => ({
      label,
      ariaLabel: `${label}: ${customer_name}`,
      onClick: singlePress(act),
    });
    // A step that changes only the status. The label serves as button text and, with the
    // customer's name, as the spoken one, which tells apart equal buttons on different rows.
    const move = (label: string, to: AppointmentStatus) =>
      step(label, () =>
        attempt(() => call('appointments.setStatus', { id, status: to }), {
          failed: t('trades.update_failed'),
        }),
      );
    return [
      hasDetails && {
        label: t('trades.more_details'),
        ariaLabel: t('trades.details_of', { ref }),
        icon: ListChecks,
        iconOnly: true,
        onClick: () => showDetails(id),
      },
      // A fitting is moved on its order.
      (status === 'booked' || !(sale_id || isCalledOff(status))) &&
        !booking.reference_type &&
        step(t('trades.appointments.change'), () => change(booking)),
      (status === 'booked' || (status === 'arrived' && !sale_id)) &&
        move(t('common.actions.cancel'), 'cancelled'),
      status === 'booked' && move(t('trades.appointments.no_show'), 'no_show'),
      status === 'booked' && { ...move(t('trades.appointments.arrived'), 'arrived'), primary: true },
      status === 'arrived' && { ...move(t('trades.appointments.done'), 'done'), primary: true },
      mayCharge &&
        status === 'done' &&
        price > 0 &&
        !sale_id && {
          ...step(t('common.charge_at_till'), () => navigate(chargeAtTillPath('appointment', id, 'charge'))),
          icon: Receipt,
          primary: true,
        },
    ];
  };
}

/**
 * Shows and saves the custom fields of one appointment. The panel finds the record by its uuid,
 * while saving goes by the id. The time of the last update serves as the refresh key, so it
 * differs after the record has changed. A cancelled appointment can be read but not edited.
 */
function DetailsDialog({ booking, onClose }: { booking: DiaryAppointment; onClose: () => void }) {
  return (
    <Modal size="sm" title={`${booking.customer_name} · ${booking.appointment_no}`} onClose={onClose}>
      <Stack>
        <CustomFieldsPanel
          module="appointments"
          recordKey={booking.uuid}
          refreshKey={booking.updated_at}
          editable={booking.status !== 'cancelled'}
          save={(custom_fields) => call('appointments.saveDetails', { id: booking.id, custom_fields })}
        />
        <RecordStamp record={booking} />
      </Stack>
    </Modal>
  );
}
