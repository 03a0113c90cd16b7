/*
 * Shows the drawer in which a laundry ticket is created or changed. The outer component loads
 * services, garments, prices and settings, and mounts the form once all four are there. The form
 * keeps a draft made by `draftOf`; the garment box and the trip fields write into that same draft.
 * On each render the draft is turned into terms and lines for the totals, and saving builds its
 * request with the same `termsPayload`. Items that did not change are left out of an update, and a
 * ticket past the editable stages keeps its items but can still get new terms.
 */
import type { TicketDetail } from '../../../../main/services/laundry/records.ts';
import { lineTotal, ticketTotals } from '../../../../shared/laundry/pricing.ts';
import { EDITABLE } from '../../../../shared/laundry/stages.ts';
import { call } from '../../../core/calls.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useApproval } from '../../../features/authorization/index.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { negativeAmounts, useBookingEnd, WorkCustomerField } from '../../../features/tradeWork/index.ts';
import {
  DateTimeField,
  ErrorState,
  Field,
  FormDrawer,
  FormGrid,
  LineItems,
  Modal,
  MoneyField,
  minorUnits,
  Notice,
  Section,
  TextareaField,
  ToggleField,
  Totals,
  useForm,
} from '../../../kit/index.ts';
import { ItemDescription, priceRows } from '../labels.tsx';
import { GarmentEntry } from './GarmentEntry.tsx';
import { TripFields } from './TripFields.tsx';
import { draftOf, itemsPayload, type PriceList, termsPayload } from './ticketDraft.ts';

type Props = {
  /** The ticket to change; none for a new one. */
  ticket?: TicketDetail;
  /**
   * Closing without a new ticket passes no id.
   */
  onClose: (createdId?: number) => void;
};

export function TicketEditor(props: Props) {
  const { t } = useT();
  const services = useQuery('laundry.services', {});
  const garments = useQuery('laundry.garments', {});
  const prices = useQuery('laundry.prices');
  const settings = useQuery('laundry.settings');
  // The form prices garments and works out totals from its first render on, so it needs all four
  // answers. Once they are there, an error in one of the queries no longer takes the form away.
  if (services.data && garments.data && prices.data && settings.data) {
    const list = {
      services: services.data,
      garments: garments.data,
      prices: prices.data,
      settings: settings.data,
    };
    return <TicketForm {...props} list={list} />;
  }
  // Without an error the queries are still loading and nothing is drawn. Otherwise the first
  // failed query gives the message, and the retry refreshes that one.
  const failed = [services, garments, prices, settings].find(({ error }) => error);
  if (!failed) return null;
  return (
    <Modal title={t('trades.laundry.col.ticket')} onClose={() => props.onClose()}>
      <ErrorState message={failed.error} onRetry={failed.refresh} />
    </Modal>
  );
}

