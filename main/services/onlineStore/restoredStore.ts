import { updateRow } from '../../db/rows.ts';
import { parseJson } from '../../json.ts';
import type { StoreOrder, StoreProduct, StoreRecord } from './api/types.ts';
import { normaliseGmt, textOf } from './api/values.ts';
import { deleteLink, linkByRemote, type WooLink } from './links.ts';
import { orderKeyOf, type SaleOfOrder, salesOfOrder, secondSale } from './orders/importOrder.ts';
import { type MappedOrder, mapWooOrder } from './orders/mapping.ts';
import { sameText } from './products/mapping.ts';
import type { StoreRun } from './run.ts';

/**
 * A website that was restored from a backup shows its records as they were then, and gives the ids of those that it has lost
 * to new ones.
 */

const MINUTE = 60_000;
/** A clock that was set right by less than this is no backup. */
const CLOCK_ERROR = 15 * MINUTE;
const HOUR = 60 * MINUTE;
const NEWEST_ORDERS = 20;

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
  if (seen < answered_at && older > MINUTE) return older > CLOCK_ERROR ? 'restored' : 'current';
  // A time that was far ahead is a clock's that was wrong.
  return Date.parse(seen) - Date.parse(answered_at) > HOUR ? 'current' : 'outdated';
}

/** Whether the record was made after its id was last seen, and so is not the one that the link means. */
export const isMadeSince = (link: Seen, { date_created_gmt }: Pick<StoreRecord, 'date_created_gmt'>) =>
  lastSeen(link) !== '' && (normaliseGmt(date_created_gmt) ?? '') > lastSeen(link);

/**
 * Whether another product has the id of the link's: a new one, or one that the till knows, as where the website was built anew
 * from a list of its products. One that was a draft is only dated when it is published.
 */
export function isOtherProduct({ ctx }: StoreRun, link: WooLink, stored: StoreProduct): boolean {
  type Named = { name: string; sku: string | null };
  const isNamed = ({ name }: Named) => sameText(textOf(stored.name), name);
  const { name, sku } = ctx.db
    .prepare<Named>('SELECT name, sku FROM products WHERE id = ?')
    .get(link.local_id) ?? { name: '', sku: null };
  if (isNamed({ name, sku }) || sameText(textOf(stored.sku), sku ?? '')) return false;
  const { made } = (parseJson(link.remote_hash) ?? {}) as { made?: string | null };
  if (made && isMadeSince(link, stored)) return true;
  const known = ctx.db
    .prepare<Named>('SELECT name, sku FROM products WHERE sku = ? AND deleted_at IS NULL')
    .get(textOf(stored.sku));
  return known !== undefined && isNamed(known);
}

export function unlinkFromOthers(run: StoreRun, products: readonly StoreProduct[]): void {
  for (const stored of products) {
    const link = linkByRemote(run, 'product', stored.id);
    if (link && isOtherProduct(run, link, stored)) deleteLink(run, link);
  }
}

const isOtherKey = (known: string | undefined, { key }: MappedOrder) =>
  Boolean(known && key) && known !== key;

const keyOfLink = (link: WooLink | undefined) => /\bkey:(\w+)/.exec(link?.remote_hash ?? '')?.[1];

/** Whether the link means an order that the website has lost. One that was moved to another installation may have a new key. */
const isLostOrder = (link: WooLink | undefined, order: MappedOrder) =>
  isOtherKey(keyOfLink(link), order) && isMadeSince(link, { date_created_gmt: order.created_at });

/** The sales of the order that the website has lost, and whose id this one has now. Without a key, it is the same order. */
export function lostSales(run: StoreRun, order: MappedOrder): SaleOfOrder[] {
  const link = linkByRemote(run, 'order', order.remote_id);
  return salesOfOrder(run, order.remote_id).filter((sale) => {
    const key = orderKeyOf(sale) ?? (sale.id === link?.local_id ? keyOfLink(link) : undefined);
    return isOtherKey(key, order) && sale.created_at !== order.created_at;
  });
}

/** Such sales stay, but no longer stand for the order that has the id now. Of two, one has to be voided first. */
export function makeWayFor(run: StoreRun, order: MappedOrder): void {
  const { ctx } = run;
  const lost = lostSales(run, order);
  if (secondSale(lost)) return;
  const link = linkByRemote(run, 'order', order.remote_id);
  const isLinkLost = isLostOrder(link, order) || lost.some(({ id }) => id === link?.local_id);
  if (lost.length === 0 && !isLinkLost) return;
  ctx.db.transaction(() => {
    for (const { id, idempotency_key, created_at } of lost) {
      updateRow(ctx, 'sales', id, { idempotency_key: `lost:${idempotency_key}:${Date.parse(created_at)}` });
    }
    if (link && isLinkLost) deleteLink(run, link);
  });
}

/** Orders date the products anew that they take, and so may hide that these are older than before. */
export async function hasOlderOrders(run: StoreRun): Promise<boolean> {
  const { client, connection, ctx, decimals } = run;
  const known = ctx.db.prepare(`SELECT 1 FROM woo_links WHERE connection_id = ? AND entity = 'order'`);
  if (connection.options.orders !== 'pull' || !known.get(connection.id)) return false;
  const _fields = 'id,order_key,date_created,date_created_gmt,date_modified,date_modified_gmt';
  const newest = { orderby: 'date', order: 'desc', _fields };
  const page = await client.page<StoreOrder>('orders', newest, 1, NEWEST_ORDERS).catch(client.nullUnlessDown);
  let isOlder = false;
  for (const stored of page?.items ?? []) {
    const link = linkByRemote(run, 'order', stored.id);
    if (!link) continue;
    const order = mapWooOrder(stored, decimals);
    const isLost = isLostOrder(link, order);
    if (!isLost && ageOf(run, link, stored) !== 'restored') continue;
    isOlder = true;
    // Each tells it once.
    if (isLost) deleteLink(run, link);
    else updateRow(ctx, 'woo_links', link.id, { remote_modified_at: order.modified_at }, false);
  }
  return isOlder;
}
