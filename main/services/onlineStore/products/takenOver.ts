import { detailChangedAt } from '../../../db/editTimes.ts';
import { parseJson } from '../../../json.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import { type InStep, lastInStep } from '../inStep.ts';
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
export function agreedHereOrElsewhere(
  run: StoreRun,
  goods: Goods,
  link: WooLink | undefined,
  stored: StoreProduct | StoreVariation,
  sides: { local: FieldSnapshot; remote: FieldSnapshot },
): FieldSnapshot | null {
  const here = agreedOf(link);
  const inStep = lastInStep(run.ctx, run.connection.store_url);
  if (!inStep || (link && inStep.till <= (run.connection.last_incremental_at ?? ''))) return here;
  const elsewhere = agreedElsewhere(run, inStep, goods, stored, sides);
  return elsewhere ? { ...here, ...elsewhere } : here;
}

/** What another computer must have agreed on with the store, as far as that is certain. */
function agreedElsewhere(
  run: StoreRun,
  inStep: InStep,
  { table, id }: Goods,
  stored: StoreProduct | StoreVariation,
  { local, remote }: { local: FieldSnapshot; remote: FieldSnapshot },
): FieldSnapshot | null {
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
