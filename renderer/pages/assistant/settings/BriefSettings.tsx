/*
 * Edits the daily brief's settings as one form and offers a preview and an immediate send beside
 * the save button. Stored lists of emails and WhatsApp entries become comma-separated text for
 * typing, and are split back into lists when saved. After a save the form is filled again from the
 * server's reply, so the fields show what was stored. Sending first saves pending edits, because
 * the send call carries no form values.
 */
import { useState } from 'react';

import type { AiStatus, DailyBrief } from '../../../../main/services/assistant/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { countUnread } from '../../../core/mainEvents.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  Checkbox,
  Field,
  Row,
  TextField,
  TimeField,
  useAttempt,
  useForm,
  useToast,
} from '../../../kit/index.ts';
import './aiSettings.css';

/**
 * Each value is also the ending of a label key, as in channel_push, so a new channel needs its own
 * message.
 */
const CHANNELS = ['push', 'email', 'whatsapp'] as const;

/**
 * Blank entries vanish: "a, , b," gives ['a', 'b'], and an empty field gives an empty list.
 */
const entriesOf = (text: string) =>
  text
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);
/**
 * Returns a new list and leaves the old one untouched. A newly ticked item goes to the end, so
 * ['email'] with 'push' ticked becomes ['email', 'push'], whatever the order on screen.
 */
const ticked = <Item,>(items: readonly Item[], item: Item, on: boolean) =>
  on ? [...items, item] : items.filter((other) => other !== item);

/**
 * The inverse of entriesOf for the two text fields. It serves both the first fill and the refill
 * after a save, so the two can't drift apart.
 */
const formValues = ({ time, channels, user_ids, emails, whatsapp }: AiStatus['preferences']['brief']) => ({
  time,
  channels,
  user_ids,
  emails: emails.join(', '),
  whatsapp: whatsapp.join(', '),
});

export function BriefSettings({ status, onSaved }: { status: AiStatus; onSaved: () => Promise<void> }) {
  const { t } = useT();
  const { push } = useToast();
  // Empty until the directory has loaded. A ticked id that matches nobody in it has no checkbox,
  // but stays in user_ids and is saved again.
  const people = useQuery('users.directory').data ?? [];
  const [preview, setPreview] = useState<DailyBrief>();
  // Two separate attempts, so that each button shows its own loading state.
  const previewing = useAttempt();
  const sending = useAttempt();
  const form = useForm({
    initial: formValues(status.preferences.brief),
    // The parent's onSaved is awaited, so if it rejects, the save rejects too. The reply is passed
    // on because the form's own onSaved needs its brief.
    async save({ emails, whatsapp, ...rest }) {
      const brief = { ...rest, emails: entriesOf(emails), whatsapp: entriesOf(whatsapp) };
      const saved = await call('ai.saveSettings', { brief });
      await onSaved();
      return saved;
    },
    // Entries that are no address were dropped: show what was kept.
    onSaved: ({ brief }): void => form.set(formValues(brief)),
    done: t('ai.settings.saved'),
    failed: t('common.toast.could_not_save'),
  });
  // The ticked channels decide which recipient fields are drawn. Unticking one hides its field but
  // keeps the values, which are still saved and come back when it is ticked again.
  const { channels, user_ids } = form.values;

  const showPreview = () =>
    previewing.attempt(async () => setPreview(await call('ai.brief.preview')), {
      failed: t('ai.settings.brief.preview_failed'),
    });
  const sendNow = () =>
    sending.attempt(
      async () => {
        // It goes to those who are ticked now.
        if (form.changed && !(await form.submit())) return;
        // Reached with the form unchanged or just saved; a failed save returns above and nothing
        // is sent.
        const { queued } = await call('ai.brief.sendNow');
        push({ title: t('ai.settings.brief.sent', { count: queued }), level: 'success' });
        // Not awaited: the unread count is brought up to date while the button is already free
        // again.
        void countUnread();
      },
      { failed: t('ai.settings.brief.send_failed') },
    );

  return (
    <SettingsCard
      title={t('ai.settings.brief.title')}
      description={t('ai.settings.brief.lead')}
      form={form}
      saveLabel={t('common.actions.save')}
      footer={
        <>
          <Button type="button" loading={previewing.busy} onClick={showPreview}>
            {t('ai.settings.brief.preview')}
          </Button>
          <Button
            type="button"
            loading={sending.busy}
            disabled={status.brief_sender === 'other_device'}
            onClick={sendNow}
          >
            {t('ai.settings.brief.send_now')}
          </Button>
        </>
      }
    >
      <p>{t(`ai.settings.brief.sender_${status.brief_sender}`)}</p>
      <TimeField
        {...form.field('time')}
        label={t('ai.settings.brief.time')}
        required
        className="ai-brief-time"
      />
      <Field group label={t('ai.settings.brief.channels')}>
        <Row gap="m">
          {CHANNELS.map((channel) => (
            <Checkbox
              key={channel}
              label={t(`ai.settings.brief.channel_${channel}`)}
              checked={channels.includes(channel)}
              onChange={(on) => form.set({ channels: ticked(channels, channel, on) })}
            />
          ))}
        </Row>
      </Field>
      {channels.includes('push') && (
        <Field group label={t('ai.settings.brief.people')} hint={t('ai.settings.brief.people_hint')}>
          <Row gap="m">
            {people.map(({ id, full_name }) => (
              <Checkbox
                key={id}
                label={full_name}
                checked={user_ids.includes(id)}
                onChange={(on) => form.set({ user_ids: ticked(user_ids, id, on) })}
              />
            ))}
          </Row>
        </Field>
      )}
      {channels.includes('email') && (
        <TextField
          {...form.field('emails')}
          label={t('ai.settings.brief.emails')}
          hint={t('ai.settings.brief.list_hint')}
          dir="ltr"
        />
      )}
      {channels.includes('whatsapp') && (
        <TextField
          {...form.field('whatsapp')}
          label={t('ai.settings.brief.whatsapp')}
          hint={t('ai.settings.brief.list_hint')}
          dir="ltr"
        />
      )}
      {preview && (
        <div className="ai-brief-preview" role="status" dir="auto">
          <strong>{preview.title}</strong>
          <p>{preview.body}</p>
        </div>
      )}
    </SettingsCard>
  );
}
