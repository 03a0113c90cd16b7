/*
 * Edits whether sales may be left owing, the default payment days and the rules for payment
 * reminders. The two cards have separate forms, and both send their patch under the credit
 * settings. Numbers are kept as text while they are edited and become numbers again in the patch.
 * The channel choice is a controlled field of the reminder form and also queries which channels
 * are usable, so that it can warn about those that are off.
 */
import { BellRing } from 'lucide-react';
import { Link } from 'react-router';
import type { ReminderChannel, ReminderRules } from '../../../shared/receivables/paymentReminders.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard, useSettingsForm } from '../../features/settings/index.ts';
import {
  Button,
  Checkbox,
  Columns,
  type FieldBinding,
  FormGrid,
  Notice,
  NumberField,
  Row,
  TextareaField,
  TextField,
  TimeField,
  ToggleField,
  useAttempt,
  useToast,
} from '../../kit/index.ts';
import './customers.css';

/** Whether sales may be left owing, and how customers are reminded of them. */
export default function CreditSettings() {
  const { t } = useT();
  // The settings must be loaded before this page renders: the assertion is gone at run time, and
  // null settings would throw here.
  const { allow, default_terms_days, reminders } = useApp((app) => app.settings!.credit);
  const form = useSettingsForm({
    initial: { allow, days: String(default_terms_days) },
    // A default of 30 days is edited as '30' and saved as 30. Number('') is 0, so the required
    // mark on the field matters: without it a cleared field could be saved as 0 days.
    patch: ({ allow, days }) => ({ credit: { allow, default_terms_days: Number(days) } }),
  });
  return (
    <>
      <SettingsCard
        title={t('settings.credit.title')}
        description={t('settings.credit.description')}
        form={form}
      >
        <ToggleField
          {...form.field('allow')}
          label={t('settings.credit.allow')}
          hint={t('settings.credit.allow_hint')}
        />
        <FormGrid>
          <NumberField
            {...form.field('days')}
            required
            whole
            min={0}
            max={365}
            label={t('settings.credit.terms')}
            hint={t('settings.credit.terms_hint')}
          />
        </FormGrid>
      </SettingsCard>
      <ReminderSettings rules={reminders} />
    </>
  );
}

/** Formats the built-in wording so that its placeholders show. */
const PLACEHOLDERS = {
  customer: '{customer}',
  balance: '{balance}',
  due_date: '{due_date}',
  business: '{business}',
};

