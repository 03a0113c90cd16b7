import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { unlessDiskFull } from '../../errors.ts';

const ONCE_A = 60_000;

const stamped = new WeakMap<NodeSqliteDriver, Map<number, number>>();

/** Notes that the person was here, at most once a minute each: a busy screen asks many times a second. */
export function touchSeen(ctx: { readonly db: NodeSqliteDriver }, userId: number): void {
  let times = stamped.get(ctx.db);
  if (!times) {
    times = new Map();
    stamped.set(ctx.db, times);
  }
  const moment = Date.now();
  if (moment - (times.get(userId) ?? Number.NEGATIVE_INFINITY) < ONCE_A) return;
  times.set(userId, moment);
  unlessDiskFull(() => ctx.db.prepare('UPDATE users SET last_seen_at = ? WHERE id = ?').run(now(), userId));
}
