import type { NodeSqliteDriver } from './driver.ts';

/** Indexes that lists and look-ups need to stay quick in a large shop. They change no data, so every start makes sure of them. */
const INDEXES = [
  // The products page and the search box: finds, sorts and counts products without reading the products.
  `idx_products_list ON products
     (name COLLATE NOCASE, is_active, category_id, brand_id, selling_price, updated_at, sku, search_text)
     WHERE deleted_at IS NULL`,
  // The same page by price.
  'idx_products_price ON products (selling_price, is_active) WHERE deleted_at IS NULL',
  // The highest automatic SKU, for the next one.
  `idx_products_number ON products (CAST(substr(sku, 5) AS INTEGER))
     WHERE substr(sku, 1, 5) BETWEEN 'SKU-0' AND 'SKU-9'`,
];

export function ensureIndexes(db: NodeSqliteDriver): void {
  for (const index of INDEXES) db.exec(`CREATE INDEX IF NOT EXISTS ${index}`);
}
