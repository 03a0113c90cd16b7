/*
 * Shows the reminder templates for one audience and channel at a time, followed by a preview of
 * the digest and a form for sending a message to a tier of clients. The two selectors at the top
 * merely decide which template rows are visible; all rows stay mounted, and each saves through its
 * own form. The digest and the broadcast have their own query or form and do not depend on the
 * selected audience or channel.
 */
import { Send } from 'lucide-react';
import { useState } from 'react';
import { CHANNELS, type ReminderChannel } from '../../../shared/fashion/reminders.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Form,
  FormGrid,
  Loaded,
  Row,
  SaveButton,
  Segmented,
  SelectField,
  TextareaField,
  useForm,
} from '../../kit/index.ts';
import { channelName, TemplateRow } from './TemplateRow.tsx';
import './fashionSettings.css';

/**
 * The order here is the order of the buttons. A value added here also needs an entry in
 * PLACEHOLDERS and a translation under settings.fashion_reminders.audience, because both are
 * looked up by it.
 */
const AUDIENCES = ['client', 'staff', 'owner'] as const;

/**
 * Text shown to the person writing a template, listing the words in braces that suit the selected
 * audience. Nothing here fills them in or checks a template against them.
 */
const PLACEHOLDERS = {
  client:
    '{house} {name} {order_no} {total} {paid} {balance} {due} {stage} {occasion} {fitting_at} {fitting_time} {ready_on} {storage_note} {days_left} {profile} {version} {preorder_no} {item} {message}',
  staff:
    '{house} {worker} {order_no} {name} {stage} {due} {risk} {work_order} {garment} {reference} {reason} {material} {quantity} {reorder} {asset} {task}',
  owner: '{house}',
};

export default function FashionReminders() {
  const words = useT();
  const { t } = words;
  const templates = useQuery('atelier.reminders');
  // Takes part in three decisions: which placeholders are listed, whether the channel selector
  // appears, and which rows are hidden.
  const [audience, setAudience] = useState<(typeof AUDIENCES)[number]>('client');
  // Keeps its value while the owner audience hides the selector. Somebody on SMS who looks at the
  // owner templates and returns to the client ones is still on SMS. For the owner the channel is
  // left out of the comparison, so templates of every channel show together, and TemplateRow then
  // tags each with its channel's name.
  const [channel, setChannel] = useState<ReminderChannel>('whatsapp');
  return (
    <Loaded query={templates}>
      {(all) => (
        <>
          <SettingsCard
            title={t('settings.fashion_reminders.title')}
            description={t('settings.fashion_reminders.description')}
          >
            <Row gap="m">
              <Segmented
                aria-label={t('settings.fashion_reminders.to')}
                value={audience}
                onChange={setAudience}
                options={AUDIENCES.map((value) => ({
                  value,
                  label: t(`settings.fashion_reminders.audience.${value}`),
                }))}
              />
              {audience !== 'owner' && (
                <Segmented
                  aria-label={t('settings.fashion_reminders.channel')}
                  value={channel}
                  onChange={setChannel}
                  options={CHANNELS.map((value) => ({ value, label: channelName(words, value) }))}
                />
              )}
            </Row>
            <p className="settings-note">
              <Trans
                k="settings.fashion_reminders.placeholders"
                params={{ list: PLACEHOLDERS[audience] }}
                components={{ v: <bdi dir="ltr" /> }}
              />
            </p>
            {/* The others are only hidden, so that what was typed there is still there. */}
            {all.map((template) => (
              <TemplateRow
                key={template.id}
                template={template}
                hidden={
                  template.audience !== audience || (audience !== 'owner' && template.channel !== channel)
                }
              />
            ))}
          </SettingsCard>
          <Digest />
          <Broadcast />
        </>
      )}
    </Loaded>
  );
}

/**
 * Has a Loaded wrapper of its own, so its heading and description are there while the preview is
 * still being fetched. Subject and body are joined by an empty line into one text, and the
 * direction of writing is taken from that text.
 */
function Digest() {
  const { t } = useT();
  const digest = useQuery('atelier.digest', {});
  return (
    <SettingsCard
      title={t('settings.fashion_reminders.digest_title')}
      description={t('settings.fashion_reminders.digest_description')}
    >
      <Loaded query={digest}>
        {({ subject, body }) => <p className="digest-preview" dir="auto">{`${subject}\n\n${body}`}</p>}
      </Loaded>
    </SettingsCard>
  );
}

/**
 * The value all is a choice of this form alone; it is turned into null before the call.
 */
const TIERS = ['all', 'vip', 'gold', 'standard'] as const;

function Broadcast() {
  const { t } = useT();
  // Kept outside the form's values, so it survives the reset after sending: a second message goes
  // to the same tier unless the person changes it. It also means that choosing a tier does not by
  // itself alter the form's values.
  const [tier, setTier] = useState<(typeof TIERS)[number]>('all');
  const form = useForm({
    initial: () => ({ message: '' }),
    // A tier of null stands for no restriction, so all becomes null while vip, gold and standard
    // are passed as they are.
    save: ({ message }) => call('atelier.broadcast', { message, tier: tier === 'all' ? null : tier }),
    // The answer carries two separate numbers, messages queued and recipients, and the toast
    // reports both, one in the title and one in the body.
    done: ({ queued, recipients }) => ({
      title: t('settings.fashion_reminders.toast.queued', { count: queued }),
      body: t('settings.fashion_reminders.toast.recipients', { count: recipients }),
    }),
    failed: t('settings.fashion_reminders.toast.send_failed'),
    // Empties the message after a successful send, which also disables the button again and so
    // keeps a second click from sending the same text twice. The written return type is needed
    // because the callback mentions form inside form's own initialiser, where TypeScript could not
    // otherwise infer its type.
    onSaved: (): void => form.reset(),
  });
  // Spaces and line breaks alone do not count as a message. The result goes to both the button and
  // the Form, so that submitting by either way obeys the same rule.
  const canSave = form.values.message.trim() !== '';
  return (
    <SettingsCard
      title={t('settings.fashion_reminders.broadcast_title')}
      description={t('settings.fashion_reminders.broadcast_description')}
      footer={
        <SaveButton form={form} icon={Send} disabled={!canSave}>
          {t('settings.fashion_reminders.send')}
        </SaveButton>
      }
    >
      <Form form={form} canSave={canSave}>
        <FormGrid>
          <SelectField
            label={t('settings.fashion_reminders.to')}
            value={tier}
            onChange={setTier}
            options={TIERS.map((value) => ({ value, label: t(`settings.fashion_reminders.tier.${value}`) }))}
          />
        </FormGrid>
        <TextareaField
          {...form.field('message')}
          label={t('settings.fashion_reminders.message')}
          rows={3}
          maxLength={900}
        />
      </Form>
    </SettingsCard>
  );
}
