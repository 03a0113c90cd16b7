import { english } from '../../../../shared/i18n/english.ts';
import { pushes } from '../../../../shared/onlineStore/onlineStore.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { ensureCategory } from '../../catalogue/saveProduct.ts';
import { WooHttpError } from '../api/errors.ts';
import type { StoreCategory, StoreProduct } from '../api/types.ts';
import { decodeEntities, encodeEntities, entriesOf } from '../api/values.ts';
import { deleteLink, fingerprint, linkByLocal, linkByRemote, saveLink } from '../links.ts';
import type { FieldValue } from '../records.ts';
import type { StoreRun } from '../run.ts';
import { sameText } from './mapping.ts';

/** A category's link keeps a fingerprint of the till's name, by which either side notices that the other renamed it. */

const saveCategoryLink = (run: StoreRun, { id, name }: StoreCategory, remoteId: number) =>
  saveLink(run, 'category', id, remoteId, { local_hash: fingerprint(name) });

/**
 * The id of the store's category for a till category. It is found by name or created, and then remembered. Undefined where the
 * store refuses it: its products go without, and ask for it again in a later pass.
 */
export async function remoteCategory(run: StoreRun, name: string | null): Promise<number | null | undefined> {
  if (!name) return null;
  const category = run.ctx.db
    .prepare<StoreCategory>(
      'SELECT id, name FROM categories WHERE name = ? AND deleted_at IS NULL ORDER BY id',
    )
    .get(name);
  if (!category) return null;
  const link = linkByLocal(run, 'category', category.id);
  if (link) return link.remote_id;
  if (run.refusedCategories.has(category.id)) return undefined;

  const { client } = run;
  const [found] = await storeCategoriesNamed(run, name);
  const id =
    found?.id ??
    (await writeCategory(() => client.post('products/categories', { name })).catch(client.nullUnlessDown));
  if (id) {
    saveCategoryLink(run, category, id);
    return id;
  }
  run.refusedCategories.add(category.id);
  const message = english('errors.stored.store_category_refused', { name });
  run.log({ level: 'warn', event: 'category.refused', entity: 'category', local_id: category.id, message });
  return undefined;
}

/** The store may have several of a name, such as the shoes for men and those for women. At the till they are one. */
async function storeCategoriesNamed({ client }: StoreRun, name: string): Promise<StoreCategory[]> {
  const { items } = await client.page<StoreCategory>('products/categories', { search: encodeEntities(name) });
  return items.filter((found) => sameText(found.name, name));
}

/**
 * The store lists a product in several categories, by name, of which the till knows one. A new one takes the place of the one
 * that was agreed on, or else of the first, and the others stay.
 */
export function categoriesWith(
  newId: number,
  { categories }: StoreProduct,
  agreed: FieldValue | undefined,
): Pick<StoreCategory, 'id'>[] {
  const listed = entriesOf(categories as StoreCategory[]);
  const replaced = listed.find(({ name }) => sameText(name, String(agreed))) ?? listed[0];
  const others = listed.filter((category) => category !== replaced && category.id !== newId);
  return [newId, ...others.map(({ id }) => id)].map((id) => ({ id }));
}

/** Returns the id of the category that has the name afterwards. */
async function writeCategory(write: () => Promise<StoreCategory>): Promise<number> {
  try {
    return (await write()).id;
  } catch (error) {
    if (error instanceof WooHttpError && error.code === 'term_exists' && error.resourceId)
      return error.resourceId;
    throw error;
  }
}

/** Renames in the store what was renamed here. An empty category may be what is left of one that was renamed there. */
export async function sendCategoryNames(run: StoreRun): Promise<void> {
  const { ctx, client, connection, rules } = run;
  if (!rules.some(({ field, direction }) => field === 'category' && pushes(direction))) return;
  const renamed = ctx.db
    .prepare<StoreCategory & { remote_id: number; local_hash: string | null }>(
      `SELECT c.id, c.name, l.remote_id, l.local_hash FROM woo_links l JOIN categories c ON c.id = l.local_id
       WHERE l.connection_id = ? AND l.entity = 'category' AND c.deleted_at IS NULL
         AND EXISTS (SELECT 1 FROM products WHERE category_id = c.id AND deleted_at IS NULL)`,
    )
    .all(connection.id)
    .filter(({ name, local_hash }) => local_hash !== fingerprint(name));
  while (renamed.length > 0) {
    const some = renamed.splice(0, 100);
    const include = some.map(({ remote_id }) => remote_id);
    const { items } = await client.page<StoreCategory>('products/categories', { include });
    for (const category of some) {
      const stored = items.find(({ id }) => id === category.remote_id);
      // One that is gone there is found or made anew for the next product.
      if (!stored) deleteLink(run, linkByLocal(run, 'category', category.id)!);
      else {
        const before = decodeEntities(stored.name);
        const namesakes = sameText(before, category.name) ? [] : await storeCategoriesNamed(run, before);
        const renamed = await renameThere(run, stored, category.name);
        // Or their products would be moved into the one that is linked.
        for (const other of namesakes)
          if (other.id !== stored.id) await renameThere(run, other, category.name);
        saveCategoryLink(run, category, renamed ?? stored.id);
      }
    }
  }
}

async function renameThere(run: StoreRun, { id, name: before }: StoreCategory, name: string) {
  if (sameText(before, name)) return id;
  const { client } = run;
  const renamed = await writeCategory(() => client.put(`products/categories/${id}`, { name })).catch(
    client.nullUnlessDown,
  );
  if (!renamed) {
    const message = `The website refused to rename its category "${before}" to "${name}"`;
    run.log({ level: 'warn', event: 'category.refused', entity: 'category', remote_id: id, message });
  }
  return renamed;
}

function linkedCategory(run: StoreRun, name: string, { categories }: StoreProduct) {
  const [first] = entriesOf(categories as StoreCategory[]);
  const remoteId = first && sameText(first.name, name) ? first.id : undefined;
  const link = remoteId ? linkByRemote(run, 'category', remoteId) : undefined;
  return { remoteId, link, linked: link && findRow(run.ctx, 'categories', link.local_id) };
}

/** Renames the till's category where that of a store product was renamed, unless others there still have its name. */
export async function takeCategoryName(
  run: StoreRun,
  name: string | null | undefined,
  stored: StoreProduct,
): Promise<void> {
  const { ctx } = run;
  const { link, linked } = name ? linkedCategory(run, name, stored) : {};
  if (!name || !link || !linked || sameText(linked.name, name)) return;
  const isTaken = ctx.db
    .prepare('SELECT 1 FROM categories WHERE name = ? COLLATE NOCASE AND deleted_at IS NULL')
    .get(name);
  if (isTaken || link.local_hash !== fingerprint(linked.name)) return;
  const isShared = (await storeCategoriesNamed(run, linked.name)).length > 0;
  ctx.db.transaction(() => {
    if (isShared) return deleteLink(run, link);
    updateRow(ctx, 'categories', linked.id, { name });
    saveCategoryLink(run, { id: linked.id, name }, link.remote_id);
  });
}

/** The till's category for that of a store product. */
export function localCategory(run: StoreRun, name: string | null, stored: StoreProduct): number | null {
  if (!name) return null;
  const { remoteId, link, linked } = linkedCategory(run, name, stored);
  if (linked && sameText(linked.name, name)) return linked.id;
  const id = ensureCategory(run.ctx, name);
  if (remoteId && !link && !linkByLocal(run, 'category', id)) saveCategoryLink(run, { id, name }, remoteId);
  return id;
}
