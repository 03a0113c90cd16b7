import type { ProductDetail, ProductListRow } from '../../../main/services/catalogue/records.ts';
import { wholeStock } from '../../../shared/catalogue/goods.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { useApp } from '../../core/app.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';

export function isLow(product: ProductListRow): boolean {
  const { track_stock, reorder_level } = product;
  return track_stock === 1 && reorder_level > 0 && wholeStock(product) <= reorder_level;
}

/** Everything there is of a product, its variants included. */
export function stockOf(product: ProductDetail): number {
  return tidyQuantity(product.stock.reduce((sum, place) => sum + place.quantity, 0));
}

/** Tells whoever deletes products of the stock that these still have, which no count would find afterwards. */
export function useDeleteMessage() {
  const { t } = useT();
  return (message: string, products: readonly ProductListRow[]) =>
    products.some((product) => product.track_stock === 1 && wholeStock(product) > 0)
      ? `${message} ${t('products.actions.still_in_stock')}`
      : message;
}

/** The outlets among which products can be shared out; empty for people who may not. */
export function useSellingOutlets() {
  const mayShare = useApp((app) => app.can('product.edit'));
  return useQuery('outlets.list', undefined, { enabled: mayShare }).data ?? [];
}

/** Whether there is anything to do with several products at once. */
export function useMayPick(): boolean {
  const severalOutlets = useSellingOutlets().length > 1;
  return useApp(
    ({ can, moduleOn }) =>
      can('product.delete') ||
      (severalOutlets && can('product.edit')) ||
      (moduleOn('inventory') &&
        (can('inventory.adjust') || can('inventory.count') || can('inventory.transfer'))) ||
      (moduleOn('purchasing') && can('purchase.create')) ||
      moduleOn('labels'),
  );
}

/**
 * What is earned on each piece, as a share of the price and of the cost; nothing without a price. The tax that the
 * price contains, at `taxInside` per cent, is not earned.
 */
export function useMarginText(cost: number, price: number, taxInside: number): string | undefined {
  const { t, number } = useT();
  if (price <= 0) return undefined;
  const kept = price / (1 + taxInside / 100);
  const share = (of: number) =>
    number(((kept - cost) / of) * 100, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  return dotted(
    t('products.form.margin', { margin: share(kept) }),
    cost > 0 && t('products.form.markup', { markup: share(cost) }),
    taxInside > 0 && t('products.form.after_tax'),
  );
}
