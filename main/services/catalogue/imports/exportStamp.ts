import { EXPORTED_AT } from '../../../../shared/catalogue/importColumns.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext } from '../../../context.ts';
import { detailChangedAt } from '../../../db/editTimes.ts';
import { backgroundDevice, readIds } from '../../../db/madeHere.ts';
import type { Tables } from '../../../db/tables.ts';
import { now } from '../../../db/time.ts';
import { DELIVERIES } from '../../inventory/correctedPrices.ts';
import type { SheetRow } from './sheet.ts';

/**
 * Exports are kept only on the computer that wrote them. So where a business has several, each row also says when and where that was,
 * and another computer leaves alone what was changed since.
 */

type Product = Tables['products'] & { came_in: 0 | 1 };

/** Under which detail of a product the time of its last change is kept, for each column of an export. Costs have a time of their own. */
const DETAILS = {
  name: 'name',
  sku: 'sku',
  barcode: 'barcode',
  category: 'category_id',
  brand: 'brand_id',
  unit: 'unit_id',
  selling_price: 'selling_price',
  minimum_price: 'selling_price',
  markup: 'selling_price',
  margin: 'selling_price',
  markup_amount: 'selling_price',
  margin_amount: 'selling_price',
  wholesale_price: 'wholesale_price',
  tax_rate: 'tax_rate_id',
  reorder_level: 'reorder_level',
  supplier: 'supplier_id',
  description: 'description',
  generic_name: 'generic_name',
  manufacturer: 'manufacturer',
  track_stock: 'product_type',
  active: 'is_active',
};

/** With words in it, since a spreadsheet would write a plain date in its own way. */
const STAMP = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d\.\d{3}) UTC (\S+)$/;

const shortId = (device: string) => device.slice(-4);

/** Undefined where no other computer could import the file. */
export function exportStamp(ctx: ServiceContext): string | undefined {
  const heard = ctx.db.prepare(`SELECT 1 FROM sync_state WHERE key = 'pull_cursor' AND value > 0`).get();
  return heard && `${now().replace('T', ' ').replace('Z', ' UTC')} ${shortId(backgroundDevice(ctx))}`;
}

/** Tells when another computer exported a row. This one may have had another name then. */
export function elsewhereFinder(ctx: ServiceContext): (row: SheetRow) => string | undefined {
  const former = (['device.former', 'device.replaced'] as const).flatMap((list) => readIds(ctx.db, list));
  const own = [backgroundDevice(ctx), ...former].map(shortId);
  return (row) => {
    const [, day, time, computer] = STAMP.exec(row.get(EXPORTED_AT) ?? '') ?? [];
    return computer && !own.includes(computer) ? `${day}T${time}Z` : undefined;
  };
}

/**
 * The columns in which a product was changed since then. A delivery may have changed what it costs, and so may goods that came back at
 * another cost.
 */
export function columnsChangedSince({ db }: ServiceContext, id: number, at: string): Set<string> {
  const product = db
    .prepare<Product>(
      `SELECT *, EXISTS (SELECT 1 FROM stock_movements WHERE product_id = p.id AND created_at > ?1 AND quantity > 0
         AND (movement_type IN (SELECT value FROM json_each(?2)) OR unit_cost <> p.cost_price)) AS came_in
       FROM products p WHERE id = ?3`,
    )
    .get(at, JSON.stringify(DELIVERIES), id)!;
  const changed = Object.entries(DETAILS).flatMap(([column, detail]) =>
    detailChangedAt('products', product, detail) > at ? column : [],
  );
  return new Set([
    ...changed,
    ...(product.came_in || (product.cost_set_at ?? '') > at ? ['cost_price'] : []),
  ]);
}

/** What a product had in stock then. */
export function stockAt({ db }: ServiceContext, id: number, at: string): number {
  const { stock } = db
    .prepare<{ stock: number }>(
      'SELECT TOTAL(quantity) AS stock FROM stock_movements WHERE product_id = ? AND created_at <= ?',
    )
    .get(id, at)!;
  return tidyQuantity(stock);
}
