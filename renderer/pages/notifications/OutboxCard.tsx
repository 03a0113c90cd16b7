/*
 * Shows one page of up to 20 outgoing messages with counts by status, and lets the user retry the
 * outbox. The chosen filter becomes a parameter of the outbox query, whose answer feeds both the
 * badges and the list. Retrying is a separate call that reports its result in a toast.
 */
import { Bell, Mail, MessageCircle, RefreshCw } from 'lucide-react';
import { useState } from 'react';

import type { OutboxEntry } from '../../../main/services/messages/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Badge,
  Button,
  EmptyState,
  ErrorState,
  Icon,
  Row,
  Segmented,
  StatusBadge,
  TableSkeleton,
  useAttempt,
  useToast,
} from '../../kit/index.ts';

/**
 * Each value is also the ending of a text key for its label, so a new filter needs a translation
 * too. Apart from 'all', the values are sent as the status to query.
 */
const FILTERS = ['all', 'queued', 'failed', 'sent'] as const;

/** The newest messages and what became of them. */
export function OutboxCard() {
  const { t } = useT();
  const toast = useToast();
  const { attempt } = useAttempt();
  const [filter, setFilter] = useState<(typeof FILTERS)[number]>('all');
  // 'all' is no message status, so it becomes undefined and the query asks for no particular one.
  const status = filter === 'all' ? undefined : filter;
  // A new filter changes the query's parameters. keepPrevious holds the old rows meanwhile, so the
  // list doesn't drop back to the skeleton at each switch.
  const outbox = useQuery('notifications.outbox', { pageSize: 20, status }, { keepPrevious: true });
  // Until the first answer arrives there are no counts, so the badges start at 0 in the neutral
  // tone.
  const { queued = 0, failed = 0, sent = 0 } = outbox.data?.counts ?? {};

  // Runs inside attempt, so a call that throws skips the toast below and shows the could_not_retry
  // text. With 3 retried and 0 sent, the toast has a title and no body; with 2 sent, the body
  // mentions those 2.
  async function retry() {
    const result = await call('notifications.retryOutbox');
    toast.push({
      title: t('settings.notifications.requeued', { count: result.retried }),
      body: result.sent > 0 ? t('settings.notifications.went_out', { count: result.sent }) : undefined,
      level: 'info',
    });
  }

  function messages() {
    // Data is tested before the error. While rows are still held, a failed refresh leaves them on
    // screen instead of replacing them with the error.
    if (!outbox.data) {
      return outbox.error ? (
        <ErrorState message={outbox.error} onRetry={outbox.refresh} />
      ) : (
        <TableSkeleton rows={3} cols={3} />
      );
    }
    if (outbox.data.rows.length === 0) {
      return (
        <EmptyState
          icon={Bell}
          title={t('settings.notifications.outbox_empty_title')}
          message={t('settings.notifications.outbox_empty_message')}
        />
      );
    }
    return (
      <ul className="settings-entries">
        {outbox.data.rows.map((message) => (
          <Message key={message.id} {...message} />
        ))}
      </ul>
    );
  }

  return (
    <SettingsCard
      title={t('settings.notifications.outbox_title')}
      description={t('settings.notifications.outbox_description')}
      footer={
        <Button
          type="button"
          icon={RefreshCw}
          onClick={() => attempt(retry, { failed: t('settings.notifications.could_not_retry') })}
        >
          {t('settings.notifications.retry_now')}
        </Button>
      }
    >
      <Row>
        <Badge tone={queued > 0 ? 'warn' : 'neutral'}>
          {t('settings.notifications.count_waiting', { count: queued })}
        </Badge>
        <Badge tone={failed > 0 ? 'bad' : 'neutral'}>
          {t('settings.notifications.count_failed', { count: failed })}
        </Badge>
        <Badge>{t('settings.notifications.count_sent', { count: sent })}</Badge>
        <Segmented
          className="settings-entry-end"
          aria-label={t('settings.notifications.filter.label')}
          value={filter}
          onChange={setFilter}
          options={FILTERS.map((value) => ({ value, label: t(`settings.notifications.filter.${value}`) }))}
        />
      </Row>
      {messages()}
    </SettingsCard>
  );
}

/**
 * Draws one outbox row from the entry's fields, spread as props. A push recipient is a device, so
 * it is worded through a translation, while other recipients appear as stored. The bdi elements
 * keep left-to-right addresses and message text from disturbing the order of a right-to-left line.
 */
function Message({
  channel,
  recipient,
  status,
  created_at,
  subject,
  body,
  last_error,
  attempts,
}: OutboxEntry) {
  const { t } = useT();
  // A message without a subject shows its body instead. An error turns red once an attempt was
  // made or the message has failed; a queued message with an error and 0 attempts keeps the plain
  // tone.
  return (
    <li>
      <Row>
        <Icon icon={channel === 'email' ? Mail : MessageCircle} />
        <bdi className="settings-entry-name">
          {channel === 'push' ? t('settings.notifications.push_recipient', { device: recipient }) : recipient}
        </bdi>
        <StatusBadge status={status} />
        <span className="settings-note settings-entry-end">{dateTime(created_at)}</span>
      </Row>
      <p className="settings-note">
        <bdi>{subject || body}</bdi>
      </p>
      {last_error && (
        <p className="settings-note" data-tone={attempts > 0 || status === 'failed' ? 'bad' : undefined}>
          <bdi>{t('settings.notifications.attempt', { error: storedText(last_error), attempts })}</bdi>
        </p>
      )}
    </li>
  );
}
