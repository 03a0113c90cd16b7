import type { NodeSqliteDriver } from './driver.ts';

/** A computer's id changes with its name. Records keep the one that they were made under. */
export const FORMER_IDS = `SELECT value FROM json_each((SELECT value FROM sync_state WHERE key = 'device.former'))`;

/**
 * SQL for whether a row was made on this database: by the asking till, whose id is the one parameter, by its main till or
 * by a till linked to that. Of several computers that could put something right, the one that made the record does.
 */
export function madeHere(deviceId: string): string {
  return `${deviceId} IN (SELECT ? UNION ALL SELECT value FROM sync_state WHERE key = 'device.self'
    UNION ALL SELECT device_id FROM lan_devices UNION ALL ${FORMER_IDS})`;
}

export function isMadeHere(
  { db, deviceId }: { db: NodeSqliteDriver; deviceId: string },
  maker: string,
): boolean {
  return db.prepare<{ here: 0 | 1 }>(`SELECT ${madeHere('?')} AS here`).get(maker, deviceId)!.here === 1;
}

/** The computer that works in the background for the asking one: a linked till's main till, any other itself. */
export function backgroundDevice({ db, deviceId }: { db: NodeSqliteDriver; deviceId: string }): string {
  const mainTill = db.prepare<{ value: string }>(
    `SELECT value FROM sync_state WHERE key = 'device.self' AND EXISTS (SELECT 1 FROM lan_devices WHERE device_id = ?)`,
  );
  return mainTill.get(deviceId)?.value ?? deviceId;
}
