import { randomBytes } from 'node:crypto';
import { DatabaseSync } from 'node:sqlite';

import { DEFAULT_PORT, isUsablePort } from '../../../shared/link/ports.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { addIds } from '../../db/madeHere.ts';
import { attachLive, sharedColumns } from '../../db/sharedColumns.ts';
import type { PlatformAdapter } from '../../platform/platform.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import type { LanLink, LanMode } from './records.ts';

/** A local option: it never syncs, and stays as it is when a backup is restored. */
const KEY = 'lan';

export const LONGEST_TILL_NAME = 60;

export type LanSettings = {
  mode: LanMode;
  port: number;
  /** This till's name as other tills see it. */
  name: string;
  hub_id?: string;
  /** Sealed, like the link's key. */
  hub_secret?: string;
  link: (LanLink & { key: string }) | null;
};

export type HubIdentity = { id: string; secret: Buffer };

function stored(db: NodeSqliteDriver): Partial<LanSettings> {
  return getSetting<Partial<LanSettings> | null>(db, KEY, null) ?? {};
}

export function readLan(db: NodeSqliteDriver, host: PlatformAdapter): LanSettings {
  const { mode, port, name, link, ...identity } = stored(db);
  return {
    ...identity,
    mode: mode === 'server' || mode === 'client' ? mode : 'standalone',
    port: isUsablePort(port) ? port : DEFAULT_PORT,
    name: name?.trim() || host.deviceName(),
    link: link ?? null,
  };
}

export function writeLan(db: NodeSqliteDriver, fields: Partial<LanSettings>): void {
  setSetting(db, KEY, { ...stored(db), ...fields });
}

export function sealKey(host: PlatformAdapter, key: Buffer): string {
  return Buffer.from(host.protect(key.toString('base64'))).toString('base64');
}

/** Throws for a key that was sealed on another computer. */
export function unsealKey(host: PlatformAdapter, sealed: string): Buffer {
  return Buffer.from(host.unprotect(Buffer.from(sealed, 'base64')), 'base64');
}

/** Made when this till first serves others. The secret signs their sign-in tokens. */
export function hubIdentity(db: NodeSqliteDriver, host: PlatformAdapter): HubIdentity {
  const { hub_id, hub_secret } = stored(db);
  let id = hub_id;
  try {
    if (id && hub_secret) return { id, secret: unsealKey(host, hub_secret) };
  } catch (error) {
    host.log.warn('The main till’s identity comes from another computer; it gets a new one', error);
    id = undefined;
  }
  const identity = { id: id ?? randomBytes(9).toString('base64url'), secret: randomBytes(32) };
  writeLan(db, { hub_id: identity.id, hub_secret: sealKey(host, identity.secret) });
  return identity;
}

/**
 * For a copy that is about to replace this computer's database: the links stay as they are. One from another computer
 * would make this one a second main till, and an old one would let in tills that were unlinked since. Only the people
 * who are signed in at linked tills have to sign in again: their tokens name them by an id, which in another computer's
 * copy is somebody else's.
 */
export function keepLinks(copy: string, live: string): void {
  const db = new DatabaseSync(copy);
  try {
    attachLive(db, live);
    db.exec('BEGIN');
    for (const [table, rows] of [
      ['settings', `key = '${KEY}'`],
      ['lan_devices', 'TRUE'],
    ]) {
      const columns = sharedColumns(db, table!);
      // A copy from an older version has no linked tills yet.
      if (!columns) continue;
      db.exec(`DELETE FROM main.${table} WHERE ${rows};
        INSERT INTO main.${table} (${columns}) SELECT ${columns} FROM live.${table} WHERE ${rows}`);
    }
    db.exec(`UPDATE main.settings SET value = json_remove(value, '$.hub_secret') WHERE key = '${KEY}'`);
    db.exec('COMMIT');
  } finally {
    db.close();
  }
}

/**
 * For another computer's database that comes into use here. A backup's computer may be lost, and the tills that were
 * linked to it then link themselves here.
 */
export function forgetLinks(db: NodeSqliteDriver, { keepUnsent }: { keepUnsent: boolean }): void {
  const { hub_id } = stored(db);
  if (keepUnsent && hub_id) addIds(db, 'device.former_main_tills', [hub_id]);
  db.prepare('DELETE FROM settings WHERE key = ?').run(KEY);
  // A copy from an older version has no linked tills yet.
  if (!db.prepare(`SELECT 1 FROM sqlite_master WHERE name = 'lan_devices'`).get()) return;
  const tills = db.prepare<{ device_id: string }>('DELETE FROM lan_devices RETURNING device_id').all();
  if (keepUnsent)
    addIds(
      db,
      'device.replaced',
      tills.map(({ device_id }) => device_id),
    );
}
