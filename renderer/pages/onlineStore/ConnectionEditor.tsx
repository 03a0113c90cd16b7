/*
 * Edits the connection to an online store, or creates one, in a single dialog. The sections share
 * one form, whose `save` stores the connection, then any typed keys, and only then switches
 * syncing on. `saved` carries the stored connection from one attempt to the next, so a Save that
 * failed halfway is taken up again with the same record. Registering webhooks and disconnecting
 * have buttons of their own and do not wait for Save.
 */
import { useRef, useState } from 'react';

import type { WooConnectionSummary } from '../../../main/services/onlineStore/records.ts';
import type { WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Badge,
  Button,
  Field,
  FormDialog,
  FormGrid,
  Row,
  SecretInput,
  Section,
  TextField,
  ToggleField,
  useAttempt,
  useForm,
  useToast,
} from '../../kit/index.ts';
import { type ConnectionForm, connectionInput, valuesOf } from './connectionValues.ts';
import { ConflictPolicy, FieldMapping, Schedule, WhatIsSynced } from './SyncOptions.tsx';
import { useSwitchOn } from './useSwitchOn.tsx';

type ConnectionEditorProps = {
  /** Null for a new one. */
  connection: WooConnectionSummary | null;
  /** What a new one starts with. */
  cashOnDelivery: WooOptions['cash_on_delivery'];
  /**
   * Receives the id that `save` returns.
   */
  onSaved: (id: number) => void;
  onClose: () => void;
};

/**
 * For addresses and keys: they read from left to right in Arabic too, and the browser should
 * neither correct, capitalise nor fill them in.
 */
const AS_TYPED = { dir: 'ltr', spellCheck: false, autoCapitalize: 'off', autoComplete: 'off' } as const;

