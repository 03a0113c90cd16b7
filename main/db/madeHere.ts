import { parseJson } from '../json.ts';
import type { NodeSqliteDriver } from './driver.ts';

/**
 * Lists of ids in `sync_state`: those that this computer had under its earlier names, those of the lost computers whose
 * place it took and of the tills linked to them, those of the main tills whose backup this database came from, and those
 * that the tills linked here had at these.
 */
export type IdList =
  'device.former' | 'device.replaced' | 'device.former_main_tills' | 'device.former_linked_tills';

/**
 * In `sync_state`, in place of the "device.self" of a lost computer whose backup is brought in: its id, until this computer's
 * first start on the copy has taken over what was settled for it.
 */
export const TAKES_PLACE_OF = 'device.takes_place_of';

const idsIn = (list: IdList) =>
  `SELECT value FROM json_each((SELECT value FROM sync_state WHERE key = '${list}'))`;

/** A computer's id changes with its name. Records keep the one that they were made under. */
export const FORMER_IDS = idsIn('device.former');
export const REPLACED_IDS = idsIn('device.replaced');
export const FORMER_LINKED_TILLS = idsIn('device.former_linked_tills');

export function readIds(db: NodeSqliteDriver, list: IdList): string[] {
  const stored = db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?').get(list)?.value;
  const ids = parseJson(stored);
  return Array.isArray(ids) ? ids.map(String) : [];
}

export function addIds(db: NodeSqliteDriver, list: IdList, added: readonly string[]): void {
  const ids = [...new Set([...readIds(db, list), ...added])];
  db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(list, JSON.stringify(ids));
}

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
