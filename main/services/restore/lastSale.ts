import { english } from '../../../shared/i18n/english.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';

/**
 * The last sale that a database knows. Whoever holds later receipts sees by its number what is missing. Online orders come
 * in again by themselves.
 */
export const LAST_SALE = `SELECT receipt_no AS number, sale_date AS date FROM sales
  WHERE deleted_at IS NULL AND source IS NOT 'woocommerce'
  ORDER BY created_at DESC, id DESC LIMIT 1`;

/** For a notice after a restore; null where there was no sale yet. */
export function lastSaleText(db: NodeSqliteDriver): string | null {
  const last = db.prepare<{ number: string; date: string }>(LAST_SALE).get();
  return last ? english('notifications.notice.backup_ends', last) : null;
}
