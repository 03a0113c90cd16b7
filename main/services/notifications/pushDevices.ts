/*
 * Keeps the devices that pushes go to, one row for each kind and token. Registering adds a row or
 * takes over an existing one, while listing and unregistering touch only rows of the signed-in
 * person. What is returned passes through toDevice and holds just the columns in SHOWN, so the
 * token and its keys stay in the database.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { PushDevice } from './records.ts';

/** The token and its keys are never shown. */
const SHOWN = 'id, kind, platform, label, is_enabled, last_seen_at, last_error, created_at';

/**
 * The database holds the switch as a number, while callers get the boolean "enabled".
 */
type DeviceRow = Omit<PushDevice, 'enabled'> & { is_enabled: number };

/** A token that is registered already passes to the signed-in person and is switched on again. */
export function registerDevice(ctx: ServiceContext, input: ChannelData<'push.register'>): PushDevice {
  const user = requireUser(ctx);
  const { kind, keys } = input;
  // Trimmed before the check and the insert, so " secret-token " and "secret-token" meet in one
  // row and blanks alone count as no token.
  const token = input.token.trim();
  if (!token || (kind === 'webpush' && !(keys?.p256dh && keys.auth)))
    throw invalid(msg('errors.push.no_token'));
  const moment = now();
  // On a conflict the id and created_at stay as they were, and the person, keys and labels come
  // from this call. Clearing last_error goes with switching the device on again.
  const row = ctx.db
    .prepare<DeviceRow>(
      `INSERT INTO push_devices (user_id, kind, token, keys_json, platform, label, last_seen_at, created_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)
       ON CONFLICT (kind, token) DO UPDATE SET user_id = excluded.user_id, keys_json = excluded.keys_json,
         platform = excluded.platform, label = excluded.label, last_seen_at = excluded.last_seen_at,
         is_enabled = 1, last_error = NULL
       RETURNING ${SHOWN}`,
    )
    .get(
      user.id,
      kind,
      token,
      keys && JSON.stringify(keys),
      input.platform?.slice(0, 40) ?? '',
      input.label?.slice(0, 120) ?? '',
      moment,
      moment,
    );
  // RETURNING yields a row for an insert and for an update alike, so there is one here in both
  // cases.
  return toDevice(row!);
}

/** Only the signed-in person's own devices can be removed. */
export function unregisterDevice(
  ctx: ServiceContext,
  { id, kind, token }: ChannelData<'push.unregister'>,
): void {
  if (!ctx.user) return;
  // An id takes precedence over a token. With neither an id nor a complete pair of kind and token,
  // nothing is deleted.
  if (id) {
    ctx.db.prepare('DELETE FROM push_devices WHERE user_id = ? AND id = ?').run(ctx.user.id, id);
  } else if (kind && token) {
    ctx.db
      .prepare('DELETE FROM push_devices WHERE user_id = ? AND kind = ? AND token = ?')
      .run(ctx.user.id, kind, token.trim());
  }
}

export function listDevices(ctx: ServiceContext): PushDevice[] {
  if (!ctx.user) return [];
  return ctx.db
    .prepare<DeviceRow>(
      `SELECT ${SHOWN} FROM push_devices WHERE user_id = ? ORDER BY last_seen_at DESC, id DESC`,
    )
    .all(ctx.user.id)
    .map(toDevice);
}

function toDevice({ is_enabled, ...device }: DeviceRow): PushDevice {
  return { ...device, enabled: is_enabled === 1 };
}
