import type { Tables } from '../../db/tables.ts';

/** What the customers' channels answer. */
export interface CustomerAnswers {
  'customers.search': CustomerRow[];
  'customers.get': CustomerDetail;
  'customers.save': CustomerDetail;
}

/** A customer with the name and colour of their group. */
export type CustomerRow = Tables['customers'] & { group_name: string | null; group_color: string | null };

export type CustomerDetail = CustomerRow & {
  /** Over their sales that were not voided. */
  stats: { sales_count: number; total_spent: number; last_sale_at: string | null };
};
