import type { Tables } from '../../db/tables.ts';

/** What the customers' channels answer. */
export interface CustomerAnswers {
  'customers.search': CustomerRow[];
  'customers.get': CustomerDetail;
  'customers.save': CustomerDetail;
  'customers.loyalty': LoyaltyEntry[];
  'customers.adjustPoints': CustomerDetail;
  'customerGroups.list': GroupRow[];
  'customerGroups.save': number;
  'customerGroups.delete': GroupDeletion;
  'customerGroups.prices': ProductGroupPrice[];
  'customerGroups.setPrices': ProductGroupPrice[];
  'customerGroups.priceList': GroupPrice[];
}

/** A customer with the name and colour of their group. */
export type CustomerRow = Tables['customers'] & { group_name: string | null; group_color: string | null };

export type CustomerDetail = CustomerRow & {
  /** Over their sales that were not voided. */
  stats: { sales_count: number; total_spent: number; last_sale_at: string | null };
};

export type LoyaltyKind = 'earn' | 'redeem' | 'adjust';
export type LoyaltyEntry = Pick<
  Tables['loyalty_transactions'],
  'id' | 'kind' | 'points' | 'note' | 'created_at'
>;

export type GroupRow = Tables['customer_groups'] & { customer_count: number };
/** How many customers left the group, and how many of its promotions were switched off. */
export type GroupDeletion = { customers: number; promotions: number };
export type GroupPrice = { product_id: number; price: number };
/** A `price` of null is the shelf price. */
export type ProductGroupPrice = {
  group_id: number;
  group_name: string;
  color: string | null;
  price: number | null;
};
