import type { PageResult } from '../../../../shared/paging.ts';
import type { Tables } from '../../../db/tables.ts';
import type { ApprovalRequest } from '../../approvals/records.ts';

export interface TransferAnswers {
  'inventory.transfers': PageResult<TransferRow>;
  'inventory.getTransfer': StockTransfer;
  'inventory.saveTransfer': StockTransfer;
  'inventory.dispatchTransfer': StockTransfer & DispatchOutcome;
  'inventory.receiveTransfer': StockTransfer;
}

export type TransferRow = Tables['stock_transfers'] & {
  from_warehouse_name: string;
  to_warehouse_name: string;
  user_name: string | null;
};

/** `quantity` and `received_quantity` are in stock units. */
export type TransferLine = Tables['stock_transfer_items'] & {
  /** The label of the unit that the line was entered in. */
  unit: string | null;
  stock_unit: string | null;
  unit_allow_decimal: number | null;
  quantity_in_unit: number;
  received_in_unit: number | null;
};

export type StockTransfer = TransferRow & { items: TransferLine[] };

/** Not dispatched means that it waits for the approval. */
export type DispatchOutcome = { dispatched: boolean; approval: ApprovalRequest | null };
