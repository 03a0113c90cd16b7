import { searchWords } from '../../../shared/fold.ts';
import type { Tables } from '../../db/tables.ts';

type Words = 'name' | 'sku' | 'barcode' | 'generic_name' | 'manufacturer' | 'description';

/** The words that a product is found by. */
export function searchTextOf(product: Pick<Tables['products'], Words>): string {
  const { name, sku, barcode, generic_name, manufacturer, description } = product;
  return searchWords([name, sku, barcode, generic_name, manufacturer, description].filter(Boolean).join(' '));
}
