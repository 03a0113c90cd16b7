/*
 * Renders the main till's side of linking from one overview object that the parent owns. Nothing
 * is changed locally: starting or cancelling a pairing and unlinking a till each make a call and
 * then reload, and the new overview redraws the card. A running pairing also reloads when its
 * countdown passes zero.
 */
import { Plus } from 'lucide-react';
import { useEffect, useRef } from 'react';

import type { LanOverview, PairedTill, Pairing } from '../../../main/services/link/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useNow } from '../../core/useNow.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Badge, Button, type ConfirmOptions, Notice, Row, Tag, useAttempt } from '../../kit/index.ts';

/** Where other tills reach this one, the code that pairs one, and those that are paired. */
export function MainTill({ lan, reload }: { lan: LanOverview; reload(): Promise<void> }) {
  const { t, tk } = useT();
  // One busy flag covers pairing and unlinking. While it is set, a click on the pairing button is
  // ignored and the unlink buttons are disabled, so two changes do not overlap.
  const { busy, attempt } = useAttempt();
  // False outside server mode, so the card then falls through to the addresses or the no-network
  // notice.
  const problem = lan.status.mode === 'server' && lan.status.problem;

  // The reload is chained inside the attempt, so it runs only after the work succeeds, and a
  // failing reload counts as a failure of the whole action.
  function act(work: () => Promise<unknown>, ask?: ConfirmOptions) {
    return attempt(() => work().then(reload), { ask, failed: t('settings.lan.could_not') });
  }

  function unlink({ id, name }: PairedTill) {
    return act(() => call('lan.unlinkDevice', { id }), {
      title: t('settings.lan.unlink_title', { name }),
      message: t('settings.lan.unlink_message'),
      confirmLabel: t('settings.lan.unlink'),
    });
  }

  return (
    <SettingsCard title={t('settings.lan.devices_title', { count: lan.devices.length })}>
      {problem ? (
        <Notice tone="bad">{tk(problem.key, problem.params)}</Notice>
      ) : lan.addresses.length === 0 ? (
        <Notice tone="warn">{t('settings.lan.no_network')}</Notice>
      ) : (
        <Row>
          <span className="settings-note">{t('settings.lan.reach_at')}</span>
          {lan.addresses.map((address) => (
            <Tag key={address} dir="ltr">{`${address}:${lan.port}`}</Tag>
          ))}
        </Row>
      )}
      <div className="lan-pairing">
        {lan.pairing ? (
          <PairingCode pairing={lan.pairing} onExpired={reload} />
        ) : (
          <p>{t('settings.lan.pair_intro')}</p>
        )}
        <Button
          type="button"
          variant={lan.pairing ? 'ghost' : 'primary'}
          icon={lan.pairing ? undefined : Plus}
          onClick={() => busy || act(() => call(lan.pairing ? 'lan.cancelPairing' : 'lan.startPairing'))}
        >
          {t(lan.pairing ? 'common.actions.cancel' : 'settings.lan.pair')}
        </Button>
      </div>
      {lan.devices.length === 0 ? (
        <p className="settings-note">{t('settings.lan.devices_empty')}</p>
      ) : (
        <ul className="lan-tills">
          {lan.devices.map((till) => (
            <li key={till.id}>
              <TillFacts till={till} />
              <Button type="button" size="sm" disabled={busy} onClick={() => unlink(till)}>
                {t('settings.lan.unlink')}
              </Button>
            </li>
          ))}
        </ul>
      )}
    </SettingsCard>
  );
}

function PairingCode({ pairing, onExpired }: { pairing: Pairing; onExpired(): void }) {
  const { t } = useT();
  const left = Date.parse(pairing.expires_at) - useNow(1000).getTime();
  const hasExpired = left < 0;
  // Depends on the boolean and not on the remaining time, so the ticking clock does not ask for a
  // reload every second. A code that is already out of date on mount triggers it at once.
  useEffect(() => {
    if (hasExpired) onExpired();
  }, [hasExpired, onExpired]);
  const shown = useRef<HTMLOutputElement>(null);
  // Empty dependencies scroll the code into view once, on mount, and not on later ticks.
  useEffect(() => void shown.current?.scrollIntoView({ block: 'center' }), []);
  // Clamped at zero so the text never counts below 0:00 while the reload is under way. With
  // 125,400 ms left this gives 125, shown as 2 minutes and "05" seconds.
  const seconds = Math.max(0, Math.floor(left / 1000));
  return (
    <div>
      <p>{t('settings.lan.code_intro')}</p>
      <output ref={shown} className="lan-code" dir="ltr">
        {pairing.code}
      </output>
      <p className="settings-note">
        {t('settings.lan.code_expires', {
          minutes: Math.floor(seconds / 60),
          seconds: String(seconds % 60).padStart(2, '0'),
        })}
      </p>
    </div>
  );
}

function TillFacts({ till }: { till: PairedTill }) {
  const { t } = useT();
  // A missing address or version is dropped by the filter before joining, so no stray separator
  // appears. A till without a last-seen time shows when it was paired instead.
  const facts = [
    till.last_ip,
    till.app_version && t('settings.lan.version', { version: till.app_version }),
    till.last_seen_at
      ? t('settings.lan.last_seen', { when: dateTime(till.last_seen_at) })
      : t('settings.lan.linked_since', { when: dateTime(till.paired_at) }),
  ];
  return (
    <div>
      <Row>
        <strong>{till.name}</strong>
        <Badge tone={till.connected ? 'ok' : 'neutral'}>
          {t(till.connected ? 'settings.lan.connected' : 'settings.lan.offline')}
        </Badge>
      </Row>
      <p className="settings-note">{facts.filter(Boolean).join(' · ')}</p>
    </div>
  );
}