export function ConnectionEditor({ connection, cashOnDelivery, onSaved, onClose }: ConnectionEditorProps) {
  const { t } = useT();
  // Kept apart from the attempt below because its `busy` also holds back Save and drives the
  // webhook button. Disconnecting affects neither.
  const registration = useAttempt();
  const { attempt } = useAttempt();
  const switchOn = useSwitchOn();
  // When a new connection is saved and its keys are refused, the next Save must not create a second one.
  const saved = useRef(connection);
  // Gives the message or false. A stored connection may leave its keys blank, which keeps those
  // already saved; for a new one, spaces alone count as missing.
  const keyIsMissing = (typed: string) =>
    !connection && !typed.trim() && t('settings.online_store.editor.toast.need_keys');
  const form = useForm({
    initial: valuesOf(connection, cashOnDelivery),
    check: (values) => ({
      consumer_key: keyIsMissing(values.consumer_key),
      consumer_secret: keyIsMissing(values.consumer_secret),
    }),
    // The order matters: the keys need the id of a stored connection, and switching on comes after
    // both. If a call fails, the later ones do not run, and a connection that was off is still
    // off.
    async save(values) {
      const input = connectionInput(values);
      // A new connection was given today as its import day; sent back empty, it would take in every old order.
      if (!connection) input.options.import_orders_from ??= saved.current?.options.import_orders_from ?? null;
      // It waits until the person has seen what may be doubled.
      const begins = input.is_active && !saved.current?.is_active;
      // True only for a connection that was already active. A new one with the switch on is first
      // stored as inactive, with `begins` true, and `switchOn` takes over below.
      const is_active = input.is_active && !begins;
      // Without an id this creates a connection, with one it updates it. The result is kept before
      // the keys are sent, so that it is there for another try if they are refused.
      saved.current = await call('woo.saveConnection', { ...input, is_active, id: saved.current?.id });
      const { id } = saved.current;
      const { consumer_key, consumer_secret } = values;
      // Only keys that were typed go along, so one of the two can be replaced while the other is
      // left as it is.
      const typed = { ...(consumer_key && { consumer_key }), ...(consumer_secret && { consumer_secret }) };
      if (consumer_key || consumer_secret) await call('woo.setCredentials', { id, ...typed });
      // Three outcomes: false when there was nothing to switch on, null when `switchOn` gave no
      // connection, or the connection as it now stands.
      const begun = begins && (await switchOn(saved.current));
      // Must be told apart from false, which is the normal case of an ordinary save. After null no
      // id is returned, although the connection and its keys are already stored.
      if (begun === null) return false;
      if (begun) saved.current = begun;
      return id;
    },
    refusals: {
      'errors.woo.not_web_address_should_look_like': 'store_url',
      'errors.woo.website_must_use_https_keys_never': 'store_url',
      'errors.woo.leave_username_password_out_address': 'store_url',
      'errors.woo.choose_least_one_order_status_counts': 'order_statuses',
      'errors.woo.public_webhook_address_not_web_address': 'webhook_public_url',
      'errors.woo.public_webhook_address_must_use_https': 'webhook_public_url',
    },
    done: t('settings.online_store.toast.connection_saved'),
    failed: t('common.toast.could_not_save'),
    onSaved,
    onClose,
  });

  // Takes the connection as a parameter because the button exists only when there is one. The
  // dialog stays open unless the attempt reports success.
  const disconnect = async ({ id, name }: WooConnectionSummary) => {
    const removed = await attempt(() => call('woo.removeConnection', { id }), {
      ask: {
        title: t('settings.online_store.editor.confirm.disconnect_title', { name }),
        message: t('settings.online_store.editor.confirm.disconnect_message'),
        confirmLabel: t('settings.online_store.editor.disconnect'),
      },
      done: t('settings.online_store.toast.disconnected'),
      failed: t('settings.online_store.editor.toast.could_not_disconnect'),
    });
    if (removed) onClose();
  };

  // A new connection is asked about conflicts before what is synced, an existing one after it.
  // Save is held back while webhooks are being registered, because that stores the same form
  // values.
  return (
    <FormDialog
      form={form}
      size="lg"
      className="store-editor"
      canSave={!registration.busy}
      title={
        connection
          ? t('settings.online_store.editor.title_named', { name: connection.name })
          : t('settings.online_store.editor.title_new')
      }
      description={t('settings.online_store.editor.description')}
      actions={
        connection && (
          <Button type="button" variant="subtle" onClick={() => disconnect(connection)}>
            {t('settings.online_store.editor.disconnect')}
          </Button>
        )
      }
    >
      <Website form={form} hasKeys={connection?.has_credentials ?? false} />
      {!connection && <ConflictPolicy form={form} isNew />}
      <WhatIsSynced form={form} />
      {connection && <ConflictPolicy form={form} isNew={false} />}
      <FieldMapping form={form} />
      <Schedule form={form} />
      <Webhooks form={form} connection={connection} registration={registration} />
      <Section title={t('settings.online_store.editor.security')}>
        {(['allow_tls12', 'auth_in_query'] as const).map((option) => (
          <ToggleField
            key={option}
            {...form.field(option)}
            label={t(`settings.online_store.editor.${option}`)}
            hint={t(`settings.online_store.editor.${option}_hint`)}
          />
        ))}
      </Section>
    </FormDialog>
  );
}

/**
 * Saved keys are not shown; the placeholder and the hint merely say that they exist. The secret is
 * wired to the form by hand, since `SecretInput` sits inside a separate `Field`, and its
 * `autoComplete` follows the spread so that it overrides the shared value.
 */
