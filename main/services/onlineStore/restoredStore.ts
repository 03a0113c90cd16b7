import { updateRow } from '../../db/rows.ts';
import { parseJson } from '../../json.ts';
import type { StoreProduct, StoreRecord } from './api/types.ts';
import { normaliseGmt, textOf } from './api/values.ts';
import { deleteLink, linkByRemote, type WooLink } from './links.ts';
import { type SaleOfOrder, salesOfOrder, secondSale } from './orders/importOrder.ts';
import type { MappedOrder } from './orders/mapping.ts';
import { sameText } from './products/mapping.ts';
import type { StoreRun } from './run.ts';

/**
 * A website that was restored from a backup shows its records as they were then, and gives the ids of those that it has lost
 * to new ones.
 */

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

type Seen = Pick<WooLink, 'remote_modified_at'> | undefined;
const lastSeen = (link: Seen) => normaliseGmt(link?.remote_modified_at) ?? '';

/**
 * An outdated copy is a late webhook's, or was read before the record was last sent. Where the store itself shows an older
 * one than before, it was restored. An order dates such a product anew, though its price is still the old one.
 */
export function ageOf(
  { connection }: StoreRun,
  link: Seen,
  { date_modified_gmt, answered_at = '' }: StoreRecord,
): 'current' | 'outdated' | 'restored' {
  if (link && connection.cursors.restored) return 'restored';
  const [seen, modified] = [lastSeen(link), normaliseGmt(date_modified_gmt)];
  if (!modified || modified >= seen) return 'current';
  const older = Date.parse(seen) - Date.parse(modified);
  if (seen < answered_at) return older > MINUTE ? 'restored' : 'outdated';
  // A time that was far ahead is a clock's that was wrong.
  return Date.parse(seen) - Date.parse(answered_at) > HOUR ? 'current' : 'outdated';
}

/** Whether the record was made after its id was last seen, and so is not the one that the link means. */
export const isMadeSince = (link: Seen, { date_created_gmt }: Pick<StoreRecord, 'date_created_gmt'>) =>
  lastSeen(link) !== '' && (normaliseGmt(date_created_gmt) ?? '') > lastSeen(link);

/** Whether a new product has the id of the link's. One that was a draft is only dated when it is published. */
export function isOtherProduct({ ctx }: StoreRun, link: WooLink, stored: StoreProduct): boolean {
  const { made } = (parseJson(link.remote_hash) ?? {}) as { made?: string | null };
  if (!made || !isMadeSince(link, stored)) return false;
  const { name, sku } = ctx.db
    .prepare<{ name: string; sku: string | null }>('SELECT name, sku FROM products WHERE id = ?')
    .get(link.local_id) ?? { name: '', sku: null };
  return !sameText(textOf(stored.name), name) && !sameText(textOf(stored.sku), sku ?? '');
}

export function unlinkFromOthers(run: StoreRun, products: readonly StoreProduct[]): void {
  for (const stored of products) {
    const link = linkByRemote(run, 'product', stored.id);
    if (link && isOtherProduct(run, link, stored)) deleteLink(run, link);
  }
}

const keyOf = (link: WooLink | undefined) =>
  link?.remote_hash?.split(' ').find((state) => state.startsWith('key:'));

/** The sales of the order that the website has lost, and whose id this one has now. */
export function lostSales(run: StoreRun, order: MappedOrder): SaleOfOrder[] {
  const link = linkByRemote(run, 'order', order.remote_id);
  const key = keyOf(link);
  return salesOfOrder(run, order.remote_id).filter(({ id, created_at, total, email }) => {
    // Another computer may have booked the new order already.
    if (created_at === order.created_at) return false;
    const isLinked = id === link?.local_id;
    if (isLinked && key && order.key) return key !== order.key;
    const seen = isLinked ? link : { remote_modified_at: created_at };
    // Somebody may have dated the order anew.
    const isAlike = total === order.total && (email ?? order.customer.email) === order.customer.email;
    return isMadeSince(seen, { date_created_gmt: order.created_at }) && !isAlike;
  });
}

/** Such sales stay, but no longer stand for the order that has the id now. Of two, one has to be voided first. */
export function makeWayFor(run: StoreRun, order: MappedOrder): void {
  const { ctx } = run;
  const lost = lostSales(run, order);
  if (secondSale(lost)) return;
  const link = linkByRemote(run, 'order', order.remote_id);
  const key = keyOf(link);
  const isLinkLost = key && order.key ? key !== order.key : lost.some(({ id }) => id === link?.local_id);
  if (lost.length === 0 && !isLinkLost) return;
  ctx.db.transaction(() => {
    for (const { id, idempotency_key, created_at } of lost) {
      updateRow(ctx, 'sales', id, { idempotency_key: `lost:${idempotency_key}:${Date.parse(created_at)}` });
    }
    if (link && isLinkLost) deleteLink(run, link);
  });
}
