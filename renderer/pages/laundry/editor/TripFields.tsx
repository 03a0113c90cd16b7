/*
 * Shows how the garments arrive and how they go back, with address, time and fee for each trip the
 * shop makes. The two choices are read from the ticket draft, and `fieldsOf` draws the same three
 * inputs for either direction. The component keeps no state of its own: each input writes straight
 * into the form it was given.
 */
import type { LaundrySettings } from '../../../../shared/laundry/pricing.ts';
import { INTAKES, RETURN_MODES } from '../../../../shared/laundry/stages.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Columns,
  DateTimeField,
  Field,
  type FormState,
  MoneyField,
  Segmented,
  Stack,
  TextField,
} from '../../../kit/index.ts';
import type { TicketDraft } from './ticketDraft.ts';

/** How the garments come in and go back. */
export function TripFields({ form, settings }: { form: FormState<TicketDraft>; settings: LaundrySettings }) {
  const { t } = useT();
  // The extra inputs depend on these two flags. Hiding them does not clear them, so an address is
  // back when the choice is switched back; `termsPayload` leaves out the values of a trip that is
  // not chosen.
  const [pickup, delivery] = [form.values.intake === 'pickup', form.values.return_mode === 'delivery'];

  // Field names, labels and the usual fee are all built from `trip`, so the draft and the settings
  // must keep the `pickup_` and `delivery_` prefixes alike.
  const fieldsOf = (trip: 'pickup' | 'delivery') => (
    <>
      <TextField
        {...form.field(`${trip}_address`)}
        label={t(`trades.laundry.${trip}_address`)}
        maxLength={300}
        required
      />
      <DateTimeField {...form.field(`${trip}_at`)} label={t('trades.laundry.when')} />
      <MoneyField
        {...form.field(`${trip}_fee`)}
        label={t(`trades.laundry.${trip}_fee`)}
        hint={t('trades.laundry.usual_fee', { amount: money(settings[`${trip}_fee`]) })}
      />
    </>
  );

  // One phone number serves both trips. The customer's own number is just a placeholder: it is not
  // in the draft and is not sent from here.
  return (
    <>
      <Columns least={300} className="laundry-cards">
        <Stack>
          <Field label={t('trades.laundry.coming_in')}>
            <Segmented
              {...form.field('intake')}
              options={INTAKES.map((value) => ({ value, label: t(`trades.laundry.intake.${value}`) }))}
            />
          </Field>
          {pickup && fieldsOf('pickup')}
        </Stack>
        <Stack>
          <Field label={t('trades.laundry.going_back')}>
            <Segmented
              {...form.field('return_mode')}
              options={RETURN_MODES.map((value) => ({ value, label: t(`trades.laundry.return.${value}`) }))}
            />
          </Field>
          {delivery && fieldsOf('delivery')}
        </Stack>
      </Columns>
      {(pickup || delivery) && (
        <TextField
          {...form.field('contact_phone')}
          type="tel"
          label={t('trades.laundry.contact_phone')}
          placeholder={form.values.customer?.phone ?? undefined}
          maxLength={40}
        />
      )}
    </>
  );
}