function TicketForm({ ticket, list, onClose }: Props & { list: PriceList }) {
  const { t } = useT();
  const { settings } = list;
  // Custom fields belong to creating here: the last argument is true just for a new ticket, and
  // the fields are drawn and sent in that case alone.
  const customFields = useCustomFields('laundry_tickets', null, !ticket);
  const { withApproval, dialog } = useApproval();
  const bookingEnd = useBookingEnd('laundry_ticket', onClose);
  // A new ticket is never locked. For a stored one the status decides, and a locked ticket shows
  // its lines without a way to change them.
  const locked = ticket !== undefined && !EDITABLE.includes(ticket.status);

  // The draft name keeps tickets apart: ticket 12 uses `laundry ticket 12`, a new one `laundry
  // ticket new`.
  const form = useForm({
    draft: `laundry ticket ${ticket?.id ?? 'new'}`,
    // Followed, so that what somebody else changed meanwhile is not written back.
    initial: draftOf(ticket),
    // A garment described but not yet added stops the save, since it would otherwise be lost
    // silently. This comes before the test for an empty ticket, so somebody who filled in the box
    // and forgot the button is told about the button. Service, quantity or notes alone do not
    // count as a garment.
    check: ({ items, entry, discount, deposit, pickup_fee, delivery_fee }) => ({
      ...negativeAmounts({ discount, deposit, pickup_fee, delivery_fee }),
      items:
        !locked && (entry.garment_type_id || entry.garment_name.trim())
          ? t('trades.laundry.entry_not_added')
          : items.length === 0 && t('errors.laundry.add_least_one_garment'),
    }),
    // Terms and items are built before approval is asked for, so the request carries the values as
    // they were when saving began. `sameItems` is declared further down, which works because this
    // runs after the render has finished.
    save(values): Promise<TicketDetail> {
      const terms = termsPayload(values, ticket);
      const items = itemsPayload(values.items, settings);
      return withApproval((authorized_by) => {
        if (ticket) {
          // Undefined means the items are not part of the change. That holds for a locked ticket
          // as well, because `sameItems` is true there.
          const changed = sameItems ? undefined : items;
          return call('laundry.update', { ...terms, id: ticket.id, items: changed, authorized_by });
        }
        // Customer and deposit go out with a new ticket only; an update sends neither, and the
        // drawer hides both fields for it.
        const booking = { customer_id: values.customer!.id, deposit: minorUnits(values.deposit) };
        const custom_fields = customFields.payload();
        return call('laundry.create', { ...terms, ...booking, items, custom_fields, authorized_by });
      });
    },
    done: ({ ticket_no }) => t(ticket ? 'trades.laundry.updated' : 'trades.laundry.created', { ticket_no }),
    failed: t(ticket ? 'trades.laundry.update_failed' : 'trades.laundry.create_failed'),
    ...(ticket ? { onClose } : { ...bookingEnd, customFields }),
  });

  /** The time that was promised no longer holds, unless somebody has just typed another. */
  function setExpress(express: boolean) {
    // With a stored ticket that is not express and is due at 17:00, switching express on empties
    // the time, and switching it off again brings 17:00 back. If 15:00 was typed in between, it
    // differs from the stored time and survives both switches.
    const stored = draftOf(ticket);
    const { expected_at } = form.values;
    const worksOut = express === stored.express ? stored.expected_at : '';
    const typed = expected_at !== '' && expected_at !== stored.expected_at;
    form.set({ express, expected_at: typed ? expected_at : worksOut });
  }

  // Compares the text of both lists, so order and every property count. For a new ticket the right
  // side is undefined, which equals no text, and the result is false.
  const sameItems: boolean = locked || JSON.stringify(form.values.items) === JSON.stringify(ticket?.items);
  // Unchanged lines are read from the ticket itself, so a locked ticket shows its stored items
  // whatever the draft holds.
  const lines = sameItems ? (ticket?.items ?? []) : form.values.items;
  // Uses the same terms as the request, so fees and discount are counted as they will be sent. The
  // total also appears on the save button and in the deposit hint.
  const totals = ticketTotals(lines, termsPayload(form.values, ticket), settings, ticket);
  const amount = money(totals.total);

  return (
    <>
      <FormDrawer
        form={form}
        widthPx={820}
        title={
          ticket
            ? t('trades.laundry.edit_title', { ticket_no: ticket.ticket_no })
            : t('trades.laundry.new_title')
        }
        saveLabel={t(ticket ? 'trades.laundry.save_changes' : 'trades.laundry.create', { amount })}
      >
        {!ticket && <WorkCustomerField {...form.field('customer')} />}
        <Section title={t('trades.laundry.garments')}>
          {locked && <Notice>{t('trades.laundry.items_locked')}</Notice>}
          {lines.length > 0 && (
            <LineItems
              label={t('trades.laundry.garments')}
              lines={lines}
              onChange={locked ? undefined : (items) => form.set({ items })}
              lineKey={(line) => line.id}
              lineName={(line) => line.garment_name}
              columns={[
                { header: t('trades.laundry.garment'), cell: (line) => <ItemDescription item={line} /> },
                { header: t('trades.qty'), width: 60, numeric: true, cell: (line) => number(line.quantity) },
                {
                  header: t('trades.services.price'),
                  width: 110,
                  numeric: true,
                  // Starch is already part of this price, so it needs no row of its own.
                  cell: (line) => money(line.unit_price),
                },
                {
                  header: t('trades.total'),
                  width: 110,
                  numeric: true,
                  cell: (line) => money(lineTotal(line)),
                },
              ]}
            />
          )}
          {!locked && (
            <Field name="items" group>
              <GarmentEntry form={form} list={list} />
            </Field>
          )}
        </Section>
        <TripFields form={form} settings={settings} />
        <ToggleField
          {...form.field('express')}
          onChange={setExpress}
          label={t('trades.laundry.express')}
          hint={t('trades.laundry.express_hint', {
            percent: settings.express_surcharge_percent,
            hours: settings.express_hours,
          })}
        />
        <FormGrid>
          <DateTimeField
            {...form.field('expected_at')}
            label={t('trades.laundry.ready_by')}
            hint={t('trades.laundry.ready_by_hint')}
          />
          <TextareaField
            {...form.field('special_instructions')}
            label={t('trades.laundry.instructions')}
            rows={2}
            maxLength={1000}
          />
          <MoneyField {...form.field('discount')} label={t('trades.discount')} />
          {!ticket && (
            <MoneyField
              {...form.field('deposit')}
              label={t('trades.laundry.deposit_requested')}
              hint={t('trades.laundry.deposit_requested_hint', { amount })}
            />
          )}
        </FormGrid>
        {!ticket && <CustomFields state={customFields} />}
        <Totals rows={priceRows({ t }, totals)} />
      </FormDrawer>
      {dialog}
    </>
  );
}
