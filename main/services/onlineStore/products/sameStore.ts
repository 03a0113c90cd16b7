import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { updateRow } from '../../../db/rows.ts';
import { AppError } from '../../../errors.ts';
import type { StoreProduct } from '../api/types.ts';
import { normaliseGmt, textOf } from '../api/values.ts';
import { addEarlierAddresses, setCursor } from '../connections.ts';
import type { WooLink } from '../links.ts';
import { ageOf, isOtherProduct } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { fetchPartners } from './lookUp.ts';
import { sameText } from './mapping.ts';

const SAMPLE = 20;

/** Looks whether the store still has what it changed last. One that was built anew lacks most of that. */
export async function isRestored(run: StoreRun): Promise<boolean> {
  const { ctx, connection } = run;
  const links = ctx.db
    .prepare<WooLink>(
      `SELECT * FROM woo_links WHERE connection_id = ? AND entity = 'product' AND remote_parent_id IS NULL
       ORDER BY remote_modified_at DESC LIMIT ?`,
    )
    .all(connection.id, SAMPLE);
  // A website that fails with one of them is asked again by the next pass.
  const partners = await fetchPartners(run, links).catch(run.client.nullUnlessDown);
  if (!partners) return false;
  const isGone = (link: WooLink) => {
    const stored = partners.get(link.remote_id);
    return !stored || isOtherProduct(run, link, stored);
  };
  // A website that was built anew has given its categories other ids too. They are found again by their names.
  const isBuiltAnew = links.filter(isGone).length > links.length / 2;
  if (isBuiltAnew)
    ctx.db
      .prepare(`DELETE FROM woo_links WHERE connection_id = ? AND entity = 'category'`)
      .run(connection.id);
  const older = links.filter((link) => {
    const stored = partners.get(link.remote_id);
    return stored && ageOf(run, link, stored) === 'restored';
  });
  // Each tells it once, also where the pass then fails with it.
  for (const { id, remote_id } of older) {
    const remote_modified_at = normaliseGmt(partners.get(remote_id)!.date_modified_gmt);
    updateRow(ctx, 'woo_links', id, { remote_modified_at }, false);
  }
  return isBuiltAnew || older.length > 0;
}

/**
 * Links outlive a change of address. Before they are used again, most of a sample must still fit: at another store
 * the same ids are strangers, whose names and prices would be written into the till's products. Links that came from a removed
 * connection are dropped there, and the new one begins without any.
 */
export async function assertSameStore(run: StoreRun): Promise<void> {
  const { ctx, connection } = run;
  const { address_changed, links_taken_over } = connection.cursors;
  if (!address_changed && !links_taken_over) return;
  const links = ctx.db
    .prepare<WooLink & { sku: string | null; name: string }>(
      `SELECT l.*, p.sku, p.name FROM woo_links l JOIN products p ON p.id = l.local_id
       WHERE l.connection_id = ? AND l.entity = 'product' AND l.remote_parent_id IS NULL AND p.deleted_at IS NULL
       ORDER BY l.local_id DESC LIMIT ?`,
    )
    .all(connection.id, SAMPLE);
  const include = links.map(({ remote_id }) => remote_id);
  const { items } = await run.client.pageInParts<StoreProduct>('products', { include, status: 'any' }, 1);
  const partners = new Map(items.map((stored) => [stored.id, stored]));
  const strangers = links.filter(({ remote_id, sku, name }) => {
    const stored = partners.get(remote_id);
    const isNamedAlike = sameText(textOf(stored?.name), name);
    return !isNamedAlike && !(stored?.sku && sameText(stored.sku, sku ?? ''));
  });
  const isAnother = strangers.length > links.length / 2;
  if (isAnother && !links_taken_over) throw new AppError('another_store', msg('errors.woo.another_store'));
  await run.yieldToTill();
  ctx.db.transaction(() => {
    if (isAnother) {
      for (const table of ['woo_links', 'woo_conflicts'])
        ctx.db.prepare(`DELETE FROM ${table} WHERE connection_id = ?`).run(connection.id);
      run.log({ event: 'links.dropped', message: english('errors.stored.store_built_anew') });
    }
    // A first address that was mistyped was never the store's.
    const isKnown = ctx.db.prepare('SELECT 1 FROM woo_links WHERE connection_id = ?').get(connection.id);
    if (address_changed && isKnown) addEarlierAddresses(ctx, connection.id, [address_changed]);
    for (const cursor of ['address_changed', 'links_taken_over'] as const)
      if (connection.cursors[cursor]) setCursor(ctx, connection.id, cursor, '');
  });
}
