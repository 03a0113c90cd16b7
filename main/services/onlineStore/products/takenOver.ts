import { detailChangedAt } from '../../../db/editTimes.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { getSetting, setBusinessSetting } from '../../settings/options.ts';
import type { StoreProduct, StoreVariation } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import { storeDigest } from '../links.ts';
import type { StoreRun } from '../run.ts';
import type { FieldSnapshot } from './decision.ts';

/**
 * A computer that takes a store over from another one has no links, and doesn't know what the two sides agreed on. But the
 * business knows until when they were kept in step: what has changed since then on one side only goes to the other.
 */

const OPTION = 'online_stores';
const HOUR = 3_600_000;

/** Until when everything has travelled, by the clock of either side. */
type InStep = { till: string; store: string };

const storesInStep = ({ ctx }: StoreRun) => getSetting<{ [store: string]: InStep }>(ctx.db, OPTION, {});

/** Notes it for all computers at the end of a pass. Once an hour is enough. */
export function noteInStep(run: StoreRun, inStep: InStep): void {
  const { ctx, connection } = run;
  if (!inStep.store || run.heard?.all === false || !moduleEnabled(ctx.db, 'sync')) return;
  const stores = storesInStep(run);
  const store = storeDigest(connection.store_url);
  if (Date.parse(inStep.till) - Date.parse(stores[store]?.till ?? '') < HOUR) return;
  setBusinessSetting(ctx, OPTION, { ...stores, [store]: inStep });
}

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

/** What another computer must have agreed on with the store, as far as that is certain. */
export function agreedElsewhere(
  run: StoreRun,
  { table, id }: Goods,
  stored: StoreProduct | StoreVariation,
  { local, remote }: { local: FieldSnapshot; remote: FieldSnapshot },
): FieldSnapshot | null {
  const inStep = storesInStep(run)[storeDigest(run.connection.store_url)];
  const made = normaliseGmt(stored.date_created_gmt) ?? '';
  if (!inStep || made > inStep.store) return null;
  if ((normaliseGmt(stored.date_modified_gmt) ?? '') <= inStep.store) return remote;
  const row = run.ctx.db.prepare(`SELECT * FROM ${table} WHERE id = ?`).get(id)!;
  const kept = Object.entries(COLUMNS).filter(
    ([field, column]) => field in local && detailChangedAt(table, row, column) < inStep.till,
  );
  return Object.fromEntries(kept.map(([field]) => [field, local[field as keyof typeof COLUMNS]]));
}
