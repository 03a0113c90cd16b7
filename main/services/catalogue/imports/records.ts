import type { MessageParams } from '../../../../shared/i18n/descriptor.ts';
import type { Tables } from '../../../db/tables.ts';

/** What the imports of products and prices answer. */
export type ImportAnswer<Row, Totals> = Totals & {
  /** The rows checked so far. */
  total: number;
  /** Of the part that was sent; of the whole file when it is written. */
  rows: Row[];
  applied: boolean;
  /** None once the file is written. */
  check: string | null;
};

export type ProductImportRow = {
  /** As the sheet numbers it. */
  row: number;
  action: 'create' | 'update' | 'unchanged' | 'error';
  name: string;
  sku: string | null;
  /** The columns that an update changes. */
  changes?: string[];
  /** The warehouse that gets a new product's opening stock. */
  location?: string;
  problem?: RowProblem;
};

export type ProductImportTotals = {
  created: number;
  updated: number;
  unchanged: number;
  errors: number;
  /** Columns of the file that mean nothing here. */
  ignored_columns: string[];
};

export type PriceImportRow = {
  /** As the sheet numbers it. */
  row: number;
  status: 'change' | 'unchanged' | 'not_found' | 'error';
  name: string;
  sku: string | null;
  product_id?: number;
  /** The prices that change. */
  before: ChangedPrices;
  after: ChangedPrices;
  warnings: ('below_cost' | 'big_change')[];
  problem?: RowProblem;
};

export type PriceImportTotals = {
  changed: number;
  unchanged: number;
  not_found: number;
  errors: number;
  /** Rows with at least one. */
  warnings: number;
};

export type ChangedPrices = Partial<
  Pick<Tables['products'], 'cost_price' | 'selling_price' | 'wholesale_price' | 'minimum_price'>
>;

/** What became of rows that were saved one by one. */
export type MappedImport = { imported: number; updated: number; errors: (RowProblem & { row: number })[] };

/** Why a row can't be imported; screens word it by its key, where it has one. */
export type RowProblem = { message: string; key?: string; params?: MessageParams };
