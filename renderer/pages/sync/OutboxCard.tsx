/*
 * Lists the changes still waiting to reach the server, twenty to a page, with a button to retry
 * the failed ones. The app's sync status plays two parts: its counts keep the page number in
 * range, and each new status outside a running sync makes the list load again. Users without the
 * 'sync.manage' permission cause no query and get an empty list without the button.
 */
import { CloudCheck, RotateCcw } from 'lucide-react';
import { useEffect, useState } from 'react';

import type { OutboxEntry } from '../../../main/services/sync/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { recordName } from '../../core/recordName.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Button, List, useAttempt } from '../../kit/index.ts';

const PAGE_SIZE = 20;

/** The changes of this computer that the server does not have yet. */
export function OutboxCard() {
  const translator = useT();
  const { t } = translator;
  const { attempt, busy } = useAttempt();
  const allowed = useApp((app) => app.can('sync.manage'));
  const status = useApp((app) => app.sync);
  const [wantedPage, setPage] = useState(1);
  // Counted from the status because the page must be known before the query that returns the
  // total.
  const unsent = status ? status.pending + status.failed + status.conflicts : 0;
  // The list shrinks as changes are sent, so the wanted page may no longer exist. With 41 unsent
  // there are 3 pages, and a wanted page 5 becomes 3; with none left, the inner maximum still
  // gives page 1. The wanted page itself is kept as chosen.
  const page = Math.min(wantedPage, Math.max(1, Math.ceil(unsent / PAGE_SIZE)));
  const outbox = useQuery(
    'sync.queue',
    { page, pageSize: PAGE_SIZE },
    { enabled: allowed, keepPrevious: true },
  );
  // Taken out of the query so that the effect depends on this function alone and not on the whole
  // query object.
  const { refresh } = outbox;
  // Sending announces no change of data, only a new status.
  useEffect(() => {
    // Waits for the end of a running sync, so the list is not loaded again for each status
    // reported along the way.
    if (allowed && status && !status.in_progress) void refresh();
  }, [allowed, status, refresh]);

  // Paging appears only above 20 entries, so a total of 20 fits on one page without it.
  const total = outbox.data?.total ?? 0;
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
      <List<OutboxEntry>
        label={t('settings.sync.queue_title')}
        query={allowed ? outbox : undefined}
        rows={allowed ? outbox.data?.rows : []}
        paging={
          total > PAGE_SIZE
            ? { page, pageSize: PAGE_SIZE, total, onPage: setPage, order: {}, onOrder: () => {} }
            : undefined
        }
        empty={{ icon: CloudCheck, title: t('settings.sync.queue_empty') }}
        columns={[
          {
            title: t('settings.sync.column.record'),
            sort: false,
            cell: ({ entity }) => tableName(translator, entity),
          },
          {
            title: t('settings.sync.column.operation'),
            sort: false,
            cell: ({ operation }) => t(`settings.sync.operation.${operation}`),
          },
          {
            title: t('settings.sync.column.status'),
            field: 'status',
            as: 'status',
            sort: false,
            phone: 'end',
          },
          {
            title: t('settings.sync.column.details'),
            sort: false,
            // An entry with an error shows that error; one without shows how often sending was
            // tried. The error is isolated with bdi because its direction may differ from the
            // interface's.
            cell: ({ last_error, attempts }) =>
              last_error ? (
                <bdi>{storedText(last_error)}</bdi>
              ) : (
                t('settings.sync.attempts', { count: attempts })
              ),
          },
          {
            title: t('settings.sync.column.made'),
            sort: false,
            cell: ({ created_at }) => relative(created_at),
          },
        ]}
      />
    </SettingsCard>
  );
}

/**
 * Makes a column value from a record's name: "purchase order" becomes "Purchase Order" in English,
 * while other languages get only the first letter raised. The prefix test covers regional forms
 * such as "en-GB". The u flag lets the dot take a whole character even when it occupies two code
 * units.
 */
function tableName(translator: Translator, entity: string): string {
  // Only English writes every word of a heading with a capital.
  const initials = translator.lang.startsWith('en') ? /\b\w/g : /^./u;
  return recordName(translator, entity).replace(initials, (letter) => letter.toUpperCase());
}
