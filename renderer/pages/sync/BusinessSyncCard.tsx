/*
 * Tells how many tills share the business's records and lets a permitted user ask all of them to
 * sync. The summary comes from one query, which is read again after a request has been sent.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { tillSyncText } from '../../features/sync/index.ts';
import { Button, Row, useAttempt, useToast } from '../../kit/index.ts';

/** How the business's tills share their records, as the cloud service knows it. */
export function BusinessSyncCard() {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { attempt, busy } = useAttempt();
  const mayAsk = useApp((app) => app.can('sync.manage'));
  const { data: summary, revalidate } = useQuery('sync.devices', undefined, { live: false });
  // Nothing is drawn until there is a summary. The hooks stand above this return because React
  // needs them called in the same order on every render.
  if (!summary) return null;

  // Runs inside attempt: if the request fails, the error skips both the toast and the new read,
  // and the failure text appears instead.
  async function askTills() {
    await call('sync.requestAll');
    toast.push({
      title: t('settings.sync.request.sent'),
      body: t('settings.sync.request.sent_body'),
      level: 'success',
    });
    // Brings in the new time of the last request for the text of the card.
    await revalidate();
  }

  const { tills, sync_requested_at } = summary;
  return (
    <SettingsCard title={t('settings.sync.request.title')}>
      <p>
        {tills === 0 ? t('settings.sync.request.no_tills') : tillSyncText(translator, summary)}{' '}
        {sync_requested_at && t('settings.sync.request.last_asked', { when: relative(sync_requested_at) })}
      </p>
      {mayAsk && tills > 0 && (
        <Row gap="m">
          <Button
            type="button"
            loading={busy}
            onClick={() => attempt(askTills, { failed: t('settings.sync.request.failed') })}
          >
            {t('settings.sync.request.button')}
          </Button>
          <p className="settings-note">{t('settings.sync.request.hint')}</p>
        </Row>
      )}
    </SettingsCard>
  );
}
