import { type NotificationPriority, notificationAudience } from '../../../shared/notifications/audiences.ts';
import { hasAnyPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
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
  /** Whom phones are to tell, in place of everybody whom the kind concerns. */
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
      `INSERT INTO notifications (kind, title, body, level, entity, entity_id, dedupe_key, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (dedupe_key) DO NOTHING`,
    )
    .run(
      request.kind,
      request.title,
      request.body,
      request.level ?? 'info',
      request.entity,
      request.entity_id?.toString(),
      request.dedupe_key,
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

/** The newest notifications that concern the signed-in person, and how many of theirs are unread. */
export function listNotifications(
  ctx: ServiceContext,
  { limit = 50, unreadOnly = false }: ChannelData<'notifications.list'> = {},
): NotificationList {
  const rows = ctx.db
    .prepare<NotificationRow>(
      `SELECT * FROM notifications ${unreadOnly ? 'WHERE is_read = 0' : ''} ORDER BY id DESC LIMIT ?`,
    )
    // Most may be of kinds that others hear of.
    .all(limit * 4)
    .filter(({ kind }) => concerns(ctx, kind))
    .slice(0, limit);
  const unread = ctx.db
    .prepare<{ kind: string; count: number }>(
      'SELECT kind, COUNT(*) AS count FROM notifications WHERE is_read = 0 GROUP BY kind',
    )
    .all()
    .reduce((sum, { kind, count }) => (concerns(ctx, kind) ? sum + count : sum), 0);
  return { rows, unread };
}

function concerns({ user }: ServiceContext, kind: string): boolean {
  const { permissions } = notificationAudience(kind);
  return (
    !user || permissions.length === 0 || hasAnyPermission(user.permissions, permissions, user.is_super_admin)
  );
}

export function markRead(ctx: ServiceContext, { id }: { id: number }): void {
  ctx.db.prepare('UPDATE notifications SET is_read = 1 WHERE id = ?').run(id);
}

export function markAllRead(ctx: ServiceContext): void {
  ctx.db.prepare('UPDATE notifications SET is_read = 1 WHERE is_read = 0').run();
}
