import { english } from '../../../shared/i18n/english.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { LAST_PULL_AT } from '../sync/state.ts';

/** Whether a copy's business was still in touch with a sync server, which gives back what is newer. */
export const IS_IN_TOUCH = `SELECT 1 FROM sync_state WHERE key = '${LAST_PULL_AT}'
  AND julianday(value) + 1 > COALESCE((SELECT julianday(MAX(created_at)) FROM sales), 0)`;

/**
 * The last sale that a database knows. Whoever holds later receipts sees by its number what is missing. Online orders come
 * in again by themselves.
 */
export const LAST_SALE = `SELECT receipt_no AS number, sale_date AS date FROM sales
  WHERE deleted_at IS NULL AND source IS NOT 'woocommerce'
  ORDER BY created_at DESC, id DESC LIMIT 1`;

/**
 * The drawer should hold the cash of sales that are entered again. Counted as its float as well, or taken to the safe long ago, that would
 * be booked as short.
 */
const withCash = (enter: string) => `${enter} · ${english('notifications.notice.backup_cash')}`;

/** For a notice after a restore; null where there was no sale yet. */
export function lastSaleText(db: NodeSqliteDriver): string | null {
  const last = db.prepare<{ number: string; date: string }>(LAST_SALE).get();
  return last ? withCash(english('notifications.notice.backup_ends', last)) : null;
}

/**
 * For a notice after a restore, where a sync server gives back what is newer: whoever entered all of it again would have it
 * twice. Null without one.
 */
export const comesBackText = (db: NodeSqliteDriver): string | null =>
  db.prepare(IS_IN_TOUCH).get() ? withCash(english('notifications.notice.backup_comes_back')) : null;
