import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { backgroundDevice, madeHere, REPLACED_IDS } from '../../db/madeHere.ts';

/** How the keys begin in `sync_state` that keep where a computer stands, by its id. */
const STANDS_IN = 'device.branch:';

type Asking = Pick<ServiceContext, 'db' | 'deviceId'>;

/**
 * The branch in which the asking computer stands, as somebody has said there. Until then it is where most of its last
 * drawers were opened, and null for an office or a new computer.
 */
export function computerBranch({ db, deviceId }: Asking): number | null {
  const told = db.prepare<{ id: number }>(
    `SELECT b.id FROM sync_state s JOIN branches b ON b.id = CAST(s.value AS INTEGER)
     WHERE s.key = ? AND b.is_active = 1 AND b.deleted_at IS NULL`,
  );
  // Whoever once sold for another branch here moves nobody else there.
  const usualDrawer = db.prepare<{ id: number | null }>(
    `SELECT branch_id AS id FROM (
       SELECT id, branch_id FROM cash_shifts WHERE (${madeHere('device_id')} OR device_id IN (${REPLACED_IDS}))
       ORDER BY device_id = ? DESC, id DESC LIMIT 10)
     GROUP BY branch_id ORDER BY COUNT(*) DESC, MAX(id) DESC`,
  );
  const found =
    told.get(STANDS_IN + deviceId) ??
    told.get(STANDS_IN + backgroundDevice({ db, deviceId })) ??
    usualDrawer.get(deviceId, deviceId);
  return found?.id ?? null;
}

export function tellComputerBranch({ db, deviceId }: Asking, branchId: number): void {
  db.prepare('INSERT OR REPLACE INTO sync_state (key, value) VALUES (?, ?)').run(
    STANDS_IN + deviceId,
    String(branchId),
  );
}

/** The computer has another id by now, or has taken the place of a lost one. */
export function renameComputerBranch(db: NodeSqliteDriver, former: string, deviceId: string): void {
  db.prepare('UPDATE OR REPLACE sync_state SET key = ? WHERE key = ?').run(
    STANDS_IN + deviceId,
    STANDS_IN + former,
  );
}
