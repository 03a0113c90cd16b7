import { call } from '../../core/calls.ts';
import { idsOf, type PickedProduct } from '../../features/catalogue/index.ts';

/**
 * Goods at the price and tax of their latest order from the supplier, else from anybody. What they cost in stock has the
 * freight and older prices in it.
 */
export async function atLastPrice(pick: PickedProduct, supplier_id: number | null): Promise<PickedProduct> {
  const { product_id, variant_id } = idsOf(pick);
  const orders = await call('purchasing.lastOrders', { product_ids: [product_id], supplier_id });
  const last = orders.find((order) => order.variant_id === variant_id);
  return last ? { ...pick, cost: last.unit_cost ?? pick.cost, purchase_tax: last.tax_rate } : pick;
}
