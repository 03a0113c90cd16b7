import { type NodeSqliteDriver, openDatabase } from '../../db/driver.ts';
import { forgetLinks } from '../link/linkSettings.ts';
import { getSetting } from '../settings/options.ts';
import { forgetSenderSyncState } from '../sync/broughtInCopy.ts';

/** Removes from another computer's database what was true of that computer alone, and tells whether it was set up. */
export function prepareBroughtInCopy(file: string, options: { keepUnsent: boolean }): { setUp: boolean } {
  const db = openDatabase(file);
  try {
    forgetSenderSyncState(db, options);
    forgetLinks(db, options);
    if (!options.keepUnsent) forgetOpenWork(db);
    // Its backups lie on that computer. The next start finds those that can be reached from here.
    db.exec('DELETE FROM backups_log');
    return { setUp: getSetting<{ onboarded?: unknown } | null>(db, 'app', null)?.onboarded === true };
  } finally {
    db.close();
  }
}

/**
 * What the other computer alone goes on with, since it doesn't sync. Otherwise the money of a lay-by would count on both,
 * what its drawers paid out would be booked as paid here too, picked goods would leave the stock twice, and waiting
 * messages, webhooks and scheduled reports would go out twice.
 */
function forgetOpenWork(db: NodeSqliteDriver): void {
  db.exec(`DELETE FROM layby_payments; DELETE FROM held_sales WHERE cart_json <> '[]'; DELETE FROM cash_movements;
    DELETE FROM pick_lists WHERE status NOT IN ('dispatched', 'cancelled'); UPDATE inventory_levels SET reserved = 0;
    DELETE FROM notification_outbox WHERE status IN ('queued', 'sending');
    DELETE FROM webhook_deliveries WHERE status = 'queued'; DELETE FROM report_schedules`);
}
