import { CloudCheck, RotateCcw } from 'lucide-react';
import { useEffect, useState } from 'react';

import type { OutboxEntry } from '../../../main/services/sync/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { recordName } from '../../core/recordName.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  EmptyState,
  ErrorState,
  Pagination,
  StatusBadge,
  Table,
  TableSkeleton,
  useAttempt,
} from '../../kit/index.ts';

const PAGE_SIZE = 20;

/** The changes of this computer that the server does not have yet. */
export function OutboxCard() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const allowed = useApp((app) => app.can('sync.manage'));
  const status = useApp((app) => app.sync);
  const [wantedPage, setPage] = useState(1);
  const unsent = status ? status.pending + status.failed + status.conflicts : 0;
  const page = Math.min(wantedPage, Math.max(1, Math.ceil(unsent / PAGE_SIZE)));
  const outbox = useQuery(
    'sync.queue',
    { page, pageSize: PAGE_SIZE },
    { enabled: allowed, keepPrevious: true },
  );
  const { refresh } = outbox;
  // Sending announces no change of data, only a new status.
  useEffect(() => {
    if (allowed && status && !status.in_progress) void refresh();
  }, [allowed, status, refresh]);

  function entries() {
    if (outbox.error) return <ErrorState message={outbox.error} onRetry={refresh} />;
    if (allowed && !outbox.data) return <TableSkeleton rows={3} cols={5} />;
    if (!outbox.data?.total) return <EmptyState icon={CloudCheck} title={t('settings.sync.queue_empty')} />;
    return (
      <>
        <Table aria-label={t('settings.sync.queue_title')}>
          <thead>
            <tr>
              {(['record', 'operation', 'status', 'details', 'made'] as const).map((column) => (
                <th key={column}>{t(`settings.sync.column.${column}`)}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {outbox.data.rows.map((entry) => (
              <Entry key={entry.id} {...entry} />
            ))}
          </tbody>
        </Table>
        {outbox.data.total > PAGE_SIZE && (
          <Pagination page={page} pageSize={PAGE_SIZE} total={outbox.data.total} onPage={setPage} />
        )}
      </>
    );
  }

  const retry = () => attempt(() => call('sync.retryFailed'), { failed: t('common.state.did_not_work') });
  return (
    <SettingsCard
      title={t('settings.sync.queue_title')}
      description={t('settings.sync.queue_description')}
      flush
      footer={
        allowed && (
          <Button type="button" icon={RotateCcw} loading={busy} onClick={retry}>
            {t('settings.sync.retry_failed')}
          </Button>
        )
      }
    >
      {entries()}
    </SettingsCard>
  );
}

function Entry({ entity, operation, status, last_error, attempts, created_at }: OutboxEntry) {
  const translator = useT();
  const { t, lang } = translator;
  // Only English writes every word of a heading with a capital.
  const initials = lang.startsWith('en') ? /\b\w/g : /^./u;
  return (
    <tr>
      <td>{recordName(translator, entity).replace(initials, (letter) => letter.toUpperCase())}</td>
      <td>{t(`settings.sync.operation.${operation}`)}</td>
      <td>
        <StatusBadge status={status} />
      </td>
      <td>
        {last_error ? <bdi>{storedText(last_error)}</bdi> : t('settings.sync.attempts', { count: attempts })}
      </td>
      <td data-sort-value={created_at}>{relative(created_at)}</td>
    </tr>
  );
}
