/*
 * Books a new appointment or changes a stored one in the same form. Picking a customer or a
 * service fills in the id behind the typed name, and typing can take that id away again, so the
 * form tells a known record from free text. A hook keeps the price in step with the customer while
 * nobody has changed it by hand. Saving first tries to match a typed service to a known one, then
 * sends the booking through the approval step. Only a new booking reports its slot back to the
 * page.
 */
import { type FormEvent, useEffect, useRef } from 'react';
import type { DiaryAppointment } from '../../../main/services/appointments/records.ts';
import { fold } from '../../../shared/fold.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { BranchField } from '../../features/staff/index.ts';
import {
  DateField,
  Field,
  FormDialog,
  FormGrid,
  type FormState,
  MoneyField,
  minorUnits,
  NumberField,
  SelectField,
  TextField,
  TimeField,
  Typeahead,
  type TypedAmount,
  useDebounced,
  useForm,
} from '../../kit/index.ts';

/** What stays filled in from one booking to the next. */
type Slot = { time: string; minutes: string; staff_user_id: number | null };

/**
 * Where the page starts before anything is booked. Minutes are text here, as the number field
 * holds them, and become a number on saving. A null staff member means anyone.
 */
export const USUAL_SLOT: Slot = { time: '10:00', minutes: '30', staff_user_id: null };

/**
 * The form's values. A null `customer_id` or `product_id` means that the name beside it is free
 * text and was not picked from a list. A null price means the field is empty, which is not the
 * same as a price of 0.
 */
type Booking = Slot & {
  day: string;
  name: string;
  customer_id: number | null;
  phone: string;
  service: string;
  product_id: number | null;
  price: TypedAmount;
  branch_id: number | null;
};

type Props = {
  day: string;
  slot: Slot;
  /** One that is changed, in place of a new one. Once the customer has come, its time stays. */
  stored?: DiaryAppointment;
  /**
   * Called after a new booking is saved, not after a change, so correcting an old appointment
   * doesn't alter what the next one starts with.
   */
  onBooked: (slot: Slot) => void;
  onClose: () => void;
};

/**
 * With `stored` the fields start from that appointment, otherwise from the slot and the day on
 * view. The day can be edited only for a stored one that is still booked; a new one takes the day
 * of the page. Fields that are hidden keep their initial values and are still sent.
 */
