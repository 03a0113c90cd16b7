import { aiPreferences } from '../../shared/insights/preferences.ts';
import type { ServiceContext } from '../context.ts';
import { addIds, TAKES_PLACE_OF } from '../db/madeHere.ts';
import { updateRow } from '../db/rows.ts';
import { platform } from '../platform/platform.ts';
import { carryOverOpenShifts } from '../services/cash/drawer.ts';
import { renameStaffSender } from '../services/cycle/staffSender.ts';
import { readLan } from '../services/link/linkSettings.ts';
import { renameAutomaticSender } from '../services/messages/automaticSender.ts';
import { getSettings, updateSettings } from '../services/settings/settings.ts';
import { renameComputerBranch } from '../services/users/computerBranch.ts';

/**
 * A computer's id changes with its name, and when its data folder is moved to a new one. Whatever is settled for the
 * old id goes on under the new one; records that tell where something was made keep it. Call it at start-up, before
 * the new id is recorded.
 */
export function followDeviceId(ctx: ServiceContext): void {
  const { db, deviceId } = ctx;
  const read = (key: string) =>
    db.prepare<{ value: string }>('SELECT value FROM sync_state WHERE key = ?').get(key)?.value;
  const [former, lost] = [read('device.self'), read(TAKES_PLACE_OF)];
  if (former && former !== deviceId) {
    db.transaction(() => {
      carryOverOpenShifts(db, deviceId);
      addIds(db, 'device.former', [former]);
      for (const table of ['biometric_enrollments', 'backups_log'])
        db.prepare(`UPDATE ${table} SET device_id = ? WHERE device_id = ?`).run(deviceId, former);
      takeOverWorkOf(ctx, former);
    });
    platform().log.info(`This computer goes on as ${deviceId}; it was ${former}`);
  }
  if (!lost) return;
  db.transaction(() => {
    takeOverWorkOf(ctx, lost);
    db.prepare('DELETE FROM sync_state WHERE key = ?').run(TAKES_PLACE_OF);
  });
}

/** Printers, online stores and what goes out by itself would otherwise wait for a computer that doesn't exist any more. */
function takeOverWorkOf(ctx: ServiceContext, former: string): void {
  const { db, deviceId } = ctx;
  const device_name = readLan(db, platform()).name;
  const printers = db.prepare<{ id: number }>('SELECT id FROM printer_profiles WHERE device_id = ?');
  for (const { id } of printers.all(former)) {
    updateRow(ctx, 'printer_profiles', id, { device_id: deviceId, device_name });
  }
  db.prepare('UPDATE woo_connections SET device_id = ? WHERE device_id = ?').run(deviceId, former);
  renameComputerBranch(db, former, deviceId);
  renameAutomaticSender(ctx, former);
  renameStaffSender(ctx, former);
  const { ai } = getSettings(db);
  const { brief } = aiPreferences(ai);
  if (brief.device_id === former) {
    const after = { ...ai, brief: { ...brief, device_id: deviceId } };
    updateSettings(ctx, { ai: after });
  }
}
