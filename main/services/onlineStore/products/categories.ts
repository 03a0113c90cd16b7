import { WooHttpError } from '../api/errors.ts';
import type { StoreCategory } from '../api/types.ts';
import { encodeEntities } from '../api/values.ts';
import { linkByLocal, saveLink } from '../links.ts';
import type { StoreRun } from '../run.ts';
import { sameText } from './mapping.ts';

/** The id of the store's category for a till category. It is found by name or created, and then remembered. */
export async function remoteCategory(run: StoreRun, name: string | null): Promise<number | null> {
  if (!name) return null;
  const category = run.ctx.db
    .prepare<{ id: number }>('SELECT id FROM categories WHERE name = ? AND deleted_at IS NULL ORDER BY id')
    .get(name);
  if (!category) return null;
  const link = linkByLocal(run, 'category', category.id);
  if (link) return link.remote_id;

  const { items } = await run.client.page<StoreCategory>('products/categories', {
    search: encodeEntities(name),
  });
  const id = items.find((found) => sameText(found.name, name))?.id ?? (await createCategory(run, name));
  saveLink(run, 'category', category.id, id);
  return id;
}

async function createCategory({ client }: StoreRun, name: string): Promise<number> {
  try {
    return (await client.post<StoreCategory>('products/categories', { name })).id;
  } catch (error) {
    if (error instanceof WooHttpError && error.code === 'term_exists' && error.resourceId)
      return error.resourceId;
    throw error;
  }
}
