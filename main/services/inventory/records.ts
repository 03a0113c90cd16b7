import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { BinAnswers } from './bins/records.ts';
import type { CountAnswers, OffTheShelf } from './counts/records.ts';
import type { HistoryAnswers } from './history/records.ts';
import type { IssueAnswers } from './issues/records.ts';
import type { TransferAnswers } from './transfers/records.ts';

/** What the stock channels answer. */
export interface InventoryAnswers
  extends TransferAnswers,
    CountAnswers,
    HistoryAnswers,
    IssueAnswers,
    BinAnswers {
  'inventory.levels': PageResult<LevelRow>;
  'inventory.movements': PageResult<MovementRow>;
  'inventory.stockAt': StockAtRow[];
  'inventory.lowStock': LowStockRow[];
  'inventory.expiring': ExpiringBatch[];
  'inventory.adjust': PageResult<LevelRow>;
  'inventory.warehouses': WarehouseRow[];
  'inventory.saveWarehouse': WarehouseRow[];
  'inventory.bins': WarehouseBin[];
  'inventory.saveBin': WarehouseBin[];
  'inventory.saveDocumentCustomFields': { ok: true };

  'products.batches': PageResult<BatchRow>;
  'products.saveBatch': PageResult<BatchRow>;

  'productUnits.for': Record<number, ProductUnit[]>;
  'productUnits.table': ProductUnitsRow[];
  'productUnits.save': ProductUnit[];

  'serials.available': AvailableSerial[];
  'serials.register': { added: number };
  'serials.writeOff': { removed: number };
  'serials.withoutSerial': UnnumberedLine[];
  'serials.recordSent': { ok: true };
  'serials.lookup': FoundSerial[];
}

/** One that is recorded `elsewhere` can be sold too: somebody may have carried it over. */
export type AvailableSerial = Tables['product_serials'] & { elsewhere?: number };

/** Quantities are in the product's stock unit, over all its variants. */
export type LevelRow = Pick<
  Tables['products'],
  | 'name'
  | 'sku'
  | 'barcode'
  | 'reorder_level'
  | 'cost_price'
  | 'selling_price'
  | 'has_variants'
  | 'track_serials'
> & {
  product_id: number;
  category_name: string | null;
  unit_abbreviation: string | null;
  /** In the place that was asked for, or in all. */
  quantity: number;
  reserved: number;
  /** What that quantity cost. */
  value: number;
  /** In all places. */
  stock_on_hand: number;
};

export type MovementRow = Tables['stock_movements'] & {
  product_name: string | null;
  /** Nobody for what the program did by itself. */
  user_name: string | null;
  warehouse_name: string | null;
  from_place: string | null;
  to_place: string | null;
  /** 1 for what only went into a bin or out of one. */
  moved_within: number | null;
};

export type StockAtRow = OffTheShelf & {
  product_id: number;
  variant_id: number | null;
  warehouse_id: number;
  quantity: number;
  /** What counts and people have taken off the stock in the last days. */
  missed: number;
  /** Whether the goods never had any stock, anywhere. */
  never_stocked: boolean;
};

export type LowStockRow = Pick<Tables['products'], 'id' | 'name' | 'sku' | 'reorder_level'> & {
  quantity: number;
};

export type ExpiringBatch = Pick<
  Tables['product_batches'],
  'id' | 'batch_no' | 'expiry_date' | 'quantity' | 'product_id'
> & { product_name: string };

export type WarehouseRow = Tables['warehouses'] & { branch_name: string | null };
export type WarehouseBin = Tables['warehouse_bins'];

export type BatchRow = Tables['product_batches'] & { product_name: string; warehouse_name: string };

/** A unit that a product is handled in; its factor says how many stock units one holds. */
export type ProductUnit = {
  /** Empty for the stock unit of a product that has none. */
  unit_id: number | null;
  name: string;
  abbreviation: string | null;
  factor: number;
  is_stock: boolean;
  is_purchase_default: boolean;
  is_issue_default: boolean;
  allow_decimal: boolean;
};

export type ProductUnitsRow = { product_id: number; name: string; sku: string | null; units: ProductUnit[] };

/** A line of an online sale, of which nobody has said yet which numbered units were sent. */
export type UnnumberedLine = Pick<Tables['sales'], 'receipt_no' | 'customer_id'> & {
  sale_id: number;
  sale_item_id: number;
  variant_id: number | null;
  customer_name: string | null;
};

export type SoldSerial = Pick<Tables['product_serials'], 'serial' | 'product_id' | 'sale_item_id'>;

export type FoundSerial = Tables['product_serials'] & {
  product_name: string;
  sku: string | null;
  receipt_no: string | null;
  customer_name: string | null;
  customer_phone: string | null;
  supplier_name: string | null;
  grn_number: string | null;
  under_warranty: boolean;
};
