import type { ModuleKey } from '../business/modules.ts';
import type { PermissionCode } from '../permissions/catalog.ts';
import type { ReportColumn } from './columns.ts';

export const DEFAULT_ROW_LIMIT = 1000;
/** On the screen. A file has every row. */
export const MAX_ROW_LIMIT = 10_000;

/** The parameter that each of the screen's filters sets, in the order of their chips. */
export const FILTER_PARAMS = {
  branch: 'branchId',
  user: 'userId',
  category: 'categoryId',
  customer: 'customerId',
  supplier: 'supplierId',
  warehouse: 'warehouseId',
  payment: 'paymentMethodId',
  account: 'accountCode',
  product: 'productId',
  movement: 'movementType',
} as const;

export type ValueFilter = keyof typeof FILTER_PARAMS;
export type ReportFilter = ValueFilter | 'date' | 'limit';

/** The parameters that hold a row id. Those after `productId` come only from drill links and findings. */
/** The report that is about one customer or supplier, and empty without them. */
export const ACCOUNT_STATEMENT = 'contact_statement';

export const ID_PARAMS = [
  'branchId',
  'userId',
  'categoryId',
  'customerId',
  'supplierId',
  'warehouseId',
  'paymentMethodId',
  'productId',
  'customerGroupId',
  'entryId',
  'expenseCategoryId',
  'issueId',
  'jobId',
  'orderId',
  'purchaseOrderId',
  'returnId',
  'saleId',
  'shiftId',
  'ticketId',
] as const;

export type ReportParams = Partial<Record<(typeof ID_PARAMS)[number], number>> & {
  /** Both days are included. */
  from?: string;
  to?: string;
  limit?: number;
  accountCode?: string;
  movementType?: string;
  /** "14:00": the sales of that hour on this computer's clock. */
  hour?: string;
  taxRate?: number;
  /** The columns of an export. A run ignores them. */
  columns?: string[];
};

/** Makes the cells of a column open another report. */
export type ReportDrill = {
  column: string;
  report?: string;
  /** The row field that names the report, where it differs from row to row. */
  reportFrom?: string;
  /** For each parameter of that report, the row field that holds its value. */
  carry: Readonly<Partial<Record<keyof ReportParams, string>>>;
  fixed?: ReportParams;
};

export type ReportDefinition = {
  key: string;
  title: string;
  group: string;
  description: string;
  permission: PermissionCode;
  filters: readonly ReportFilter[];
  module?: ModuleKey;
  /** Any one of these modules will do. */
  anyModule?: readonly ModuleKey[];
  /** The word for the person whom the "user" filter picks. */
  actor?: string;
  keywords?: readonly string[];
  /** Reached only by a drill link: neither listed nor scheduled. */
  detail?: boolean;
  drills?: readonly ReportDrill[];
  columns: readonly ReportColumn[];
};

/** Listed among the reports, but opens a screen of its own. */
export type ReportLink = Pick<
  ReportDefinition,
  'key' | 'title' | 'group' | 'description' | 'permission' | 'keywords' | 'module'
> & { route: string };

/** A report or a link, as the screens get it. */
export type ReportEntry = Omit<ReportDefinition, 'columns'> & { route?: string };

export type ReportValue = string | number | null;
export type ReportRow = Record<string, ReportValue>;

export type ReportResult = {
  key: string;
  title: string;
  columns: ReportColumn[];
  rows: ReportRow[];
  totals?: Record<string, number>;
  /** The report's own figures stand beside the four that every run has. */
  meta: { from: string; to: string; limit: number; truncated: boolean } & Record<
    string,
    ReportValue | boolean
  >;
};

export const ADJUSTMENT_KINDS = {
  adjustment: 'Manual adjustment',
  count: 'Stock count',
  damage: 'Damaged',
  expiry: 'Expired',
} as const;

export const WAREHOUSE_MOVEMENT_TYPES = [
  'transfer_out',
  'transfer_in',
  'issue_out',
  'issue_in',
  'issue_consume',
  'issue_return',
  'purchase',
] as const;
