import type { PaymentListRow } from './records.ts';

export type PaymentColumn = keyof PaymentListRow;

/**
 * One of the three tables behind the payments list, under the alias `p`. What comes from another table is a subquery
 * and not a join, so a query pays only for the columns that it filters or sorts by.
 */
export type PaymentSource = {
  kind: PaymentListRow['kind'];
  table: string;
  /** The table, read in the order of its dates. */
  byDate: string;
  /** The table, read along the index that finds one customer's rows. */
  byCustomer: string;
  /** Which of its rows are money received or paid out. */
  included: string;
  /** The condition for the rows of one customer, whose id is its parameter. */
  ofCustomer: string;
  columns: Record<PaymentColumn, string>;
};

type OwnColumns = Omit<
  Record<PaymentColumn, string>,
  | 'key'
  | 'kind'
  | 'id'
  | 'created_at'
  | 'method'
  | 'invoice_id'
  | 'invoice_no'
  | 'customer_name'
  | 'cashier_name'
  | 'branch_name'
>;

function columnsOf(kind: PaymentSource['kind'], own: OwnColumns): Record<PaymentColumn, string> {
  return {
    ...own,
    key: `'${kind}:' || p.id`,
    kind: `'${kind}'`,
    id: 'p.id',
    created_at: 'p.created_at',
    method: `(SELECT name FROM payment_methods WHERE id = ${own.payment_method_id})`,
    invoice_id: `(SELECT id FROM invoices WHERE sale_id = ${own.sale_id})`,
    invoice_no: `(SELECT invoice_no FROM invoices WHERE sale_id = ${own.sale_id})`,
    customer_name: `(SELECT name FROM customers WHERE id = ${own.customer_id} AND is_walk_in = 0)`,
    cashier_name: `(SELECT full_name FROM users WHERE id = ${own.user_id})`,
    branch_name: `(SELECT name FROM branches WHERE id = ${own.branch_id})`,
  };
}

const ofSale = (column: string) => `(SELECT s.${column} FROM sales s WHERE s.id = p.sale_id)`;
const SALE_OF_CUSTOMER = 'p.sale_id IN (SELECT id FROM sales WHERE customer_id = ?)';
const isMoney = (method: string) =>
  `IFNULL(${method}, 0) NOT IN (SELECT id FROM payment_methods WHERE kind = 'credit')`;
/** Whether the payment `p` on an account was money. What an account was credited twice is taken back without any. */
export const IS_MONEY = isMoney('p.payment_method_id');
/** Whether the payment `p` on an account was taken back, or took one back. */
export const IS_VOIDED = `(p.voids_uuid IS NOT NULL OR EXISTS (SELECT 1 FROM customer_payments WHERE voids_uuid = p.uuid))`;
/**
 * What a payment that takes back `p`, which came with its sale, has as `voids_uuid`. Post-dated cheques are often for the same
 * amount, so each but the first of such payments adds its place.
 */
export const TENDER_UUID = `${ofSale('uuid')} || (SELECT iif(COUNT(*), '/' || COUNT(*), '') FROM sale_payments e
  WHERE e.sale_id = p.sale_id AND e.id < p.id AND e.payment_method_id = p.payment_method_id AND e.amount = p.amount)`;
const IS_TENDER_VOIDED = `EXISTS (SELECT 1 FROM customer_payments v WHERE v.voids_uuid = ${TENDER_UUID}
  AND v.payment_method_id = p.payment_method_id AND v.amount = -p.amount)`;
const PAYOUT = 'COALESCE(p.payout, p.refund_total)';

export const PAYMENT_SOURCES: readonly PaymentSource[] = [
  {
    kind: 'sale',
    table: 'sale_payments p',
    byDate: 'sale_payments p INDEXED BY idx_sale_payments_created',
    byCustomer: 'sale_payments p INDEXED BY idx_sale_payments_sale',
    included: "p.payment_method_id IN (SELECT id FROM payment_methods WHERE kind <> 'credit')",
    ofCustomer: SALE_OF_CUSTOMER,
    columns: columnsOf('sale', {
      amount: 'p.amount',
      payment_method_id: 'p.payment_method_id',
      reference: 'p.reference',
      document_no: ofSale('receipt_no'),
      sale_id: 'p.sale_id',
      customer_id: ofSale('customer_id'),
      user_id: ofSale('user_id'),
      branch_id: ofSale('branch_id'),
      status: `iif(${ofSale('status')} = 'voided' OR ${IS_TENDER_VOIDED}, 'voided', 'received')`,
    }),
  },
  {
    kind: 'account',
    table: 'customer_payments p',
    byDate: 'customer_payments p INDEXED BY idx_customer_payments_created',
    byCustomer: 'customer_payments p INDEXED BY idx_customer_payments_customer',
    included: IS_MONEY,
    ofCustomer: 'p.customer_id = ?',
    columns: columnsOf('account', {
      amount: 'p.amount',
      payment_method_id: 'p.payment_method_id',
      reference: 'p.reference',
      document_no: 'p.receipt_no',
      sale_id: `COALESCE(p.sale_id,
        (SELECT MIN(+a.sale_id) FROM customer_payment_allocations a WHERE a.customer_payment_id = p.id))`,
      customer_id: 'p.customer_id',
      user_id: 'p.user_id',
      branch_id: 'COALESCE(p.branch_id, (SELECT s.branch_id FROM cash_shifts s WHERE s.id = p.shift_id))',
      status: `iif(${IS_VOIDED}, 'voided', 'received')`,
    }),
  },
  {
    kind: 'refund',
    table: 'sale_returns p',
    byDate: 'sale_returns p',
    byCustomer: 'sale_returns p INDEXED BY idx_returns_sale',
    included: `${PAYOUT} > 0 AND ${isMoney('p.refund_method_id')}`,
    ofCustomer: SALE_OF_CUSTOMER,
    columns: columnsOf('refund', {
      amount: `-${PAYOUT}`,
      payment_method_id: 'p.refund_method_id',
      reference: 'NULL',
      document_no: 'p.return_no',
      sale_id: 'p.sale_id',
      customer_id: ofSale('customer_id'),
      user_id: 'p.user_id',
      branch_id: `COALESCE(p.branch_id, ${ofSale('branch_id')})`,
      status: "'refunded'",
    }),
  },
];

export const PAYMENT_COLUMNS = Object.keys(PAYMENT_SOURCES[0]!.columns) as PaymentColumn[];