function Website({ form, hasKeys }: { form: ConnectionForm; hasKeys: boolean }) {
  const { t } = useT();
  // Before any keys are saved it shows how one begins, such as "ck_…".
  const placeholder = (prefix: string) =>
    hasKeys ? t('settings.online_store.editor.key_saved_placeholder') : `${prefix}…`;
  return (
    <Section title={t('settings.online_store.editor.website')}>
      <FormGrid>
        <TextField
          {...form.field('name')}
          required
          autoFocus
          maxLength={80}
          label={t('settings.online_store.editor.name')}
          hint={t('settings.online_store.editor.name_hint')}
        />
        <TextField
          {...form.field('store_url')}
          {...AS_TYPED}
          required
          inputMode="url"
          label={t('settings.online_store.editor.store_url')}
          hint={t('settings.online_store.editor.store_url_hint')}
        />
        <TextField
          {...form.field('consumer_key')}
          {...AS_TYPED}
          placeholder={placeholder('ck_')}
          label={t('settings.online_store.editor.consumer_key')}
          hint={t(`settings.online_store.editor.consumer_key_${hasKeys ? 'saved' : 'hint'}`)}
        />
        <Field name="consumer_secret" label={t('settings.online_store.editor.consumer_secret')}>
          <SecretInput
            {...AS_TYPED}
            autoComplete="new-password"
            placeholder={placeholder('cs_')}
            value={form.values.consumer_secret}
            onChange={(event) => form.set({ consumer_secret: event.target.value })}
          />
        </Field>
      </FormGrid>
      <ToggleField
        {...form.field('is_active')}
        label={t('settings.online_store.editor.active')}
        hint={t('settings.online_store.editor.active_hint')}
      />
    </Section>
  );
}

type WebhooksProps = {
  form: ConnectionForm;
  connection: WooConnectionSummary | null;
  /**
   * Held by the editor and not here, so that the dialog's Save can be blocked as well.
   */
  registration: ReturnType<typeof useAttempt>;
};

/**
 * The address field appears once webhooks are switched on, and the button only for a stored
 * connection, because registering needs its id. A new connection gets a hint to save first
 * instead.
 */
function Webhooks({ form, connection, registration }: WebhooksProps) {
  const { t } = useT();
  const { push } = useToast();
  // Starts from the stored connection and is then kept here, so the badge and the button's words
  // change right after registering, without a new `connection` prop.
  const [count, setCount] = useState(connection?.webhook_ids.length ?? 0);
  // Used for the hint and to disable the button while the address is empty. Slashes at the end are
  // cut off before the webhook path is appended.
  const publicUrl = form.values.webhook_public_url.trim().replace(/\/+$/, '');
  // The form is stored first because registering is given nothing but the id: an address just
  // typed would otherwise not be known to it. If storing fails, nothing is registered and the
  // count stays as it was.
  const register = async (id: number) => {
    await call('woo.saveConnection', { id, ...connectionInput(form.values) });
    // Counts the webhooks in the answer, not those that were asked for.
    const { length } = (await call('woo.registerWebhooks', { id })).webhook_ids;
    setCount(length);
    push({
      level: 'success',
      title: t('settings.online_store.editor.toast.webhooks_set_up', { count: length }),
    });
  };
  const failed = t('settings.online_store.editor.toast.could_not_set_up_webhooks');
  return (
    <Section title={t('settings.online_store.editor.webhooks')}>
      <ToggleField
        {...form.field('webhooks')}
        label={t('settings.online_store.editor.webhooks_toggle')}
        hint={t('settings.online_store.editor.webhooks_toggle_hint')}
      />
      {form.values.webhooks && (
        <TextField
          {...form.field('webhook_public_url')}
          {...AS_TYPED}
          inputMode="url"
          placeholder="https://till.example.com"
          label={t('settings.online_store.editor.public_url')}
          hint={
            connection
              ? t('settings.online_store.editor.public_url_hint', {
                  url: (publicUrl || 'https://…') + connection.webhook_path,
                })
              : t('settings.online_store.editor.save_first')
          }
        />
      )}
      {form.values.webhooks && connection && (
        <Row>
          <Button
            type="button"
            loading={registration.busy}
            disabled={!publicUrl || form.busy}
            onClick={() => registration.attempt(() => register(connection.id), { failed })}
          >
            {t(
              count > 0
                ? 'settings.online_store.editor.webhooks_again'
                : 'settings.online_store.editor.webhooks_set_up',
            )}
          </Button>
          {count > 0 && (
            <Badge tone="ok">{t('settings.online_store.editor.webhooks_count', { count })}</Badge>
          )}
        </Row>
      )}
    </Section>
  );
}
