import { isNotificationFor, type NotificationPriority } from '../../../shared/notifications/audiences.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlParam } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { pushFor } from './push.ts';
import type { NotificationList, NotificationRow } from './records.ts';

export type NotificationRequest = {
  /** Decides who hears of it. */
  kind: string;
  title: string;
  body?: string | null;
  level?: 'info' | 'success' | 'warning' | 'error';
  entity?: string;
  entity_id?: number | string;
  /** A second notification with the same key is not recorded. */
  dedupe_key?: string;
  /** Phones tell these people, in place of everybody whom the kind concerns; all of them find it in their list. */
  user_ids?: readonly number[];
  /** The screen that the push opens, in place of the kind's own. */
  route?: string;
  priority?: NotificationPriority;
  /** False shows it in the program only. */
  push?: boolean;
};

/** Records something that staff should know and pushes it. Returns its id, or null when its dedupe key is taken. */
export function notify(ctx: ServiceContext, request: NotificationRequest): number | null {
  const { changes, lastInsertRowid } = ctx.db
    .prepare(
      `INSERT INTO notifications (kind, title, body, level, entity, entity_id, dedupe_key, user_ids, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (dedupe_key) DO NOTHING`,
    )
    .run(
      request.kind,
      request.title,
      request.body,
      request.level ?? 'info',
      request.entity,
      request.entity_id?.toString(),
      request.dedupe_key,
      request.user_ids && JSON.stringify(request.user_ids),
      now(),
    );
  if (changes === 0) return null;
  if (request.push !== false) {
    const { kind, title, body, user_ids, route } = request;
    const priority = request.priority ?? (request.level === 'error' ? 'high' : undefined);
    pushFor(ctx, { kind, title, body, user_ids, route, priority, dedupe: `n${lastInsertRowid}` });
  }
  return lastInsertRowid;
}

/** The newest notifications of the signed-in person, and how many of theirs are unread. */
export function listNotifications(
  ctx: ServiceContext,
  { limit = 50, unreadOnly = false }: ChannelData<'notifications.list'> = {},
): NotificationList {
  const own = ownNotifications(ctx);
  const rows = ctx.db
    .prepare<NotificationRow>(
      `SELECT * FROM notifications WHERE ${own.sql} ${unreadOnly ? 'AND is_read = 0' : ''}
       ORDER BY id DESC LIMIT ?`,
    )
    .all(...own.params, limit);
  const { unread } = ctx.db
    .prepare<{ unread: number }>(
      `SELECT COUNT(*) AS unread FROM notifications WHERE is_read = 0 AND ${own.sql}`,
    )
    .get(...own.params)!;
  return { rows, unread };
}

/** What `isNotificationFor` says, as a condition. */
function ownNotifications({ db, user }: ServiceContext): { sql: string; params: SqlParam[] } {
  if (!user) return { sql: 'TRUE', params: [] };
  const kinds = kindsIn(db).filter((kind) => isNotificationFor(user, { kind }));
  return {
    sql: `(kind IN (SELECT value FROM json_each(?))
           OR EXISTS (SELECT 1 FROM json_each(user_ids) WHERE value = ?))`,
    params: [JSON.stringify(kinds), user.id],
  };
}

function kindsIn(db: NodeSqliteDriver): readonly string[] {
  return db.remember(kindsIn, () =>
    db
      .prepare<{ kind: string }>('SELECT DISTINCT kind FROM notifications')
      .all()
      .map(({ kind }) => kind),
  );
}

export function markRead(ctx: ServiceContext, { id }: { id: number }): void {
  const own = ownNotifications(ctx);
  ctx.db.prepare(`UPDATE notifications SET is_read = 1 WHERE id = ? AND ${own.sql}`).run(id, ...own.params);
}

export function markAllRead(ctx: ServiceContext): void {
  const own = ownNotifications(ctx);
  ctx.db.prepare(`UPDATE notifications SET is_read = 1 WHERE is_read = 0 AND ${own.sql}`).run(...own.params);
}
