/*
 * Edits the cloud sync settings and shows how sync is doing below them. The form starts from the
 * saved settings, while the figures and the notice read the app's current sync status, so they
 * follow the sync itself and not what is being typed. The button for syncing at once is separate
 * from saving the form.
 */
import { CloudOff, RefreshCw, TriangleAlert } from 'lucide-react';

import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import { useApp } from '../../core/app.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard, useSettings, useSettingsForm } from '../../features/settings/index.ts';
import { useSyncNow } from '../../features/sync/index.ts';
import {
  Button,
  Columns,
  FormGrid,
  Notice,
  NumberField,
  Stat,
  TextField,
  ToggleField,
} from '../../kit/index.ts';
import { SyncHeldBack } from './SyncHeldBack.tsx';

/**
 * Used when the minutes box is empty: Number('') is 0, which is falsy, so 5 is stored. A box with
 * "15" stores 15.
 */
const MINUTES_WHEN_EMPTY = 5;

export function CloudSyncCard() {
  const { t } = useT();
  const { sync } = useSettings();
  const { syncNow, busy, allowed } = useSyncNow();
  const form = useSettingsForm({
    initial: {
      enabled: sync.enabled,
      server_url: sync.server_url ?? '',
      minutes: String(sync.interval_minutes),
    },
    // An empty address passes, since having no server is a valid setting. The address is trimmed
    // before the test, just as it is before being stored, so the text checked is the text saved.
    check: ({ server_url }) =>
      server_url.trim() && !isAllowedServiceUrl(server_url.trim())
        ? { server_url: t('settings.sync.address_not_allowed') }
        : {},
    // An address of nothing but spaces is stored as null, which the form shows as an empty box
    // again.
    patch: ({ enabled, server_url, minutes }) => ({
      sync: {
        enabled,
        server_url: server_url.trim() || null,
        interval_minutes: Number(minutes) || MINUTES_WHEN_EMPTY,
      },
    }),
  });
  return (
    <SettingsCard
      title={t('settings.sync.cloud_title')}
      description={t('settings.sync.cloud_description')}
      form={form}
      footer={
        allowed && (
          <Button type="button" icon={RefreshCw} loading={busy} onClick={syncNow}>
            {t('settings.sync.sync_now')}
          </Button>
        )
      }
    >
      <ToggleField {...form.field('enabled')} label={t('settings.sync.enabled')} />
      <FormGrid>
        <TextField
          {...form.field('server_url')}
          dir="ltr"
          inputMode="url"
          maxLength={300}
          placeholder="https://sync.example.com"
          label={t('settings.sync.server_address')}
          hint={t('settings.sync.server_address_hint')}
        />
        <NumberField
          {...form.field('minutes')}
          whole
          min={0}
          max={1440}
          label={t('settings.sync.interval')}
          hint={t('settings.sync.interval_hint')}
        />
      </FormGrid>
      <Figures />
      <Trouble switchedOn={sync.enabled} />
    </SettingsCard>
  );
}

/**
 * Counts fall back to zero while the app has no sync status, so the figures can be drawn from the
 * start. Without a time of the last push the text says never.
 */
function Figures() {
  const { t, number } = useT();
  const { pending = 0, failed = 0, conflicts = 0, last_push_at } = useApp((app) => app.sync) ?? {};
  return (
    <Columns least={130}>
      <Stat label={t('settings.sync.stat.waiting')} value={number(pending)} />
      <Stat
        label={t('settings.sync.stat.failed')}
        value={number(failed)}
        tone={failed > 0 ? 'bad' : undefined}
      />
      <Stat
        label={t('settings.sync.stat.conflicts')}
        value={number(conflicts)}
        tone={conflicts > 0 ? 'warn' : undefined}
      />
      <Stat
        label={t('settings.sync.stat.last_sent')}
        value={last_push_at ? relative(last_push_at) : t('settings.sync.never')}
      />
    </Columns>
  );
}

/**
 * Shows one notice at most, the most pressing first. A record that blocks sync wins over
 * everything else. Next comes a status that is not enabled: it gives the no-server notice if the
 * saved setting is on, and nothing if it is off, even when an old error remains. Only after these
 * is the last error shown.
 */
function Trouble({ switchedOn }: { switchedOn: boolean }) {
  const { t } = useT();
  const status = useApp((app) => app.sync);
  if (status?.blocked) return <SyncHeldBack block={status.blocked} />;
  if (status && !status.enabled)
    return switchedOn && <Notice icon={CloudOff}>{t('settings.sync.no_server')}</Notice>;
  return (
    status?.last_error && (
      <Notice tone="warn" icon={TriangleAlert}>
        <bdi>{storedText(status.last_error)}</bdi>
      </Notice>
    )
  );
}
