/*
 * Lets the owner keep a copy of the business for offline work, where the browser's host offers
 * one. The outer card asks the host for the status and picks one of two cards: one to export or
 * disable an existing copy, the other to enable a new one with a password and an optional code.
 * Both act directly on the bridge object they are given.
 */
import { type FormEvent, useEffect, useId, useState } from 'react';
import type { OfflineCopy } from '../../../bridge/pos.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Button, Field, FormGrid, Input, Notice, SecretInput, useAttempt } from '../../kit/index.ts';

/** For the owner, in a browser whose host offers a copy of the business to work on offline. */
export function OfflineDeviceCard() {
  const mayKeepCopy = useApp((app) => app.session?.is_super_admin === true);
  const [status, setStatus] = useState<{ available: boolean; enabled: boolean }>();
  const { offline } = window.pos;
  useEffect(() => {
    // A failed status request is ignored on purpose: the status stays undefined, and the card
    // stays hidden as if no copy were available.
    offline?.status().then(setStatus, () => {});
  }, [offline]);
  // Three things must hold: the host has an offline bridge, the user is a super admin, and the
  // status says a copy is available. While the status is still loading, nothing shows.
  if (!offline || !mayKeepCopy || !status?.available) return null;
  return status.enabled ? <KeptCopy offline={offline} /> : <NewCopy offline={offline} />;
}

function KeptCopy({ offline }: { offline: OfflineCopy }) {
  const { t } = useT();
  // Export and disable share one attempt, so neither can be started while the other runs, and the
  // last error of either appears in the same notice.
  const { busy, error, attempt } = useAttempt();
  return (
    <SettingsCard
      title={t('settings.offline.title')}
      description={t('settings.offline.description')}
      footer={
        <>
          <Button disabled={busy} onClick={() => attempt(() => offline.export())}>
            {t('settings.offline.export')}
          </Button>
          <Button disabled={busy} onClick={() => attempt(() => offline.disable())}>
            {t('settings.offline.disable')}
          </Button>
        </>
      }
    >
      <p>{t('settings.offline.enabled')}</p>
      {error && <Notice tone="bad">{error}</Notice>}
    </SettingsCard>
  );
}

function NewCopy({ offline }: { offline: OfflineCopy }) {
  const { t } = useT();
  const { busy, error, attempt } = useAttempt();
  const [password, setPassword] = useState('');
  const [code, setCode] = useState('');
  // The submit button sits in the card's footer, outside the form element. This id ties the two
  // together through the button's form attribute; without it a click would submit nothing.
  const formId = useId();

  // Without preventDefault the browser would submit the form itself and load the page anew. The
  // code is trimmed, so " 123456 " is sent as "123456", and a blank one is left out of the request
  // altogether. The password goes exactly as typed, since spaces may be part of it.
  function enable(event: FormEvent) {
    event.preventDefault();
    void attempt(() => offline.enable({ password, ...(code.trim() && { code: code.trim() }) }));
  }

  return (
    <SettingsCard
      title={t('settings.offline.title')}
      description={t('settings.offline.description')}
      footer={
        <Button type="submit" form={formId} variant="primary" disabled={busy || !password}>
          {t('settings.offline.enable')}
        </Button>
      }
    >
      <Notice tone="warn">{t('settings.offline.seat')}</Notice>
      <form id={formId} onSubmit={enable}>
        <FormGrid>
          <Field label={t('settings.offline.password')}>
            <SecretInput
              value={password}
              autoComplete="current-password"
              onChange={(event) => setPassword(event.target.value)}
            />
          </Field>
          <Field label={t('settings.offline.code')}>
            <Input
              value={code}
              inputMode="numeric"
              autoComplete="one-time-code"
              onChange={(event) => setCode(event.target.value)}
            />
          </Field>
        </FormGrid>
      </form>
      {error && <Notice tone="bad">{error}</Notice>}
    </SettingsCard>
  );
}
