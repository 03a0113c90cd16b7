import type { StockIssueStatus } from '../../../../shared/inventory/stockMovements.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import type { Tables } from '../../../db/tables.ts';
import type { ApprovalRequest } from '../../approvals/records.ts';
import type { ProductUnit } from '../records.ts';

export interface IssueAnswers {
  'stockIssues.list': PageResult<IssueRow>;
  'stockIssues.counts': IssueCounts;
  'stockIssues.get': StockIssue;
  'stockIssues.items': IssuableItem[];
  'stockIssues.save': StockIssue;
  'stockIssues.saveCustomFields': StockIssue;
  'stockIssues.approve': StockIssue;
  'stockIssues.reject': StockIssue;
  'stockIssues.cancel': StockIssue;
  'stockIssues.issue': StockIssue;
  'stockIssues.receive': StockIssue;
  'stockIssues.returnToStore': StockIssue;
  'stockIssues.voucher': { html: string; issue_no: string };
}

export type IssuePurpose = 'sales' | 'processing';

export type IssueRow = Omit<Tables['stock_issues'], 'status' | 'purpose'> & {
  status: StockIssueStatus;
  purpose: IssuePurpose;
  collector: string | null;
  from_warehouse_name: string;
  to_warehouse_name: string | null;
  /** The receiving warehouse, else the department. */
  destination: string;
  requested_by_name: string | null;
  approved_by_name: string | null;
  issued_by_name: string | null;
  received_by_name: string | null;
  decided_by_name: string | null;
  item_count: number;
  /** Stock units that were handed over and did not arrive. */
  shortfall: number;
  /** At cost: of what was asked for until the hand-over, then of what was handed over. */
  value: number;
};

/** The `quantity_…` fields and `available` are in stock units. */
export type IssueLine = Tables['stock_issue_items'] & {
  batch_no: string | null;
  sku: string | null;
  track_batches: number;
  track_serials: number;
  unit: string | null;
  stock_unit: string | null;
  unit_allow_decimal: number | null;
  /** In the issue's store now. */
  available: number;
  requested_in_unit: number;
  issued_in_unit: number;
  received_in_unit: number;
  returned_in_unit: number;
  available_in_unit: number;
};

export type IssueReturn = Tables['stock_issue_returns'] & { user_name: string | null; unit: string | null };

export type StockIssue = IssueRow & {
  items: IssueLine[];
  returns: IssueReturn[];
  needs_approval: boolean;
  approval: ApprovalRequest | null;
  not_sold_at_destination: { product_id: number; name: string }[];
};

/** `waiting` adds up the stages that the signed-in person can act on. */
export type IssueCounts = { to_approve: number; to_issue: number; in_transit: number; waiting: number };

export type StoreItem = {
  /** What the text that was searched for stands for, if it is their whole code. */
  code_pieces: number | null;
  product_id: number;
  variant_id: number | null;
  name: string;
  sku: string | null;
  barcode: string | null;
  unit: string | null;
  available: number;
  unit_cost: number;
  track_batches: number;
  /** Whether it leaves stock by itself: at the sale of a dish or a set, or when a garment or batch is cut. */
  is_ingredient: 0 | 1;
};

export type IssuableItem = StoreItem & {
  units: ProductUnit[];
  issue_unit_id: number | null;
  issue_unit: string | null;
  issue_unit_factor: number;
  available_in_issue_unit: number;
};
