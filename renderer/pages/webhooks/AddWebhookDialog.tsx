/*
 * Adds a webhook in two steps within one dialog: a form for the address and events, then a view of
 * the secret the service answered with. The draft belongs to the parent and each edit goes up
 * through onChange, so it outlives this component. The secret is held here alone and goes when the
 * component unmounts. Once it is set, it replaces the form.
 */
import { useState } from 'react';

import type { WebhookAnswers, WebhookEventCode } from '../../../main/services/webhooks/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, CopyButton, FormDialog, Modal, Stack, TextField, Toggle, useForm } from '../../kit/index.ts';

type WebhookDraft = { url: string; events: WebhookEventCode[] };

/**
 * The bare scheme is 8 characters long and saving needs at least 10, so an untouched address
 * cannot be sent.
 */
export const NEW_WEBHOOK: WebhookDraft = { url: 'https://', events: ['sale.completed'] };

type AddWebhookDialogProps = {
  events: WebhookAnswers['webhooks.list']['events'];
  draft: WebhookDraft;
  onChange: (draft: WebhookDraft) => void;
  onClose: () => void;
};

/** Asks for the address and its events, then shows the new secret. Closing the dialog forgets the secret. */
export function AddWebhookDialog({ events, draft, onChange, onClose }: AddWebhookDialogProps) {
  const { t, tk } = useT();
  const [secret, setSecret] = useState<string | null>(null);
  // The form holds no values of its own, since they live in the parent's draft; it is used for
  // saving and reporting failure.
  const form = useForm({
    initial: {},
    // The draft is reset only after the call succeeds, so a refused address stays there to be
    // corrected. The chosen events are kept for the next webhook.
    async save() {
      setSecret((await call('webhooks.add', draft)).secret);
      onChange({ ...draft, url: NEW_WEBHOOK.url });
      // Keeps the dialog open.
      return false;
    },
    failed: t('settings.webhooks.could_not_add'),
    onClose,
  });
  // Must stay below the hooks, which have to run in the same order on every render.
  if (secret) return <SecretDialog secret={secret} onClose={onClose} />;

  // Switching on appends the code, and switching off filters it out. Both make a new array,
  // leaving the shared NEW_WEBHOOK starting value unchanged.
  const choose = (code: WebhookEventCode, on: boolean) =>
    onChange({
      ...draft,
      events: on ? [...draft.events, code] : draft.events.filter((other) => other !== code),
    });

  // At least one event is required. An event's label is looked up with its dot turned into an
  // underscore, so sale.completed becomes sale_completed; the service's own label is passed along
  // as the fallback.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('settings.webhooks.add_title')}
      saveLabel={t('common.actions.add')}
      canSave={draft.events.length > 0 && draft.url.length >= 10}
    >
      <TextField
        type="url"
        dir="ltr"
        required
        autoFocus
        autoCapitalize="off"
        autoCorrect="off"
        spellCheck={false}
        label={t('settings.webhooks.address')}
        hint={t('settings.webhooks.address_hint')}
        value={draft.url}
        onChange={(url) => onChange({ ...draft, url })}
      />
      <Stack gap="xs">
        {events.map(({ code, label }) => (
          <Toggle
            key={code}
            label={tk(`settings.webhooks.event.${code.replace('.', '_')}`, undefined, label)}
            checked={draft.events.includes(code)}
            onChange={(on) => choose(code, on)}
          />
        ))}
      </Stack>
    </FormDialog>
  );
}

function SecretDialog({ secret, onClose }: { secret: string; onClose: () => void }) {
  const { t } = useT();
  return (
    <Modal
      size="sm"
      title={t('settings.webhooks.secret_title')}
      description={t('settings.webhooks.secret_hint')}
      onClose={onClose}
      footer={
        <Button type="button" variant="primary" onClick={onClose}>
          {t('common.actions.done')}
        </Button>
      }
    >
      <code className="webhook-secret" dir="ltr">
        {secret}
      </code>
      <CopyButton text={secret} label={t('settings.webhooks.copy')} />
    </Modal>
  );
}
