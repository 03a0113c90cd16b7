/*
 * Edits the notification settings: a switch for each kind of event, the e-mail and WhatsApp
 * recipients, and two waiting times in minutes. The settings are stored nested by channel, so they
 * are flattened into form fields at the start and put back into their nested shape on save. The
 * list of events comes from the parent, while the choices made for them come from the settings.
 */
import type { EventKindInfo } from '../../../main/services/cycle/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard, SettingsForm, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import { Columns, NumberField, Toggle, ToggleField } from '../../kit/index.ts';
import { RecipientList } from './RecipientList.tsx';

/** Which events alert the staff, and who gets them by e-mail and WhatsApp. Both cards are saved together. */
export function AlertCards({ events }: { events: readonly EventKindInfo[] }) {
  const { t, tk } = useT();
  // Takes the two channels out, so the rest holds the event choices and the two times.
  const { email, whatsapp, ...stored } = useSettings().notifications;
  // The recipient lists are copied, so the form has arrays of its own and does not share those of
  // the settings. The times become text because their number fields work with what is typed.
  const form = useSettingsForm({
    initial: {
      events: stored.events,
      send_email: email.enabled,
      recipients: [...email.recipients],
      send_whatsapp: whatsapp.enabled,
      numbers: [...whatsapp.numbers],
      retry_minutes: String(stored.retry_minutes),
      dedupe_minutes: String(stored.dedupe_minutes),
    },
    // Both channels are sent even when switched off, along with their lists. Hiding a list
    // therefore does not empty it, and it is back when the channel is switched on again. A time
    // that cannot be read as a number goes out as 0.
    patch: (values) => ({
      notifications: {
        events: values.events,
        email: { enabled: values.send_email, recipients: values.recipients },
        whatsapp: { enabled: values.send_whatsapp, numbers: values.numbers },
        retry_minutes: readNumber(values.retry_minutes) ?? 0,
        dedupe_minutes: readNumber(values.dedupe_minutes) ?? 0,
      },
    }),
    done: t('settings.notifications.saved'),
  });
  // An event without a stored choice follows its default, and switching it adds an entry for that
  // event alone. An event whose default is on thus stays on until someone turns it off, after
  // which the stored false wins over the default.
  const { values } = form;

  return (
    <SettingsForm form={form}>
      <SettingsCard
        title={t('settings.notifications.events_title')}
        description={t('settings.notifications.events_description')}
        form={form}
      >
        {events.map(({ key, label, description, default_enabled }) => (
          <Toggle
            key={key}
            label={tk(`notifications.event.${key}`, undefined, label)}
            hint={tk(`notifications.event.${key}_hint`, { percent: percentIn(description) }, description)}
            checked={values.events[key] ?? default_enabled}
            onChange={(on) => form.set({ events: { ...values.events, [key]: on } })}
          />
        ))}
      </SettingsCard>
      <SettingsCard
        title={t('settings.notifications.who_title')}
        description={t('settings.notifications.who_description')}
        form={form}
      >
        <ToggleField {...form.field('send_email')} label={t('settings.notifications.send_email')} />
        {values.send_email && (
          <RecipientList
            {...form.field('recipients')}
            kind="email"
            label={t('settings.notifications.email_addresses')}
          />
        )}
        <ToggleField {...form.field('send_whatsapp')} label={t('settings.notifications.send_whatsapp')} />
        {values.send_whatsapp && (
          <RecipientList
            {...form.field('numbers')}
            kind="number"
            label={t('settings.notifications.whatsapp_numbers')}
          />
        )}
        <Columns>
          <NumberField
            {...form.field('retry_minutes')}
            label={t('settings.notifications.retry_every')}
            hint={t('settings.notifications.retry_every_hint')}
            required
            whole
            min={1}
            max={1440}
          />
          <NumberField
            {...form.field('dedupe_minutes')}
            label={t('settings.notifications.dedupe')}
            hint={t('settings.notifications.dedupe_hint')}
            whole
            min={0}
            max={10_080}
          />
        </Columns>
      </SettingsCard>
    </SettingsForm>
  );
}

/** The threshold of a large discount comes in the event's English description. */
function percentIn(description: string): string {
  // Takes the first number directly followed by a percent sign, with or without decimals:
  // "Discount above 12.5% given" yields 12.5. The number is handed to the translated hint, so the
  // threshold shown there follows the description and is not written into each translation.
  return /(\d+(?:\.\d+)?)%/.exec(description)?.[1] ?? '';
}
