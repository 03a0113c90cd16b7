/*
 * Lists notifications in a drawer and marks them as read, one by one or all together. The query is
 * enabled only while the drawer is open, and its unread count is copied into the app store, where
 * the bell in the top bar reads it. Marking changes nothing locally: the call goes out first, and
 * its success revalidates the query, which brings the new rows and count together.
 */
import { Bell } from 'lucide-react';
import { useEffect } from 'react';

import type { NotificationRow } from '../../../main/services/notifications/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import type { StatusTone } from '../../../shared/statuses.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, classes, Drawer, EmptyState, Spinner, Tag } from '../../kit/index.ts';
import './notificationPanel.css';

/**
 * A level that is not in this map gives undefined, so its tag gets no tone, and its label falls
 * back to the raw level.
 */
const TONES = new Map<string, StatusTone>([
  ['info', 'info'],
  ['success', 'ok'],
  ['warning', 'warn'],
  ['error', 'bad'],
]);

/** The latest news for the signed-in person. */
export function NotificationPanel({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useT();
  const { data, loading, revalidate } = useQuery('notifications.list', { limit: 50 }, { enabled: open });
  const unread = data?.unread;
  // Undefined means that no answer has come yet and must not touch the store. Zero does pass,
  // since it is what clears the badge after the last one was read.
  useEffect(() => {
    if (unread !== undefined) useApp.getState().setUnread(unread);
  }, [unread]);

  /** What could not be marked stays as it is, and can be marked again. */
  const mark = (request: Promise<unknown>) => request.then(revalidate, () => {});

  // The spinner shows only while there is no data at all, so a reload after marking keeps the list
  // in place. The footer button is off both at zero unread and before the first answer.
  return (
    <Drawer
      open={open}
      onClose={onClose}
      size="sm"
      title={t('shell.notifications_panel.title')}
      footer={
        <Button disabled={!unread} onClick={() => mark(call('notifications.markAllRead'))}>
          {t('shell.notifications_panel.mark_all_read')}
        </Button>
      }
    >
      {loading && !data ? (
        <Spinner label={t('common.state.loading')} />
      ) : !data || data.rows.length === 0 ? (
        <EmptyState
          icon={Bell}
          title={t('shell.notifications_panel.empty_title')}
          message={t('shell.notifications_panel.empty_message')}
        />
      ) : (
        <ul className="notifications">
          {data.rows.map((row) => (
            <Notification
              key={row.id}
              row={row}
              onRead={() => mark(call('notifications.markRead', { id: row.id }))}
            />
          ))}
        </ul>
      )}
    </Drawer>
  );
}

function Notification({ row, onRead }: { row: NotificationRow; onRead: () => void }) {
  // The whole translator is kept, as `sayAgain` takes it to put the stored title and body into
  // words.
  const translator = useT();
  const { t, tk } = translator;
  return (
    <li className={classes('notification', row.is_read !== 0 && 'read')}>
      <div className="notification-head">
        <strong>{sayAgain(translator, row.title)}</strong>
        <Tag tone={TONES.get(row.level)}>
          {tk(`shell.notifications_panel.level.${row.level}`, undefined, row.level)}
        </Tag>
      </div>
      {row.body && <p>{sayAgain(translator, row.body)}</p>}
      <div className="notification-foot">
        <time dateTime={row.created_at}>{relative(row.created_at)}</time>
        {!row.is_read && (
          <Button variant="subtle" size="sm" onClick={onRead}>
            {t('shell.notifications_panel.mark_read')}
          </Button>
        )}
      </div>
    </li>
  );
}
