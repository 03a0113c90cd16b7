import type { ApprovalArea } from '../../shared/settings/approvals.ts';
import type { TradeWorkKind } from '../../shared/tradeWork/tradeWork.ts';
import type { TableName } from './tables.ts';

/** Links that are stored as a kind and an id, so that the table they point into differs from row to row. */

const JOURNAL_DOCUMENTS = {
  atelier_order: 'atelier_orders',
  cash_shift: 'cash_shifts',
  cheque: 'cheques',
  consignment: 'consignments',
  customer_payment: 'customer_payments',
  deposit_receipt: 'deposit_receipts',
  deposit_receipt_reversal: 'deposit_receipts',
  depreciation: 'fixed_assets',
  expense: 'expenses',
  expense_reversal: 'expenses',
  fixed_asset: 'fixed_assets',
  gift_card: 'gift_cards',
  goods_receipt: 'goods_receipts',
  laundry_ticket: 'laundry_tickets',
  late_goods_receipt: 'goods_receipts',
  late_supplier_return: 'supplier_returns',
  payroll_adjustment: 'payroll_adjustments',
  payroll_remittance: 'payroll_remittances',
  payroll_run: 'payroll_runs',
  preorder: 'preorders',
  production_batch: 'production_batches',
  repair_job: 'repair_jobs',
  sale: 'sales',
  sale_return: 'sale_returns',
  sale_reversal: 'sales',
  stock_issue: 'stock_issues',
  supplier_payment: 'supplier_payments',
  supplier_return: 'supplier_returns',
} as const satisfies Record<string, TableName>;

/** The last five name no document, or one without a uuid: held sales don't sync, and a job's parts sync inside it. */
export type JournalReferenceType =
  keyof typeof JOURNAL_DOCUMENTS | 'manual' | 'banking' | 'layby' | 'repair_job_part' | 'stock_value';

/**
 * The table of the document that a journal entry refers to, by its reference type. The entry syncs with the
 * document's uuid, since the id means nothing on another device.
 */
export const JOURNAL_REFERENCES: ReadonlyMap<string, TableName> = new Map(Object.entries(JOURNAL_DOCUMENTS));

/** Where each kind of work is stored. Providers are asked in this order, whenever they registered. */
export const WORK_TABLES = {
  laundry_ticket: 'laundry_tickets',
  appointment: 'appointments',
  restaurant_order: 'restaurant_orders',
  dispense: 'dispense_orders',
  repair_job: 'repair_jobs',
  atelier_order: 'atelier_orders',
  preorder: 'preorders',
  gym_membership: 'gym_memberships',
} as const satisfies Record<TradeWorkKind, TableName>;

/** What `sales.source_ref_id` names, by the sale's source. */
const SALE_SOURCES: Record<string, TableName> = {
  appointment: 'appointments',
  atelier: 'atelier_orders',
  gym: 'gym_memberships',
  laundry: 'laundry_tickets',
  pharmacy: 'dispense_orders',
  preorder: 'preorders',
  repair: 'repair_jobs',
  restaurant: 'restaurant_orders',
};

const APPROVAL_DOCUMENTS: Record<ApprovalArea, TableName> = {
  leave_request: 'leave_requests',
  payroll_run: 'payroll_runs',
  purchase_order: 'purchase_orders',
  requisition: 'expense_requisitions',
  stock_count: 'stock_counts',
  stock_issue: 'stock_issues',
  stock_transfer: 'stock_transfers',
};

/** What stock movements, deliveries, appointments and attachments refer to. A new kind needs a line here. */
const RECORDS: Record<string, TableName> = {
  ...JOURNAL_DOCUMENTS,
  asset: 'fixed_assets',
  atelier_fitting: 'atelier_fittings',
  atelier_order_line: 'atelier_order_lines',
  batch: 'product_batches',
  customer: 'customers',
  measurement_version: 'measurement_versions',
  product: 'products',
  repair_job_part: 'repair_job_parts',
  restaurant_order: 'restaurant_orders',
  stock_count: 'stock_counts',
  stock_transfer: 'stock_transfers',
  variant: 'product_variants',
};

export type TypedReference = {
  column: string;
  kindColumn: string;
  targets: ReadonlyMap<string, TableName>;
  /** The field of the payload that carries the target's uuid. */
  uuidField: string;
  /** With a kind that is not listed, the id is no row of this database, and means the same everywhere. */
  keepsOtherKinds?: boolean;
};

function reference(column: string, kindColumn: string, targets: Record<string, TableName>): TypedReference {
  return { column, kindColumn, targets: new Map(Object.entries(targets)), uuidField: `${column}__uuid` };
}

export const TYPED_REFERENCES: ReadonlyMap<string, TypedReference> = new Map<TableName, TypedReference>([
  ['appointments', reference('reference_id', 'reference_type', RECORDS)],
  ['approval_requests', reference('entity_id', 'area', APPROVAL_DOCUMENTS)],
  ['atelier_attachments', reference('entity_id', 'entity', RECORDS)],
  [
    'cheques',
    reference('payment_id', 'direction', { received: 'customer_payments', issued: 'supplier_payments' }),
  ],
  ['deliveries', reference('reference_id', 'reference_type', RECORDS)],
  ['deposit_receipt_lines', reference('source_id', 'source_kind', WORK_TABLES)],
  [
    'journal_entries',
    { ...reference('reference_id', 'reference_type', JOURNAL_DOCUMENTS), uuidField: 'reference_uuid' },
  ],
  [
    'loyalty_transactions',
    reference('reference_id', 'reference_type', { sale: 'sales', sale_void: 'sales' }),
  ],
  ['sale_items', reference('source_id', 'source_kind', WORK_TABLES)],
  ['sales', { ...reference('source_ref_id', 'source', SALE_SOURCES), keepsOtherKinds: true }],
  ['stock_movements', reference('reference_id', 'reference_type', RECORDS)],
]);
