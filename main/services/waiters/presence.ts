import { clamp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import { myProfile } from './identity.ts';
import { forbidden, logWaiter } from './log.ts';
import { pushTo } from './pushes.ts';
import { waiterSettings } from './settings.ts';

const MINUTES_IN_A_YEAR = 525_600;

/** A waiter whose screen was last seen before this moment no longer counts as on the floor. */
function staleCutoff(ctx: ServiceContext): string {
  const minutes = clamp(Number(waiterSettings(ctx).stale_minutes) || 10, 1, MINUTES_IN_A_YEAR);
  return new Date(Date.now() - minutes * 60_000).toISOString();
}

const ACTIVE_WAITERS = `waiter_profiles p JOIN users u ON u.id = p.user_id
  WHERE p.employment_status = 'active' AND u.is_active = 1 AND u.deleted_at IS NULL`;

/** Without any, the people who cook also serve, and need no call to the pass. */
export function hasActiveWaiters(ctx: ServiceContext): boolean {
  return ctx.db.prepare(`SELECT 1 FROM ${ACTIVE_WAITERS} LIMIT 1`).get() !== undefined;
}

export function onFloorIds(ctx: ServiceContext): Set<number> {
  const rows = ctx.db
    .prepare<{ user_id: number }>(
      `SELECT user_id FROM waiter_presence WHERE status = 'on' AND last_seen_at >= ?
         AND user_id IN (SELECT p.user_id FROM ${ACTIVE_WAITERS})`,
    )
    .all(staleCutoff(ctx));
  return new Set(rows.map((row) => row.user_id));
}

export function isOnFloor(ctx: ServiceContext, userId: number): boolean {
  return onFloorIds(ctx).has(userId);
}

/** When each waiter's own page was last open at which computer. */
const screensByDatabase = new WeakMap<NodeSqliteDriver, Map<number, Map<string, string>>>();

function screensOf({ db }: ServiceContext, userId: number): Map<string, string> {
  const byWaiter = screensByDatabase.get(db) ?? new Map<number, Map<string, string>>();
  const screens = byWaiter.get(userId) ?? new Map<string, string>();
  screensByDatabase.set(db, byWaiter.set(userId, screens));
  return screens;
}

/** A sign of life from the waiter's screen. */
export function heartbeat(ctx: ServiceContext, userId: number): void {
  screensOf(ctx, userId).set(ctx.deviceId, now());
  ctx.db
    .prepare(`UPDATE waiter_presence SET last_seen_at = ? WHERE user_id = ? AND status = 'on'`)
    .run(now(), userId);
}

export function signIn(ctx: ServiceContext, input: { device?: string | null }): void {
  const { id } = requireUser(ctx);
  const profile = myProfile(ctx, id);
  if (!profile) throw forbidden('errors.waiters.not_a_waiter', {}, ctx);
  if (profile.employment_status !== 'active') throw forbidden('errors.waiters.not_employed', {}, ctx);
  const device = input.device || ctx.origin.device;
  const at = now();
  ctx.db.transaction(() => {
    ctx.db
      .prepare(
        `INSERT INTO waiter_presence (user_id, status, signed_in_at, last_seen_at, device) VALUES (?, 'on', ?, ?, ?)
         ON CONFLICT (user_id) DO UPDATE SET
           signed_in_at = IIF(status = 'on', signed_in_at, excluded.signed_in_at),
           status = 'on', last_seen_at = excluded.last_seen_at, device = excluded.device`,
      )
      .run(id, at, at, device);
    logWaiter(ctx, 'info', 'floor.signed_in', { detail: { device } });
    pushTo(ctx, [id], 'presence');
  });
}

export function signOut(ctx: ServiceContext): void {
  leaveFloor(ctx, requireUser(ctx).id, 'signed out');
}

/**
 * Takes a waiter off the floor, unless their page is open at another computer: many sign in at the counter only to take
 * a payment. Signing out of the program must succeed whatever happens here.
 */
export function signedOutOfApp(ctx: ServiceContext, userId: number): void {
  try {
    const screens = screensOf(ctx, userId);
    screens.delete(ctx.deviceId);
    const cutoff = staleCutoff(ctx);
    if ([...screens.values()].some((seen) => seen >= cutoff)) return;
    leaveFloor(ctx, userId, 'signed out of the application');
  } catch {}
}

/** Answers whether the waiter was signed on. */
export function leaveFloor(ctx: ServiceContext, userId: number, reason: string): boolean {
  return ctx.db.transaction(() => {
    const { changes } = ctx.db
      .prepare(
        `UPDATE waiter_presence SET status = 'off', signed_out_at = ? WHERE user_id = ? AND status = 'on'`,
      )
      .run(now(), userId);
    if (changes === 0) return false;
    logWaiter(ctx, 'info', 'floor.signed_out', { user_id: userId, detail: { reason } });
    pushTo(ctx, [userId], 'presence');
    return true;
  });
}
