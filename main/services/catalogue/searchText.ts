import { searchWords } from '../../../shared/fold.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';

type Words = 'name' | 'sku' | 'barcode' | 'generic_name' | 'manufacturer' | 'description';

/** The words that a product is found by. */
export function searchTextOf(product: Pick<Tables['products'], Words>): string {
  const { name, sku, barcode, generic_name, manufacturer, description } = product;
  return searchWords([name, sku, barcode, generic_name, manufacturer, description].filter(Boolean).join(' '));
}

/** For a product whose words came from other computers, or that had to give its SKU to one of theirs. */
export function renewSearchText(db: NodeSqliteDriver, id: number): void {
  const product = db.prepare<Tables['products']>('SELECT * FROM products WHERE id = ?').get(id)!;
  const text = searchTextOf(product);
  if (text !== product.search_text)
    db.prepare('UPDATE products SET search_text = ? WHERE id = ?').run(text, id);
}
