import type { StockHistoryGroupKey } from '../../../../shared/inventory/stockMovements.ts';
import type { PageResult } from '../../../../shared/paging.ts';
import type { Tables } from '../../../db/tables.ts';
import type { SavedCsv } from '../../../platform/records.ts';

export interface HistoryAnswers {
  'inventory.stockHistory': StockHistoryResult;
  'inventory.exportStockHistory': SavedCsv;
}

/** One product over a period. The chosen groups narrow only `rows` and `total`. */
export type StockHistoryResult = PageResult<StockHistoryRow> & {
  product: Pick<Tables['products'], 'id' | 'name' | 'sku' | 'reorder_level' | 'track_stock'>;
  from: string;
  to: string;
  opening: number;
  closing: number;
  total_in: number;
  total_out: number;
  in_by_type: MovementTypeTotal[];
  out_by_type: MovementTypeTotal[];
  usage: number;
  /** The days of the period up to today. */
  days: number;
  per_day: number;
  days_of_cover: number | null;
  series: DailyBalance[];
  group_counts: { [Group in StockHistoryGroupKey]?: number };
};

export type MovementTypeTotal = { type: string; quantity: number; movements: number };

export type DailyBalance = { day: string; in: number; out: number; closing: number };

export type StockHistoryRow = Pick<
  Tables['stock_movements'],
  | 'id'
  | 'created_at'
  | 'movement_type'
  | 'quantity'
  | 'warehouse_id'
  | 'variant_id'
  | 'reference_type'
  | 'reference_id'
  | 'note'
> & {
  /** After this movement. */
  balance: number;
  warehouse_name: string | null;
  variant_name: string | null;
  user_name: string | null;
  /** The number of the document behind it. */
  reference: string | null;
  stock_issue_id: number | null;
  sale_id: number | null;
  purchase_order_id: number | null;
  counterparty: string | null;
  /** In English; the screen translates the key. */
  wording?: string;
  wording_key?: string;
  wording_params?: { place: string };
  counterparty_key?: string;
  counterparty_params?: { place: string };
};
