import { detailChangedAt } from '../../../db/editTimes.ts';
import { parseJson } from '../../../json.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import { lastInStep } from '../inStep.ts';
import type { WooLink } from '../links.ts';
import type { StoreRun } from '../run.ts';
import type { FieldSnapshot } from './decision.ts';

type Goods = { table: 'products' | 'product_variants'; id: number };

const COLUMNS = {
  name: 'name',
  sku: 'sku',
  price: 'selling_price',
  description: 'description',
  category: 'category_id',
  barcode: 'barcode',
  active: 'is_active',
} as const;

export function agreedOf(link: WooLink | undefined): FieldSnapshot | null {
  return link?.agreed_json ? { ...(parseJson(link.agreed_json) as FieldSnapshot | undefined) } : null;
}

/**
 * What the two sides agreed on when they were last in step. A computer that takes the store over from another one, or has it
 * back, would otherwise not know on which side a price was changed meanwhile.
 */
export function agreedHereOrElsewhere(...pair: Parameters<typeof agreedElsewhere>): FieldSnapshot | null {
  const [, , link] = pair;
  const [here, elsewhere] = [agreedOf(link), agreedElsewhere(...pair)];
  return elsewhere ? { ...here, ...elsewhere } : here;
}

/** What another computer must have agreed on with the store since this one had it, as far as that is certain. */
export function agreedElsewhere(
  run: StoreRun,
  { table, id }: Goods,
  link: WooLink | undefined,
  stored: StoreProduct | StoreVariation,
  { local, remote }: { local: FieldSnapshot; remote: FieldSnapshot },
): FieldSnapshot | null {
  const inStep = lastInStep(run.ctx, run.connection.store_url);
  if (!inStep || (link && inStep.till <= (run.connection.last_incremental_at ?? ''))) return null;
  const made = normaliseGmt(stored.date_created_gmt) ?? '';
  if (made > inStep.store) return null;
  if ((normaliseGmt(stored.date_modified_gmt) ?? '') <= inStep.store) return remote;
  const row = run.ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
  if (row.sync_status !== 'synced' || Number(row.server_version) > inStep.heard) return null;
  const kept = Object.entries(COLUMNS).filter(
    ([field, column]) => field in local && detailChangedAt(table, row, column) < inStep.till,
  );
  return Object.fromEntries(kept.map(([field]) => [field, local[field as keyof typeof COLUMNS]]));
}

/**
 * The fields that were edited since this computer last settled them. One that reads as it did then has changed twice, where
 * another computer had the store in between.
 */
export function editedSince(
  { ctx }: StoreRun,
  { table, id }: Goods,
  { synced_at }: Pick<WooLink, 'synced_at'>,
): string[] {
  const row = ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
  return Object.entries(COLUMNS)
    .filter(([, column]) => detailChangedAt(table, row, column) > synced_at)
    .map(([field]) => field);
}
