import { priceInGroup } from '../../../shared/catalogue/goods.ts';
import { useQuery } from '../../core/queries.ts';
import type { PickedProduct } from './productByCode.ts';

/** Without tax, for whoever it is. */
export type PriceOf = (goods: Pick<PickedProduct, 'product' | 'price'>) => number;

/** What members of a customer group pay for picked goods. Without a group, and until its prices are there, the shelf price. */
export function useGroupPrices(group_id: number | null | undefined): PriceOf {
  const prices = useQuery(
    'customerGroups.priceList',
    { group_id: group_id ?? 0 },
    { enabled: !!group_id },
  ).data;
  const forGroup = new Map(group_id ? prices?.map(({ product_id, price }) => [product_id, price]) : []);
  return ({ price, product }) => priceInGroup(price, product, forGroup.get(product.id));
}
