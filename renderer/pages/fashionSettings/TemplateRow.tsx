/*
 * Edits a single reminder template: whether it is on, its subject, its body and, where it applies,
 * its offset in minutes. The template's stored values become form values, the check refuses an
 * empty body, and the save turns them back and sends them under the template's id. A hidden row
 * keeps its form, so unsaved text survives while the parent shows other rows. The save button
 * appears once something has changed.
 */
import type { ReminderTemplate } from '../../../main/services/atelier/reminders/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useStartingText } from '../../features/settings/index.ts';
import {
  Form,
  FormGrid,
  NumberField,
  Row,
  SaveButton,
  Tag,
  TextareaField,
  TextField,
  ToggleField,
  useForm,
} from '../../kit/index.ts';

/**
 * Counted in minutes, like the offset it limits: 60 days of 24 hours of 60 minutes make 86,400. It
 * bounds the field in both directions, so negative offsets are accepted.
 */
const SIXTY_DAYS = 86_400;

/**
 * Any channel other than email and sms is named WhatsApp, so a further channel would need a case
 * of its own here. Only the email name is translated; the other two are the same in every
 * language.
 */
export function channelName({ t }: Translator, channel: string): string {
  if (channel === 'email') return t('settings.fashion_reminders.channel_email');
  return channel === 'sms' ? 'SMS' : 'WhatsApp';
}

/** One reminder on one channel. It saves by itself. */
export function TemplateRow({ template, hidden }: { template: ReminderTemplate; hidden: boolean }) {
  const words = useT();
  const { t, tk } = words;
  const { id, key, channel } = template;
  // The template's own label is handed over as the fallback for a key without a translation, and
  // the timing below works alike.
  const name = tk(`settings.fashion_reminders.template.${key}`, undefined, template.label);
  const timing = tk(`settings.fashion_reminders.timing.${key}`, undefined, template.timing);
  // Decides whether the minutes can be edited. A non-zero offset is enough; with an offset of 0
  // the timing text has to mention minutes, so a template deliberately set to 0 keeps its field.
  // The test reads the template's own text and not the translated timing, which would make the
  // outcome depend on the reader's language.
  const isTimed = template.offset_minutes !== 0 || /minutes/i.test(template.timing);
  const form = useForm({
    initial: {
      enabled: template.enabled === 1,
      subject: template.subject ?? '',
      body: template.body,
      minutes: String(template.offset_minutes),
    },
    // Yields false when the body is in order and the error text when it is empty or just spaces.
    // The subject is not checked and may stay empty.
    check: ({ body }) => ({
      body: body.trim() === '' && t('errors.fashion_reminders.message_needs_some_words'),
    }),
    // Minutes is split off because the call expects it as a number under another name. For a
    // template without timing the spread of false adds nothing, so offset_minutes is left out of
    // the call entirely. For a timed one, text that yields no number is sent as 0.
    save: ({ minutes, ...values }) =>
      call('atelier.saveReminder', {
        id,
        ...values,
        ...(isTimed && { offset_minutes: readNumber(minutes) ?? 0 }),
      }),
    done: t('settings.fashion_reminders.toast.saved', { name }),
    failed: t('common.toast.could_not_save'),
  });
  const subject = useStartingText(form.field('subject'));
  // The length shown for SMS is counted from this value, which is the template as written. A
  // placeholder counts with its braces, so {name} adds 6 whatever the client is called, and the
  // message sent may be longer or shorter.
  const body = useStartingText(form.field('body'));
  return (
    <section
      className="reminder-template"
      hidden={hidden}
      aria-label={`${name}, ${channelName(words, channel)}`}
    >
      <Form form={form}>
        <Row className="reminder-heading">
          <h3>{name}</h3>
          {template.audience === 'owner' && <Tag tone="accent">{channelName(words, channel)}</Tag>}
          {timing && <Tag>{timing}</Tag>}
          <ToggleField
            {...form.field('enabled')}
            label={t(
              form.values.enabled ? 'settings.fashion_reminders.on' : 'settings.fashion_reminders.off',
            )}
          />
        </Row>
        <FormGrid>
          <TextField
            {...subject}
            label={t(
              channel === 'sms'
                ? 'settings.fashion_reminders.opening_words'
                : 'settings.fashion_reminders.subject',
            )}
            maxLength={200}
            dir="auto"
          />
          {isTimed && (
            <NumberField
              {...form.field('minutes')}
              label={t('settings.fashion_reminders.minutes')}
              hint={t('settings.fashion_reminders.minutes_hint')}
              whole
              min={-SIXTY_DAYS}
              max={SIXTY_DAYS}
            />
          )}
        </FormGrid>
        <TextareaField
          {...body}
          label={t('settings.fashion_reminders.message')}
          hint={
            channel === 'sms'
              ? t('settings.fashion_reminders.sms_length', { count: body.value.length })
              : undefined
          }
          rows={3}
          maxLength={1000}
          dir="auto"
        />
        {form.changed && (
          <Row>
            <SaveButton form={form} />
          </Row>
        )}
      </Form>
    </section>
  );
}