export function BookingDialog({ day, slot, stored, onBooked, onClose }: Props) {
  const { t } = useT();
  const people = useApp((app) => app.users) ?? [];
  const staff = people.map(({ id, full_name }) => ({ value: id, label: full_name }));
  // Whoever it was booked with may have left.
  if (stored?.staff_user_id && !staff.some(({ value }) => value === stored.staff_user_id))
    staff.push({ value: stored.staff_user_id, label: stored.staff_name ?? '—' });
  const customFields = useCustomFields('appointments', stored?.uuid ?? null);
  const { withApproval, dialog } = useApproval();
  // The draft name contains the id, so unsaved input for one appointment is kept apart from that
  // of another and from a new one: 'appointment 12' against 'appointment new'.
  const form = useForm({
    draft: `appointment ${stored?.id ?? 'new'}`,
    initial: {
      ...(stored
        ? {
            time: stored.starts_at.slice(11, 16),
            minutes: String(stored.duration_minutes),
            staff_user_id: stored.staff_user_id,
          }
        : slot),
      day,
      name: stored?.customer_name ?? '',
      customer_id: stored?.customer_id ?? null,
      phone: stored?.phone ?? '',
      service: stored?.service ?? '',
      product_id: stored?.product_id ?? null,
      price: stored?.price ?? null,
      branch_id: stored?.branch_id ?? null,
    } as Booking,
    customFields,
    // What isn't taken out by name stays in `on`, from which only the day is used.
    async save({
      name,
      customer_id,
      phone,
      service,
      product_id,
      price,
      time,
      minutes,
      staff_user_id,
      branch_id,
      ...on
    }) {
      // Only words that are new and not picked are looked up. If someone changes just the phone
      // number of an appointment with a free-text service, that service stays as it was and isn't
      // tied to a product on the way.
      const isNew = !product_id && service !== stored?.service;
      const meant = isNew ? await serviceNamed(service, customer_id) : undefined;
      // A match from the lookup supplies the name and the id, but not the price: an empty price
      // field is sent as null. Day and time are joined as text, so '2025-03-04' and '10:30' give
      // '2025-03-04T10:30:00'. Minutes that read as 0 become 30.
      const booking = {
        id: stored?.id,
        note: stored?.note,
        customer_id,
        customer_name: name,
        phone: phone || null,
        service: meant?.name ?? service,
        product_id: product_id ?? meant?.id,
        price: price === null ? null : minorUnits(price),
        staff_user_id,
        branch_id,
        starts_at: `${on.day}T${time}:00`,
        duration_minutes: readNumber(minutes) || 30,
        custom_fields: customFields.payload(),
      };
      // The request is wrapped in a function so that it can carry the approval it is given. If it
      // fails, the lines below don't run and the slot isn't passed on.
      await withApproval((authorized_by) => call('appointments.save', { ...booking, authorized_by }));
      if (!stored) onBooked({ time, minutes, staff_user_id });
      return { name: name.trim(), time };
    },
    done: (booked) => t('trades.appointments.booked', booked),
    failed: t('trades.appointments.book_failed'),
    onClose,
  });
  // Must be called on every render, as it is a hook. It writes to the form by itself, so a price
  // can change without anyone touching the price field.
  useUsualPrice(form);

  return (
    <>
      <FormDialog
        form={form}
        title={
          stored
            ? t('trades.appointments.change_title', { name: stored.customer_name })
            : t('trades.appointments.book_for', { day: date(day) })
        }
        saveLabel={t(stored ? 'common.actions.save' : 'trades.appointments.book')}
        canSave={form.values.name.trim() !== '' && form.values.service.trim() !== ''}
      >
        <FormGrid>
          <CustomerField form={form} bookedName={stored?.customer_name} />
          <TextField
            {...form.field('phone')}
            type="tel"
            maxLength={60}
            label={t('trades.appointments.phone')}
          />
          <ServiceField form={form} />
          <MoneyField
            {...form.field('price')}
            label={t('trades.appointments.price')}
            hint={t('trades.appointments.price_hint')}
          />
          {stored?.status === 'booked' && (
            <DateField {...form.field('day')} required label={t('trades.appointments.day')} />
          )}
          {(!stored || stored.status === 'booked') && (
            <>
              <TimeField {...form.field('time')} required label={t('trades.appointments.time')} />
              <NumberField {...form.field('minutes')} whole label={t('trades.appointments.minutes_label')} />
            </>
          )}
        </FormGrid>
        {staff.length > 0 && (
          <SelectField
            {...form.field('staff_user_id')}
            label={t('trades.appointments.with')}
            hint={t('trades.appointments.with_hint')}
            options={[{ value: null, label: t('trades.appointments.anyone') }, ...staff]}
          />
        )}
        <BranchField {...form.field('branch_id')} />
        <CustomFields state={customFields} />
      </FormDialog>
      {dialog}
    </>
  );
}

/** Who types the whole name of a service means that one. Booked without its price, it would never be charged. */
async function serviceNamed(service: string, customer_id: number | null) {
  // Finds the one service whose folded name equals the folded text. Finding none, or several of
  // the same name, gives undefined, and the booking then keeps the typed words without a product.
  // The customer goes along in the search as well.
  const search = service.trim();
  const found = await call('appointments.services', { search, limit: 100, customer_id });
  const named = found.filter(({ name }) => fold(name) === fold(search));
  return named.length === 1 ? named[0] : undefined;
}

/**
 * A customer's group may have prices of its own. When the customer changes, the usual price of the picked service changes
 * with them, and a price that somebody agreed on stays.
 */
function useUsualPrice({ values, set }: FormState<Booking>): void {
  // Suppose a service is picked at 5000 and the customer's own price is 4000. The first known
  // usual price, 5000, is only remembered. When 4000 arrives, the field still holds 5000, so it
  // becomes 4000. Had someone typed 4500, it would differ from the remembered price and stay.
  const { product_id: id, customer_id, price } = values;
  const picked = useQuery(
    'appointments.services',
    { id, customer_id },
    { enabled: id !== null, live: false },
  );
  // Undefined until the picked service is among the loaded rows, and also when nothing is picked.
  const usual = picked.data?.find((service) => service.id === id)?.selling_price;
  const previous = useRef<number>(undefined);
  // There is no dependency list, so this runs after each render. The check on the next line ends
  // it when nothing is new, which also stops the loop that setting the price would start.
  useEffect(() => {
    // While a new price is loading, the remembered one must stay, because the field is compared
    // with it once the answer comes. An empty field isn't filled either: null is left alone.
    if (usual === undefined || usual === previous.current) return;
    if (price !== null && price === previous.current) set({ price: usual });
    previous.current = usual;
  });
}