function ReminderSettings({ rules }: { rules: ReminderRules }) {
  const { t } = useT();
  const { push } = useToast();
  const checking = useAttempt();
  // The channels are copied so that the form does not share its array with the app settings. Time
  // inputs need two-digit hours, so '8:00' is padded to '08:00', while '22:30' is long enough and
  // stays as it is.
  const form = useSettingsForm({
    initial: {
      ...rules,
      channels: [...rules.channels],
      days_before: String(rules.days_before),
      every_days_after: String(rules.every_days_after),
      max_count: String(rules.max_count),
      quiet_start: rules.quiet_start.padStart(5, '0'),
      quiet_end: rules.quiet_end.padStart(5, '0'),
    },
    // The three counts must come after the spread; in the other order their text versions would
    // overwrite the numbers.
    patch: (values) => ({
      credit: {
        reminders: {
          ...values,
          days_before: Number(values.days_before),
          every_days_after: Number(values.every_days_after),
          max_count: Number(values.max_count),
        },
      },
    }),
  });
  // Read from the form and not from the saved rules, so the fields and the check button react to
  // the toggle before anything is saved.
  const { enabled } = form.values;
  // Shared by the three count fields, which add their own upper limits of 60, 90 and 20. A value
  // is required only while reminders are on, so empty counts need not hold up a save that turns
  // them off.
  const count = { required: enabled, whole: true, min: 0 };

  const checkNow = () =>
    checking.attempt(
      async () => {
        // The call carries no form values, so unsaved edits are not passed to this check. When
        // quiet is set, the message says so and the number sent is left out; otherwise a result of
        // 3 sent is shown as a count of 3.
        const { quiet, sent } = await call('receivables.runReminders');
        const title = quiet
          ? t('settings.credit.check_quiet')
          : t('settings.credit.check_done', { count: sent });
        push({ title, level: 'success' });
      },
      { failed: t('settings.credit.check_failed') },
    );

  // The main toggle stands outside the disabled fieldset. Inside it, the toggle would be disabled
  // along with the other fields, and reminders could not be turned on again.
  return (
    <SettingsCard
      title={t('settings.credit.reminders_title')}
      description={t('settings.credit.reminders_description')}
      form={form}
      footer={
        <Button type="button" icon={BellRing} disabled={!enabled} loading={checking.busy} onClick={checkNow}>
          {t('settings.credit.check_now')}
        </Button>
      }
    >
      <ToggleField
        {...form.field('enabled')}
        label={t('settings.credit.reminders_on')}
        hint={t('settings.credit.reminders_on_hint')}
      />
      <fieldset className="form-fields" disabled={!enabled}>
        <ChannelChoice {...form.field('channels')} />
        <Columns least={200}>
          <NumberField
            {...form.field('days_before')}
            {...count}
            max={60}
            label={t('settings.credit.days_before')}
            hint={t('settings.credit.days_before_hint')}
          />
          <NumberField
            {...form.field('every_days_after')}
            {...count}
            max={90}
            label={t('settings.credit.every_after')}
            hint={t('settings.credit.every_after_hint')}
          />
          <NumberField
            {...form.field('max_count')}
            {...count}
            max={20}
            label={t('settings.credit.max_count')}
            hint={t('settings.credit.max_count_hint')}
          />
        </Columns>
        <ToggleField {...form.field('on_due')} label={t('settings.credit.on_due')} />
        <FormGrid>
          <TimeField
            {...form.field('quiet_start')}
            required
            label={t('settings.credit.quiet_start')}
            hint={t('settings.credit.quiet_hint')}
          />
          <TimeField {...form.field('quiet_end')} required label={t('settings.credit.quiet_end')} />
        </FormGrid>
        <p className="muted">{t('settings.credit.placeholders', PLACEHOLDERS)}</p>
        <TextField
          {...form.field('email_subject')}
          maxLength={200}
          label={t('settings.credit.email_subject')}
          hint={t('settings.credit.template_hint')}
          placeholder={t('notifications.payment_reminder.subject', PLACEHOLDERS)}
        />
        <TextareaField
          {...form.field('email_body')}
          rows={4}
          maxLength={2000}
          label={t('settings.credit.email_body')}
          placeholder={t('notifications.payment_reminder.body', PLACEHOLDERS)}
        />
        <TextareaField
          {...form.field('sms_body')}
          rows={2}
          maxLength={480}
          label={t('settings.credit.sms_body')}
          placeholder={t('notifications.payment_reminder.sms', PLACEHOLDERS)}
        />
      </fieldset>
    </SettingsCard>
  );
}

/**
 * Builds a new array for each change and leaves the current value untouched. From ['email'],
 * ticking sms gives ['email', 'sms'], and then unticking email gives ['sms']. The order therefore
 * follows the ticking, not the order on screen.
 */
function ChannelChoice({ value, onChange }: FieldBinding<ReminderChannel[]>) {
  const { t } = useT();
  // Left without a default on purpose of the checks below: while there is no data, neither the
  // hints nor the warning appear. A channel that is off gets a hint but can still be ticked, and
  // the notice with the link to the settings needs both channels to be off.
  const usable = useQuery('receivables.channels').data;
  return (
    <>
      <fieldset className="reminder-channels">
        <legend>{t('settings.credit.channels')}</legend>
        <Row gap="l">
          {(['email', 'sms'] as const).map((channel) => (
            <Checkbox
              key={channel}
              checked={value.includes(channel)}
              onChange={(on) =>
                onChange(on ? [...value, channel] : value.filter((other) => other !== channel))
              }
              label={t(`settings.credit.channel_${channel}`)}
              hint={usable && !usable[channel] && t('settings.credit.channel_off')}
            />
          ))}
        </Row>
      </fieldset>
      {usable && !usable.email && !usable.sms && (
        <Notice tone="warn">
          {t('settings.credit.no_channels')}{' '}
          <Link to="/settings/notifications">{t('settings.credit.set_up_channels')}</Link>
        </Notice>
      )}
    </>
  );
}
