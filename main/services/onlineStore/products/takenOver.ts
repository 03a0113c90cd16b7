import { detailChangedAt } from '../../../db/editTimes.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import { lastInStep } from '../inStep.ts';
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

/**
 * What another computer must have agreed on with the store, as far as that is certain. Without it, a computer that takes the
 * store over would not know on which side a price was changed meanwhile.
 */
export function agreedElsewhere(
  run: StoreRun,
  { table, id }: Goods,
  stored: StoreProduct | StoreVariation,
  { local, remote }: { local: FieldSnapshot; remote: FieldSnapshot },
): FieldSnapshot | null {
  const inStep = lastInStep(run.ctx, run.connection.store_url);
  const made = normaliseGmt(stored.date_created_gmt) ?? '';
  if (!inStep || made > inStep.store) return null;
  if ((normaliseGmt(stored.date_modified_gmt) ?? '') <= inStep.store) return remote;
  const row = run.ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
  const kept = Object.entries(COLUMNS).filter(
    ([field, column]) => field in local && detailChangedAt(table, row, column) < inStep.till,
  );
  return Object.fromEntries(kept.map(([field]) => [field, local[field as keyof typeof COLUMNS]]));
}