/**
 * As a minimum number of characters this can't be reached by any text, so the suggestions stay
 * shut.
 */
const CLOSED = Number.POSITIVE_INFINITY;

/** A name that is typed and not picked is booked without a customer. */
function CustomerField({ form, bookedName }: { form: FormState<Booking>; bookedName?: string }) {
  // Typing clears the customer's id, so a name that was edited never keeps the id of the person
  // picked before. Picking sets both, and takes over the customer's phone number unless there is
  // none, in which case the typed number stays. The list is shut once somebody is picked, and also
  // while the name is still the one the appointment was booked under. The walk-in customer is left
  // out of the results.
  const { t } = useT();
  const { name, customer_id, phone } = form.values;
  // The search lags behind the typing. Until the two agree, the field counts as loading, so
  // results for older text don't pass for the final answer.
  const q = useDebounced(name.trim());
  const found = useQuery(
    'customers.search',
    { q, limit: 8 },
    { enabled: q !== '' && !customer_id, keepPrevious: true },
  );
  return (
    <Field name="name" required label={t('trades.customer')}>
      <Typeahead
        autoFocus
        value={name}
        minChars={customer_id || name === bookedName ? CLOSED : 1}
        onChange={(typed) => form.set({ name: typed, customer_id: null })}
        results={found.data?.filter(({ is_walk_in }) => !is_walk_in)}
        loading={found.loading || q !== name.trim()}
        itemKey={({ id }) => id}
        renderItem={(customer) => dotted(customer.name, customer.phone)}
        emptyText={t('trades.appointments.new_customer_hint')}
        onPick={(customer) =>
          form.set({ name: customer.name, customer_id: customer.id, phone: customer.phone ?? phone })
        }
      />
    </Field>
  );
}

/** A picked service may be given other words. Who empties the field, or types over all of it, wants another one. */
function ServiceField({ form }: { form: FormState<Booking> }) {
  // While a product is picked, the search is off and the list is shut, so its wording can be
  // extended freely: 'Haircut' may become 'Haircut with wash' and keep its product and price.
  const { t } = useT();
  const { service, product_id, customer_id } = form.values;
  const search = useDebounced(service.trim());
  const found = useQuery(
    'appointments.services',
    { search, limit: 12, customer_id },
    { enabled: !product_id, keepPrevious: true },
  );
  // With services on hand the list can open before anything is typed. Without them it waits for
  // the first character.
  const hasServices = Boolean(found.data?.length);
  // The price goes along with the product, because it belonged to that service. Does nothing when
  // no product is picked, so a price typed for a free-text service is kept.
  const forgetPicked = () => product_id && form.set({ product_id: null, price: null });
  // Also what is pasted over the old one.
  function forgetReplaced({ target }: FormEvent) {
    // The event comes up from the input inside the div, before the text changes. The selection and
    // the value are therefore still the old ones, and show whether all of the text is about to be
    // replaced.
    const { selectionStart, selectionEnd, value } = target as HTMLInputElement;
    if (selectionStart === 0 && selectionEnd === value.length) forgetPicked();
  }
  return (
    <Field name="service" required label={t('trades.appointments.for')}>
      <div onBeforeInput={forgetReplaced}>
        <Typeahead
          value={service}
          minChars={product_id ? CLOSED : hasServices ? 0 : 1}
          placeholder={t('trades.appointments.for_placeholder')}
          onChange={(typed) => {
            form.set({ service: typed });
            // One character or none left means that the old name is gone. This covers deleting
            // step by step, which never selects the whole text and so isn't caught before the
            // input.
            if (typed.trim().length < 2) forgetPicked();
          }}
          results={found.data ?? undefined}
          loading={found.loading || search !== service.trim()}
          itemKey={({ id }) => id}
          renderItem={({ name, selling_price }) => `${name} · ${money(selling_price)}`}
          emptyText={t('trades.appointments.own_service_hint')}
          onPick={({ id, name, selling_price }) =>
            form.set({ service: name, product_id: id, price: selling_price })
          }
        />
      </div>
    </Field>
  );
}
