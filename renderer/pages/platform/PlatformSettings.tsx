/*
 * Shows the platform's status in three cards that are fed by one query. The first card tells
 * whether the platform is on and can ask it again, the second lists where the services run and
 * what the plan includes, and the third edits the choice. A check or a save hands its new status
 * to `query.setData`, so the cards redraw from the same record without another query.
 */
import { RefreshCw, TriangleAlert } from 'lucide-react';

import type { PlatformStatus, ServiceEndpoints } from '../../../main/services/cloud/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime, number, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { Fact, SettingsCard } from '../../features/settings/index.ts';
import { Badge, Button, Columns, Loaded, Notice, useAttempt } from '../../kit/index.ts';
import { ServiceChoiceCard } from './ServiceChoiceCard.tsx';
import { usePlatformStatus } from './usePlatformStatus.ts';
import './platform.css';

/** What the platform offers this business, where each service runs now, and the owner's choice. */
export default function PlatformSettings() {
  const query = usePlatformStatus();
  return (
    <Loaded query={query}>
      {(status) => (
        <>
          <PlatformCard status={status} onChanged={query.setData} />
          <ServicesCard {...status} />
          <ServiceChoiceCard endpoints={status.effective} onChanged={query.setData} />
        </>
      )}
    </Loaded>
  );
}

function PlatformCard({
  status,
  onChanged,
}: {
  status: PlatformStatus;
  onChanged: (status: PlatformStatus) => void;
}) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const { configured, enabled, version, issued_at, fetched_at, last_error } = status;
  // `configured` is looked at first: while it is false the badge says that nothing was checked,
  // even if `enabled` is true.
  const [state, tone] = !configured
    ? (['not_checked', 'neutral'] as const)
    : enabled
      ? (['on', 'ok'] as const)
      : (['off', 'warn'] as const);
  // The answer of the refresh is itself the new status. A failure leaves the shown one in place
  // and ends in a toast.
  const checkNow = () =>
    attempt(() => call('platform.refresh').then(onChanged), {
      failed: t('settings.platform.toast.check_failed'),
    });
  // A missing version or date shows a dash, and a missing check the word for never. The last error
  // loses its web addresses, together with the spaces before them, before it is translated for the
  // reader.
  return (
    <SettingsCard
      title={t('settings.platform.title')}
      description={t('settings.platform.description')}
      action={<Badge tone={tone}>{t(`settings.platform.tag.${state}`)}</Badge>}
      footer={
        <Button type="button" icon={RefreshCw} loading={busy} onClick={checkNow}>
          {t('settings.platform.check_now')}
        </Button>
      }
    >
      <Columns least={150}>
        <Fact label={t('settings.platform.fact.version')} value={String(version ?? '—')} />
        <Fact label={t('settings.platform.fact.issued')} value={issued_at ? dateTime(issued_at) : '—'} />
        <Fact
          label={t('settings.platform.fact.last_checked')}
          value={fetched_at ? relative(fetched_at) : t('settings.platform.never')}
        />
      </Columns>
      {last_error && (
        <Notice tone="warn" icon={TriangleAlert}>
          {t('settings.platform.last_error', {
            error: storedText(last_error.replace(/\s*https?:\/\/\S+/gi, '')),
          })}
        </Notice>
      )}
    </SettingsCard>
  );
}

/**
 * Turns the endpoints into rows for the list. `where` is the last part of a translation key, so a
 * new value needs its text in the language files.
 */
function servicesInUse({
  syncUrl,
  backupTarget,
  email,
  updatesUrl,
  supportUrl,
  helpUrl,
  choice,
}: ServiceEndpoints) {
  // Both must say own: a `sync` of own that was kept while the mode went back to the platform
  // still counts as the cloud.
  const ownSync = choice.mode === 'own' && choice.sync === 'own';
  const backups = ({ folder: 'folder_only', server: 'own', platform: 'cloud' } as const)[backupTarget.kind];
  // `on` is read for its truth alone, so an address stands for on and null for off. With no sync
  // address the row says that nothing syncs, whatever the choice is. `as const` keeps the keys as
  // literals, from which the translation keys are built.
  return [
    { key: 'api', on: true, where: 'cloud' },
    { key: 'sync', on: syncUrl, where: !syncUrl ? 'not_syncing' : ownSync ? 'own' : 'cloud' },
    { key: 'backups', on: backupTarget.url, where: backups },
    { key: 'email', on: true, where: email === 'platform' ? 'platform_email' : 'own_email' },
    { key: 'updates', on: updatesUrl, where: updatesUrl ? 'cloud' : 'built_in' },
    { key: 'support', on: supportUrl, where: supportUrl ? 'cloud' : 'not_set' },
    { key: 'help', on: helpUrl, where: helpUrl ? 'cloud' : 'not_set' },
  ] as const;
}

function ServicesCard({ effective, entitlements }: PlatformStatus) {
  const { t } = useT();
  // Zero or less reads as not included. An amount of 500 with the unit for space becomes the
  // formatted 500 followed by MB.
  const allowance = (amount: number, unit = '') =>
    amount > 0 ? number(amount) + unit : t('settings.platform.not_included');
  // The allowances are left out as a whole while the status carries no entitlements.
  return (
    <SettingsCard
      title={t('settings.platform.in_use_title')}
      description={t('settings.platform.in_use_description')}
    >
      <ul className="platform-services">
        {servicesInUse(effective).map(({ key, on, where }) => (
          <li key={key}>
            <span className="settings-entry-name">{t(`settings.platform.service.${key}`)}</span>
            <span className="settings-note">{t(`settings.platform.where.${where}`)}</span>
            <Badge tone={on ? 'ok' : 'neutral'}>
              {t(on ? 'settings.platform.on' : 'settings.platform.off')}
            </Badge>
          </li>
        ))}
      </ul>
      {entitlements && (
        <Columns least={150}>
          <Fact
            label={t('settings.platform.fact.backup_space')}
            value={allowance(entitlements.cloud_backup_quota_mb, ' MB')}
          />
          <Fact
            label={t('settings.platform.fact.backups_kept')}
            value={t('settings.platform.days', { count: entitlements.cloud_backup_retention_days })}
          />
          <Fact
            label={t('settings.platform.fact.emails_per_day')}
            value={allowance(entitlements.email_daily_limit)}
          />
        </Columns>
      )}
    </SettingsCard>
  );
}
