import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { WaiterLogEvent } from '../../../shared/waiters/waiters.ts';
import type { ServiceContext } from '../../context.ts';
import { paginate } from '../../db/paginate.ts';
import { now } from '../../db/time.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { WaiterLogEntry } from './records.ts';

type LogLevel = 'info' | 'warn' | 'error';
export type Place = { table_id?: number | null; order_id?: number | null };
type LogReference = Place & { user_id?: number | null; detail?: string | object };

/** Adds an entry to the floor's activity log. It never throws: the log must not fail the work that it records. */
export function logWaiter(
  ctx: ServiceContext,
  level: LogLevel,
  event: WaiterLogEvent,
  ref: LogReference = {},
): void {
  try {
    const detail = typeof ref.detail === 'object' ? JSON.stringify(ref.detail) : ref.detail;
    ctx.db
      .prepare(
        `INSERT INTO waiter_log (level, event, user_id, table_id, order_id, detail, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(level, event, ref.user_id ?? ctx.user?.id, ref.table_id, ref.order_id, detail, now());
  } catch {}
}

/** Logs a failure with its message beside the given details. What failed is rolled back, but not its entry. */
export function logFailure(
  ctx: ServiceContext,
  event: 'alert.failed' | 'order.submit_failed',
  { table_id, order_id }: Place,
  detail: object,
  failure: unknown,
): void {
  const error = failure instanceof Error ? failure.message : String(failure);
  ctx.db.afterEnd(() => logWaiter(ctx, 'error', event, { table_id, order_id, detail: { ...detail, error } }));
}

type AccessRefusal =
  `errors.waiters.${'not_a_waiter' | 'not_employed' | 'claim_off' | 'table_taken' | 'not_your_table'}`;

/** Logs a refused access and returns the error to throw. */
export function forbidden(key: AccessRefusal, ref: Place, ctx: ServiceContext): AppError {
  ctx.db.afterEnd(() => logWaiter(ctx, 'warn', 'access.refused', { ...ref, detail: { reason: key } }));
  return new AppError('forbidden', msg(key), ref, 403);
}

/** The first two are written like the index `idx_waiter_log_listed`, so that SQLite uses it. */
const LEVEL_FILTERS = {
  info: `WHERE (l.level = 'info') = 1`,
  warn: `WHERE (l.level = 'info') = 0`,
  error: `WHERE l.level = 'error'`,
};

export function listLog(
  ctx: ServiceContext,
  { level, ...page }: ChannelData<'waiters.log'>,
): PageResult<WaiterLogEntry> {
  // Some details name tables and people by their ids.
  const named = (path: string) => `json_each(IIF(json_valid(l.detail), l.detail, '{}'), '${path}') named`;
  return paginate(
    ctx.db,
    `SELECT l.*, (SELECT full_name FROM users WHERE id = l.user_id) AS full_name,
       (SELECT name FROM restaurant_tables WHERE id = l.table_id) AS table_name,
       (SELECT order_no FROM restaurant_orders WHERE id = l.order_id) AS order_no,
       (SELECT group_concat(t.name, ', ') FROM ${named('$.tables')} JOIN restaurant_tables t ON t.id = named.value)
         AS detail_tables,
       (SELECT group_concat(u.full_name, ', ') FROM ${named('$.to')} JOIN users u ON u.id = named.value)
         AS detail_people
     FROM waiter_log l ${level ? LEVEL_FILTERS[level] : ''}`,
    [],
    { ...page, orderBy: 'l.id DESC' },
  );
}
