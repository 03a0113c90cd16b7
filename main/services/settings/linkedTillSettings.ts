import type { AppSettings, SettingsPatch } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { getSettings } from './settings.ts';

/** A linked till works by the main till's settings, but its receipts and its cash drawer are at its own counter. */

type Asking = Pick<ServiceContext, 'db' | 'deviceId'>;

/** How the keys begin in `sync_state` that keep the receipt printer of a linked till, by its id. */
const PRINTS_RECEIPTS_ON = 'device.receipt_printer:';

export function isLinkedTill(db: NodeSqliteDriver, deviceId: string | null): boolean {
  const linked = db.prepare('SELECT 1 FROM lan_devices WHERE device_id = ? AND revoked_at IS NULL');
  return linked.get(deviceId) !== undefined;
}

/** The printer that somebody has chosen for receipts at the asking till, if that is a linked one. */
export function printerChosenAtTill({ db, deviceId }: Asking): number | null {
  if (!isLinkedTill(db, deviceId)) return null;
  const chosen = db.prepare<{ id: number }>(
    `SELECT p.id FROM sync_state s JOIN printer_profiles p ON p.id = CAST(s.value AS INTEGER)
     WHERE s.key = ? AND p.deleted_at IS NULL`,
  );
  return chosen.get(PRINTS_RECEIPTS_ON + deviceId)?.id ?? null;
}

/** The settings as the asking till shows them. */
export function settingsAtTill(asking: Asking): AppSettings {
  const settings = getSettings(asking.db);
  if (!isLinkedTill(asking.db, asking.deviceId)) return settings;
  return { ...settings, receipt: { ...settings.receipt, printer_profile_id: printerChosenAtTill(asking) } };
}

/** Keeps what a linked till chooses for itself alone, and answers the rest of the change. */
export function keepTillsOwn({ db, deviceId }: Asking, patch: SettingsPatch): SettingsPatch {
  const { printer_profile_id, ...receipt } = patch.receipt ?? {};
  if (printer_profile_id === undefined || !isLinkedTill(db, deviceId)) return patch;
  db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(
    PRINTS_RECEIPTS_ON + deviceId,
    String(printer_profile_id),
  );
  return { ...patch, receipt };
}
