/*
 * Closes the reset wizard: reports how many rows went, where the backup lies, and, for a reset
 * through the cloud, how far the other devices have come. The device list starts from the status
 * that came with the outcome and asks for it again until no device is waiting. Leaving goes
 * through a full reload, so that nothing loaded before the reset stays in memory.
 */
import { ArrowRight, CircleCheck, RefreshCw } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';

import type { CloudResetStatus } from '../../../main/services/dataReset/records.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { resettingHere } from '../../core/mainEvents.ts';
import { Button, Icon, Row, Section, Tag } from '../../kit/index.ts';

export type ResetOutcome = {
  reset_id: string;
  /**
   * Number of rows cleared, shown in the headline.
   */
  rows: number;
  /**
   * Path of the backup; when it is empty the note about it is left out.
   */
  backup: string;
  /** Whether the reset went through the cloud service. */
  cloud: boolean;
  /**
   * Null when no status came with the result; the device list then asks for one at once.
   */
  status: CloudResetStatus | null;
};

const POLL_MS = 5000;
/**
 * A status that is not listed gets no tone, and its raw word is the fallback text on the tag.
 */
const DEVICE_TONES = new Map<string, 'ok' | 'bad' | 'warn'>([
  ['applied', 'ok'],
  ['failed', 'bad'],
  ['waiting', 'warn'],
]);

/**
 * The cloud part is mounted only for a cloud reset, so a local one never polls.
 */
export function DoneStep({ outcome }: { outcome: ResetOutcome }) {
  const { t } = useT();
  // Whoever leaves by the menu instead must still see a later reset from another device.
  useEffect(() => () => resettingHere(false), []);

  // Changes the address first, because the reload starts from whatever address is current.
  // `replaceState` adds no history entry and fires no `hashchange`, so the old page does not react
  // in between.
  function startFresh() {
    window.history.replaceState(null, '', '#/');
    window.location.reload();
  }

  return (
    <>
      <p className="reset-headline reset-line" role="status">
        <Icon icon={CircleCheck} size={22} />
        {t('settings.data_reset.done', { count: outcome.rows })}
      </p>
      {outcome.backup && (
        <p className="settings-note reset-path">
          {t('settings.data_reset.backup_saved', { path: outcome.backup })}
        </p>
      )}
      {outcome.cloud ? <Devices outcome={outcome} /> : <p>{t('settings.data_reset.local_done')}</p>}
      <Row className="reset-actions">
        <Button type="button" variant="primary" icon={ArrowRight} onClick={startFresh}>
          {t('settings.data_reset.start_fresh')}
        </Button>
      </Row>
    </>
  );
}

/**
 * Keeps its own copy of the status; the one in the outcome is only the starting value.
 */
function Devices({ outcome: { reset_id, status: first } }: { outcome: ResetOutcome }) {
  const { t, tk } = useT();
  const [status, setStatus] = useState(first);
  // A failed call, or an answer without a cloud part, leaves the last known status on screen. The
  // stable identity matters as well: a new function on each render would restart the timer below
  // each time.
  const check = useCallback(async () => {
    const answer = await call('dataReset.status', { reset_id }).catch(() => null);
    if (answer?.cloud) setStatus(answer.cloud);
  }, [reset_id]);
  // A status without a device list counts as nobody waiting.
  const waiting = status?.devices?.some((device) => device.status === 'waiting') === true;
  // Devices at 'applied' and 'failed' are settled, 'applied' and 'waiting' are not. An unknown
  // status is never settled, so polling goes on until a first answer arrives.
  const settled = status !== null && !waiting;

  // The interval below first fires after five seconds, so a missing status is fetched right away.
  useEffect(() => {
    if (!first) void check();
  }, [first, check]);
  // Depends on `settled` rather than on the status itself, so an answer that changes nothing about
  // it leaves the timer running. If a check by hand finds a waiting device again, polling resumes.
  useEffect(() => {
    if (settled) return;
    const timer = setInterval(check, POLL_MS);
    return () => clearInterval(timer);
  }, [settled, check]);

  return (
    <Section
      title={t('settings.data_reset.devices_title')}
      action={
        <Button type="button" size="sm" icon={RefreshCw} onClick={check}>
          {t('settings.data_reset.check_again')}
        </Button>
      }
    >
      {!status && <p>{t('settings.data_reset.status_unknown')}</p>}
      {status?.cloud && (
        <p>
          {status.cloud.remaining === 0
            ? t('settings.data_reset.cloud_cleared', { count: status.cloud.records_removed })
            : t('settings.data_reset.cloud_remaining', { count: status.cloud.remaining })}
        </p>
      )}
      {status?.devices && (
        <ul className="reset-rows">
          {status.devices.map((device) => (
            <li key={device.device_id}>
              <div>
                <bdi>{device.name || device.device_id}</bdi>
                {device.started_here && ` · ${t('settings.data_reset.this_device')}`}
                {device.last_seen_at && (
                  <p className="settings-note">
                    {t('settings.data_reset.last_seen', { when: relative(device.last_seen_at) })}
                  </p>
                )}
              </div>
              <Tag tone={DEVICE_TONES.get(device.status)}>
                {tk(`settings.data_reset.device.${device.status}`, undefined, device.status)}
              </Tag>
            </li>
          ))}
        </ul>
      )}
      {waiting && <p className="settings-note">{t('settings.data_reset.waiting_hint')}</p>}
    </Section>
  );
}
