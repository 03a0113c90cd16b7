import { hash } from 'node:crypto';
import type { ServiceContext } from '../../context.ts';
import type { NotPromise } from '../../db/driver.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import type { StoreRun } from './run.ts';

/** A link pairs one till record with one store record, for each connection and kind of record. */
export type WooLink = Tables['woo_links'];
/** A "deleted" one names a product that somebody has deleted in the store. */
export type LinkEntity = 'product' | 'variation' | 'order' | 'customer' | 'category' | 'deleted';

type LinkState = Partial<
  Omit<WooLink, 'id' | 'connection_id' | 'entity' | 'local_id' | 'remote_id' | 'synced_at'>
>;
type Scope = Pick<StoreRun, 'ctx' | 'connection'>;

export function linkByLocal({ ctx, connection }: Scope, entity: LinkEntity, id: number): WooLink | undefined {
  return ctx.db
    .prepare<WooLink>('SELECT * FROM woo_links WHERE connection_id = ? AND entity = ? AND local_id = ?')
    .get(connection.id, entity, id);
}

export function linkByRemote(
  { ctx, connection }: Scope,
  entity: LinkEntity,
  id: number,
): WooLink | undefined {
  return ctx.db
    .prepare<WooLink>('SELECT * FROM woo_links WHERE connection_id = ? AND entity = ? AND remote_id = ?')
    .get(connection.id, entity, id);
}

/** What the till has of a product or variation of the store, which may be a product on one side and a size on the other. */
export const linkOfGoods = (scope: Scope, id: number | null | undefined): WooLink | undefined =>
  id ? (linkByRemote(scope, 'variation', id) ?? linkByRemote(scope, 'product', id)) : undefined;

/** Whatever the till has of the store product's sizes: they may be products of their own here, and it nothing. */
export const linkOfAnySize = ({ ctx, connection }: Scope, parentId: number): WooLink | undefined =>
  ctx.db
    .prepare<WooLink>('SELECT * FROM woo_links WHERE connection_id = ? AND remote_parent_id = ? LIMIT 1')
    .get(connection.id, parentId);

/** SQL for whether one of the `woo_jobs` carries out what somebody has chosen under Conflicts. */
export const IS_CHOICE = `(dedupe_key GLOB 'resolve:*' OR dedupe_key GLOB 'variants:*') IS TRUE`;

/**
 * Moves the links of the last removed connection to this address to a new one, which would otherwise create every
 * product without a SKU once more on both sides. The questions that wait for an answer come along, or the price of one side
 * would be taken without any, and so do the answers that were not carried out. Returns whether there were any links.
 */
export function takeOverLinks(ctx: ServiceContext, connectionId: number, storeUrl: string): boolean {
  const { id } = ctx.db
    .prepare<{ id: number | null }>(
      `SELECT MAX(l.connection_id) AS id FROM woo_links l JOIN woo_connections c ON c.id = l.connection_id
       WHERE c.store_url = ? AND c.deleted_at IS NOT NULL`,
    )
    .get(storeUrl)!;
  if (id === null) return false;
  for (const table of ['woo_links', 'woo_conflicts'])
    ctx.db.prepare(`UPDATE ${table} SET connection_id = ? WHERE connection_id = ?`).run(connectionId, id);
  ctx.db
    .prepare(
      `UPDATE woo_jobs SET connection_id = ? WHERE connection_id = ? AND status IN ('queued', 'running')`,
    )
    .run(connectionId, id);
  return true;
}

/** With a product's, those of its variations go. */
export function deleteLink(scope: Scope, { id, entity, remote_id }: WooLink): void {
  scope.ctx.db.prepare('DELETE FROM woo_links WHERE id = ?').run(id);
  if (entity === 'product') deleteVariationLinks(scope, remote_id);
}

/** Made there again, the product would be for sale again. One that the shop adds there itself is paired by its name. */
export function noteDeletedThere(scope: Scope, link: WooLink): void {
  deleteLink(scope, link);
  saveLink(scope, 'deleted', link.local_id, link.remote_id);
}

export function deleteVariationLinks({ ctx, connection }: Scope, parentId: number): void {
  ctx.db
    .prepare(
      `DELETE FROM woo_links WHERE connection_id = ? AND entity = 'variation' AND remote_parent_id = ?`,
    )
    .run(connection.id, parentId);
}

/**
 * The newest pairing replaces any other of either record; state that is left out is kept. An unchanged link is not
 * written, or a pass over an unchanged store would commit once for every product.
 */
export function saveLink(
  scope: Scope,
  entity: LinkEntity,
  local_id: number,
  remote_id: number,
  state: LinkState = {},
): void {
  const { ctx, connection } = scope;
  const link = linkByLocal(scope, entity, local_id);
  if (link?.remote_id === remote_id) {
    const changed = Object.entries(state).some(
      ([column, value]) => link[column as keyof LinkState] !== value,
    );
    if (changed) updateRow(ctx, 'woo_links', link.id, { ...state, synced_at: now() }, false);
    return;
  }
  ctx.db.transaction(() => {
    for (const old of [link, linkByRemote(scope, entity, remote_id)]) if (old) deleteLink(scope, old);
    const row = { ...state, connection_id: connection.id, entity, local_id, remote_id, synced_at: now() };
    insertRow(ctx, 'woo_links', row, false);
  });
}

/** Names the store on every computer of the business, where each numbers its own connections. */
export const storeDigest = (storeUrl: string) => fingerprint(storeUrl.toLowerCase());

/** Two computers may be connected to one store. What both take in from it before they hear of each other is one thing. */
export function takeInOnce<T extends NotPromise>(
  { ctx, connection }: Scope,
  what: string,
  id: number | string,
  act: () => T,
): T {
  return asSameAct(ctx, [storeDigest(connection.store_url), what, String(id)], act);
}

/** A short digest, by which a link recognises values that have not changed. */
export function fingerprint(...values: unknown[]): string {
  return hash('sha256', JSON.stringify(values), 'base64url').slice(0, 12);
}
