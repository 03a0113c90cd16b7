/*
 * Sets up the channels through which messages leave and sends a test through one of them. Each
 * transport in the props is matched by channel to its own form, and those forms share one hook
 * that builds the initial values and the save call, one secret field and one frame with a save
 * button. The test form is independent of them: it sends just a channel and a recipient, so
 * unsaved edits in the other forms are not part of its request.
 */
import { Send, ShieldAlert } from 'lucide-react';
import type { ReactNode } from 'react';

import type {
  OwnChannel,
  PublicTransport,
  TransportConfig,
} from '../../../main/services/messages/records.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Columns,
  type FieldBinding,
  Form,
  type FormControls,
  Notice,
  NumberField,
  SaveButton,
  Section,
  SelectField,
  TextField,
  ToggleField,
  useForm,
  useToast,
} from '../../kit/index.ts';
import { RECIPIENT_KINDS } from './RecipientList.tsx';

/**
 * Fills the port field when none is stored, and replaces a blank or zero port on saving.
 */
const USUAL_PORT = 587;
/**
 * A brand name, so it is shown untranslated in the form title and in the test form's options.
 */
const WHATSAPP = 'WhatsApp';
/** For addresses and account names, which read left to right in every language. */
const TECHNICAL = { dir: 'ltr', autoComplete: 'off', autoCapitalize: 'off', spellCheck: false } as const;

type TransportProps = { transport: PublicTransport; secureStorage: boolean };

/**
 * Looked up by transport.channel, so every channel passed in needs an entry here; React throws
 * when asked to render an undefined component.
 */
const FORMS = { email: EmailForm, whatsapp: WhatsAppForm, sms: SmsForm };

/** The business's own mail server, WhatsApp account and SMS gateway, and a test message through any of them. */
export function TransportCard({
  transports,
  secureStorage,
}: {
  transports: PublicTransport[];
  secureStorage: boolean;
}) {
  const { t } = useT();
  return (
    <SettingsCard
      title={t('settings.notifications.transport_title')}
      description={t('settings.notifications.transport_description')}
      flush
    >
      <div className="transports">
        {!secureStorage && (
          <div>
            <Notice tone="warn" icon={ShieldAlert}>
              {t('settings.notifications.no_secure_storage')}
            </Notice>
          </div>
        )}
        {transports.map((transport) => {
          // The component comes from a map outside the render, so its identity stays the same
          // between renders. One created here would be remounted each time and lose what the user
          // had typed.
          const TransportForm = FORMS[transport.channel];
          return (
            <TransportForm key={transport.channel} transport={transport} secureStorage={secureStorage} />
          );
        })}
        <TestForm />
      </div>
    </SettingsCard>
  );
}

/**
 * The defaults apply to fields missing from the stored config, so a server that was never set up
 * gives empty inputs rather than undefined values.
 */
function EmailForm(props: TransportProps) {
  const { t } = useT();
  const {
    host = '',
    port = USUAL_PORT,
    username = '',
    from_address = '',
    from_name = '',
  } = props.transport.config;
  // The port is text while it is edited and a number in the config. '465' is saved as 465, while a
  // blank field or '0' is falsy after reading and is saved as 587. The name and address fields are
  // trimmed on saving, not while typing.
  const form = useTransportForm(
    props,
    { host, port: String(port), username, from_address, from_name },
    (values) => ({
      host: values.host.trim(),
      port: readNumber(values.port) || USUAL_PORT,
      username: values.username.trim(),
      from_address: values.from_address.trim(),
      from_name: values.from_name.trim(),
    }),
  );
  return (
    <Block
      form={form}
      title={t('settings.notifications.email_smtp')}
      save={t('settings.notifications.save_email')}
    >
      <ToggleField {...form.field('is_enabled')} label={t('settings.notifications.email_enable')} />
      <Columns least={260}>
        <TextField
          {...form.field('host')}
          {...TECHNICAL}
          label={t('settings.notifications.server')}
          placeholder="smtp.example.com"
        />
        <NumberField
          {...form.field('port')}
          label={t('settings.notifications.port')}
          hint={t('settings.notifications.port_hint')}
          whole
          min={0}
          max={65_535}
        />
        <TextField {...form.field('username')} {...TECHNICAL} label={t('settings.notifications.username')} />
        <SecretField {...form.field('secret')} {...props} />
        <TextField
          {...form.field('from_address')}
          {...TECHNICAL}
          type="email"
          label={t('settings.notifications.from_address')}
          placeholder="shop@example.com"
        />
        <TextField {...form.field('from_name')} label={t('settings.notifications.from_name')} />
      </Columns>
    </Block>
  );
}

/**
 * The endpoint is the only config value here. The enabled flag and the secret come from
 * useTransportForm, which adds them to every channel's form.
 */
function WhatsAppForm(props: TransportProps) {
  const { t } = useT();
  const { endpoint = '' } = props.transport.config;
  // The field object and the function that builds the config must cover the same keys: the first
  // fills the inputs, the second decides what is saved.
  const form = useTransportForm(props, { endpoint }, (values) => ({ endpoint: values.endpoint.trim() }));
  return (
    <Block form={form} title={WHATSAPP} save={t('settings.notifications.save_whatsapp')}>
      <ToggleField {...form.field('is_enabled')} label={t('settings.notifications.whatsapp_enable')} />
      <TextField
        {...form.field('endpoint')}
        {...TECHNICAL}
        type="url"
        label={t('settings.notifications.endpoint')}
        hint={t('settings.notifications.endpoint_hint')}
      />
      <SecretField {...form.field('secret')} {...props} />
    </Block>
  );
}

