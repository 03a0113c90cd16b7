import type { MessageParams } from '../../../shared/i18n/descriptor.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { DebtBucket } from '../../../shared/receivables/credit.ts';
import type { Tables } from '../../db/tables.ts';
import type { RowImport, SavedCsv, SavedFileResult } from '../../platform/records.ts';

/** What the customers' channels answer. */
export interface CustomerAnswers {
  'customers.search': CustomerRow[];
  'customers.get': CustomerDetail;
  'customers.save': CustomerDetail;
  'customers.list': PageResult<CustomerListRow>;
  'customers.history': PageResult<CustomerSale>;
  'customers.delete': { ok: true };
  'customers.import': RowImport;
  'customers.exportCsv': SavedCsv;
  'customers.exportData': SavedFileResult;
  'customers.openMatters': string[];
  'customers.forget': { ok: true };
  'customers.loyalty': LoyaltyTransaction[];
  'customers.adjustPoints': CustomerDetail;
  'customerGroups.list': CustomerGroup[];
  'customerGroups.save': number;
  'customerGroups.delete': GroupDeletion;
  'customerGroups.prices': ProductGroupPrice[];
  'customerGroups.setPrices': ProductGroupPrice[];
  'customerGroups.priceList': GroupPrice[];
}

/** A customer with the name and colour of their group. */
export type CustomerRow = Tables['customers'] & { group_name: string | null; group_color: string | null };

export type CustomerDetail = CustomerRow & {
  /** What was taken over from a notebook or an earlier program. */
  owed_before: number;
  /** Over their sales that were not voided. */
  stats: { sales_count: number; total_spent: number; last_sale_at: string | null };
};

/** The debt figures are there only when the list was asked `withBalance` or for `ageing`. */
export type CustomerListRow = CustomerRow & {
  ageing?: Record<DebtBucket, number>;
  oldest_due?: string | null;
  overdue?: number;
};

export type CustomerSale = Pick<
  Tables['sales'],
  | 'id'
  | 'receipt_no'
  | 'status'
  | 'sale_date'
  | 'due_date'
  | 'created_at'
  | 'total'
  | 'paid_total'
  | 'balance_due'
> & { cashier_name: string | null };

/** Why one item of a bulk request was left out: the English text, and its key for the screen's language. */
export type ItemRefusal = { message: string; key?: string; params?: MessageParams };

export type LoyaltyKind = 'earn' | 'redeem' | 'adjust';
export type LoyaltyTransaction = Pick<
  Tables['loyalty_transactions'],
  'id' | 'kind' | 'points' | 'note' | 'created_at'
>;

export type CustomerGroup = Tables['customer_groups'] & { customer_count: number };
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
