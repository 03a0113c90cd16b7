import type { NodeSqliteDriver } from '../../../db/driver.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { unlessDiskFull } from '../../../errors.ts';
import type { PlatformAdapter } from '../../../platform/platform.ts';
import { LONGEST_TILL_NAME, sealKey, unsealKey } from '../linkSettings.ts';
import type { PairedTill } from '../records.ts';

/** The tills that are paired with this main till. A row is never deleted, only revoked. */

const LONGEST_DEVICE_ID = 120;
/** Every commit waits for the disk, and a busy till asks many times a second. */
const NOTE_SEEN_EVERY_MS = 60_000;

export type Device = Tables['lan_devices'] & { key: Buffer };

export type NewDevice = {
  device_id: string;
  name: string;
  version: string | null;
  ip: string | null;
  key: Buffer;
};

export function listDevices(db: NodeSqliteDriver): Omit<PairedTill, 'connected'>[] {
  return db
    .prepare<Omit<PairedTill, 'connected'>>(
      `SELECT id, device_id, name, app_version, paired_at, last_seen_at, last_ip FROM lan_devices
       WHERE revoked_at IS NULL ORDER BY name`,
    )
    .all();
}

/** The paired till that a request names. Null also when its key was sealed on another computer. */
export function findDevice(db: NodeSqliteDriver, host: PlatformAdapter, ref: unknown): Device | null {
  if (typeof ref !== 'string' || !/^\d{1,15}$/.test(ref)) return null;
  const row = db
    .prepare<Tables['lan_devices']>('SELECT * FROM lan_devices WHERE id = ? AND revoked_at IS NULL')
    .get(Number(ref));
  try {
    return row ? { ...row, key: unsealKey(host, Buffer.from(row.key_protected).toString()) } : null;
  } catch {
    return null;
  }
}

/** A till that pairs again replaces its former pairing, whose references are `replaced`. */
export function addDevice(db: NodeSqliteDriver, host: PlatformAdapter, device: NewDevice) {
  const deviceId = device.device_id.slice(0, LONGEST_DEVICE_ID);
  const name = device.name.trim().slice(0, LONGEST_TILL_NAME) || 'Till';
  return db.transaction(() => {
    const replaced = listDevices(db)
      .filter(({ device_id }) => device_id === deviceId)
      .map(({ id }) => id);
    for (const id of replaced) revokeDevice(db, id);
    const { lastInsertRowid } = db
      .prepare(
        `INSERT INTO lan_devices (device_id, name, key_protected, app_version, paired_at, last_ip)
         VALUES (?, ?, ?, ?, ?, ?)`,
      )
      .run(deviceId, name, Buffer.from(sealKey(host, device.key)), device.version, now(), device.ip);
    return { ref: Number(lastInsertRowid), name, replaced };
  });
}

export function revokeDevice(db: NodeSqliteDriver, id: number): void {
  db.prepare('UPDATE lan_devices SET revoked_at = ? WHERE id = ? AND revoked_at IS NULL').run(now(), id);
}

export function noteSeen(db: NodeSqliteDriver, device: Device, ip: string | null, version: string): void {
  const seenLately = Math.abs(Date.now() - Date.parse(device.last_seen_at ?? '')) < NOTE_SEEN_EVERY_MS;
  if (seenLately && device.last_ip === ip && device.app_version === version) return;
  const note = db.prepare(
    'UPDATE lan_devices SET last_seen_at = ?, last_ip = ?, app_version = ? WHERE id = ?',
  );
  unlessDiskFull(() => note.run(now(), ip, version, device.id));
}
