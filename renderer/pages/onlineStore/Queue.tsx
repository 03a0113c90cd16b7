/*
 * Lists one store's stopped and waiting sync jobs and lets people with the sync right act on the
 * stopped ones. Two queries, one per status, fill the two sections and are refreshed together.
 * Stopped jobs can be retried all at once or one by one, or set aside, while waiting jobs are
 * read-only. Both sections name a job through the same helper.
 */
import type { WooJobRow } from '../../../main/services/onlineStore/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Row, Section, useAttempt } from '../../kit/index.ts';
import { useSyncRefresh } from './useSyncRefresh.ts';

export function Queue({ id }: { id: number }) {
  const { t } = useT();
  const maySync = useApp((app) => app.can)('ecommerce.sync');
  const { attempt } = useAttempt();
  const stopped = useQuery('woo.jobs', { id, status: 'dead' });
  const waiting = useQuery('woo.jobs', { id, status: 'queued' });
  // Both lists are refetched as a pair, since a retried job can leave one and turn up in the
  // other. The combined promise settles successfully only when both have been fetched.
  useSyncRefresh(() => Promise.all([stopped.revalidate(), waiting.revalidate()]), 10_000);
  // Sends the connection id and no job ids, so the request is not tied to the rows on screen.
  const retryAll = () =>
    attempt(() => call('woo.retryDead', { id }), { failed: t('common.toast.did_not_work') });
  // The "nothing here" texts need a length of exactly 0. Before data arrives the length is
  // undefined, so an empty list is drawn and the page does not claim that the queue is empty. The
  // next try is described only after a failed start: `attempts` 0 shows nothing, `attempts` 2
  // announces try 3.
  return (
    <>
      <Section
        title={t('settings.online_store.queue.stopped')}
        hint={t('settings.online_store.queue.stopped_hint')}
        action={
          maySync &&
          Boolean(stopped.data?.length) && (
            <Button type="button" size="sm" onClick={retryAll}>
              {t('settings.online_store.queue.retry_all')}
            </Button>
          )
        }
      >
        {stopped.data?.length === 0 ? (
          <p className="settings-note">{t('settings.online_store.queue.nothing_stopped')}</p>
        ) : (
          <ul className="settings-entries">
            {stopped.data?.map((job) => (
              <StoppedJob key={job.id} job={job} maySync={maySync} />
            ))}
          </ul>
        )}
      </Section>
      <Section title={t('settings.online_store.queue.waiting')}>
        {waiting.data?.length === 0 ? (
          <p className="settings-note">{t('settings.online_store.queue.nothing_waiting')}</p>
        ) : (
          <ul className="settings-entries">
            {waiting.data?.map((job) => (
              <li key={job.id}>
                <p>
                  <JobName job={job} />
                </p>
                {job.attempts > 0 && (
                  <p className="settings-note">
                    {t('settings.online_store.queue.next_try', {
                      attempt: job.attempts + 1,
                      when: t('common.duration.minutes', { count: minutesUntil(job.next_attempt_at) }),
                    })}
                  </p>
                )}
                {job.last_error && (
                  <p className="settings-note store-one-line" dir="auto" title={storedText(job.last_error)}>
                    {storedText(job.last_error)}
                  </p>
                )}
              </li>
            ))}
          </ul>
        )}
      </Section>
    </>
  );
}

/**
 * Picks the most telling label it can: the job's own name, else an id with where it belongs, else
 * the kind of job alone.
 */
function JobName({ job: { kind, name, remote_id, local_id } }: { job: WooJobRow }) {
  const { t } = useT();
  // The key is built from `kind`, so a new kind of job needs its own translation under this
  // prefix.
  const job = t(`settings.online_store.job.${kind}`);
  if (name) return t('settings.online_store.queue.named', { job, name });
  // The website id is preferred and the local one used when it is null or undefined. With
  // `remote_id` null and `local_id` 12 the label gives 12 with the till wording; with `remote_id`
  // 40 it gives 40 with the website wording.
  const id = remote_id ?? local_id;
  if (!id) return job;
  const where = remote_id ? 'settings.online_store.queue.on_website' : 'settings.online_store.queue.on_till';
  return t(where, { job, id: String(id) });
}

/** No wait between two tries reaches an hour. */
function minutesUntil(moment: string): number {
  // Rounded to whole minutes and never below 1: 150 seconds ahead gives 3, while 20 seconds ahead
  // or a moment already past gives 1, so the text does not promise zero or negative minutes.
  return Math.max(1, Math.round((Date.parse(moment) - Date.now()) / 60_000));
}

/**
 * One row per stopped job with its own `useAttempt`, so its actions are handled apart from those
 * of other rows and from retrying all.
 */
function StoppedJob({ job, maySync }: { job: WooJobRow; maySync: boolean }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const failed = t('common.toast.did_not_work');
  const retry = () => attempt(() => call('woo.retryJob', { job_id: job.id }), { failed });
  // Unlike a retry, this passes an `ask` with title, message and confirm label, because setting
  // aside gives up on the job's change.
  const setAside = () =>
    attempt(() => call('woo.discardJob', { job_id: job.id }), {
      ask: {
        title: t('settings.online_store.queue.confirm.set_aside_title'),
        message: t('settings.online_store.queue.confirm.set_aside_message'),
        confirmLabel: t('settings.online_store.queue.set_aside'),
      },
      failed,
    });
  return (
    <li>
      <div className="store-line">
        <div>
          <p className="settings-entry-name">
            <JobName job={job} />
          </p>
          <p className="settings-note" data-tone="bad">
            <bdi>{job.last_error && storedText(job.last_error)}</bdi>
          </p>
          <p className="settings-note">
            {t('settings.online_store.queue.tries_stopped', {
              count: job.attempts,
              when: relative(job.finished_at),
            })}
          </p>
        </div>
        {maySync && (
          <Row>
            <Button type="button" size="sm" onClick={retry}>
              {t('settings.online_store.queue.retry')}
            </Button>
            <Button type="button" size="sm" variant="subtle" onClick={setAside}>
              {t('settings.online_store.queue.set_aside')}
            </Button>
          </Row>
        )}
      </div>
    </li>
  );
}
