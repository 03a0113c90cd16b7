import { english } from '../../../shared/i18n/english.ts';
import type { AppContext } from '../../host/context.ts';
import { notify } from '../notifications/notifications.ts';
import { dayOf } from '../settings/clock.ts';

const DAY = 24 * 3_600_000;

/**
 * An empty battery sets a computer back by years each time it is switched on, and without internet nothing puts that right.
 * Sales would go on days that nobody looks at any more.
 */
export function reportWrongDate(app: AppContext, at: Date): void {
  const ctx = app.serviceContext();
  const last = ctx.db
    .prepare<{ created_at: string }>('SELECT created_at FROM sales ORDER BY id DESC LIMIT 1')
    .get();
  if (!last || Date.parse(last.created_at) < at.getTime() + DAY) return;
  const date = dayOf(ctx, new Date(last.created_at));
  const title = english('notifications.notice.wrong_date');
  const body = english('notifications.notice.wrong_date_help', { date });
  const notice = { kind: 'wrong_date', title, body, level: 'error' } as const;
  if (notify(ctx, { ...notice, dedupe_key: `wrong-date:${date}` }) !== null)
    app.broadcast('event.notification', notice);
}
