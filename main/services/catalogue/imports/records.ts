import type { MessageParams } from '../../../../shared/i18n/descriptor.ts';
import type { Tables } from '../../../db/tables.ts';

/** What an import has made of the headings of a file. */
export type ColumnReading = {
  /** The heading that each column is read from. */
  columns: Record<string, string>;
  /** The columns that more than one heading may be meant for. The file is not written before the person has said which. */
  unclear: string[];
  /** Headings of prices that are not read. */
  other_prices: string[];
  /** Whether the selling prices are taken for those with the tax in them. */
  with_tax: boolean;
  /** The first amount in another currency. */
  other_currency?: string;
};

/** The answers of the product and price imports. */
export type ImportAnswer<Row, Totals> = Totals & {
  /** The rows checked so far. */
  total: number;
  /** The rows of this chunk, or of the whole file once it is written. */
  rows: Row[];
  applied: boolean;
  /** Null once the file is written. */
  check: string | null;
  /** Whether it is a supplier's list. Null where the person has to say, and the file is not written before. */
  of_supplier?: boolean | null;
  /**
   * Whether the person has set back in an export what they had changed in it before. Only there where it says again what it did then. Null
   * where they have to say, and the file is not written before.
   */
  set_back?: boolean | null;
  /**
   * Whether these were taken for the prices of whole packs, and its quantities for their number. Only there for a file that has them
   * and pack sizes. Null where the person has to say, and the file is not written before.
   */
  cost_of_pack?: boolean | null;
  price_of_pack?: boolean;
  quantity_of_pack?: boolean | null;
  reading: ColumnReading;
};

/** What was changed here since the file was last imported or exported: the columns, and the prices here and in the file. */
export type ChangedHere = { columns: string[]; here: ChangedPrices; in_file: ChangedPrices };

export type ProductImportRow = {
  /** The row's number in the spreadsheet. */
  row: number;
  action: 'create' | 'update' | 'unchanged' | 'error';
  name: string;
  sku: string | null;
  /** The columns that an update changes. */
  changes?: string[];
  /** What a list without names calls the product in its description. */
  listed_as?: string;
  /** The name until then. A supplier's code may be that of other goods here. */
  former_name?: string;
  /** The prices that it changes, or that a new product gets. */
  before?: ChangedPrices;
  after?: ChangedPrices;
  /** What customers will pay for it, with the tax at this rate in it. */
  charged?: { price: number; tax_rate: number; cost_price: number };
  /** The opening stock, and the warehouse that gets it. */
  stock?: number;
  location?: string;
  /** The id of that warehouse where the goods are there already, and the file says what lies there now. */
  counted_at?: number;
  /** When there was as much as somebody has corrected in an export. `stock` is what that comes to now. */
  exported_at?: string;
  problem?: RowProblem;
  /** Without columns where the goods were deleted here. */
  changed_here?: ChangedHere;
};

export type RenamedGoods = { id: number; former: string; now: string };

export type ProductImportTotals = {
  created: number;
  updated: number;
  unchanged: number;
  errors: number;
  /** Columns of the file that the import doesn't know. */
  ignored_columns: string[];
  /** How many existing products have another stock, which the file can set if the person says so. */
  other_stock: number;
  /** Whether the file is an export, so that its stock is that of then and not of the start. */
  stock_of_export: boolean;
  /** How many were changed or deleted here since the file was last imported or exported, where it still says the same as then. */
  changed_here: number;
  /** Goods that the file may call otherwise than the last time, by name or barcode. They would be there twice. */
  renamed: RenamedGoods[];
  /** How many rows are not all that their author may expect. */
  remarks: Record<ImportRemark, number>;
};

/**
 * Products that would sell for less than they cost, or lack a cost. Existing products whose prices move by more than half,
 * whose variants or customer groups keep a price of their own, that the file calls otherwise, keep another stock, or stay
 * inactive; new ones with a name that the shop or another row has already, or that the till won't sell for want of stock.
 * Existing ones without a code that the file knows by their name. Sizes and colours in a supplier's list, whose costs stay. Goods with several categories, which get the first. Rows that are the total of those above are left out.
 */
export type ImportRemark =
  | 'other_name'
  | 'below_cost'
  | 'big_change'
  | 'prices_stay'
  | 'stock_stays'
  | 'becomes_inactive'
  | 'stays_inactive'
  | 'variant_stays'
  | 'name_exists'
  | 'same_name'
  | 'found_by_name'
  | 'not_in_stock'
  | 'negative_stock'
  | 'no_price'
  | 'no_cost'
  | 'no_category'
  | 'first_category'
  | 'no_tax'
  | 'price_by_rule'
  | 'total_row';

export type PriceImportRow = {
  /** The row's number in the spreadsheet. */
  row: number;
  /** What the file calls the product, where that is another name. Its code may be the supplier's own. */
  listed_as?: string;
  status: 'change' | 'unchanged' | 'not_found' | 'error';
  name: string;
  sku: string | null;
  product_id?: number;
  /** The prices that change. */
  before: ChangedPrices;
  after: ChangedPrices;
  warnings: ('other_name' | 'below_cost' | 'no_cost' | 'big_change' | 'price_moves_too' | 'prices_stay')[];
  problem?: RowProblem;
  changed_here?: ChangedHere;
};

export type PriceImportTotals = {
  changed: number;
  unchanged: number;
  not_found: number;
  errors: number;
  /** The number of rows with at least one warning. */
  warnings: number;
  /** As in `ProductImportTotals`. */
  changed_here: number;
  ignored_columns: string[];
};

export type ChangedPrices = Partial<
  Pick<Tables['products'], 'cost_price' | 'selling_price' | 'wholesale_price' | 'minimum_price'>
>;

/** The result of an import that saves row by row. */
export type MappedImport = { imported: number; updated: number; errors: (RowProblem & { row: number })[] };

/** Why a row can't be imported. Screens translate the key, if there is one. */
export type RowProblem = { message: string; key?: string; params?: MessageParams };
