import { localDate } from '../../../shared/days.ts';
import { asUtc, clockMinutes } from '../../../shared/hr/timeClock.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { getSettings } from '../settings/settings.ts';
import type { ClockEntry, Clocked, MyDay } from './records.ts';

/** The newest one, since sync can leave a person with several. */
function openEntry(ctx: ServiceContext, userId: number): ClockEntry | undefined {
  return ctx.db
    .prepare<ClockEntry>(
      `SELECT id, clock_in, clock_out FROM time_clock
       WHERE user_id = ? AND clock_out IS NULL AND deleted_at IS NULL ORDER BY id DESC LIMIT 1`,
    )
    .get(userId);
}

function clockIn(ctx: ServiceContext, userId: number): Clocked {
  insertRow(ctx, 'time_clock', { user_id: userId, clock_in: now() });
  audit(ctx, 'staff.clock_in', 'user', userId);
  return { action: 'in' };
}

function clockOut(ctx: ServiceContext, userId: number, entry: ClockEntry): Clocked {
  const at = new Date();
  updateRow(ctx, 'time_clock', entry.id, { clock_out: at.toISOString() });
  const minutes = roundHalfUp(clockMinutes(entry, at));
  audit(ctx, 'staff.clock_out', 'user', userId, undefined, { minutes });
  return { action: 'out', minutes };
}

export function clockSelf(ctx: ServiceContext, { action }: ChannelData<'staff.clockSelf'>): Clocked {
  const { id } = requireUser(ctx);
  return ctx.db.transaction(() => {
    const open = openEntry(ctx, id);
    if (action === 'in') {
      if (open) throw invalid(msg('errors.staff.you_already_clocked'));
      return clockIn(ctx, id);
    }
    if (!open) throw invalid(msg('errors.staff.you_not_clocked'));
    return clockOut(ctx, id, open);
  });
}

/** The entries that began on a day of the business's time zone, and any that is still open. */
export function myDay(ctx: ServiceContext, { day }: ChannelData<'staff.myDay'>): MyDay {
  const { timezone } = getSettings(ctx.db);
  const entries = ctx.db
    .prepare<ClockEntry>(
      `SELECT id, clock_in, clock_out FROM time_clock
       WHERE user_id = ? AND deleted_at IS NULL
         AND (clock_out IS NULL OR (clock_in >= date(?, '-1 day') AND clock_in < date(?, '+2 days')))
       ORDER BY clock_in`,
    )
    .all(requireUser(ctx).id, day, day)
    .map(({ id, clock_in, clock_out }) => ({
      id,
      clock_in: asUtc(clock_in),
      clock_out: clock_out && asUtc(clock_out),
    }))
    .filter(({ clock_in, clock_out }) => !clock_out || localDate(clock_in, timezone) === day);
  const at = new Date();
  return {
    open: entries.find(({ clock_out }) => !clock_out) ?? null,
    entries,
    minutes_today: roundHalfUp(entries.reduce((sum, entry) => sum + clockMinutes(entry, at), 0)),
  };
}
