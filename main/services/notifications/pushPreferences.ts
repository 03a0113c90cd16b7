/*
 * Stores each person's muted categories and quiet hours and reads them back for the settings and
 * for the push code. Category names are filtered on saving and again on reading, so a stored name
 * that is not a known category has no effect. The two times are saved as a pair or not at all.
 */
import {
  NOTIFICATION_CATEGORIES,
  type NotificationCategory,
} from '../../../shared/notifications/audiences.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import type { PushPreferences } from './records.ts';

/**
 * Accepts 00:00 to 23:59 with two-digit hours: "07:00" passes, "7:00" and "24:00" do not.
 */
const TIME_OF_DAY = /^([01]\d|2[0-3]):[0-5]\d$/;

/**
 * Somebody without a saved row has nothing muted and no quiet hours.
 */
export function preferencesOf(ctx: ServiceContext, userId: number): PushPreferences {
  const row = ctx.db
    .prepare<Tables['push_preferences']>('SELECT * FROM push_preferences WHERE user_id = ?')
    .get(userId);
  return {
    muted: knownCategories(parseJson(row?.muted_json)),
    quiet_start: row?.quiet_start ?? null,
    quiet_end: row?.quiet_end ?? null,
  };
}

export function ownPreferences(ctx: ServiceContext): PushPreferences {
  return preferencesOf(ctx, requireUser(ctx).id);
}

export function savePreferences(
  ctx: ServiceContext,
  input: ChannelData<'push.savePreferences'>,
): PushPreferences {
  const { id } = requireUser(ctx);
  const times = [input.quiet_start, input.quiet_end];
  // One absent or malformed time empties the pair: 22:00 with 7:00 leaves start and end undefined,
  // and both are read back as null.
  const [start, end] = times.every((time) => TIME_OF_DAY.test(time ?? '')) ? times : [];
  // This replaces the person's whole row, so quiet hours left out of the input are lost rather
  // than kept from before.
  ctx.db
    .prepare(
      `INSERT OR REPLACE INTO push_preferences (user_id, muted_json, quiet_start, quiet_end, updated_at)
       VALUES (?, ?, ?, ?, ?)`,
    )
    .run(id, JSON.stringify(knownCategories(input.muted)), start, end, now());
  return preferencesOf(ctx, id);
}

/**
 * Anything but an array counts as an empty list. The Set removes repeats and keeps the order of
 * first appearance.
 */
function knownCategories(list: unknown): NotificationCategory[] {
  return Array.isArray(list)
    ? [...new Set(list)].filter((name) => NOTIFICATION_CATEGORIES.includes(name))
    : [];
}