/**
 * The same pattern as the WhatsApp form with a sender added. The input limits the sender to 11
 * typed characters; a longer stored value is not cut by it.
 */
function SmsForm(props: TransportProps) {
  const { t } = useT();
  const { endpoint = '', sender = '' } = props.transport.config;
  const form = useTransportForm(props, { endpoint, sender }, (values) => ({
    endpoint: values.endpoint.trim(),
    sender: values.sender.trim(),
  }));
  return (
    <Block form={form} title={t('settings.notifications.sms')} save={t('settings.notifications.save_sms')}>
      <ToggleField {...form.field('is_enabled')} label={t('settings.notifications.sms_enable')} />
      <TextField
        {...form.field('endpoint')}
        {...TECHNICAL}
        type="url"
        label={t('settings.notifications.gateway')}
        hint={t('settings.notifications.gateway_hint')}
      />
      <Columns least={260}>
        <TextField
          {...form.field('sender')}
          maxLength={11}
          label={t('settings.notifications.sender')}
          hint={t('settings.notifications.sender_hint')}
        />
        <SecretField {...form.field('secret')} {...props} />
      </Columns>
    </Block>
  );
}

/** The secret is sent only when one was typed. */
function useTransportForm<Fields extends object>(
  { transport: { channel, is_enabled } }: TransportProps,
  fields: Fields,
  toConfig: (values: Fields) => TransportConfig,
) {
  const { t } = useT();
  // Joins the channel's own fields with the two that all channels share. The secret starts blank
  // whatever is stored, so an existing one is never shown; has_secret merely changes the hint
  // beneath the field.
  return useForm<Fields & { is_enabled: boolean; secret: string }>({
    initial: { ...fields, is_enabled, secret: '' },
    // toConfig picks its keys by name, which keeps is_enabled and secret out of the config object.
    // If only the host was edited, secret is '' and goes out as undefined, so the blank input is
    // not passed on as a new secret.
    save: (values) =>
      call('notifications.saveTransport', {
        channel,
        is_enabled: values.is_enabled,
        config: toConfig(values),
        secret: values.secret || undefined,
      }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    showsStored: true,
  });
}

/**
 * Each pair is the field's label, then the hint used when a secret is already stored; SecretField
 * relies on that order. The satisfies check demands a pair for every channel and valid text keys,
 * while the const assertion keeps the literal types.
 */
const SECRET_TEXTS = {
  email: ['settings.notifications.password', 'settings.notifications.password_saved'],
  whatsapp: ['settings.notifications.access_token', 'settings.notifications.token_saved'],
  sms: ['settings.notifications.api_key', 'settings.notifications.key_saved'],
} as const satisfies Record<OwnChannel, readonly MessageKey[]>;

/**
 * Callers spread the whole transport props beside the field binding. Taking transport and
 * secureStorage out here leaves only the binding to pass on to TextField. Without secure storage
 * the input is disabled, so its value stays blank and the form saves without a secret.
 */
function SecretField({ transport, secureStorage, ...field }: TransportProps & FieldBinding<string>) {
  const { t } = useT();
  const [label, saved] = SECRET_TEXTS[transport.channel];
  return (
    <TextField
      {...field}
      type="password"
      autoComplete="new-password"
      disabled={!secureStorage}
      label={t(label)}
      hint={t(transport.has_secret ? saved : 'settings.notifications.stored_encrypted')}
    />
  );
}

/**
 * The common frame of the channel forms. Its button stays disabled until the form differs from its
 * starting values, so an untouched form can't be submitted with it.
 */
function Block({
  form,
  title,
  save,
  children,
}: {
  form: FormControls;
  title: string;
  save: string;
  children: ReactNode;
}) {
  return (
    <Section title={title}>
      <Form form={form}>
        {children}
        <SaveButton form={form} disabled={!form.changed} className="transport-action">
          {save}
        </SaveButton>
      </Form>
    </Section>
  );
}

/**
 * Has no Block around it, because its button must work without a change to save and sends a
 * message instead of storing settings.
 */
function TestForm() {
  const { t } = useT();
  const toast = useToast();
  // The cast widens 'email' to the full channel type, so the select can switch to the others.
  const form = useForm({
    initial: { channel: 'email' as OwnChannel, recipient: '' },
    untracked: ['channel', 'recipient'],
    save: (values) => call('notifications.sendTest', values),
    // A completed call can still report a failed test, so ok decides between a success and an
    // error toast. The failed text below is for a call that throws.
    onSaved: ({ ok, message }) => toast.push({ title: storedText(message), level: ok ? 'success' : 'error' }),
    failed: t('settings.notifications.could_not_send'),
  });
  // WhatsApp and SMS both go to a phone number, so every channel but e-mail uses the number kind's
  // input type and placeholder.
  const { type, placeholder } = RECIPIENT_KINDS[form.values.channel === 'email' ? 'email' : 'number'];
  return (
    <Section title={t('settings.notifications.test_title')} hint={t('settings.notifications.test_hint')}>
      <Form form={form}>
        <Columns least={260}>
          <SelectField
            {...form.field('channel')}
            label={t('settings.notifications.channel')}
            options={[
              { value: 'email', label: t('settings.notifications.channel_email') },
              { value: 'whatsapp', label: WHATSAPP },
              { value: 'sms', label: t('settings.notifications.sms') },
            ]}
          />
          <TextField
            {...form.field('recipient')}
            {...TECHNICAL}
            {...{ type, placeholder }}
            required
            label={t('settings.notifications.to')}
          />
        </Columns>
        <SaveButton form={form} variant="ghost" icon={Send} className="transport-action">
          {t('settings.notifications.send_test')}
        </SaveButton>
      </Form>
    </Section>
  );
}
